#pragma once

#include "view/GameSprite.h"

namespace match {

// A splash over a bubble maker that has wrapped a piece. It removes itself.
struct BubbleMakerEffect {
  static constexpr int NUM_BUBBLES = 8;

  static void start(ViewServices& services, GameSprite& sprite);
};

}  // namespace match
