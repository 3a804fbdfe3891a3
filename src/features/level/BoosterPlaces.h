#pragma once

#include <cstddef>

#include "model/level/LevelDef.h"

namespace match {

// The places for boosters, below the board and in the popup before a level, open one after the other.
struct BoosterPlaces {
  // The first level behind that one, by its numeric id, with more than so many boosters; 0 when there is
  // none.
  static int nextLevelWithMore(const LevelDef& level, bool isPregame, size_t count);
  // What a closed place says to whoever taps it.
  static std::string closedHint(const LevelDef& level, bool isPregame, size_t place);
};

}  // namespace match
