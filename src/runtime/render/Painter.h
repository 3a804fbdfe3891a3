#pragma once

#include <cstdint>
#include <memory>

#include "runtime/core/Geometry.h"
#include "runtime/render/Texture.h"

namespace rt {

enum class BlendMode : uint8_t { inherit, normal, none, add, screen, multiply, erase };

// A colour matrix: four rows (red, green, blue, alpha) of five factors, the last one added (0 to 1).
struct ColorMatrix {
  float factors[20];
};

// A corner of what is drawn, in the drawing object's own space. The colour is 0xRRGGBB, tints the texture and is
// not multiplied by alpha.
struct Vertex {
  float x, y;
  float u, v;
  uint32_t color = 0xFFFFFF;
  float alpha = 1;
};

// Collects quads and meshes into as few calls to the graphics card as their order allows. Display objects draw
// through it; nobody else talks to the card.
class Painter {
 public:
  virtual ~Painter() = default;

  // A level of the display tree: what follows is drawn within it. `alpha` multiplies, `inherit` keeps the blend mode.
  virtual void push(const Matrix& matrix, double alpha = 1, BlendMode blend = BlendMode::inherit) = 0;
  virtual void pop() = 0;
  virtual const Matrix& matrix() const = 0;
  virtual double alpha() const = 0;

  // Four corners: upper left, upper right, lower left, lower right. No texture: plain colour.
  virtual void quad(const Texture* texture, const Vertex corners[4], bool smooth = true) = 0;
  virtual void mesh(const Texture* texture, const Vertex* vertices, int vertexCount, const uint16_t* indices,
                    int indexCount, bool smooth = true) = 0;

  // Nothing outside of the rectangle, which turns and scales with the space it is in, is drawn until `endClip`.
  virtual void beginClip(const Rect& rect) = 0;
  virtual void endClip() = 0;
  // What is drawn until `endMask` shows as strongly as the texture is opaque there. `place` puts the texture's frame
  // into the current space; outside of it nothing shows.
  virtual void beginMask(const Texture& texture, const Matrix& place) = 0;
  virtual void endMask() = 0;
  // What is drawn until `endFilter` goes through the colour matrix as one picture.
  virtual void beginFilter(const ColorMatrix& filter, const Rect& bounds) = 0;
  virtual void endFilter() = 0;
};

}  // namespace rt
