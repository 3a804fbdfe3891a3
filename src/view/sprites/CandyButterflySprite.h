#pragma once

#include <functional>

#include "view/sprites/MatchSprite.h"

namespace match {

// A butterfly that sits still on its cell. When it goes off it takes wing to whatever it breaks.
class CandyButterflySprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  // Called on the sprite of the butterfly that goes off, with that butterfly and the piece that it flies to.
  // The flight is on the queue, so the turn waits for it; `landed` comes with the arrival, after its burst.
  void doFlyAnimationTo(GameObject& source, GameObject& target, std::function<void()> landed);

 protected:
  std::string textureName() const override;
};

}  // namespace match
