#pragma once

#include <memory>
#include <string>

#include "runtime/core/Class.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Geometry.h"
#include "runtime/render/ColorFilter.h"
#include "runtime/render/Painter.h"

namespace rt {

class Container;
class Image;
class Stage;

// Anything with a place on the stage. Position is where the pivot lies; the pivot counts in own, unscaled
// units; y grows downward, angles are clockwise radians. Width and height are measured, and writing them
// changes the scale. Events that come by themselves: "added", "removed" (both bubble), "addedToStage",
// "removedFromStage", "touch" (bubbles, see Touch), "enterFrame" with the passed seconds.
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

  void setX(double x) { _x = x, _stale |= placeStale; }
  void setY(double y) { _y = y, _stale |= placeStale; }
  void setPosition(double x, double y) { _x = x, _y = y, _stale |= placeStale; }
  void setPivotX(double x) { _pivotX = x, _stale |= placeStale; }
  void setPivotY(double y) { _pivotY = y, _stale |= placeStale; }
  void setPivot(double x, double y) { _pivotX = x, _pivotY = y, _stale |= placeStale; }
  void setScaleX(double scale) { _scaleX = scale, _stale = allStale; }
  void setScaleY(double scale) { _scaleY = scale, _stale = allStale; }
  // Both alike.
  void setScale(double scale) { _scaleX = _scaleY = scale, _stale = allStale; }
  void setSkewX(double angle) { _skewX = angle, _stale = allStale; }
  void setSkewY(double angle) { _skewY = angle, _stale = allStale; }
  void setRotation(double radians) { _rotation = radians, _stale = allStale; }
  virtual void setAlpha(double alpha) { _alpha = alpha; }
  virtual void setVisible(bool visible) { _visible = visible; }
  virtual void setTouchable(bool touchable) { _touchable = touchable; }
  void setBlendMode(BlendMode mode) { _blendMode = mode; }
  // By name, as layouts have it: "normal", "none", "add", "screen", "multiply", "erase"; anything else
  // inherits.
  std::string blendModeName() const;
  void setBlendModeName(const std::string& name);
  virtual void setName(std::string name) { _name = std::move(name); }

  // By default the size of the bounds in the parent, after scale and rotation. Writing sets the scale that
  // gives it; an object that measures 0 stays as it is, a negative value mirrors.
  virtual double width() const;
  virtual double height() const;
  virtual void setWidth(double width);
  virtual void setHeight(double height);

  Container* parent() const { return _parent; }
  // The topmost ancestor, or itself.
  DisplayObject* root();
  const DisplayObject* root() const;
  // None while the object isn't on the stage.
  Stage* stage() const;
  void removeFromParent(bool dispose = false);

  // What is drawn, seen in the space of another object: `&object` for its own space, none for the outermost
  // one, that is stage points. Overriders finish with `clipped`.
  virtual Rect bounds(const DisplayObject* space) const = 0;
  Rect bounds() const;  // in the parent
  const Matrix& matrix() const {
    if (_stale) refreshMatrix();
    return _matrix;
  }
  // Sets place, scale, skew and rotation from a matrix; the pivot becomes 0.
  void setMatrix(const Matrix& matrix);
  Matrix matrixTo(const DisplayObject* space) const;
  Point localToGlobal(Point point) const;
  Point globalToLocal(Point point) const;

  // The topmost, deepest object at a point of its own space, or none. For touches, what is invisible or
  // untouchable lets them fall through.
  virtual DisplayObject* hitTest(Point point, bool forTouch = true);

  // A place outside of which neither drawing nor touches count; it turns and moves with the object. Its
  // height may be negative: it then reaches upward.
  void setClip(const Rect& rect);
  void clearClip();
  const Rect* clip() const;
  double clipY() const;
  void setClipY(double y);
  // Shows the object only where the image is opaque. The mask is placed as if it were a child.
  void setMask(Ref<Image> image);
  Image* mask() const;
  // None takes it off.
  void setFilter(Ref<ColorFilter> filter);
  ColorFilter* filter() const;

  // Draws in its own space; the tree has set place, alpha and blend mode.
  virtual void draw(Painter& painter) = 0;
  // Called before each drawing; false leaves the object out of this frame.
  virtual bool beforeDraw() { return true; }
  // Sets up the painter, draws, and takes it down again.
  void drawInto(Painter& painter) {
    if (!_visible || _alpha <= 0 || isDisposed() || !beforeDraw()) return;
    painter.push(matrix(), _alpha, _blendMode);
    drawContent(painter);
    painter.pop();
  }
  // Without its own place, alpha and blend mode: for whoever has set others.
  void drawContent(Painter& painter) {
    if (_extras) {
      drawWithExtras(painter);
    } else {
      draw(painter);
    }
  }

 protected:
  DisplayObject();
  ~DisplayObject() override;
  EventDispatcher* parentDispatcher() const override;
  void onDispose() override;
  // The stage that an object at the top of its tree belongs to.
  virtual Stage* ownStage() const { return nullptr; }

  Rect clipped(const Rect& bounds, const DisplayObject* space) const;
  // Whether its flags and its clip leave a point of its own space open.
  bool mayHit(Point point, bool forTouch) const;
  // For subclasses whose turning shows as a flatter picture.
  void setFlatness(double x, double y) { _flatX = x, _flatY = y, _stale = allStale; }

 private:
  friend class Container;
  struct Extras;  // what few objects have: clip, mask, filter
  enum : uint8_t { placeStale = 1, allStale = 3 };

  Extras& extras();
  void refreshMatrix() const;
  void drawWithExtras(Painter& painter);

  Container* _parent = nullptr;
  double _x = 0, _y = 0, _pivotX = 0, _pivotY = 0, _scaleX = 1, _scaleY = 1;
  double _skewX = 0, _skewY = 0, _rotation = 0, _alpha = 1, _flatX = 1, _flatY = 1;
  mutable Matrix _matrix;
  mutable uint8_t _stale = 0;
  bool _visible = true, _touchable = true, _isContainer = false;
  BlendMode _blendMode = BlendMode::inherit;
  std::string _name;
  std::unique_ptr<Extras> _extras;
};

}  // namespace rt
