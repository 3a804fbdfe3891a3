#pragma once

#include <optional>
#include <string_view>

#include "runtime/core/Geometry.h"

namespace match {

// The screen on which a level is played, for those who know only the board.
class LevelScreen {
 public:
  virtual ~LevelScreen() = default;

  // The level is loaded: its banner comes, and play begins when that has gone.
  virtual void showLevelStart() = 0;
  // Where that booster waits, on the stage; none when it isn't offered.
  virtual std::optional<rt::Point> getBoosterLocation(std::string_view /*booster*/) const { return {}; }

  // The player has taken the wager of a hard level, and gets the prize with a win at the first try.
  bool hardModeFirstTry = false;
};

}  // namespace match
