#pragma once

#include <vector>

#include "runtime/stage/DisplayObject.h"

namespace rt {

enum class TouchPhase : uint8_t {
  hover,  // the pointer is over something, not pressed
  began,
  moved,
  stationary,  // still down, but at rest since the last frame; no event tells of it
  ended,       // also when it was cancelled
};

// A finger on the stage, or the pointer over it. It belongs to the object under it when it began, until it
// ends, wherever it goes. A "touch" event carries it; listeners ask for it with
//
//   if (Touch* touch = Touch::on(event, *this)) …
//
// and get none when the pointer has just left them.
class Touch : public Object {
 public:
  static Touch* on(const Event& event, const DisplayObject& object);
  // The touch when it has just ended as a tap on whatever listens, for all that is no button. What cancels a
  // touch, such as a phone that is turned, is no tap.
  static Touch* tapped(const Event& event);

  int id() const { return _id; }
  TouchPhase phase() const { return _phase; }
  bool isCancelled() const { return _cancelled; }
  // When it last changed, in seconds of the game's clock.
  double time() const { return _time; }
  // On the stage, now and at the event before.
  Point position() const { return _position; }
  Point previous() const { return _previous; }
  Point positionIn(const DisplayObject& space) const { return space.globalToLocal(_position); }
  Point previousIn(const DisplayObject& space) const { return space.globalToLocal(_previous); }
  // The deepest object that it belongs to; none once that is disposed.
  DisplayObject* target() const { return _path.empty() ? nullptr : _path.front().get(); }

 private:
  friend class Stage;

  int _id = 0;
  TouchPhase _phase = TouchPhase::hover;
  bool _cancelled = false;
  double _time = 0;
  Point _position, _previous;
  std::vector<Weak<DisplayObject>> _path;  // the target and its ancestors
};

}  // namespace rt
