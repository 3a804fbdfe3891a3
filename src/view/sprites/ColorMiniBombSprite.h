#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// A berry that takes the colour of what breaks beside it, and bursts in that colour.
class ColorMiniBombSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  // Juice flies along its row and its column; without a colour there is none.
  void splatEffect();
};

}  // namespace match
