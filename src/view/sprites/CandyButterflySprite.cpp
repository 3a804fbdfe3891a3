#include "view/sprites/CandyButterflySprite.h"

namespace match {

void CandyButterflySprite::doFlyAnimationTo(GameObject&, GameObject&, std::function<void()> landed) {
  landed();
}

}  // namespace match
