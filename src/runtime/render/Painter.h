#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "runtime/core/Geometry.h"
#include "runtime/render/Recording.h"
#include "runtime/render/Texture.h"

namespace rt {

enum class BlendMode : uint8_t { inherit, normal, none, add, screen, multiply, erase };

// A corner of what is drawn, in the drawing object's own space, with its place on the texture's page (0 to 1,
// see Texture::corners). The colour is 0xRRGGBB, tints the texture and is not multiplied by alpha.
struct Vertex {
  float x, y;
  float u, v;
  uint32_t color = 0xFFFFFF;
  float alpha = 1;
};

// Collects what a frame shows, as few calls to the graphics card as the order allows. Display objects draw
// through it; nobody else talks to the card. Nothing is drawn before the whole frame is known, so a frame
// that shows the same as the one before costs the card nothing.
class Painter {
 public:
  Painter();
  ~Painter();
  Painter(const Painter&) = delete;
  Painter& operator=(const Painter&) = delete;

  // A level of the display tree: what follows is drawn within it. `alpha` multiplies, `inherit` keeps the
  // blend mode.
  void push(const Matrix& matrix, double alpha = 1, BlendMode blend = BlendMode::inherit);
  void pop() { --_level; }
  const Matrix& matrix() const { return _level->matrix; }
  double alpha() const { return _level->alpha; }
  // How many pixels a unit of the current space covers, at its longer side.
  double pixels() const;

  // Four corners: upper left, upper right, lower left, lower right. No texture: plain colour. The outline is
  // smoothed where it would show steps.
  void quad(const Texture* texture, const Vertex corners[4], bool smooth = true);
  // As many as you like, for glyphs and particles: four corners each, outlines as they come.
  void quads(const Texture* texture, const Vertex* corners, int count, bool smooth = true);
  // What another painter has collected, placed and faded like anything else. Its masks are left out.
  void replay(const Recording& recording);

  // Nothing outside of the rectangle, which turns and scales with the space it is in, is drawn until
  // `endClip`.
  void beginClip(const Rect& rect);
  void endClip();
  // What is drawn until `endMask` shows as strongly as the texture is opaque there. `place` puts the
  // texture's frame into the current space; outside of it nothing shows.
  void beginMask(const Texture& texture, const Matrix& place);
  void endMask();
  // What is drawn until `endFilter` changes its colours.
  void beginFilter(const ColorMatrix& filter);
  void endFilter();

  // For whoever owns the frame: starts an empty one of so many pixels, and ends it. False when it shows
  // exactly what the one before it showed.
  void begin(int width, int height);
  bool end();
  const Recording& recording() const { return _recording; }
  // Where it differs from the one before it.
  const std::vector<Recording::Box>& changed() const { return _changed; }

 private:
  struct Level {
    Matrix matrix;
    float alpha;
    BlendMode blend;
    bool turned;
  };
  struct Clip;
  struct Mask;

  void growLevels();
  bool canShow(const Texture* texture) const;
  Recording::Look lookOf(const Texture* texture, bool smooth) const;
  // Puts a sheet at the end of the recording; each of the others then takes it in.
  void write(const Vertex corners[4]);
  void emit(const Recording::Look& look);
  void emitSmoothed(const Recording::Look& look);
  void emitInPieces(const Recording::Look& look);
  void emitClipped(const Recording::Look& look);

  std::vector<Level> _levels;
  Level* _level = nullptr;
  Level* _lastLevel = nullptr;
  Recording _recording, _before;
  std::vector<Recording::Box> _changed;
  std::vector<Clip> _clips;
  std::vector<Mask> _masks;
  std::vector<uint16_t> _filters;
  int _layer = 0;
};

}  // namespace rt
