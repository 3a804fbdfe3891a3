#include "view/sprites/FieldSprite.h"

namespace match {

std::string FieldSprite::textureName() const {
  const GameObject* master = model() ? model()->findMaster() : nullptr;
  return master && master != model() ? "" : MatchSprite::textureName();
}

rt::Ref<rt::DisplayObject> FieldSprite::createDisplayObjectByName(std::string_view name) {
  return createImage(name, CELL * model()->fieldWidth(), CELL * model()->fieldHeight());
}

}  // namespace match
