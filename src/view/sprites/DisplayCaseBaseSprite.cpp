#include "view/sprites/DisplayCaseBaseSprite.h"

#include "runtime/stage/Image.h"

namespace match {

void DisplayCaseBaseSprite::setSprite() {
  rt::Ref<rt::Texture> picture = texture("displaycase_bottom");
  if (!picture) return;
  const auto image = rt::make<rt::Image>(std::move(picture));
  image->setOwnSize(CELL, CELL);
  _spriteContainer->removeChildren(0, -1, true);
  _spriteContainer->addChild(image);
}

}  // namespace match
