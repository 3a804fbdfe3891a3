#include "view/Animation.h"

#include "view/GameSprite.h"

namespace match {

void Animation::addPosition(GameSprite& sprite, Cell cell, const MoveManner& manner) {
  if (Animation* current = sprite.animation(); current && current->type == AnimationType::POSITION) {
    current->positions.push_back(cell);
    return;
  }
  rt::Ref<Animation> move = create(AnimationType::POSITION);
  move->manner = manner;
  move->positions.push_back(cell);
  sprite.setAnimation(move);
}

}  // namespace match
