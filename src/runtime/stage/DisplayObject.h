#pragma once

#include <string>

#include "runtime/core/Class.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Geometry.h"
#include "runtime/render/Painter.h"

namespace rt {

class Container;
class Stage;

// Anything with a place on the stage. Position is where the pivot lies; the pivot counts in own, unscaled units;
// y grows downward, angles are clockwise radians. Width and height are measured, and writing them changes the scale.
// Events that come by themselves: "added", "removed" (both bubble), "addedToStage", "removedFromStage",
// "touch" (bubbles), "enterFrame" with the passed seconds.
class DisplayObject : public EventDispatcher {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  double x() const { return _x; }
  double y() const { return _y; }
  double pivotX() const { return _pivotX; }
  double pivotY() const { return _pivotY; }
  double scaleX() const { return _scaleX; }
  double scaleY() const { return _scaleY; }
  double scale() const { return _scaleX; }
  double skewX() const { return _skewX; }
  double skewY() const { return _skewY; }
  double rotation() const { return _rotation; }
  double alpha() const { return _alpha; }
  bool isVisible() const { return _visible; }
  bool isTouchable() const { return _touchable; }
  BlendMode blendMode() const { return _blendMode; }
  const std::string& name() const { return _name; }

  void setX(double x);
  void setY(double y);
  void setPosition(double x, double y);
  void setPivotX(double x);
  void setPivotY(double y);
  void setPivot(double x, double y);
  void setScaleX(double scale);
  void setScaleY(double scale);
  // Both alike.
  void setScale(double scale);
  void setSkewX(double angle);
  void setSkewY(double angle);
  void setRotation(double radians);
  virtual void setAlpha(double alpha) { _alpha = alpha; }
  virtual void setVisible(bool visible) { _visible = visible; }
  virtual void setTouchable(bool touchable) { _touchable = touchable; }
  void setBlendMode(BlendMode mode) { _blendMode = mode; }
  void setName(std::string name) { _name = std::move(name); }

  // By default the size of the bounds in the parent, after scale and rotation. Writing sets the scale that gives it;
  // an object that measures 0 stays as it is, a negative value mirrors.
  virtual double width() const;
  virtual double height() const;
  virtual void setWidth(double width);
  virtual void setHeight(double height);

  Container* parent() const;
  // The topmost ancestor, or itself.
  DisplayObject* root();
  Stage* stage() const;
  void removeFromParent(bool dispose = false);

  // What is drawn, seen in the space of another object; none means its own space.
  virtual Rect bounds(const DisplayObject* space) const = 0;
  Rect bounds() const;  // in the parent
  const Matrix& matrix() const;
  // Sets place, scale, skew and rotation from a matrix; the pivot becomes 0.
  void setMatrix(const Matrix& matrix);
  Matrix matrixTo(const DisplayObject* space) const;
  Point localToGlobal(Point point) const;
  Point globalToLocal(Point point) const;

  // The topmost, deepest object at a point of its own space, or none. For touches, what is invisible or untouchable
  // lets them fall through.
  virtual DisplayObject* hitTest(Point point, bool forTouch = true);

  // A place outside of which neither drawing nor touches count; it turns and moves with the object.
  void setClip(const Rect& rect);
  void clearClip();
  const Rect* clip() const;
  double clipY() const;
  void setClipY(double y);
  // Shows the object only where the picture is opaque. The mask is placed as if it were a child.
  void setMask(Ref<DisplayObject> image);
  DisplayObject* mask() const;
  // None takes it off.
  void setColorMatrix(const ColorMatrix* matrix);
  const ColorMatrix* colorMatrix() const;

  // Draws in its own space; the tree has set place, alpha and blend mode.
  virtual void draw(Painter& painter) = 0;
  // Called before each drawing; false leaves the object out of this frame.
  virtual bool beforeDraw() { return true; }
  // Sets up the painter, draws, and takes it down again.
  void drawInto(Painter& painter);

 protected:
  DisplayObject();
  ~DisplayObject() override;
  EventDispatcher* parentDispatcher() const override;
  void onDispose() override;

 private:
  friend class Container;
  struct Extras;  // what few objects have: clip, mask, filter

  void touchMatrix() { _matrixStale = true; }

  Container* _parent = nullptr;
  double _x = 0, _y = 0, _pivotX = 0, _pivotY = 0, _scaleX = 1, _scaleY = 1;
  double _skewX = 0, _skewY = 0, _rotation = 0, _alpha = 1;
  mutable Matrix _matrix;
  mutable bool _matrixStale = false;
  bool _visible = true, _touchable = true;
  BlendMode _blendMode = BlendMode::inherit;
  std::string _name;
  std::unique_ptr<Extras> _extras;
};

}  // namespace rt
