#include "features/forgotten/LeaderBoardClaimReward.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/boosters/BoosterTooltip.h"
#include "features/forgotten/BoardPrize.h"
#include "runtime/stage/Touch.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr size_t MOST_REWARDS = 5;
// In seconds: once the wreath hangs, one after the other.
constexpr double FIRST_PRIZE = 0.6, NEXT_PRIZE = 0.15;

void popIn(rt::DisplayObject& tile, double delay) {
  tile.setScale(0);
  UiKit::tweens().tween(tile, 0.4).to("scale", 1).delay(delay).ease(rt::Ease::backOut);
}

// Each kind once, in the order in which they were drawn.
std::vector<BoosterTooltip::Entry> countKinds(const rt::Value& drawn) {
  std::vector<BoosterTooltip::Entry> kinds;
  for (const rt::Value& each : drawn.items()) {
    const std::string& type = each["type"].text();
    if (type.empty()) continue;
    const auto known =
        std::find_if(kinds.begin(), kinds.end(), [&](const auto& kind) { return kind.booster == type; });
    if (known == kinds.end())
      kinds.push_back({type, 1});
    else
      ++known->amount;
  }
  return kinds;
}

}  // namespace

const rt::Class& LeaderBoardClaimReward::type() {
  using Me = LeaderBoardClaimReward;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.LeaderBoardClaimReward", EventPopup::type())
          .fields<&Me::_greenBtn, &Me::_titleReward, &Me::_randomPointer>();
  return type;
}
RT_CLASS(LeaderBoardClaimReward)
USES_LAYOUT(LeaderBoardClaimReward, "LeaderboardRewardConfirmLayout", "place", "container_1", "container_5",
            "item", "amount", "description")

void LeaderBoardClaimReward::init(bool refresh) {
  buildEvent("LeaderboardRewardConfirmLayout", "");
  const std::string place = std::to_string(_prize.rank + 1);
  _titleReward->setText(StringUtil::replace(TextManager().getText("leaderboard_end_position"), {place}));
  dynamic_cast<rt::TextField&>(*_layoutSprite->find("place")).setText(place);
  _randomPointer->setVisible(false);

  const size_t count = std::min(_prize.rewards.size(), MOST_REWARDS);
  for (size_t i = 1; i <= MOST_REWARDS; ++i) {
    auto& container = dynamic_cast<rt::Container&>(*_layoutSprite->find(rt::join("container_", i)));
    container.setVisible(i == count);
    for (size_t place = 0; i == count && place < count; ++place) {
      auto& slot = dynamic_cast<rt::Container&>(*container.childAt(static_cast<int>(place)));
      showReward(slot, _prize.rewards[place]);
      if (!refresh) popIn(slot, FIRST_PRIZE + NEXT_PRIZE * static_cast<double>(place));
    }
  }
  // What it points at comes first.
  if (!refresh) popIn(*_randomPointer, FIRST_PRIZE + NEXT_PRIZE * static_cast<double>(count));
  _greenBtn->on("triggered", *this, [this](rt::Event&) {
    trackClick("green");
    closePopUp();
  });
  EventPopup::init(refresh);
  if (!refresh) throwConfetti(SCENE_MIDDLE);
}

void LeaderBoardClaimReward::openSound() {
  EventPopup::openSound();
  Sounds::playSound(Sounds::SOUND_LEVEL_WIN);
}

void LeaderBoardClaimReward::showReward(rt::Container& slot, const rt::Value& reward) {
  auto* place = slot.child("item");
  const auto picture = rt::make<rt::Image>(BoardPrize::picture(reward));
  DisplayUtils::movePivotToCenter(*picture);
  DisplayUtils::resizeToFitBox(place->width(), *picture);
  picture->setPosition(place->x(), place->y());
  slot.addChildAt(picture, slot.childIndex(*place));
  place->removeFromParent(true);

  const bool isPlain = reward["type"].text() == "unlimited_lives" || reward["description"];
  auto& amount = *slot.child<rt::TextField>("amount");
  amount.setText((isPlain ? "" : "+") + BoardPrize::amount(reward));
  amount.setVisible(reward["subtype"].text() != "costume");
  slot.child<rt::TextField>("description")->setText(BoardPrize::description(reward));
  if (reward["type"].text() == "random") explainRandom(slot, *picture);
}

// A tap tells which ones they are.
void LeaderBoardClaimReward::explainRandom(rt::Container& slot, rt::DisplayObject& picture) {
  const std::vector<BoosterTooltip::Entry> kinds = countKinds(_prize.drawn);
  if (kinds.empty()) return;
  const auto tooltip = rt::make<BoosterTooltip>(kinds);
  const rt::Point above = _layoutSprite->globalToLocal(slot.localToGlobal({0, -slot.height() / 3}));
  tooltip->setPosition(above.x, above.y);
  _layoutSprite->addChild(tooltip);
  _randomPointer->setVisible(true);
  _randomPointer->setPosition(above.x, above.y - _randomPointer->height() / 2);
  picture.on("touch", *this, [this, tooltip = tooltip.get()](rt::Event& event) {
    if (!rt::Touch::tapped(event)) return;
    _randomPointer->setVisible(false);
    tooltip->toggleTooltip();
  });
}

}  // namespace match
