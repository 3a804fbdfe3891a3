#include "features/events/views/EventPopup.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "view/ViewServices.h"

namespace match {

const rt::Class& EventPopup::type() {
  static const rt::Class& type = rt::Class::define<EventPopup>("match.EventPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(EventPopup)

void EventPopup::displayPopUp(Callback actionCallback, TweenMotion tweenMotion, Overlay overlay, bool pause) {
  withPriority();
  BaseGamePopup::displayPopUp(std::move(actionCallback), std::move(tweenMotion), std::move(overlay), pause);
}

void EventPopup::prepare(Call ready) {
  FolderAssetLoader* loader = UiKit::instance().loader;
  if (!loader) return ready();
  loader->enqueuePermanentScenes({_scene});
  loader->loadScenes(*this, std::move(ready));
}

void EventPopup::buildEvent(std::string_view layoutName, std::string_view state) {
  buildLayout(layoutName);
  for (rt::DisplayObject* states : _layoutSprite->findAll("states"))
    DisplayUtils::showOnly(dynamic_cast<rt::Container&>(*states), state);
}

rt::Ref<LoaderMeter> EventPopup::addMeter(rt::Container& place, const std::string& name, double progress) {
  const auto meter = rt::make<LoaderMeter>(true, "", name + "_progress_fill", name + "_progress_mask");
  meter->update(std::clamp(progress, 0.0, 1.0));
  place.addChild(meter);
  return meter;
}

void EventPopup::tellKnownPart(const std::vector<RewardDef>& won, bool areGiven) const {
  rt::DisplayObject* line = _layoutSprite->find("partAgain");
  const CostumeManager* costumes = CostumeManager::current();
  const auto isKnown = [&](const RewardDef& reward) {
    return areGiven ? costumes->hasComeAgain(reward.content) : costumes->hasPart(reward.content);
  };
  if (line)
    line->setVisible(costumes && costumes->energy().globalEnergyEnabled() &&
                     std::any_of(won.begin(), won.end(), isKnown));
}

void EventPopup::onExit() {
  trackClick("exit");
  closePopUp(_exitCallback);
}

void EventPopup::celebrate(const RewardSpots& prize, const rt::DisplayObject& place, double scale) {
  constexpr double CONFETTI = 0.9, APPLAUSE = 2.2;
  rt::Tweens& tweens = UiKit::tweens();
  Sounds::playSound(Sounds::SOUND_LEVEL_WIN);
  Sounds::playSound(Sounds::SOUND_EXPLOSION);
  tweens.after(APPLAUSE, *this, [this] {
    trackClick("green");
    closePopUp();
  });
  if (prize.isAppearing()) return;
  const rt::Point end = place.localToGlobal({0, 0});
  prize.flyTo(end, scale);
  if (GameConfig::GENERAL_EFFECT_ENABLED)
    tweens.after(CONFETTI, *this, [this, end] {
      throwConfetti(globalToLocal(end), true);
      Sounds::playSound(Sounds::SOUND_PINATA_GRANDE_BREAK, 0, true, false, 0.5);
    });
}

void EventPopup::throwConfetti(rt::Point place, bool isInFront) {
  constexpr rt::ParticleSettings::Color COLOURS[] = {
      {1, 0, 1, 0.8}, {1, 0, 0, 0.8}, {1, 1, 0, 0.8}, {0, 1, 0, 0.8}, {0, 0, 1, 0.8}};
  for (const auto& colour : COLOURS) {
    const auto scraps = Singleton::instance().viewServices()->toolkit->addParticleEffect(
        *this, {.color = colour, .place = place, .startSize = isInFront ? 20.0 : 30.0});
    if (isInFront) setChildIndex(*scraps, childCount() - 1);
  }
}

}  // namespace match
