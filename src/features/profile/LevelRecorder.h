#pragma once

#include "features/profile/User.h"
#include "model/LevelGuest.h"

namespace match {

// Writes into the player's record how levels begin and end, and keeps count of wins in a row.
class LevelRecorder : public LevelGuest {
 public:
  explicit LevelRecorder(User& user) : _user(user), _record(user.services().record) {}

  void levelStarts(const LevelDef& level) override;
  void bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportWin(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportLoss(const LevelDef& level) override;
  void reportQuit(const LevelDef& level, bool moved) override;
  void attemptLost(const LevelDef& level, bool moved) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

 private:
  User& _user;
  const GSUser& _record;
};

}  // namespace match
