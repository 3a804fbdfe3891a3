#pragma once

#include "controller/gestures/GestureEvent.h"
#include "runtime/stage/Touch.h"

namespace match {

// Tries to read one kind of gesture from a touch. Once it has, it sends the gesture as its manager's event
// and is deaf until the next touch. Kinds override the three steps, which by themselves only note where the
// finger came down and where it is.
class GestureRecognizer : public rt::Object {
 public:
  // `target` is what the touch was made on, or what is left around it.
  void process(const rt::Touch& touch, rt::DisplayObject& target);
  void start() { _isRecognized = false; }
  virtual void stop();
  bool isRecognized() const { return _isRecognized; }
  void setEventDispatcher(rt::EventDispatcher* dispatcher) { _eventDispatcher = dispatcher; }

 protected:
  virtual void processTouchBegin(const rt::Touch& touch);
  virtual void processTouchMove(const rt::Touch& touch);
  virtual void processTouchEnd(const rt::Touch& touch);

  // From where the finger came down to where it is; none for a touch whose beginning was missed.
  std::optional<rt::Point> way() const;
  // The gesture is known: nothing else comes of this touch.
  void recognize(std::string_view type, Direction swipeDirection = Direction::NONE);
  void send(std::string_view type, GestureEvent& gesture);

  rt::Weak<rt::DisplayObject> _beginTarget;
  std::optional<rt::Point> _beginPoint, _endPoint;
  bool _isRecognized = false;

 private:
  rt::Weak<rt::EventDispatcher> _eventDispatcher;
};

}  // namespace match
