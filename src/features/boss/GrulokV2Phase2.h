#pragma once

#include <vector>

#include "features/boss/GrulokV2AbstractState.h"
#include "features/rewards/RewardDef.h"

namespace match {

class LevelDef;

// The second half: a duel on the boss's own map. Each level that is won there takes one of his lives, each
// lost one takes one of the companion's, and so does a level that the game's end has cut off. Whoever has
// lost may buy the duel anew, from its first level on.
class GrulokV2Phase2 final : public GrulokV2AbstractState {
 public:
  static constexpr int GRULOK_MAX_LIFE = 5, POMO_MAX_LIFE = 3;

  explicit GrulokV2Phase2(GrulokV2Context& context) : GrulokV2AbstractState(2, context) {}

  // ## What players see
  int grulokLives() const { return _grulokLives; }
  int pomoLives() const { return _pomoLives; }
  bool isWon() const { return is(COMPLETED) && _grulokLives <= 0; }
  // The one to play, from 1 on, and the furthest that was won.
  int currentLevel() const { return _currentLevel; }
  int unlockedLevel() const { return _unlockedLevel; }
  int lastEventLevelUnlocked() const { return _lastEventLevelUnlocked; }
  int numberOfTries() const { return _numberOfTries; }
  // Of each level that was won, in their order: {"episode", "game", "stars", "score"}.
  const rt::Value& levelStats() const { return _levelStats; }
  bool isLevelWon(int game) const;

  // ## What happens
  void setupState() override;
  void init() override;
  void startState() override;
  void levelStarts();
  void setInLevel(bool isIn);
  void updateState(const LevelDef& level, int stars, int score);
  void failLevel();
  // The player has come one level further.
  void addCurrentLevel(int game);
  bool canTryAgain() const { return is(FAILED) && getTimeLeft() > 0; }
  void tryAgain(int tries);
  std::vector<RewardDef> onClaimReward();
  void CheatSetGrulokLives(int delta);
  void CheatSetPomoLives(int delta);
  void CheatSetLevel(int current, int unlocked);
  void CheatResetPhase();

  rt::Value getData() const override;
  void recover(const rt::Value& data) override;

 protected:
  double expiry() const override;

 private:
  void reset();
  void losePomoLife();

  int _grulokLives = 0, _pomoLives = 0, _currentLevel = -1, _unlockedLevel = -1, _lastEventLevelUnlocked = 0,
      _numberOfTries = 0;
  // The last level that was begun is won, and has taken its life.
  bool _inLevel = false, _hasWon = false;
  rt::Value _levelStats = rt::Value::list();
};

}  // namespace match
