#pragma once

#include <string>

#include "model/level/LevelDef.h"

namespace match {

// What designers want to know of a level before anybody plays it. `layers` is what lies on the editor's
// board, which may be further than the level.
struct LevelChecks {
  // Setups that the game can't play as they are meant, a line each; empty when there are none.
  static std::string check(const LevelDef& level, const rt::Value& layers);
  static constexpr const char* NO_ERRORS = "No Errors Found!";

  // How much there is of what goals may ask for.
  static std::string countObjects(const LevelDef& level);
  // What the hits on each kind of piece are worth.
  static std::string scores();
};

}  // namespace match
