#include "features/dailyRewards/DailyRewardCollectPopUp.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/dailyRewards/DailyReward.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view GOLD_CHEST = "GoldChest_day7";
constexpr double BELOW_TITLE = 72;
// In seconds: until the lid is up, from one thing to the next, and how long each flies.
constexpr double LID_UP = 1, NEXT_ITEM = 0.25, FLIGHT = 0.5;

}  // namespace

const rt::Class& DailyRewardCollectPopUp::type() {
  using Me = DailyRewardCollectPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DailyRewardCollectPopUp", BaseUiElement::type())
          .constructor<int, bool>()
          .fields<&Me::_chestHolder, &Me::_confetti, &Me::_collectBtn, &Me::_title, &Me::_comeback>();
  return type;
}
RT_CLASS(DailyRewardCollectPopUp)
USES_LAYOUT(DailyRewardCollectPopUp, "DailyRewardsCollectLayout", "frame", "items", "Items1", "Items2",
            "Items3", "Items4")

DailyRewardCollectPopUp::DailyRewardCollectPopUp(int day, bool isExplained)
    : _chest(Singleton::instance().dailyRewardManager()->chestOf(day)) {
  buildLayout("DailyRewardsCollectLayout");
  // The light reaches far beyond the frame, which lies where the calendar does.
  const rt::Rect frame = find("frame")->bounds(this);
  _layoutSprite->setPosition(_layoutSprite->x() - frame.x, _layoutSprite->y() - frame.y);
  // It grows out of the chest.
  const rt::Point chest{_layoutSprite->x() + _chestHolder->x(), _layoutSprite->y() + _chestHolder->y()};
  setPivot(chest.x, chest.y);
  setPosition(chest.x, chest.y);

  const rt::Value::List& rewards = Singleton::instance().dailyRewardManager()->rewardsOf(day).items();
  fillItems(rewards);
  _title->setText(titleText(rewards));
  _title->setAlpha(0);
  _confetti->setVisible(_chest == GOLD_CHEST);
  _collectBtn->setVisible(!isExplained);
  // The companion stands where the line has its place.
  if (isExplained) _comeback->setY(_title->y() + BELOW_TITLE);
  setTouchable(!isExplained);
  _collectBtn->on<&DailyRewardCollectPopUp::onCollect>("triggered", *this);

  if (auto* figures = DragonBoneAnimationManager::current()) {
    figures->queueEmbedSkeleton(std::string(CHEST_ANIMATION_NAME));
    figures->queueAtlas(std::string(CHEST_ANIMATION_NAME));
  }
  _animation = rt::make<DragonBoneObject>("Chests");
  if (_chest == GOLD_CHEST) _animation->setScale(1.3);
  _chestHolder->addChild(_animation);
  if (rt::Armature* armature = _animation->armature())
    armature->on("soundEvent", *this,
                 [](rt::Event& event) { Sounds::playSound(Sounds::keyOfClip(event.data().text())); });
  setVisible(false);
}

void DailyRewardCollectPopUp::fillItems(const rt::Value::List& rewards) {
  const size_t count = std::min<size_t>(rewards.size(), TOTAL_CONTAINERS);
  const std::string name = rt::join("Items", count);
  const auto& groups = dynamic_cast<rt::Container&>(*find("items"));
  DisplayUtils::showOnly(groups, name);
  const auto* group = groups.child<rt::Container>(name);
  for (size_t i = 0; group && i < count; ++i) {
    auto& slot = dynamic_cast<rt::Container&>(*group->childAt(static_cast<int>(i)));
    DailyReward::fillSlot(slot, rewards[i]);
    slot.setScale(0);
    _items.emplace_back(&slot);
  }
}

std::string DailyRewardCollectPopUp::titleText(const rt::Value::List& rewards) {
  const TextManager texts;
  std::string list;
  for (const rt::Value& reward : rewards) {
    std::string amount = DailyReward::amountText(reward);
    if (amount.starts_with('+')) amount.erase(0, 1);
    const std::string& kind = reward["bonusType"].text();
    std::string name;
    if (kind == "life")
      name = texts.getText("infinite_lives_general_no_time");
    else if (kind == "costume")
      name = texts.getText(reward["type"].text().find('_') == std::string::npos ? "costume_fullpage_title"
                                                                                : "random_costume_piece");
    else
      // A number stays with what it counts.
      name = amount + "\u00a0" + texts.getText("store_display_name_" + reward["type"].text());
    list = list.empty() ? name : StringUtil::replace(texts.getText("list_goes_on"), {list, name});
  }
  return StringUtil::replace(texts.getText("daily_rewards_collected"), {list});
}

void DailyRewardCollectPopUp::show() {
  rt::Tweens& tweens = UiKit::tweens();
  setVisible(true);
  setScale(0.1);
  tweens.tween(*this, 0.1).to("scale", 1).ease(rt::Ease::quadIn);
  _animation->play(_chest, 1);
  if (_confetti->isVisible()) {
    const double scale = _confetti->scale();
    _confetti->setScale(0);
    tweens.tween(*_confetti, FLIGHT).to("scale", scale).delay(LID_UP).ease(rt::Ease::backOut);
  }
  tweens.after(LID_UP, *this, [this] { popItems(); });
  showTime();
  on<&DailyRewardCollectPopUp::showTime>("enterFrame", *this);
}

// Out of the chest, each to its place. Nothing is named before.
void DailyRewardCollectPopUp::popItems() {
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(*_title, FLIGHT).to("alpha", 1);
  const rt::Point chest = _chestHolder->localToGlobal({0, -120});
  double wait = 0;
  for (const auto& item : _items) {
    const rt::Point place{item->x(), item->y()}, from = item->parent()->globalToLocal(chest);
    item->setPosition(from.x, from.y);
    tweens.tween(*item, FLIGHT).to("scale", 1).delay(wait).ease(rt::Ease::backOut);
    tweens.tween(*item, FLIGHT)
        .bent({(from.x + place.x) / 2, from.y - 120}, place)
        .delay(wait)
        .ease(rt::Ease::quadInOut)
        .onStart([] { Sounds::playSound(Sounds::SOUND_PIECE_FLYING); });
    wait += NEXT_ITEM;
  }
  tweens.after(wait + FLIGHT, *this, [this] { _isOpened = true; });
}

void DailyRewardCollectPopUp::showTime() {
  _comeback->setText(
      StringUtil::replace(TextManager().getText("daily_rewards_come_back"),
                          {Singleton::instance().dailyRewardManager()->getTimeLeftToDailyResetFormatted()}));
}

void DailyRewardCollectPopUp::onCollect() {
  UiKit::instance().bus.dispatchEventWith(NotificationType::DAILY_COLLECT_CLOSE_DAILY_POPUP);
}

void DailyRewardCollectPopUp::hide() {
  off<&DailyRewardCollectPopUp::showTime>("enterFrame", *this);
  setVisible(false);
}

}  // namespace match
