#pragma once

#include "view/GameSprite.h"

namespace match {

// Marks all pieces of one colour: a ring, turning stars, and a rainbow that falls into each. It removes
// itself before the colour breaks.
struct SameColorBreakEffect {
  // In seconds.
  static constexpr double LENGTH = 1.6;
  static void start(ViewServices& services, const GameObject& tapped);
};

}  // namespace match
