#pragma once

#include "controller/gestures/GestureRecognizer.h"

namespace match {

// Tells the way of a swipe after a few points already, so that the piece seems to stick to the finger. Only
// between the ways, where it would have to guess, it waits for more.
class Match3SwipeGestureRecognizer : public GestureRecognizer {
 protected:
  void processTouchMove(const rt::Touch& touch) override;
};

}  // namespace match
