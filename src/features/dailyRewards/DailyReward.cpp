#include "features/dailyRewards/DailyReward.h"

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/boosters/UnlimitedBoosterManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {
namespace {

constexpr std::string_view LAYOUT = "DailyRewardsChestLayout";

}  // namespace

const rt::Class& DailyReward::type() {
  using Me = DailyReward;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DailyReward", BaseUiElement::type())
          .constructor<int>()
          .fields<&Me::_dayContainer, &Me::_pastContainer, &Me::_rewardsContainer, &Me::_claimButton>();
  return type;
}
RT_CLASS(DailyReward)
USES_LAYOUT(DailyReward, LAYOUT, "today", "later", "chests", "dayText", "CopperChest", "SilverChest",
            "GoldChest_day7", "rewards1", "rewards2", "rewards3", "rewards4")

DailyReward::DailyReward(int index) : _index(index) {
  buildLayout(LAYOUT);
  const std::string day = StringUtil::replace(TextManager().getText("daily_rewards_day"), {_index});
  for (rt::DisplayObject* text : findAll("dayText")) dynamic_cast<rt::TextField&>(*text).setText(day);
  DisplayUtils::showOnly(*_dayContainer->child<rt::Container>("chests"),
                         Singleton::instance().dailyRewardManager()->chestOf(_index));
  showRewards();
  _claimButton->on<&DailyReward::onClaim>("triggered", *this);
  setCanCollect(false);
  setIsCollected(false);
}

void DailyReward::setCanCollect(bool can) {
  _claimButton->setTouchable(can);
  _dayContainer->child("today")->setVisible(can);
  _dayContainer->child("later")->setVisible(!can);
  if (can)
    playMotions();
  else
    stopMotions();
}

void DailyReward::setIsCollected(bool is) {
  _dayContainer->setVisible(!is);
  _pastContainer->setVisible(is);
  _rewardsContainer->setVisible(is);
}

void DailyReward::showRewards() {
  const rt::Value::List& rewards = Singleton::instance().dailyRewardManager()->rewardsOf(_index).items();
  const std::string name = rt::join("rewards", rewards.size());
  DisplayUtils::showOnly(*_rewardsContainer, name);
  const auto* group = _rewardsContainer->child<rt::Container>(name);
  for (int i = 0; group && i < group->childCount(); ++i) {
    auto& slot = dynamic_cast<rt::Container&>(*group->childAt(i));
    const rt::Value& reward = rewards[static_cast<size_t>(i)];
    fillSlot(slot, reward);
    // Here a single thing needs no number.
    if (reward["quantity"].integer() == 1) slot.child("qty")->setVisible(false);
  }
}

void DailyReward::onClaim() {
  if (!Singleton::instance().dailyRewardManager()->sendRewardsToUser()) return;
  setCanCollect(false);
  setIsCollected(true);
  if (openRewardsPopup) openRewardsPopup();
}

void DailyReward::fillSlot(rt::Container& slot, const rt::Value& reward) {
  auto& picture = *slot.child<rt::Image>("image");
  DisplayUtils::showInBox(picture.width(), picture,
                          UiKit::instance().assets.getTexture(reward["rewardAsset"].text()));
  slot.child<rt::TextField>("qty")->setText(amountText(reward));
}

std::string DailyReward::amountText(const rt::Value& reward) {
  const std::string& kind = reward["bonusType"].text();
  const int quantity = reward["quantity"].integer();
  if (kind == "life") return BaseRewardElement::duration(60 * quantity);
  if (UnlimitedBoosterManager::isAnUnlimitedBooster(kind)) return BaseRewardElement::duration(quantity);
  return rt::join('+', quantity);
}

}  // namespace match
