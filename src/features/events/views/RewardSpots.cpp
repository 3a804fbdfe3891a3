#include "features/events/views/RewardSpots.h"

#include <algorithm>

#include "animation/MotionSteps.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "config/GameConfig.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "runtime/core/Log.h"
#include "ui/widgets/BaseRewardElement.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// In seconds.
constexpr double NEXT_TILE = 0.15, APPEARS = 0.8, NEXT_FLIGHT = 0.11;
constexpr int FULL_HOUR = 3600;
// From one tile to the next where they land; so wide a row hides no face.
constexpr double LANDS_BESIDE = 120, WIDEST_ROW = 320;

std::string countOf(const RewardDef& reward, const RewardSpots::Amounts& amounts) {
  const int seconds = static_cast<int>(reward.quantity());
  // A costume's part is one of its kind.
  if (reward.type == "costume") return "";
  if (reward.type == "unlimited_lives")
    return amounts.hasLivesTime ? TimeFormat::formatTimeShowOnly(
                                      seconds, seconds < FULL_HOUR ? TimeFormat::MINUTES : TimeFormat::HOURS)
                                : "";
  return reward.time.count() != 0 ? BaseRewardElement::duration(seconds)
                                  : rt::join(amounts.sign, reward.amount);
}

rt::Ref<BaseRewardElement> tileOf(const RewardDef& reward, const RewardSpots::Amounts& amounts) {
  const auto tile = rt::make<BaseRewardElement>(reward.type, reward.amount);
  const std::string count = countOf(reward, amounts);
  // Without a number the picture has the tile for itself.
  const double size = tile->_rewardTexture->width() * (count.empty() ? 1.15 : 1);
  if (const auto picture = UiKit::instance().assets.getTexture(reward.imageName))
    DisplayUtils::showInBox(size, *tile->_rewardTexture, picture);
  if (count.empty()) tile->_rewardTexture->setY(tile->_rewardBg->y());
  tile->_rewardBg->setVisible(true);
  tile->_rewardCount->setText(count);
  return tile;
}

void crossOut(const BaseRewardElement& tile) {
  const auto grey = rt::make<rt::ColorFilter>();
  grey->setSaturation(-1);
  for (const auto& part : {tile._rewardBg, tile._rewardTexture}) part->setFilter(grey);
  tile._redCross->setVisible(true);
  tile._rewardCount->setVisible(false);
}

}  // namespace

RewardSpots::RewardSpots(const rt::Container& places, const std::vector<RewardDef>& rewards, Look look,
                         Amounts amounts) {
  const size_t count = std::min(rewards.size(), MAX_REWARDS_SHOW);
  const std::string name = rt::join("rewards_", count);
  DisplayUtils::showOnly(places, name);
  const auto* row = places.child<rt::Container>(name);
  for (size_t i = 0; row && i < count; ++i) {
    auto* spot = row->child<rt::Container>(rt::join("rew_", i));
    if (!spot) continue;
    const auto tile = tileOf(rewards[i], amounts);
    tile->setPivot(tile->width() / 2, tile->height() / 2);
    spot->addChild(tile);
    _spots.emplace_back(spot);
    if (look == Look::LOST)
      crossOut(*tile);
    else
      popIn(*spot, *tile, static_cast<int>(i), look == Look::WON);
  }
  if (_spots.empty() || look == Look::LOST) return;
  _isAppearing = true;
  const double last = NEXT_TILE * static_cast<double>(_spots.size() - 1);
  UiKit::tweens().after(last + APPEARS, *this, [this] { _isAppearing = false; });
}

void RewardSpots::popIn(rt::Container& spot, rt::DisplayObject& tile, int place, bool isWon) {
  const double delay = place * NEXT_TILE;
  tile.setAlpha(0);
  UiKit::tweens().tween(tile, APPEARS).to("alpha", 1).delay(delay);
  const rt::Ref<rt::Timeline> pops = UiKit::tweens().timeline(tile);
  MotionSteps(*pops, tile)
      .pause(delay)
      .oscillate("scale", 0.3, 0.5)
      .oscillate("scale", 0.15, 0.25)
      .oscillate("scale", 0.01, 0.05);
  pops->play();
  UiKit::tweens().after(delay, tile, [&spot] {
    Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
        AnimationToolkit::animId(), spot,
        {.emitter = ParticleName::tinySparklesBurstPS, .texture = ParticleName::whiteFlashCrossPS});
  });
  if (!isWon || !GameConfig::GENERAL_ANIMATION_ENABLED) return;
  UiKit::tweens().after(delay + APPEARS, tile, [&tile] {
    const rt::Ref<rt::Timeline> pulse = UiKit::tweens().timeline(tile);
    MotionSteps(*pulse, tile).oscillate("scale", 0.045, 1.8);
    pulse->repeat(-1).play();
  });
}

void RewardSpots::flyTo(rt::Point end, double scale) const {
  const auto count = static_cast<double>(_spots.size());
  const double size = std::min(1.0, WIDEST_ROW / (LANDS_BESIDE * count)) * scale, step = LANDS_BESIDE * size;
  double delay = 0, shift = -step * (count - 1) / 2;
  for (const rt::Ref<rt::Container>& spot : _spots) {
    const rt::Point place = spot->parent()->globalToLocal(end) + rt::Point{shift, 0};
    const rt::Ref<rt::Timeline> flight = UiKit::tweens().timeline(*spot);
    flight->wait(delay);
    flight->tween(*spot, 0.35).to("y", spot->y() - 20).ease(rt::Ease::quadInOut);
    flight->tween(*spot, 0.25).to("x", place.x).to("y", place.y).to("scale", size).ease(rt::Ease::quadInOut);
    flight->play();
    delay += NEXT_FLIGHT;
    shift += step;
  }
}

}  // namespace match
