#pragma once

namespace match {

// The screen on which a level is played, for those who know only the board.
class LevelScreen {
 public:
  virtual ~LevelScreen() = default;

  // The level is loaded: its banner comes, and play begins when that has gone.
  virtual void showLevelStart() = 0;

  // The player has taken the wager of a hard level, and gets the prize with a win at the first try.
  bool hardModeFirstTry = false;
};

}  // namespace match
