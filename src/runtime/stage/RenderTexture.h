#pragma once

#include <functional>

#include "runtime/render/Painter.h"
#include "runtime/render/Texture.h"

namespace rt {

class DisplayObject;

// A texture to draw on, transparent at first. It keeps what it was given, until it is cleared.
class RenderTexture : public Texture {
 public:
  // In points. What the graphics card can't hold at that scale is kept at a smaller one.
  RenderTexture(double width, double height, double scale = 1);

  // Adds the object as if it were a child of the texture.
  void draw(DisplayObject& object);
  // The same in another place; `alpha` and `blend` take the place of its own.
  void draw(DisplayObject& object, const Matrix& place, double alpha = 1,
            BlendMode blend = BlendMode::normal);
  void clear();
  // Clears the texture and lets `call` draw on it, now and again whenever the graphics card has lost it. All
  // that is drawn in the call goes out together.
  void paint(std::function<void(RenderTexture&)> call);
  Bitmap read() const;

 private:
  void add(const std::function<void(Painter&)>& drawing);

  int _pixelWidth, _pixelHeight;
  Painter* _painter = nullptr;  // while `paint` runs
};

}  // namespace rt
