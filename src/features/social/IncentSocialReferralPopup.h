#pragma once

#include "runtime/stage/Image.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Offers something to who invites friends. It stays until somebody was invited, or the player closes it.
class IncentSocialReferralPopup final : public BaseGamePopup {
 public:
  // As `IncentSocialReferralManager::shownReward` has it; without, the layout's own reward is shown.
  explicit IncentSocialReferralPopup(rt::Value customData = {}) : _customData(std::move(customData)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void onInvite();

  const rt::Value _customData;
  rt::Ref<rt::Image> _rewardIcon;
  rt::Ref<rt::TextField> _rewardAmount;
  rt::Ref<rt::Button> _inviteButton;
};

}  // namespace match
