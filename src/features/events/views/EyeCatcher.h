#pragma once

#include "animation/MotionSteps.h"
#include "app/display/DisplayUtils.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "view/ViewServices.h"
#include "view/effect/GameEffectManager.h"

namespace match {

// What draws the eye in a popup, without end. Buttons have their place by then.
struct EyeCatcher {
  static void move(rt::DisplayObject& button, IdlePulse pulse = IdlePulse::BUTTON_PULSE) {
    if (pulse == IdlePulse::BUTTON_BOUNCE && !GameConfig::BUTTON_SHAKE) return;
    loop(button, pulse)->repeat(-1).play();
  }
  static void bounceThenMove(rt::DisplayObject& button) {
    if (!GameConfig::BUTTON_SHAKE) return move(button);
    const rt::Ref<rt::Timeline> bounce = loop(button, IdlePulse::BUTTON_BOUNCE);
    MotionSteps(*bounce, button).then([&button] { move(button); });
    bounce->play();
  }

  // Again and again, with up to `wait` seconds in between.
  static void glitter(rt::DisplayObject* place, double wait = 1.5,
                      const GameEffectManager::Sparkles& sparkles = {.size = 10, .xVar = 25, .yVar = 25}) {
    const ViewServices* view = Singleton::instance().viewServices();
    if (view && GameConfig::GENERAL_EFFECT_ENABLED)
      view->gameEffectManager->sparkleRepeat(place, wait, sparkles);
  }

 private:
  static rt::Ref<rt::Timeline> loop(rt::DisplayObject& button, IdlePulse pulse) {
    DisplayUtils::movePivotToCenter(button);
    rt::Ref<rt::Timeline> steps = UiKit::tweens().timeline(button);
    MotionSteps(*steps, button).idle(pulse);
    return steps;
  }
};

}  // namespace match
