#pragma once

#include <functional>

#include "view/GameSprite.h"

namespace match {

// A pastry bag that sweeps up the column of a piece, from below the screen to above it. It removes itself.
struct FrostingEffect {
  // `complete` comes 1.4 s later, unless the level was left. Phones and tablets show a smaller bag.
  static void start(ViewServices& services, GameSprite& sprite, bool isMobile = true,
                    std::function<void()> complete = {});
};

}  // namespace match
