/*
 * Lets the master draw one picture as large as the whole field, while cells under another master
 * name no picture of their own.
 */
#include "view/sprites/FieldSprite.h"

namespace match {

std::string FieldSprite::textureName() const {
  const GameObject* master = model() ? model()->findMaster() : nullptr;
  return master && master != model() ? "" : MatchSprite::textureName();
}

void FieldSprite::finalExplodeAnimation() {
  if (model()) {
    // A field three cells wide gives one cell. Position and pivot shift alike, so the picture
    // stays where it is.
    const double right = CELL * (model()->fieldWidth() - 1) / 2,
                 down = CELL * (model()->fieldHeight() - 1) / 2;
    setPosition(x() + right, y() + down);
    setPivot(pivotX() + right, pivotY() + down);
  }
  MatchSprite::finalExplodeAnimation();
}

rt::Ref<rt::DisplayObject> FieldSprite::createDisplayObjectByName(std::string_view name) {
  return createImage(name, CELL * model()->fieldWidth(), CELL * model()->fieldHeight());
}

}  // namespace match
