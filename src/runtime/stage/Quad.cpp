/*
 * Draws a plain rectangle from the origin to its own size, without a texture, and measures it by
 * taking that same rectangle through the matrix to the asked space and then through the clip.
 */
#include "runtime/stage/Quad.h"

namespace rt {

const Class& Quad::type() {
  static const Class& type = Class::define<Quad>("rt.Quad", DisplayObject::type())
                                 .constructor<double, double>()
                                 .property<&Quad::color, &Quad::setColor>("color");
  return type;
}
RT_CLASS(Quad)

Rect Quad::bounds(const DisplayObject* space) const {
  return clipped(matrixTo(space).bounds({0, 0, _ownWidth, _ownHeight}), space);
}

void Quad::draw(Painter& painter) {
  const auto right = static_cast<float>(_ownWidth), bottom = static_cast<float>(_ownHeight);
  // Upper left, upper right, lower left, lower right: the order in which Image keeps its corners
  // too.
  const Vertex corners[] = {{0, 0, 0, 0, _color},
                            {right, 0, 0, 0, _color},
                            {0, bottom, 0, 0, _color},
                            {right, bottom, 0, 0, _color}};
  painter.quad(nullptr, corners);
}

}  // namespace rt
