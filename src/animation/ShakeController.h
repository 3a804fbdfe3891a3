#pragma once

#include "runtime/core/EventDispatcher.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/DisplayObject.h"

namespace match {

// Jitters something for a moment and puts it back exactly where it stood. Two shakes of one object never add
// up: the later one ends the first. Nobody need hold the controller while it shakes.
//
//   rt::make<ShakeController>(engine.plain, board)->shake(0.5, 16, 16, true);
class ShakeController : public rt::EventDispatcher {
 public:
  // At the end of every shake, unless its target went away.
  static constexpr std::string_view COMPLETE = "complete";

  ShakeController(rt::Tweens& tweens, rt::DisplayObject& target, rt::Ease ease = rt::Ease::quadInOut);

  // The jitter grows to its full strength within half of the time, and then it is over. With the last
  // argument this shake is the controller's only one.
  ShakeController& shake(double time = 1, double ratioX = 10, double ratioY = 10,
                         bool cleanAfterComplete = false);
  void stop();
  // Takes the place where the target stands now as its home.
  ShakeController& storeState();

 protected:
  void onDispose() override;

 private:
  rt::Point place() const { return {_target->x(), _target->y()}; }
  void jitter(double progress, double ratioX, double ratioY);

  rt::Tweens& _tweens;
  rt::Weak<rt::DisplayObject> _target;
  rt::Ease _ease;
  rt::Tween _tween;
  rt::Point _home, _placed;
  bool _cleansUp = false;
};

}  // namespace match
