/*
 * Shows one side's hearts from the side and the number of lives it was made with. On creation the
 * layout is chosen by side and each heart is switched to whole or broken. breakHeart comes later
 * and only plays an effect: the count is fixed, so the hearts' state stays as it was set up.
 */
#include "features/boss/GrulokV2DamageTracker.h"

#include "animation/MotionSteps.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "features/Singleton.h"
#include "features/map/MapElement.h"
#include "features/map/Pomo.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {

const rt::Class& GrulokV2DamageTracker::type() {
  using Me = GrulokV2DamageTracker;
  static const rt::Class& type = rt::Class::define<Me>("match.GrulokV2DamageTracker", BaseUiElement::type())
                                     .fields<&Me::_lives, &Me::_pomoPosition>();
  return type;
}
RT_CLASS(GrulokV2DamageTracker)
USES_LAYOUT(GrulokV2DamageTracker, "PomoDamageTracker", "0", "2")
USES_LAYOUT(GrulokV2DamageTracker, "GrulokDamageTracker", "0", "4")

void GrulokV2DamageTracker::onCreated() {
  BaseUiElement::onCreated();
  setTouchable(false);
  // Comes before setupLives, which goes through the children of _lives.
  buildLayout(_side == Side::POMO ? "PomoDamageTracker" : "GrulokDamageTracker");
  setupLives();
  // Its middle is that of the plate, whatever looks out above.
  const rt::DisplayObject& plate = *_layoutSprite->childAt(0);
  setPivot(plate.x(), plate.y());
  // In its costume.
  if (_pomoPosition) _pomoPosition->addChild(rt::make<Pomo>(std::string(MapElement::GRULOK_EVENT)));
}

void GrulokV2DamageTracker::setupLives() {
  // Hearts are found by name, not by their place among the children. With 2 lives, "0" and "1" are
  // whole and those from "2" on are broken; a number without a heart is passed over.
  for (int i = 0; i < _lives->childCount(); ++i)
    if (const auto* heart = _lives->child<rt::Container>(std::to_string(i)))
      DisplayUtils::showOnly(*heart, i < _shownLives ? "generic_heart" : "generic_broken_heart");
}

void GrulokV2DamageTracker::breakHeart() {
  // Names count from 0, so the number of lives left names the heart just lost: with 2 left it's
  // "2", which setupLives already shows as broken. If there's no such heart, nothing happens.
  auto* heart = _lives->child<rt::Container>(std::to_string(_shownLives));
  if (!heart) return;
  const rt::Ref<rt::Timeline> breaks = UiKit::tweens().timeline(*heart);
  MotionSteps(*breaks, *heart).curve("scale", 1.1, 0.5, 3).twitch(2, 0.2, 0.4);
  breaks->play();
  Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
      AnimationToolkit::animId(), *heart,
      {.emitter = ParticleName::tinySparklesBurstPS,
       .texture = ParticleName::whiteFlashCrossPS,
       .scale = 0.4});
}

}  // namespace match
