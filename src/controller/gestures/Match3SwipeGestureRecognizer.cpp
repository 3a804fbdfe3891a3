/*
 * Measures the way after every move and reports a swipe as soon as it's long enough for how clear
 * its direction is.
 */
#include "controller/gestures/Match3SwipeGestureRecognizer.h"

#include <cmath>

namespace match {
namespace {

constexpr double SWIPE_MIN_DISTANCE = 5, AMBIGUOUS_SWIPE_MIN_DISTANCE = 50;

// Ambiguous means that neither axis is at least twice the other. A way of (20, 15) is, and with
// length 25 it waits; (20, 5) isn't, and is a swipe already.
bool canRecognizeAsSwipe(rt::Point way) {
  const double across = std::abs(way.x), down = std::abs(way.y);
  const bool isAmbiguous = across < 2 * down && down < 2 * across;
  return std::hypot(across, down) > (isAmbiguous ? AMBIGUOUS_SWIPE_MIN_DISTANCE : SWIPE_MIN_DISTANCE);
}

Direction directionOf(rt::Point way) {
  if (std::abs(way.y) > std::abs(way.x)) return way.y > 0 ? Direction::S : Direction::N;
  return way.x > 0 ? Direction::E : Direction::W;
}

}  // namespace

void Match3SwipeGestureRecognizer::processTouchMove(const rt::Touch& touch) {
  GestureRecognizer::processTouchMove(touch);
  const std::optional<rt::Point> moved = way();
  if (moved && canRecognizeAsSwipe(*moved)) recognize(GestureEvent::SWIPE, directionOf(*moved));
}

}  // namespace match
