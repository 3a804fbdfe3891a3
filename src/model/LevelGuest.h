#pragma once

#include <string_view>

#include "model/level/LevelDef.h"

namespace match {

// A feature that takes part in levels: lives, a streak, an event, the season. It joins the MetaGame and from
// then on hears what happens, after those who joined before it. What one of them gets wrong costs nobody else
// anything.
class LevelGuest {
 public:
  virtual ~LevelGuest() = default;

  // ---- Its beginning and end
  virtual void attemptStarts(const LevelDef&) {}
  virtual void levelStarts(const LevelDef&) {}
  virtual void levelEnds(const LevelDef&, bool /*won*/) {}
  // One has done its work on the board, or was chosen before the level and has begun it.
  virtual void boosterUsed(std::string_view /*id*/) {}

  // ---- Lives, streaks and the profile
  // The first move of an attempt counts: a life is spent and the refill timer stops if lives were full, the
  // streak and the side map stand to be lost, an equipped medal is used up. When the game plays by itself
  // (`byPlayer` false) only the medal is.
  virtual void firstMoveMade(bool /*byPlayer*/) {}
  // The level is won: takes back all of that but the medal. When the game has ended in the turn that wins,
  // this and `bonusStarts` come with the next start.
  virtual void lifeReturned() {}
  // The level ends lost or was left. `moved` says whether it had cost a life; leaving some levels of the side
  // maps costs one all the same.
  virtual void attemptLost(const LevelDef&, bool /*moved*/) {}
  // The goals are met; what the moves left bring begins. The win as it stands now: `reportWin` tells its end.
  virtual void bonusStarts(const LevelDef&, int /*score*/, int /*stars*/, int /*movesLeft*/) {}
  virtual void reportWin(const LevelDef&, int /*score*/, int /*stars*/, int /*movesLeft*/) {}
  virtual void reportLoss(const LevelDef&) {}
  virtual void reportQuit(const LevelDef&, bool /*moved*/) {}
  // Ends what runs for the length of an attempt: streak, events and competitions take what was collected. The
  // level that was unlocked before the win tells a first win from a repeated one.
  virtual void levelWon(const LevelDef&, int /*collected*/, int /*unlockedBefore*/) {}
};

}  // namespace match
