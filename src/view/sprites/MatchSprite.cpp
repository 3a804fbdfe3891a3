#include "view/sprites/MatchSprite.h"

#include "config/GameConfig.h"
#include "model/MatchCombo.h"

namespace match {

void MatchSprite::onCreated() {
  GameSprite::onCreated();
  const GameObject* shown = model();
  if (shown && GameConfig::CREATE_POWERUP_ANIMATION_ENABLED && shown->data().instance<MatchCombo>())
    doPowerupCreateAnimation();
}

void MatchSprite::doPowerupCreateAnimation() {
  setAnimation(Animation::create(AnimationType::POWERUP));
}

std::string MatchSprite::textureName() const {
  return model() ? model()->textureName() : "";
}

rt::Ref<rt::DisplayObject> MatchSprite::createDisplayObjectByName(std::string_view name) {
  rt::Ref<rt::Texture> found = texture(name);
  if (!found) return nullptr;
  auto image = rt::make<rt::Image>(std::move(found));
  image->setOwnSize(CELL, CELL);
  return image;
}

void MatchSprite::setSprite() {
  if (!spriteContainer()) return;
  const std::string name = textureName();
  if (name.empty()) return;
  spriteContainer()->removeChildren(0, -1, true);
  _displayObject = createDisplayObjectByName(name);
  if (!_displayObject) return;
  _displayObject->setVisible(!hideDisplayObject);
  spriteContainer()->addChild(_displayObject);
}

}  // namespace match
