#pragma once

#include "view/GameSprite.h"

namespace match {

// A rolling pin that crosses the whole screen along the row of a piece. It removes itself.
struct RollerEffect {
  static void start(ViewServices& services, GameSprite& sprite);
};

}  // namespace match
