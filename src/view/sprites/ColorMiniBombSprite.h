#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// A berry that takes the colour of what breaks beside it, and bursts in that colour.
class ColorMiniBombSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  bool showEffect(std::string_view name) override {
    if (name == "splat") splatEffect();
    return name == "splat";
  }
  // Juice flies along its row and its column; without a colour there is none.
  void splatEffect();
};

}  // namespace match
