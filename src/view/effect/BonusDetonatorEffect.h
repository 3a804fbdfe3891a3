#pragma once

#include "view/GameSprite.h"

namespace match {

// A great bell swings over the middle of the board, and its sound goes out in waves of light. It removes
// itself.
struct BonusDetonatorEffect {
  // In seconds: when the stroke has passed over all of the board.
  static constexpr double LENGTH = 2.1;
  static void start(ViewServices& services);
};

}  // namespace match
