#pragma once

#include "controller/gestures/GestureRecognizer.h"

namespace match {

// Tells the way of a swipe after a few points already, so that the piece seems to stick to the finger. Only
// between the ways, where it would have to guess, it waits for more.
class Match3SwipeGestureRecognizer : public GestureRecognizer {
 public:
  // A shorter way isn't a swipe yet. Where one can't be taken back, a finger that trembles needs more.
  static constexpr double SWIPE_MIN_DISTANCE = 5, SURE_SWIPE_MIN_DISTANCE = 30;
  explicit Match3SwipeGestureRecognizer(double least = SWIPE_MIN_DISTANCE) : _least(least) {}

 protected:
  void processTouchMove(const rt::Touch& touch) override;

 private:
  const double _least;
};

}  // namespace match
