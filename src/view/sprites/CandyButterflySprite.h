#pragma once

#include <functional>

#include "view/sprites/MatchSprite.h"

namespace match {

// A butterfly with wings of its own to flap. On its cell it sits still; when it goes off, another one rises
// from it and flies to whatever it breaks.
class CandyButterflySprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  // Called on the sprite of the butterfly that goes off, with that butterfly and the piece that it flies to.
  // The flight is on the queue, so the turn waits for it; `landed` comes with the arrival, and with it a burst.
  void doFlyAnimationTo(GameObject& source, GameObject& target, std::function<void()> landed);
};

}  // namespace match
