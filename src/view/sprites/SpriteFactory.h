#pragma once

#include "view/GameSprite.h"

namespace match {

// Makes the sprite of a board object and links the two: a row in its table for each kind that has a class of
// its own.
class SpriteFactory {
 public:
  static rt::Ref<GameSprite> createSprite(ViewServices& services, GameObject* model);
};

}  // namespace match
