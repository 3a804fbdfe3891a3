#pragma once

#include "runtime/core/Timers.h"
#include "runtime/stage/Stage.h"

namespace match::kvo {

// Sends "triggered" when a finger rests in a place of the stage for long enough. A move or its end breaks
// that off.
class EasterEggTrigger : public rt::EventDispatcher {
 public:
  EasterEggTrigger(rt::Stage& stage, rt::Timers& timers);

  // In points of the stage; along its left edge at first.
  rt::Rect hotSpot;
  // In seconds.
  double delay = 3;

 private:
  void onTouch(rt::Event& event);

  rt::Timers& _timers;
  int _touch = -1;
  rt::Timers::Id _timer = 0;
};

}  // namespace match::kvo
