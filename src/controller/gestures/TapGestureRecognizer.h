#pragma once

#include "controller/gestures/GestureRecognizer.h"

namespace match {

// A finger that leaves about where it came down, whatever it did in between.
class TapGestureRecognizer : public GestureRecognizer {
 protected:
  void processTouchEnd(const rt::Touch& touch) override;
};

}  // namespace match
