/*
 * Starts a timer when a touch begins inside the hot spot and cancels it at that touch's next event
 * other than a hover, so "triggered" goes out after the whole delay only.
 */
#include "dev/kvo/EasterEggTrigger.h"

namespace match::kvo {

EasterEggTrigger::EasterEggTrigger(rt::Stage& stage, rt::Timers& timers)
    : hotSpot{0, 0, 100, stage.stageHeight()}, _timers(timers) {
  stage.on<&EasterEggTrigger::onTouch>("touch", *this);
}

void EasterEggTrigger::onTouch(rt::Event& event) {
  const auto* touch = event.data().instance<rt::Touch>();
  if (!touch || touch->phase() == rt::TouchPhase::hover) return;
  // Asked before the phase, so that whatever follows the start ends the wait.
  if (touch->id() == _touch) {
    _timers.cancel(std::exchange(_timer, 0));
    _touch = -1;
  } else if (touch->phase() == rt::TouchPhase::began && hotSpot.contains(touch->position())) {
    _touch = touch->id();
    _timer = _timers.after(delay, *this, [this] { dispatchEventWith("triggered"); });
  }
}

}  // namespace match::kvo
