#include "runtime/stage/DisplayObject.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "runtime/stage/Container.h"
#include "runtime/stage/GlowFilter.h"
#include "runtime/stage/Image.h"

namespace rt {
namespace {

constexpr const char* blendNames[] = {"auto", "normal", "none", "add", "screen", "multiply", "erase"};

Rect upright(const Rect& rect) {
  return {std::min(rect.x, rect.right()), std::min(rect.y, rect.bottom()), std::abs(rect.width),
          std::abs(rect.height)};
}

}  // namespace

struct DisplayObject::Extras {
  bool isClipped = false;
  Rect clip;
  Ref<Image> mask;
  Ref<ColorFilter> filter;
};

const Class& DisplayObject::type() {
  static const Class& type =
      Class::define<DisplayObject>("rt.DisplayObject", EventDispatcher::type())
          .property<&DisplayObject::x, &DisplayObject::setX>("x")
          .property<&DisplayObject::y, &DisplayObject::setY>("y")
          .property<&DisplayObject::pivotX, &DisplayObject::setPivotX>("pivotX")
          .property<&DisplayObject::pivotY, &DisplayObject::setPivotY>("pivotY")
          .property<&DisplayObject::width, &DisplayObject::setWidth>("width")
          .property<&DisplayObject::height, &DisplayObject::setHeight>("height")
          .property<&DisplayObject::scale, &DisplayObject::setScale>("scale")
          .property<&DisplayObject::scaleX, &DisplayObject::setScaleX>("scaleX")
          .property<&DisplayObject::scaleY, &DisplayObject::setScaleY>("scaleY")
          .property<&DisplayObject::skewX, &DisplayObject::setSkewX>("skewX")
          .property<&DisplayObject::skewY, &DisplayObject::setSkewY>("skewY")
          .property<&DisplayObject::rotation, &DisplayObject::setRotation>("rotation")
          .property<&DisplayObject::alpha, &DisplayObject::setAlpha>("alpha")
          .property<&DisplayObject::isVisible, &DisplayObject::setVisible>("visible")
          .property<&DisplayObject::isTouchable, &DisplayObject::setTouchable>("touchable")
          .property<&DisplayObject::name, &DisplayObject::setName>("name")
          .property<&DisplayObject::blendModeName, &DisplayObject::setBlendModeName>("blendMode")
          .property<&DisplayObject::clipY, &DisplayObject::setClipY>("clipY")
          .property<&DisplayObject::filter, &DisplayObject::setFilter>("filter");
  return type;
}
RT_CLASS(DisplayObject)

DisplayObject::DisplayObject() = default;
DisplayObject::~DisplayObject() = default;

void DisplayObject::onDispose() {
  if (_parent) _parent->forget(*this);
  _extras = nullptr;
  EventDispatcher::onDispose();
}

EventDispatcher* DisplayObject::parentDispatcher() const {
  return _parent;
}

std::string DisplayObject::blendModeName() const {
  return blendNames[static_cast<size_t>(_blendMode)];
}

void DisplayObject::setBlendModeName(const std::string& name) {
  const auto found = std::find(std::begin(blendNames), std::end(blendNames), name);
  _blendMode =
      found == std::end(blendNames) ? BlendMode::inherit : static_cast<BlendMode>(found - blendNames);
}

double DisplayObject::width() const {
  return bounds().width;
}

double DisplayObject::height() const {
  return bounds().height;
}

void DisplayObject::setWidth(double width) {
  const double before = _scaleX;
  setScaleX(1);
  const double natural = this->width();
  setScaleX(natural != 0 && std::isfinite(width) ? width / natural : before);
}

void DisplayObject::setHeight(double height) {
  const double before = _scaleY;
  setScaleY(1);
  const double natural = this->height();
  setScaleY(natural != 0 && std::isfinite(height) ? height / natural : before);
}

DisplayObject* DisplayObject::root() {
  DisplayObject* at = this;
  while (at->_parent) at = at->_parent;
  return at;
}

const DisplayObject* DisplayObject::root() const {
  return const_cast<DisplayObject*>(this)->root();
}

Stage* DisplayObject::stage() const {
  return root()->ownStage();
}

void DisplayObject::removeFromParent(bool dispose) {
  Ref<DisplayObject> keep(this);
  if (_parent) _parent->removeChild(*this, dispose);
  if (dispose) this->dispose();
}

Rect DisplayObject::bounds() const {
  return bounds(_parent);
}

void DisplayObject::refreshMatrix() const {
  if (_stale == allStale) {
    const double across = _scaleX * _flatX, down = _scaleY * _flatY;
    if (_rotation == 0 && _skewX == 0 && _skewY == 0) {
      _matrix.a = across, _matrix.b = 0, _matrix.c = 0, _matrix.d = down;
    } else {
      _matrix.a = across * std::cos(_rotation + _skewY);
      _matrix.b = across * std::sin(_rotation + _skewY);
      _matrix.c = -down * std::sin(_rotation + _skewX);
      _matrix.d = down * std::cos(_rotation + _skewX);
    }
  }
  _matrix.tx = _x - _pivotX * _matrix.a - _pivotY * _matrix.c;
  _matrix.ty = _y - _pivotX * _matrix.b - _pivotY * _matrix.d;
  _stale = 0;
}

void DisplayObject::setMatrix(const Matrix& matrix) {
  _x = matrix.tx, _y = matrix.ty;
  _pivotX = _pivotY = 0;
  _scaleX = std::hypot(matrix.a, matrix.b);
  _scaleY = std::hypot(matrix.c, matrix.d);
  const double along = std::atan2(matrix.b, matrix.a), down = std::atan2(-matrix.c, matrix.d);
  // What both axes share is a rotation, unless the picture is mirrored; the rest is skew.
  const bool isTurned = std::abs(std::remainder(along - down, 2 * M_PI)) < 1e-9;
  _rotation = isTurned ? along : 0;
  _skewX = isTurned ? 0 : down;
  _skewY = isTurned ? 0 : along;
  _stale = allStale;
}

Matrix DisplayObject::matrixTo(const DisplayObject* space) const {
  if (space == this) return {};
  Matrix matrix = this->matrix();
  for (const DisplayObject* at = _parent; at; at = at->_parent) {
    if (at == space) return matrix;
    matrix = at->matrix() * matrix;
  }
  return space ? space->matrixTo(nullptr).inverted() * matrix : matrix;
}

Point DisplayObject::localToGlobal(Point point) const {
  return matrixTo(nullptr).apply(point);
}

Point DisplayObject::globalToLocal(Point point) const {
  return matrixTo(nullptr).inverted().apply(point);
}

bool DisplayObject::mayHit(Point point, bool forTouch) const {
  if (isDisposed() || (forTouch && (!_visible || !_touchable))) return false;
  return !_extras || !_extras->isClipped || upright(_extras->clip).contains(point);
}

DisplayObject* DisplayObject::hitTest(Point point, bool forTouch) {
  return mayHit(point, forTouch) && bounds(this).contains(point) ? this : nullptr;
}

DisplayObject::Extras& DisplayObject::extras() {
  if (!_extras) _extras = std::make_unique<Extras>();
  return *_extras;
}

void DisplayObject::setClip(const Rect& rect) {
  extras().isClipped = true;
  extras().clip = rect;
}

void DisplayObject::clearClip() {
  if (_extras) _extras->isClipped = false;
}

const Rect* DisplayObject::clip() const {
  return _extras && _extras->isClipped ? &_extras->clip : nullptr;
}

double DisplayObject::clipY() const {
  return clip() ? clip()->y : 0;
}

void DisplayObject::setClipY(double y) {
  if (clip()) _extras->clip.y = y;
}

Rect DisplayObject::clipped(const Rect& bounds, const DisplayObject* space) const {
  return clip() ? bounds.clippedTo(matrixTo(space).bounds(upright(*clip()))) : bounds;
}

void DisplayObject::setMask(Ref<Image> image) {
  if (image || _extras) extras().mask = std::move(image);
}

Image* DisplayObject::mask() const {
  return _extras ? _extras->mask.get() : nullptr;
}

void DisplayObject::setFilter(Ref<ColorFilter> filter) {
  if (filter || _extras) extras().filter = std::move(filter);
}

ColorFilter* DisplayObject::filter() const {
  return _extras ? _extras->filter.get() : nullptr;
}

void DisplayObject::drawWithExtras(Painter& painter) {
  const Image* mask = _extras->mask.get();
  const ColorFilter* filter = _extras->filter.get();
  const bool isClipped = _extras->isClipped;
  if (mask && !mask->texture()) return;
  if (isClipped) painter.beginClip(_extras->clip);
  if (mask) painter.beginMask(*mask->texture(), mask->matrixOfTexture());
  if (const auto* glow = dynamic_cast<const GlowFilter*>(filter)) glow->shine(*this, painter);
  if (filter) painter.beginFilter(filter->matrix());
  draw(painter);
  if (filter) painter.endFilter();
  if (mask) painter.endMask();
  if (isClipped) painter.endClip();
}

}  // namespace rt
