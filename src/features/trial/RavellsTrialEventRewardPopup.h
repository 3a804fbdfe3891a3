#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

// A chest of the trial. What lies in it is the player's already; a touch opens it, and it leaves by itself.
class RavellsTrialEventRewardPopup final : public EventPopup {
 public:
  RavellsTrialEventRewardPopup(std::vector<RewardDef> won, bool isGolden)
      : EventPopup("event_trial", {}), _won(std::move(won)), _isGolden(isGolden) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;

 private:
  void open();
  void showPrizes();

  const std::vector<RewardDef> _won;
  const bool _isGolden;
  bool _isOpen = false;
  rt::Ref<rt::Button> _chest;
  rt::Ref<rt::Container> _chest_idle, _chest_open, _rewards;
  rt::Ref<rt::TextField> _body;
  rt::Ref<RewardSpots> _prizes;
};

}  // namespace match
