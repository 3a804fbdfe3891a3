/*
 * Offers a free booster for a video before a level and hands it to the boosts popup. `offer`
 * decides which reward is shown, if any. On creation the button gives a reward that is already
 * won, listens to a video that is still playing, or simply waits for a press. Success leads to
 * `give` and failure to the inherited `fail`. What has been won is kept by the `AdFeatureManager`,
 * so a new button can pick it up.
 */
#include "features/ads/PregameVideo.h"

#include <algorithm>

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/level/popups/PopUpBoosts.h"
#include "model/types/BoosterType.h"
#include "runtime/render/ColorFilter.h"

namespace match {
namespace {

constexpr std::string_view PREGAME_ORIGIN = "playLevelPopup";
// The button turns grey.
constexpr double FADES = 0.9, GREY = -0.9;

}  // namespace

PregameVideo::PregameVideo(AdFeatureManager& ads, PopUpBoosts& boosts, std::string reward)
    : VideoGift(BoosterType::getStoreItemTextureName(reward), TextManager().getText("free_booster")),
      _ads(ads),
      _boosts(&boosts),
      _reward(std::move(reward)) {}

rt::Ref<PregameVideo> PregameVideo::offer(const LevelDef& level, PopUpBoosts& boosts, bool isAgain) {
  AdFeatureManager* ads = Singleton::instance().adFeatureManager();
  if (!ads) return nullptr;
  const std::string won = ads->currentPregameBoostReward();
  const rt::Value::List& places = level.pregame_boosters.items();
  // Nothing won must not count as a misfit, or there could be no first offer; hence the extra test
  // for an empty `won` below.
  const bool fits = std::any_of(places.begin(), places.end(),
                                [&won](const rt::Value& booster) { return booster.text() == won; });
  // What was won before another level may have no place in this one. It waits, and there is room for one.
  if (!won.empty() && !fits) return nullptr;
  // What is already won comes first, then the stored offer when the popup is shown again. A new
  // booster is asked for only when `won` is empty and `isAgain` is false.
  const std::string reward = !won.empty() ? won
                             : isAgain    ? ads->pregameOffer
                                          : ads->offerPregameBooster(level);
  return reward.empty() ? nullptr : rt::make<PregameVideo>(*ads, boosts, reward);
}

void PregameVideo::onCreated() {
  VideoGift::onCreated();
  on("triggered", *this, [this](rt::Event&) { play(); });
  // The video can outlast this button. The weak reference is empty then, and the callbacks do
  // nothing.
  const rt::Weak<PregameVideo> self(this);
  if (_ads.currentPregameBoostReward() == _reward) {
    give();
  } else if (_ads.adPlaying()) {
    _ads.setInsertedCallbacks([self] { self ? self->give() : void(); },
                              [self] { self ? self->fail() : void(); });
  }
}

void PregameVideo::play() {
  const rt::Weak<PregameVideo> self(this);
  _ads.playPregameBoosterVCV4(
      _reward, [self] { self ? self->give() : void(); }, [self] { self ? self->fail() : void(); },
      PREGAME_ORIGIN);
}

// At once, for the player may go on to the level before the button has turned grey.
void PregameVideo::give() {
  settle(false);
  // Read from the manager, and before the call below that uses the reward up.
  const std::string reward = _ads.currentPregameBoostReward();
  setPicture(BoosterType::getStoreItemTextureName(reward));
  // Without this the disabled button would also take its usual disabled alpha; here only the
  // filter is to show it.
  setAlphaWhenDisabled(1);
  const auto colours = rt::make<rt::ColorFilter>();
  setFilter(colours);
  UiKit::tweens().tween(*colours, FADES).to("saturation", GREY).owner(*this);
  Singleton& singleton = Singleton::instance();
  if (_boosts) _boosts->rewardSelectBoost(reward, singleton.adVideoManager()->videoServiceName());
  // With "MustPlayLevel" at 1 the booster is selected but not marked as used here, so `onCreated`
  // of a later button can find it with the manager and give it again.
  if (_ads.getPGBAdConfig()["MustPlayLevel"].integer() == 1) return;
  // It is the player's own, and isn't given again.
  _ads.reallyUsePregameBoosterReward(reward, true);
  singleton.saveNow();
}

}  // namespace match
