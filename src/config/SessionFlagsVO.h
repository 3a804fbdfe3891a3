#pragma once

#include <string>

namespace match {

// What this run of the game does by itself, for developers and level designers.
struct SessionFlagsVO {
  // The player has been through the first tutorial.
  bool tutorialCompleted = false;
  // Levels are played by the game itself.
  bool aiMode = false;
  // Whole games without pictures, one after the other.
  bool aiManyMode = false;
  bool aiScoreCheckingMode = false;
  bool aiBonusMode = false;
  bool loadingAllLevels = false;
  bool showingAllLevels = false;
  bool playingAllLevels = false;
  bool soakingAllLevels = false;
  bool screenshottingAllLevels = false;
  int aiScoreCheckingTimes = 3;
  // 0 plays any valid move, 4 always the best.
  int aiLevel = 4;
  // Of the level open in the editor.
  std::string currentFileName;

  // Games are played for their figures, and nobody wins or loses anything by them.
  bool isCounting() const { return aiManyMode || aiScoreCheckingMode; }
};

}  // namespace match
