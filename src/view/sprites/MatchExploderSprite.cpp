/*
 * Puts a pulsing glow beneath the ordinary picture of a match sprite. The glow is made once and
 * then moved from picture to picture.
 */
#include "view/sprites/MatchExploderSprite.h"

#include "animation/MotionSteps.h"

namespace match {

// The glow outlives each picture, so that its breath never starts anew.
void MatchExploderSprite::setSprite() {
  // Taken out before the base class swaps the picture, then put back at index 0, so that it lies
  // below whatever was added.
  if (_effectImage) _effectImage->removeFromParent();
  MatchSprite::setSprite();
  if (!_effectImage) createGlowEffectBelowSprite();
  if (_effectImage) spriteContainer()->addChildAt(_effectImage, 0);
}

void MatchExploderSprite::createGlowEffectBelowSprite() {
  constexpr double SIZE = 1.6 * CELL;
  _effectImage = createImage("bigBang1PS", SIZE, SIZE);
  if (!_effectImage) return;
  _effectImage->setPivot(SIZE / 2, SIZE / 2);
  _effectImage->setPosition(HALF, HALF);
  _effectImage->setColor(0xABFCFB);
  _effectImage->setAlpha(0.8);
  const rt::Ref<rt::Timeline> breath = _services.engine.plain.timeline(*_effectImage);
  MotionSteps(*breath, *_effectImage).oscillate("scale", 0.2);
  breath->repeat(-1).play();
}

}  // namespace match
