#pragma once

#include <cstddef>
#include <string>

#include "model/level/LevelDef.h"

namespace match {

// The places for boosters in the popup before a level open one after the other.
struct BoosterPlaces {
  // What a closed one says: the first level behind that one in which it's open. Empty when there is none.
  static std::string closedHint(const LevelDef& level, size_t place);
};

}  // namespace match
