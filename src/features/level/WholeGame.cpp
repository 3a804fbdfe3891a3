#include "features/level/WholeGame.h"

#include "config/GameConfig.h"
#include "features/stars/StarManager.h"

namespace match {

WholeGame::WholeGame(Singleton& singleton)
    : _singleton(singleton), _questions(singleton.questions()), _user(*singleton.user()), _recorder(_user) {
  join(_recorder);
}

void WholeGame::levelLoaded(const LevelDef& level) {
  _user.previousBestScoreLevel = level.id();
  _user.previousBestScore = _user.getLevelScore(level.episode, level.game, level.event);
  _starsAtStake = _singleton.starManager()->starsAtStake(level);
}

// The bonus takes its time, and a player who has won may put the phone away.
void WholeGame::bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) {
  MetaGame::bonusStarts(level, score, stars, movesLeft);
  _singleton.saveNow();
}

// The win stands on the disk before anybody celebrates it. Whatever goes wrong here, the level ends.
void WholeGame::unlockNextLevel() {
  // Developers may play a level that they haven't reached.
  const bool isChosen = _user.previousBestScoreLevel == _user.currentLevel();
  rt::Failure::guard("the way to the next level", [&] {
    if (isChosen) _user.unlockAfterWin();
  });
  _singleton.saveNow();
}

rt::Value WholeGame::roundFigures(const LevelDef&, bool, bool won) {
  rt::Value figures = rt::Value::object();
  if (!GameConfig::SCORE_REMOVAL_ENABLED) return figures;
  figures.set("target_stars", _starsAtStake);
  if (!won) return figures;
  figures.set("stars_won", _starsAtStake);
  _singleton.starManager()->trackAddedStars(_starsAtStake);
  return figures;
}

void WholeGame::addBooster(std::string_view type, int amount) {
  _questions.addBooster("booster", type, amount);
}

}  // namespace match
