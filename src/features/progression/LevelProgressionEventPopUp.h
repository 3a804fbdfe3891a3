#pragma once

#include "features/events/views/EventPopup.h"
#include "features/rewards/RewardDef.h"
#include "runtime/core/Log.h"
#include "runtime/text/TextField.h"

namespace match {

class LevelProgressionEventManager;

// The chests on the road: that there are some, what lies in one of them, and that one was reached.
class LevelProgressionEventPopUp final : public EventPopup {
 public:
  using State = std::string_view;
  static constexpr State EVENT_ON = "event_on", SHOW_REWARDS = "show_rewards",
                         CLAIM_REWARDS = "claim_rewards", ADD_TO_INVENTORY = "add_to_inventory";

  // `chest` is the look of the one that it's about.
  LevelProgressionEventPopUp(State state, int chest, std::vector<RewardDef> rewards,
                             Callback exitCallback = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return rt::join("LevelProgressionEventPopUp_", _state); }

 protected:
  void init(bool refresh = false) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onOverlay(rt::Event& event) override;

 private:
  void showRoad();
  // It was reached, and is the player's.
  bool isWon() const { return _state == CLAIM_REWARDS || _state == ADD_TO_INVENTORY; }
  void onGo();

  LevelProgressionEventManager& _manager;
  const State _state;
  const int _chest;
  const std::vector<RewardDef> _rewardsData;

  rt::Ref<rt::Button> _goButton;
  rt::Ref<rt::TextField> _goButtonText, _eventHeader, _eventBody, _timerText;
  rt::Ref<rt::Container> _rewards;
  rt::Ref<rt::DisplayObject> _timerContainer;
};

}  // namespace match
