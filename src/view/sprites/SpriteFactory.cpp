#include "view/sprites/SpriteFactory.h"

#include "view/sprites/MatchSprite.h"

namespace match {

rt::Ref<GameSprite> SpriteFactory::createSprite(ViewServices& services, GameObject* model) {
  rt::Ref<GameSprite> sprite = rt::make<MatchSprite>(services, model);
  if (model) model->view = sprite;
  return sprite;
}

}  // namespace match
