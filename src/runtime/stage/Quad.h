/*
 * Holds a size in own units and a colour, for a plain rectangle and as the base of textured ones.
 * Position and scale come from the base class, so the own size stays the same when the object is
 * scaled.
 */
#pragma once

#include "runtime/stage/DisplayObject.h"

namespace rt {

// A rectangle in one colour.
class Quad : public DisplayObject {
 public:
  explicit Quad(double width = 1, double height = 1, uint32_t color = 0xFFFFFF)
      : _ownWidth(width), _ownHeight(height), _color(color) {}
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  uint32_t color() const { return _color; }
  virtual void setColor(uint32_t color) { _color = color; }
  // The size at scale 1.
  double ownWidth() const { return _ownWidth; }
  double ownHeight() const { return _ownHeight; }
  // Virtual, as is setColor(), because subclasses with prepared vertices must renew them after a
  // change.
  virtual void setOwnSize(double width, double height) { _ownWidth = width, _ownHeight = height; }

  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  void draw(Painter& painter) override;

 private:
  double _ownWidth, _ownHeight;
  uint32_t _color;
};

}  // namespace rt
