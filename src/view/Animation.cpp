/*
 * Makes requests and fills in those built in steps: a way grows cell by cell, and a length is
 * shared out among its phases.
 */
#include "view/Animation.h"

#include "view/GameSprite.h"

namespace match {

Animation::Animation(AnimationType type) : type(type) {}

rt::Ref<Animation> Animation::create(AnimationType type) {
  return rt::make<Animation>(type);
}

void Animation::addPosition(GameSprite& sprite, Cell cell, const MoveManner& manner) {
  // A request of another type is replaced by the new way.
  if (Animation* current = sprite.animation(); current && current->type == AnimationType::POSITION) {
    current->positions.push_back(cell);
    return;
  }
  rt::Ref<Animation> move = create(AnimationType::POSITION);
  move->manner = manner;
  move->positions.push_back(cell);
  sprite.setAnimation(move);
}

void Animation::setLength(double seconds) {
  // A length of 3 gives 1.5 for each half and 1 for each third.
  length = seconds;
  // There and back, or in and out again.
  time = duration = seconds / 2;
  expendTime = holdTime = shrinkTime = seconds / 3;
}

}  // namespace match
