#pragma once

#include <optional>

#include "view/GameSprite.h"

namespace match {

// A spoon flies to a piece, draws back and hits it. It removes itself.
struct SingleBlockBreakEffect {
  // In seconds: when the piece breaks, and when the spoon has gone.
  static constexpr double HIT = 1.2, LENGTH = 1.85;
  // `home` is a place on the stage; without one the spoon comes from below the board.
  static void start(ViewServices& services, const GameObject& target, std::optional<rt::Point> home);
};

}  // namespace match
