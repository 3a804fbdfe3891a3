#pragma once

#include "controller/gestures/GestureRecognizer.h"

namespace match {

// Reports a drag as it goes: the same "swipe" again and again, from the moment that the finger comes down.
// `beginPoint` follows the finger; only the last one has an `endPoint`, and it comes even when the system
// took the finger away, so that nobody waits for the end of a stroke.
class ExtendedGestureRecognizer : public GestureRecognizer {
 public:
  void stop() override;

 protected:
  void processTouchBegin(const rt::Touch& touch) override;
  void processTouchMove(const rt::Touch& touch) override;
  void processTouchEnd(const rt::Touch& touch) override;

 private:
  rt::Ref<GestureEvent> _gesture;
};

}  // namespace match
