#pragma once

#include <algorithm>
#include <iterator>

#include "model/types/GameObjectType.h"

namespace match {

// Goals on these ask for no more than the board holds at its start.
inline constexpr GameObjectType COUNTED_GOALS[] = {GameObjectType::SUGAR,       GameObjectType::ROCK_CANDY,
                                                   GameObjectType::GLASS,       GameObjectType::COLOR_PIE,
                                                   GameObjectType::COLOR_PIE_5, GameObjectType::CANDY_CORN,
                                                   GameObjectType::LAVA_CAKE,   GameObjectType::BROWNIE_PLATE,
                                                   GameObjectType::CAGE,        GameObjectType::SODA};

inline bool isCountedGoal(GameObjectType type) {
  return std::find(std::begin(COUNTED_GOALS), std::end(COUNTED_GOALS), type) != std::end(COUNTED_GOALS);
}

}  // namespace match
