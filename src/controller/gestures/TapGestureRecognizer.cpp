/*
 * Reports a tap when the finger lifts less than 50 from its start on both axes; a cancelled touch
 * is never a tap.
 */
#include "controller/gestures/TapGestureRecognizer.h"

#include <cmath>

namespace match {
namespace {

constexpr double TAP_MAX_DISTANCE = 50;

}  // namespace

void TapGestureRecognizer::processTouchEnd(const rt::Touch& touch) {
  GestureRecognizer::processTouchEnd(touch);
  const std::optional<rt::Point> moved = way();
  if (!moved || touch.isCancelled()) return;
  if (std::abs(moved->x) < TAP_MAX_DISTANCE && std::abs(moved->y) < TAP_MAX_DISTANCE)
    recognize(GestureEvent::TAP);
}

}  // namespace match
