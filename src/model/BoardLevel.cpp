// The board's levels: loading, starting, ending, and playing one without a player.

#include <algorithm>

#include "app/NotificationType.h"
#include "logic/BoardMoveMaker.h"
#include "logic/BoardSwapper.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/BoardFactory.h"
#include "model/GameObject.h"
#include "model/IObjectiveManager.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// Swaps in a row that may come to nothing before a game without a player is given up.
constexpr int MAX_IDLE_MOVES = 10;
// Pieces that give moves can keep a game going for ever.
constexpr int MAX_MOVES = 1000;

}  // namespace

// Returns false when the base class refuses the level, before the rules or the pieces are touched.
// The goals' counts are cleared and randomColor is drawn before fillBoard, and the boosters are
// announced before the goal values are checked.
bool Board::loadLevel(LevelDef& level) {
  rt::Ref<LevelDef> whole = game().fullLevel(level);
  _dts = game().applyTuning(*whole);
  if (!AbstractBoard::loadLevel(*whole)) return false;
  _rules->silentMoveSet(0);
  _rules->resetState();
  shuffling = false;
  _rules->clearGoalsCurrent();
  randomColor = selectColor(getFinalColorSet(), random());
  fillBoard();

  for (const rt::Value& booster : pregameBoosters) {
    const std::string& type = booster["type"].text();
    if (type == "plus_extra_time") bus().dispatchEventWith(NotificationType::PLUS_EXTRA_TIME);
    if (type == "plus_extra_moves") bus().dispatchEventWith(NotificationType::PLUS_EXTRA_MOVES);
  }
  if (config().STREAKS_ENABLED) {
    for (const rt::Value& reward : game().streakRewards()) {
      if (reward["type"].text() == "plus_extra_moves")
        bus().dispatchEventWith(NotificationType::PLUS_EXTRA_MOVES_STREAK);
    }
  }
  checkGoalsValues();
  standardizeGoalsValues();
  game().levelLoaded(*_level);
  vlrPIDController = game().createRegulator(*_level);

  // While consent is pending the presenter hears nothing, yet the load still returns true;
  // onPolicyAccepted tells it later.
  if (game().isConsentPending()) {
    bus().on<&Board::onPolicyAccepted>(NotificationType::POLICY_ACCEPTED, *this);
  } else if (!flags().aiMode) {
    presenter().levelLoaded();
  }
  return true;
}

void Board::onPolicyAccepted() {
  bus().off<&Board::onPolicyAccepted>(NotificationType::POLICY_ACCEPTED, *this);
  if (!flags().aiMode) presenter().levelLoaded();
}

// Builds the pieces and layers, then all that reads the finished board.
void Board::fillBoard() {
  _containColorFilledObjects = false;
  _moveMaker->create(*_factory);
  // Managers forget the old board here but read the new one only in initManagers, since an init
  // such as ButtonManager's scans layers that must already be filled.
  resetManagers();
  _rules->reset();
  presenter().boardBuilt();
  initManagers();
  initPortals();
  initSpawners();
  initCollectors();
  forcedSpawnQueue = _level->forced_spawn_queue.items();
  _containColorFilledObjects = checkIfContainColorFilledObjects();
}

void Board::initManagers() {
  for (auto& [name, manager] : _objectiveManagers) manager->init();
}

void Board::resetManagers() {
  for (auto& [name, manager] : _objectiveManagers) manager->reset();
}

void Board::start() {
  if (!_level) return;
  game().attemptStarts(*_level);
  // The first call makes this 1 and starts the level; a second makes it 2, sets it back to 0 and
  // does nothing more, so a third would start again. onLevelEnd and both resets also return it to
  // 0.
  if (++_startCounter > 1) {
    _startCounter = 0;
    return;
  }
  game().levelStarts(*_level);
  // They note when the level began, and it may end while it settles.
  rt::Value figures = game().roundFigures(*_level, true, false);
  setThisMove(MoveType::MERGE);
  if (_level->replacedLevel) figures.set("replaced_level_id", rt::toText(_level->replacedLevel));
  game().trackEvent("ROUND_START", figures);
  startTimers();
}

void Board::onLevelEnd(bool won, int numFails, bool oomAdsActive, int noMoves) {
  if (!_level) return;
  if (vlrPIDController && vlrPIDController->enabled) vlrPIDController->reset(*this);
  _startCounter = 0;
  _glazeBurstCascades = 0;
  pregameBoosters.clear();
  standardizeGoalsValues();
  rt::Value figures = game().roundFigures(*_level, false, won);
  if (oomAdsActive) figures.set("OOMAdsActive", true);
  figures.set("noMoreMoves", noMoves);
  figures.set("failNum", numFails);
  // The exchange empties _dts, so ending again without a new load doesn't report it twice.
  if (_dts) figures.set("DTS", std::exchange(_dts, {}));
  if (_level->replacedLevel) figures.set("replaced_level_id", rt::toText(_level->replacedLevel));
  game().trackEvent("ROUND_END", figures);
  shuffling = false;
  endAiMoves();
  game().levelEnds(*_level, won);
}

void Board::reset() {
  // Holds a reference across the base class's reset, so that the level can be put back for
  // computer play.
  const rt::Ref<LevelDef> level = _level;
  AbstractBoard::reset();
  // Whoever plays level after level by itself goes on with the same one.
  if (flags().aiMode) _level = level;
  clearSelection();
  _matchTier = 0;
  // The last level may have been left in the middle.
  _startCounter = 0;
  stopTimers();
  hintEnabled = true;
  lastChanced = false;
  combinations = 0;
  // A completion still held from the old level would otherwise run when a shuffle animation ends,
  // in onShuffleAnimationComplete.
  _completionHeld = false;
  _matchCollector.clear();
  if (flags().aiMode) _shuffleCount = 0;
  send(BoardEventType::RESET);
  send(BoardEventType::CHANGE);
}

void Board::clear() {
  placement = nullptr;
  AbstractBoard::clear();
}

// Begins the loaded level again without loadLevel: the board is built anew, but no booster
// notifications are sent here and randomColor isn't drawn again.
void Board::resetForReplay() {
  AbstractBoard::resetForReplay();
  clearSelection();
  paused = false;
  shuffling = _completionHeld = false;
  _matchTier = _glazeBurstCascades = 0;
  combinations = 0;
  _startCounter = 0;
  _matchCollector.clear();
  if (vlrPIDController && vlrPIDController->enabled) vlrPIDController->reset(*this);
  // The first pieces take their colours from how far the level has come.
  _rules->silentMoveSet(0);
  _rules->resetState();
  if (_level) fillBoard();
  checkGoalsValues();
  standardizeGoalsValues();
  send(BoardEventType::RESET);
}

// Waiting with a button gains nothing.
bool Board::tapWhatIsReady() {
  const auto ready = std::find_if(objects().begin(), objects().end(),
                                  [](const rt::Ref<GameObject>& piece) { return piece && piece->tapable(); });
  if (ready == objects().end()) return false;
  // The copied reference keeps the piece alive through onTap, even if the tap takes it off the
  // board.
  rt::Ref<GameObject>(*ready)->onTap();
  presenter().settle();
  return true;
}

// Plays from start to report: taps what is ready, otherwise swipes, and settles after each so that
// the next choice sees a board at rest. Taps don't touch the idle count.
void Board::aiPlayOneGame() {
  start();
  _rules->setGameState(GameState::GAME_PLAYING);
  presenter().settle();
  int idle = 0;
  while (_rules->playing() && !_isEndless && idle < MAX_IDLE_MOVES && combinations < MAX_MOVES) {
    if (tapWhatIsReady()) continue;
    const BoardMoveMaker::Move move = _moveMaker->getAIMove(fractionRandom());
    if (!move) break;
    const int counted = combinations, waves = _waves;
    swipeObject(*move.first, *move.second, move.direction);
    presenter().settle();
    _longestTurn = std::max(_longestTurn, _waves - waves);
    // With idle at 9, a swipe that leaves combinations unchanged makes it 10 and ends the loop;
    // one that raises it starts again from 0.
    idle = combinations == counted ? idle + 1 : 0;
  }
  // Running out of moves, the limits and an endless board can all leave the loop with the state
  // still playing, which is then reported as lost.
  if (_rules->playing()) _rules->setGameState(GameState::GAME_OVER);
  aiFinishOneGame();
}

// The results are read before resetForReplay, which resets the rules and rebuilds the board. The
// event goes last, so a listener finds the board ready for another game.
void Board::aiFinishOneGame() {
  endAiMoves();
  aiResult = {};
  aiResult.won = _rules->gameState() == GameState::GAME_COMPLETE;
  if (aiResult.won) {
    aiResult.movesLeft = _rules->preBonusMoves;
  } else {
    for (const rt::Ref<LevelRequirementDef>& goal : goals) {
      // One entry for each goal, met or not: a value of 20 with 14 done adds 6. Only itemized
      // goals also count towards goalsLeft.
      aiResult.missing.push_back(goal->value - goal->current);
      if (goal->isItemizedGoal()) aiResult.goalsLeft += aiResult.missing.back();
    }
  }
  aiResult.score = _rules->score();
  aiResult.preBonusScore = _rules->preBonusScore;
  aiResult.shuffles = std::exchange(_shuffleCount, 0);
  aiResult.longestTurn = std::exchange(_longestTurn, 0);
  aiResult.isEndless = std::exchange(_isEndless, false);
  _rules->endAttempt();
  resetForReplay();
  send(BoardEventType::AI_FINISHED_ONE_GAME);
}

}  // namespace match
