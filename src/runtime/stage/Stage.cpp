#include "runtime/stage/Stage.h"

#include <algorithm>

#include "runtime/core/Failure.h"
#include "runtime/core/Numbers.h"

namespace rt {
namespace {

constexpr double shortSide = 640, longSide = 960;
// A finger rests when it has been down for so many seconds and has hardly moved, in points.
constexpr double restingTime = 0.5, restingWay = 10;

std::vector<Weak<DisplayObject>> pathFrom(DisplayObject* object) {
  std::vector<Weak<DisplayObject>> path;
  for (; object; object = object->parent()) path.emplace_back(object);
  return path;
}

}  // namespace

class Stage::Front : public Container {
 public:
  explicit Front(Stage& stage) : _stage(&stage) {}

 protected:
  Stage* ownStage() const override { return _stage.get(); }

 private:
  Weak<Stage> _stage;
};

Touch* Touch::on(const Event& event, const DisplayObject& object) {
  Touch* touch = event.data().instance<Touch>();
  if (!touch) return nullptr;
  const bool isOn = std::any_of(touch->_path.begin(), touch->_path.end(),
                                [&](const Weak<DisplayObject>& at) { return at.get() == &object; });
  return isOn ? touch : nullptr;
}

Touch* Touch::tapped(const Event& event) {
  Touch* touch = event.data().instance<Touch>();
  return touch && touch->_phase == TouchPhase::ended && !touch->_cancelled ? touch : nullptr;
}

const Class& Stage::type() {
  static const Class& type = Class::define<Stage>("rt.Stage", Container::type())
                                 .property<&Stage::stageWidth>("stageWidth")
                                 .property<&Stage::stageHeight>("stageHeight");
  return type;
}
RT_CLASS(Stage)

Stage::Stage(Clock& clock)
    : _clock(clock), _size{shortSide, longSide}, _pixels(_size), _front(make<Front>(*this)) {}
Stage::~Stage() = default;

void Stage::onDispose() {
  _front->dispose();
  Container::onDispose();
}

Point Stage::sizeFor(double width, double height) {
  const double little = std::min(width, height), large = std::max(width, height);
  if (little <= 0) return {shortSide, longSide};
  const double scale = little / large <= shortSide / longSide ? shortSide / little : longSide / large;
  return {rounded(width * scale), rounded(height * scale)};
}

void Stage::resize(int width, int height) {
  const Point pixels{static_cast<double>(width), static_cast<double>(height)};
  if (width <= 0 || height <= 0 || pixels == _pixels) return;
  // Everything moves away from under the finger, and its points before and after don't fit together.
  cancelTouch();
  _pixels = pixels;
  if (_isActive) fit();
}

void Stage::setActive(bool active) {
  if (std::exchange(_isActive, active) == active) return;
  if (active) {
    fit();
  } else {
    cancelTouch();
  }
}

void Stage::setPointSize(double size) {
  if (size <= 0 || size == _pointSize) return;
  cancelTouch();
  _pointSize = size;
  fit();
}

void Stage::fit() {
  const Point size = sizeFor(_pixels.x, _pixels.y) * (1 / _pointSize);
  if (size == _size) return;
  _size = size;
  dispatchEventWith("resize", false, Value::object({{"width", _size.x}, {"height", _size.y}}));
}

// Whether the next finger may take the place of the one that counts.
bool Stage::givesWay() const {
  return !_touchIsHeard || (!_touchHasMoved && _clock.seconds() - _touchBegan >= restingTime);
}

// Finds what lies under the finger, and where the finger is for it.
void Stage::aim(Touch& touch, Point pixel) {
  const Point point{pixel.x * _size.x / _pixels.x, pixel.y * _size.y / _pixels.y};
  DisplayObject* target = _front->hitTest(pixel);
  touch._position = touch._previous = target ? pixel : point;
  if (!target) target = hitTest(point);
  touch._path = pathFrom(target ? target : this);
}

void Stage::touch(TouchPhase phase, Point pixel, int finger) {
  if (isDisposed()) return;
  if (phase == TouchPhase::hover) {
    if (_touch) return;
    _hasHand = false;
    if (!_hover) _hover = make<Touch>();
    const std::vector<Weak<DisplayObject>> before = _hover->_path;
    aim(*_hover, pixel);
    _hover->_time = _clock.seconds();
    leave(*_hover, before);
    send(*_hover);
    return;
  }
  if (phase == TouchPhase::began) {
    if (_touch && finger != _finger && !givesWay()) return;
    cancelTouch();
    _touch = make<Touch>();
    _touch->_id = ++_lastId;
    _finger = finger;
    aim(*_touch, pixel);
    _touchStart = _touch->_position;
    _touchBegan = _clock.seconds();
    _touchHasMoved = false;
    // The root itself hears every touch, and is asked for none.
    _touchIsHeard = std::any_of(_touch->_path.begin(), _touch->_path.end() - 1,
                                [](const auto& at) { return at->hasEventListener("touch"); });
  } else {
    if (!_touch || finger != _finger) return;
    const DisplayObject* root = _touch->_path.empty() ? nullptr : _touch->_path.back().get();
    _touch->_previous = _touch->_position;
    _touch->_position =
        root == _front.get() ? pixel : Point{pixel.x * _size.x / _pixels.x, pixel.y * _size.y / _pixels.y};
    _touchHasMoved |= (_touch->_position - _touchStart).length() > restingWay;
  }
  Ref<Touch> touch = _touch;
  touch->_phase = phase;
  touch->_time = _clock.seconds();
  _touchIsFresh = true;
  if (phase == TouchPhase::ended) _touch = nullptr;
  send(*touch);
}

void Stage::cancelTouch() {
  if (Ref<Touch> touch = std::move(_touch)) {
    touch->_previous = touch->_position;
    touch->_phase = TouchPhase::ended;
    touch->_cancelled = true;
    touch->_time = _clock.seconds();
    send(*touch);
  }
}

void Stage::endHover() {
  if (!_hover) return;
  const std::vector<Weak<DisplayObject>> before = std::exchange(_hover->_path, {});
  leave(*_hover, before);
}

// To the target, wherever it is on the stage by now; else to the nearest of its ancestors that is still
// there.
void Stage::send(Touch& touch) {
  Ref<Touch> keep(&touch);
  for (size_t i = 0; i < touch._path.size(); ++i) {
    Ref<DisplayObject> listener(touch._path[i].get());
    if (!listener || listener->stage() != this) continue;
    if (i == 0) touch._path = pathFrom(listener.get());
    listener->dispatchEventWith("touch", true, Value(&touch));
    return;
  }
}

// Tells the object that the pointer has left, with a touch that isn't on it any more.
void Stage::leave(Touch& touch, const std::vector<Weak<DisplayObject>>& path) {
  if (path.empty()) return;
  Ref<DisplayObject> left(path.front().get());
  const bool isStillOn = std::any_of(touch._path.begin(), touch._path.end(),
                                     [&](const Weak<DisplayObject>& at) { return at.get() == left.get(); });
  if (left && !isStillOn && left->stage() == this) left->dispatchEventWith("touch", true, Value(&touch));
}

bool Stage::key(KeyEvent& event) {
  dispatchEvent(event);
  return !event.isDefaultPrevented();
}

void Stage::enterFrame(double seconds) {
  if (_touch && !_touchIsFresh) _touch->_phase = TouchPhase::stationary;
  _touchIsFresh = false;
  for (DisplayObject* root : {static_cast<DisplayObject*>(this), static_cast<DisplayObject*>(_front.get())}) {
    eachListener(*root, "enterFrame", [&](DisplayObject& at) {
      Failure::guard("a frame event", [&] { at.dispatchEventWith("enterFrame", false, seconds); });
    });
  }
}

bool Stage::drawFrame(Painter& painter) {
  painter.begin(static_cast<int>(_pixels.x), static_cast<int>(_pixels.y));
  painter.push({_pixels.x / _size.x, 0, 0, _pixels.y / _size.y});
  drawInto(painter);
  painter.pop();
  _front->drawInto(painter);
  return painter.end();
}

}  // namespace rt
