#pragma once

#include "runtime/core/EventDispatcher.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/DisplayObject.h"

namespace match {

// Jitters something for a moment and puts it back exactly where it stood. Two shakes of one object never add
// up: the later one ends the first.
class ShakeController : public rt::EventDispatcher {
 public:
  static constexpr std::string_view COMPLETE = "complete";

  ShakeController(rt::Tweens& tweens, rt::DisplayObject& target, rt::Ease ease = rt::Ease::quadInOut);

  // The jitter grows to its full strength within half of the time, and then it is over.
  ShakeController& shake(double time = 1, double ratioX = 10, double ratioY = 10,
                         bool cleanAfterComplete = false);
  void stop();
  // Takes the place where the target stands now as its home.
  ShakeController& storeState();
};

}  // namespace match
