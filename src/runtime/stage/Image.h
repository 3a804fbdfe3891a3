#pragma once

#include "runtime/stage/Quad.h"

namespace rt {

// Shows a texture, tinted by its colour. It takes the size of its first texture; a later one fills the same
// frame.
class Image : public Quad {
 public:
  explicit Image(Ref<Texture> texture = nullptr);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  Texture* texture() const { return _texture.get(); }
  void setTexture(Ref<Texture> texture);
  // Takes the size of its texture again.
  void fitTexture();
  bool isSmooth() const { return _smooth; }
  // Off, each pixel stays a sharp square.
  void setSmooth(bool smooth) { _smooth = smooth; }
  // Which place of the texture's frame (0 to 1) shows at a corner: upper left, upper right, lower left, lower
  // right.
  void setCorner(int corner, Point place);
  Point corner(int corner) const { return _places[corner]; }

  void setColor(uint32_t color) override;
  void setOwnSize(double width, double height) override;
  void draw(Painter& painter) override;
  // Puts the frame of its texture where the image stands in its parent.
  Matrix matrixOfTexture() const;

 private:
  void refresh();

  Ref<Texture> _texture;
  Point _places[4] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
  Vertex _corners[4];
  bool _smooth = true;
};

}  // namespace rt
