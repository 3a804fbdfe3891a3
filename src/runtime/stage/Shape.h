#pragma once

#include <vector>

#include "runtime/stage/DisplayObject.h"

namespace rt {

// A rectangle with round corners, a disc or a ring in plain colour, smooth at any size.
class Shape : public DisplayObject {
 public:
  // With its upper left corner at the origin. A corner of 0 is a sharp one.
  Shape(double width, double height, double corner) : Shape(Rect{0, 0, width, height}, corner) {}
  // With its centre at the origin.
  static Ref<Shape> disc(double radius, uint32_t color);
  static Ref<Shape> circle(double radius, double thickness, uint32_t color, double alpha = 1);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  // White at first; an alpha of 0 leaves it out.
  void setFill(uint32_t color, double alpha = 1);
  // Along the outline, half within and half without; none at first.
  void setLine(double thickness, uint32_t color, double alpha = 1);
  void setFrame(const Rect& frame, double corner);

  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  void draw(Painter& painter) override;

 private:
  template <class T, class... Args>
  friend auto make(Args&&... args);
  Shape(const Rect& frame, double corner) : _frame(frame), _corner(corner) {}

  void build(double pixels);

  Rect _frame;
  double _corner;
  uint32_t _fillColor = 0xFFFFFF, _lineColor = 0;
  double _fillAlpha = 1, _lineAlpha = 1, _thickness = 0;
  double _builtFor = 0;  // pixels a unit
  std::vector<Vertex> _corners;
};

}  // namespace rt
