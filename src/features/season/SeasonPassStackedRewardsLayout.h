#pragma once

#include "features/season/SeasonPopup.h"

namespace match {

// The pass was bought late: all that was reached in its row by then, gathered by kind.
class SeasonPassStackedRewardsLayout final : public SeasonPopup {
 public:
  static constexpr int REWARDS_PER_ROW = 4;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void onClaim();

  rt::Ref<rt::Container> _rewardsScrollContainer;
  rt::Ref<rt::Button> _claimBtn;
};

}  // namespace match
