#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

// The wager on a hard level, before it and after the win. There is no way to decline: however it's closed,
// the game goes on with `next`.
class HardWagerPopup final : public EventPopup {
 public:
  using Mode = std::string_view;
  static constexpr Mode PROMPT_MODE = "prompt", CLAIM_MODE = "claim";

  HardWagerPopup(Mode mode, std::vector<RewardDef> won, Callback next);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event&) override {}
  void onStartGame() override;
  void onClosed() override;

 private:
  bool isWon() const { return _mode == CLAIM_MODE; }
  void onGreen();

  const Mode _mode;
  const std::vector<RewardDef> _won;
  Callback _next;
  rt::Ref<RewardSpots> _prizes;
  bool _isClaimed = false;

  rt::Ref<rt::Button> _greenButton;
  rt::Ref<rt::TextField> _greenText, _bodyText;
  rt::Ref<rt::Container> _behindDlgFx, _rewards;
  rt::Ref<rt::DisplayObject> _claimFx, _sparkleContainerClaim, _promptButtonPlace;
};

}  // namespace match
