#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "model/level/LevelDef.h"

namespace match {

// Which level offers boosters, and from which one on. The places in the popup before a level open one after
// the other.
struct BoosterPlaces {
  // What a closed one says: the first level behind that one in which it's open. Empty when there is none.
  static std::string closedHint(const LevelDef& level, size_t place);
  // Of a booster that none of the levels up to that one offers: the first that does. Empty for all others.
  static std::string notYetHint(std::string_view booster, int unlockedLevel);
};

}  // namespace match
