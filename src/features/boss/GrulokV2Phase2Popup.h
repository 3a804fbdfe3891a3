#pragma once

#include "features/boss/GrulokV2BasePopup.h"

namespace match {

// The duel: that it begins, that it's won, and that for coins it can begin anew.
class GrulokV2Phase2Popup final : public GrulokV2BasePopup {
 public:
  using Kind = GrulokV2View::Popup;
  explicit GrulokV2Phase2Popup(Kind kind);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void openSound() override;

 private:
  void showPrice();
  void onGo();
  void fightAgain();

  const Kind _kind;
  std::vector<RewardDef> _rewards;
  bool _isTaken = false;
  rt::Ref<rt::TextField> _tryAgainCost;
  rt::Ref<rt::Container> _rewardsContainer;
  rt::Ref<rt::DisplayObject> _claimFx;
};

}  // namespace match
