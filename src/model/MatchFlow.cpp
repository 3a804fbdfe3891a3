// What follows a move: the mechanics take their turns, then the level is won, lost or goes on.

#include <algorithm>

#include "app/NotificationType.h"
#include "logic/BoardMoveMaker.h"
#include "model/BoardConfig.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "model/OutOfMovesAds.h"

namespace match {
namespace {

constexpr int NUM_FAILS_CAP = 5;

}  // namespace

void MatchManager::onMovePostComplete() {
  _multiplier = 1;
  _unlockedLevelId = _board.game().unlockedLevelId();
  if (_gameState == GameState::GAME_COMPLETE && !cheatWin) {
    if (endCountedGame()) return;
    winLevel(_board.level() ? _board.level()->scoreThreshold(_score) : 0, preBonusMoves);
    return endWonLevel(true);
  }
  for (const rt::Ref<LevelRequirementDef>& goal : _board.goals) {
    if (goal->type == LevelRequirementDef::Type::MOVE) goal->current = _move;
  }
  checkGameResult();
}

void MatchManager::checkGameResult() {
  if (_gameResultChecked || checkGameComplete()) return;
  if (std::exchange(swiped, false) && playing()) {
    _board.send(BoardEventType::VALID_MOVE_COMPLETE);
    _waitingValidMoveOrderFinish = true;
    return startAfterMoveOrder();
  }
  if (!_waitingValidMoveOrderFinish) onValidCompleteOrderFinish();
}

// Milk and creatures first; once they have been seen, belts and the other tiles; once those have, the result.
void MatchManager::startAfterMoveOrder() {
  _board.send(BoardEventType::VALID_MOVE_COMPLETE_MILK);
  _board.send(BoardEventType::VALID_MOVE_COMPLETE_SNAKE);
  continueOnceSeen(Wait::BEFORE_BELTS);
}

// The board has taken its next step by then, so that the order may go on while pieces fall into new gaps.
void MatchManager::continueOnceSeen(Wait next) {
  _wait = next;
  if (_board.presenter().isComplete()) return continueAfterMoveOrder();
  _board.events.on<&MatchManager::onAnimationComplete>(BoardEventType::ANIMATION_COMPLETE, *this);
}

void MatchManager::continueAfterMoveOrder() {
  const Wait reached = std::exchange(_wait, Wait::NONE);
  if (reached == Wait::BEFORE_BELTS) {
    _board.send(BoardEventType::VALID_MOVE_COMPLETE_CONVEYOR_BELT);
    _board.send(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY);
    continueOnceSeen(Wait::BEFORE_FINISH);
  } else if (reached == Wait::BEFORE_FINISH) {
    _board.send(BoardEventType::VALID_MOVE_COMPLETE_FINISHED);
    if (_waitingValidMoveOrderFinish) onValidCompleteOrderFinish();
  }
}

void MatchManager::onAnimationComplete() {
  _board.events.off<&MatchManager::onAnimationComplete>(BoardEventType::ANIMATION_COMPLETE, *this);
  continueAfterMoveOrder();
}

void MatchManager::onValidCompleteOrderFinish() {
  _waitingValidMoveOrderFinish = false;
  _board.send(BoardEventType::MOVE_COMPLETE);
  // What the mechanics did may have set off a cascade: its own end decides then.
  if (_gameResultChecked || !_board.presenter().isComplete()) return;
  if (checkGameComplete()) return;
  _board.game().turnEnds();
  if (checkGameFail()) return;
  checkAvailableMoves();
  checkGameFail();
}

bool MatchManager::checkGameComplete() {
  if (!simpleCheckGameComplete()) return false;
  _gameResultChecked = true;
  setGameState(GameState::GAME_COMPLETE);
  glazeBurst();
  return true;
}

// The bonus begins after the screen's banner; with no moves left there is no banner.
void MatchManager::glazeBurst() {
  preBonusScore = _score;
  preBonusMoves = moveLeft();
  if (const LevelDef& level = *_board.level(); !_board.flags().isCounting())
    _board.game().bonusStarts(level, _score, level.scoreThreshold(_score), preBonusMoves);
  _board.bus().on<&MatchManager::onEndGameBonusStart>(NotificationType::END_GAME_BONUS_START, *this);
  if (moveLeft() > 0) {
    _board.bus().dispatchEventWith(NotificationType::GLAZE_BURST, false,
                                   rt::Value::object({{"movesLeft", moveLeft()}}));
  } else {
    _board.bus().dispatchEventWith(NotificationType::END_GAME_BONUS_START);
  }
}

bool MatchManager::checkGameFail() {
  if (_gameState == GameState::SHUFFLE_FAIL) {
    _board.bus().dispatchEventWith(_board.flags().aiScoreCheckingMode ? NotificationType::REQUEST_START_GAME
                                                                      : NotificationType::FAIL_GAME);
    return !_board.flags().aiScoreCheckingMode;
  }
  const bool isOver = _gameState == GameState::GAME_OVER || (_board.limit && _board.limit->isComplete());
  if (!isOver) return false;
  _numFails = std::min(_numFails + 1, NUM_FAILS_CAP);
  if (ColorRegulator* regulator = _board.vlrPIDController.get(); regulator && regulator->enabled) {
    regulator->roundCount = _numFails;
  }
  OutOfMovesAds* ads = _board.game().outOfMovesAds();
  if (ads && _numFails == 1) ads->resetOOMShowLevelCount();
  // Decided before anyone hears of it, since an answer may continue the level at once.
  _gameResultChecked = true;
  setGameState(GameState::GAME_OVER);
  if (!endCountedGame()) sendBeforeFailGame();
  return true;
}

// One that is played for its figures: nobody celebrates or mourns. Whoever plays it in one go sees its end;
// else it comes later, for the board is in the middle of a step.
bool MatchManager::endCountedGame() {
  if (_board.flags().aiManyMode) return _board.paused = true;
  if (!_board.flags().aiScoreCheckingMode) return false;
  _board.presenter().delayedCall(0, _board, [this] { _board.aiFinishOneGame(); });
  return true;
}

void MatchManager::sendBeforeFailGame() {
  int total = 0, reached = 0;
  for (const rt::Ref<LevelRequirementDef>& goal : _board.goals) {
    total += goal->value;
    reached += goal->current;
  }
  const double completion = total > 0 ? static_cast<double>(reached) / total : 0;
  OutOfMovesAds* ads = _board.game().outOfMovesAds();
  const OutOfMovesOffer offer = OutOfMovesOffer::decide(ads, completion, _numFails, _offers);
  rt::Value types = rt::Value::list();
  for (const std::string& type : getFailTypes()) types.push(type);
  const bool isShown = ads && offer.showAds && ads->isVideoAvailable();
  _board.bus().dispatchEventWith(NotificationType::BEFORE_FAIL_GAME, false,
                                 rt::Value::object({{"types", types},
                                                    {"numfails", _numFails},
                                                    {"showAds", offer.showAds},
                                                    {"reason", offer.reason},
                                                    {"levelQualifies", offer.levelQualifies},
                                                    {"shouldShowAd", offer.shouldShowAd},
                                                    {"remainingObjectives", total - reached},
                                                    {"totalObjectives", total},
                                                    {"isPayer", ads && ads->isPayer()},
                                                    {"chance", offer.chance}}));
  if (isShown) ads->incrementOOMShowLevelCount();
}

std::vector<std::string> MatchManager::getFailTypes() const {
  std::vector<std::string> types;
  if (_board.limit && _board.limit->isComplete()) types.emplace_back("move");
  for (const GameObject* candle : GameObjectUtil::findAll(GameObjectType::CANDLE, _board)) {
    if (candle->turnsLeft() == 0) types.emplace_back("candle");
  }
  return types;
}

bool MatchManager::isCandleFail() const {
  const std::vector<std::string> types = getFailTypes();
  return std::find(types.begin(), types.end(), "candle") != types.end();
}

void MatchManager::checkAvailableMoves() {
  if (_gameState == GameState::GAME_COMPLETE || !_board.presenter().isComplete()) return;
  if (!_board.presenter().colorSplashersComplete() || _board.moveMaker().hasValidMove()) return;
  ++_noMoves;
  _board.send(BoardEventType::NO_MOVE);
}

// A booster's shuffle may find nothing on a board that can still be played: then play goes on.
void MatchManager::onShuffleFail() {
  if (!_board.moveMaker().hasValidMove()) setGameState(GameState::SHUFFLE_FAIL);
}

void MatchManager::winLevel(int stars, int movesLeft) {
  if (_board.level()) _board.game().reportWin(*_board.level(), _score, stars, movesLeft);
}

void MatchManager::endWonLevel(bool pausesBoard) {
  const bool wasInFiesta = _board.game().inEpicFiestaMap();
  _board.game().unlockNextLevel();
  _board.bus().dispatchEventWith(NotificationType::BEFORE_COMPLETE_GAME_SLIDER);
  if (_board.paused || !_board.level()) return;
  // A paused board hears nothing more, so that a level is won once only.
  if (pausesBoard) _board.paused = true;
  rt::Value goals = rt::Value::list();
  for (const rt::Ref<LevelRequirementDef>& goal : _board.goals) goals.push(rt::Value(goal));
  _board.bus().dispatchEventWith(
      NotificationType::COMPLETE_GAME, true,
      rt::Value::object({{"levelId", _board.level()->numericId},
                         {"score", _score},
                         {"inEpicFiesta", wasInFiesta || _board.game().inEpicFiestaMap()},
                         {"goals", goals}}));
}

void MatchManager::onLevelFail(rt::Event& event) {
  _oomAdsMovesActive = false;
  _gameResultChecked = true;
  endAttempt();
  setGameState(GameState::GAME_OVER);
  const LevelDef* level = _board.level();
  if (!level || level->numericId <= 0) return;
  if (event.data()["type"].text() == "quitButton") {
    _board.game().reportQuit(*level, _moved);
  } else {
    _board.game().reportLoss(*level);
  }
}

void MatchManager::onLevelEndFail() {
  if (_board.level()) _board.game().attemptLost(*_board.level(), _moved);
  onLevelEnd(false);
}

void MatchManager::onLevelEnd(bool won) {
  _board.onLevelEnd(won, _numFails, std::exchange(_oomAdsMovesActive, false), _noMoves);
  _numFails = 0;
  if (ColorRegulator* regulator = _board.vlrPIDController.get(); regulator && regulator->enabled) {
    regulator->roundCount = 0;
  }
  if (won && _board.level())
    _board.game().levelWon(*_board.level(), collectionEventObjectiveCollectAmount, _unlockedLevelId);
  endAttempt();
}

void MatchManager::endAttempt() {
  collectionEventObjectiveCollectAmount = 0;
  _trackingObstacles.clear();
}

// One more star: the score rises to the next one's threshold, and the win is reported again.
void MatchManager::onWatchedAd() {
  const LevelDef* level = _board.level();
  if (!level) return;
  auto next =
      std::find_if(level->scores.begin(), level->scores.end(), [this](int score) { return score > _score; });
  if (next != level->scores.end()) setScore(*next);
  winLevel(level->scoreThreshold(_score), preBonusMoves);
}

}  // namespace match
