/*
 * Takes a touch apart into its phases and keeps the points from which subclasses read a gesture. A
 * subclass calls recognize() when it is sure, which sends an event with copies of those points.
 */
#include "controller/gestures/GestureRecognizer.h"

namespace match {

void GestureRecognizer::process(const rt::Touch& touch, rt::DisplayObject& target) {
  if (_isRecognized) return;
  // A piece may have been drawn anew under the finger. It is still the same piece.
  _beginTarget = &target;
  if (touch.phase() == rt::TouchPhase::began) processTouchBegin(touch);
  if (touch.phase() == rt::TouchPhase::moved) processTouchMove(touch);
  if (touch.phase() == rt::TouchPhase::ended) processTouchEnd(touch);
}

// Here _isRecognized means deaf rather than successful: process() returns at once until start()
// clears it. The points go too, so that way() has nothing left of the old touch.
void GestureRecognizer::stop() {
  _isRecognized = true;
  _beginTarget = nullptr;
  _beginPoint = _endPoint = std::nullopt;
}

void GestureRecognizer::processTouchBegin(const rt::Touch& touch) {
  _beginPoint = touch.position();
}

void GestureRecognizer::processTouchMove(const rt::Touch& touch) {
  _endPoint = touch.position();
}

void GestureRecognizer::processTouchEnd(const rt::Touch& touch) {
  _endPoint = touch.position();
}

std::optional<rt::Point> GestureRecognizer::way() const {
  if (!_beginPoint || !_endPoint) return std::nullopt;
  return *_endPoint - *_beginPoint;
}

void GestureRecognizer::recognize(std::string_view type, Direction swipeDirection) {
  // Set before the event goes out, so the recognizer is already deaf while listeners run.
  _isRecognized = true;
  const rt::Ref<GestureEvent> gesture = rt::make<GestureEvent>();
  gesture->beginTarget = _beginTarget;
  gesture->beginPoint = _beginPoint;
  gesture->endPoint = _endPoint;
  gesture->swipeDirection = swipeDirection;
  send(type, *gesture);
}

void GestureRecognizer::send(std::string_view type, GestureEvent& gesture) {
  // The dispatcher is held weakly; once it's gone, gestures are dropped.
  if (_eventDispatcher) _eventDispatcher->dispatchEventWith(type, false, rt::Value(&gesture));
}

}  // namespace match
