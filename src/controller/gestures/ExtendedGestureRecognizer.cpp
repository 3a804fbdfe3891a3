/*
 * Sends one and the same GestureEvent through a whole touch and changes its points in between, so
 * a listener has to copy what it wants to keep.
 */
#include "controller/gestures/ExtendedGestureRecognizer.h"

namespace match {

void ExtendedGestureRecognizer::stop() {
  _gesture = nullptr;
  GestureRecognizer::stop();
}

void ExtendedGestureRecognizer::processTouchBegin(const rt::Touch& touch) {
  const rt::Ref<GestureEvent> gesture = _gesture = rt::make<GestureEvent>();
  gesture->beginTarget = _beginTarget;
  gesture->beginPoint = touch.position();
  send(GestureEvent::SWIPE, *gesture);
}

void ExtendedGestureRecognizer::processTouchMove(const rt::Touch& touch) {
  const rt::Ref<GestureEvent> gesture = _gesture;
  if (!gesture) return;
  gesture->beginPoint = touch.position();
  send(GestureEvent::SWIPE, *gesture);
}

void ExtendedGestureRecognizer::processTouchEnd(const rt::Touch& touch) {
  const rt::Ref<GestureEvent> gesture = _gesture;
  if (!gesture) return;
  // Set before sending; the manager reads it after process() and then stops all its recognizers.
  _isRecognized = true;
  gesture->endPoint = touch.position();
  send(GestureEvent::SWIPE, *gesture);
}

}  // namespace match
