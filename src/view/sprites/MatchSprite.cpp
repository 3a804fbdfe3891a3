/*
 * Shows a board object as a single picture whose name comes from its model. Subclasses change the
 * name through textureName or the way it is built through createDisplayObjectByName, while
 * setSprite keeps the order: build, show, grey out, then set visibility. An object born from a
 * match also plays the powerup animation when created.
 */
#include "view/sprites/MatchSprite.h"

#include "assets/ParticleName.h"
#include "model/MatchCombo.h"

namespace match {

void MatchSprite::onCreated() {
  GameSprite::onCreated();
  const auto* match = model() ? model()->data().instance<MatchCombo>() : nullptr;
  if (!match || !GameConfig::CREATE_POWERUP_ANIMATION_ENABLED) return;
  // They don't burst but melt into this one.
  for (const rt::Ref<GameObject>& piece : match->matches) {
    // Switched off on the matched pieces, not on this sprite; a piece without a sprite is skipped.
    if (GameSprite* sprite = of(piece.get())) sprite->circleEffectOn = false;
  }
  doPowerupCreateAnimation();
}

void MatchSprite::doPowerupCreateAnimation() {
  setAnimation(Animation::create(AnimationType::POWERUP));
}

bool MatchSprite::showEffect(std::string_view name) {
  if (name != "dyeEffect") return false;
  const std::string drops = burst(
      {.emitter = ParticleName::splashPS, .texture = ParticleName::sphere, .scale = 0.65, .duration = 0.15},
      {x(), y()});
  rt::ParticleSystem* particles = _services.toolkit->getParticle(drops);
  // Without a tint for the colour the drops keep their own look, and the effect still counts as
  // shown.
  const ColorTint* tint = name2RGB(model()->color());
  if (particles && tint) AnimationToolkit::setParticlesColor(*particles, *tint);
  return true;
}

std::string MatchSprite::textureName() const {
  return model() ? model()->textureName() : "";
}

rt::Ref<rt::DisplayObject> MatchSprite::createDisplayObjectByName(std::string_view name) {
  return createImage(name);
}

void MatchSprite::setSprite() {
  const std::string name = textureName();
  // An empty name leaves the present picture as it is. A name without a picture goes further: show
  // gets null, and the steps that need a picture are skipped.
  if (name.empty()) return;
  _displayObject = createDisplayObjectByName(name);
  show(_displayObject);
  if (!_displayObject) return;
  if (!model()->board().isGameBoard()) greyOut();
  showOrHide();
}

void MatchSprite::setHideDisplayObject(bool isHidden) {
  _hideDisplayObject = isHidden;
  // The flag is kept even when there is no picture yet, because setSprite applies it to each new
  // one through showOrHide.
  if (_displayObject && model()) showOrHide();
}

void MatchSprite::showOrHide() {
  const GameObject& shown = *model();
  // An egg of its colour stands for the piece in it.
  const bool isEgg = shown.modifier() && shown.modifier()->type() == GameObjectType::SNAKE_EGG;
  _displayObject->setVisible(!_hideDisplayObject && !(isEgg && isCertainColor(shown.color())));
}

// Designers see by it which colours are still to be drawn: grey for any, dark for the level's own.
void MatchSprite::greyOut() {
  const GameObject& shown = *model();
  // RAINBOW is among the coloured kinds but is left out here, while CALAVERAS is let in by name.
  const bool isColored = (isAmong(shown.type(), COLORED) && shown.type() != GameObjectType::RAINBOW) ||
                         shown.type() == GameObjectType::CALAVERAS;
  if (!isColored || isCertainColor(shown.color())) return;
  const auto filter = rt::make<rt::ColorFilter>();
  filter->setSaturation(-1);
  if (shown.color() == MatchColor::RANDOM) filter->setBrightness(-0.5);
  _displayObject->setFilter(filter);
}

}  // namespace match
