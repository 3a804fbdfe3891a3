#pragma once

#include "view/GameSprite.h"

namespace match {

// Chocolate that drips off a lava cake as it lets its pieces go. It removes itself.
struct LavaCakeDripEffect {
  static void start(ViewServices& services, GameSprite& sprite);
};

}  // namespace match
