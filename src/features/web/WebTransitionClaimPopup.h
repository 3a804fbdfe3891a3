#pragma once

#include "features/rewards/RewardsManager.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// A welcome to whoever comes from the browser, with gifts. They are the player's when it closes by its
// button; whoever is called away is welcomed in the next run.
class WebTransitionClaimPopup final : public BaseGamePopup {
 public:
  explicit WebTransitionClaimPopup(RewardsManager::Rewards rewards) : _promised(std::move(rewards)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  std::string getPopupName() const override { return "migration_mobile"; }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  void fill(rt::Container& slot, const RewardDef& reward) const;

  const RewardsManager::Rewards _promised;
  rt::Ref<rt::Container> _okBtn, _rewards;
};

}  // namespace match
