#pragma once

#include "features/forgotten/EndOfContentManager.h"
#include "features/map/LandAbove.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"

namespace match {

// The land of the forgotten levels: an island on which another attraction stands with each stage, how much
// time is left, and the next level.
class EndOfContentLand final : public LandAbove {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  double landHeight() const override { return 960; }
  rt::Point companionPlace() const override { return {_pomo_pos->x(), _pomo_pos->y()}; }
  rt::Point nextLevelOnStage() const override;
  bool offersLevel() const override;
  // Until its first stage of the visit has risen.
  bool takeNewStage() { return std::exchange(_isNew, false); }
  // Its board has ended, and with it the way to its levels.
  bool isOver() const { return _board->timeLeft() <= 0; }

 protected:
  void onCreated() override;

 private:
  bool _isNew = false;
  rt::Ref<EOCLeaderboardInstance> _board;
  rt::Ref<rt::Button> _playLevelBtn, _disableLevelBtn;
  rt::Ref<rt::TextField> _timer;
  rt::Ref<rt::Container> _stages, _stages_idle, _pomo_pos;
  rt::Ref<rt::DisplayObject> _clouds;
};

}  // namespace match
