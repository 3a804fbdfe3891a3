#pragma once

#include <functional>
#include <string>

#include "runtime/controls/Button.h"
#include "runtime/core/Value.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// One day of the calendar: a chest that waits, or what lay in it.
class DailyReward : public BaseUiElement {
 public:
  explicit DailyReward(int index = 1);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // It's today's, and a tap opens it.
  void setCanCollect(bool can);
  void setIsCollected(bool is);
  // Follows once the player has got what is in it.
  std::function<void()> openRewardsPopup;

  // Gives a reward's picture and amount to the "image" and the "qty" of a slot.
  static void fillSlot(rt::Container& slot, const rt::Value& reward);
  // "30 min", "+2"
  static std::string amountText(const rt::Value& reward);

 private:
  void onClaim();
  void showRewards();

  const int _index;
  rt::Ref<rt::Container> _dayContainer, _pastContainer, _rewardsContainer;
  rt::Ref<rt::Button> _claimButton;
};

}  // namespace match
