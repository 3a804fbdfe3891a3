#pragma once

#include "features/boss/GrulokV2BasePopup.h"

namespace match {

// The group against the boss: he has come, how far they are, that he is driven out, or that he isn't.
class GrulokV2Phase1Popup final : public GrulokV2BasePopup {
 public:
  using Kind = GrulokV2View::Popup;
  explicit GrulokV2Phase1Popup(Kind kind);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void openSound() override;
  void onExitCallback() override;

 private:
  struct Tier {
    RewardDef reward;
    int stars;
    bool isReached;
  };

  bool isIntro() const { return _kind == Kind::PHASE_ONE_INTRO; }
  bool hasPrize() const;
  void showStars(bool refresh) const;
  void showTiers();
  void showGift();
  void takeGift();
  void takePrizes();

  const Kind _kind;
  const int _stars, _goal;
  std::vector<Tier> _rewards;
  std::vector<RewardDef> _gift;
  // The player has pressed the button for it.
  bool _isTaken = false;

  rt::Ref<rt::Button> _claimFirstReward, _claimBtn;
  rt::Ref<rt::TextField> _amountToReach, _claimText, _outcome;
  rt::Ref<rt::Container> _meterContainer, _tiers, _rewardsContainer;
  rt::Ref<rt::DisplayObject> _claimFx;
};

}  // namespace match
