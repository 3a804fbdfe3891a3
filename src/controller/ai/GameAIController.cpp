/*
 * Drives a run of computer games or level loads in step with the screen. start() begins a game or
 * opens a level, the end of either raises the counts, and then READY_FOR_LEVEL asks for another or
 * _numGames is set to _gameIndex, which ends the run. Delayed steps share one timer slot, so a new
 * one replaces the one that waits. The won and lost counts are static and outlast a single
 * controller.
 */
#include "controller/ai/GameAIController.h"

#include "app/Logging.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"

namespace match {
namespace {

// Until the screen has settled after a level, and until a picture of one is complete.
constexpr int NEXT_LEVEL_DELAY = 100, PICTURE_DELAY = 500;
constexpr int ALL_LEVELS = 1000;

bool goesThroughLevels(const SessionFlagsVO& flags) {
  return flags.loadingAllLevels || flags.playingAllLevels || flags.screenshottingAllLevels;
}

std::string describe(const AiGameResult& game, const std::string& level) {
  return game.won ? rt::join("AI won level ", level, " with ", game.movesLeft,
                             " moves left. Score: ", game.score, ". Prebonus: ", game.preBonusScore)
                  : rt::join("AI failed level ", level, " with ", game.goalsLeft,
                             " goals left. Score: ", game.score);
}

}  // namespace

GameAIController::GameAIController(Board& board, SessionFlagsVO& flags, Road& road, rt::Timers& timers)
    : _board(board), _flags(flags), _road(road), _timers(timers) {
  if (goesThroughLevels(flags)) _numGames = ALL_LEVELS;
  // Comes after the general limit, since taking pictures also goes through levels and would
  // otherwise keep that number.
  if (flags.screenshottingAllLevels) _numGames = road.getEpisodeLevelCount() + 1;
  // Playing all levels is left out because advanceLevel() counts those; hearing the board as well
  // would count them twice. Score checking listens in any case.
  const bool counts = flags.aiScoreCheckingMode ||
                      ((flags.aiManyMode || goesThroughLevels(flags)) && !flags.playingAllLevels);
  if (counts) board.events.on<&GameAIController::onGameFinished>(BoardEventType::AI_FINISHED_ONE_GAME, *this);
  board.bus().on(NotificationType::END_GAME_BONUS_START, *this, [](rt::Event&) { wipeSoakLoss(); });
}

void GameAIController::later(int milliseconds, rt::Timers::Call call) {
  _timers.cancel(_pending);
  // The slot is emptied before the call runs, so that the call can plan the next step itself and
  // requestLevel() sees that nothing is waiting.
  _pending = _timers.after(milliseconds / 1000.0, *this, [this, call = std::move(call)] {
    _pending = 0;
    call();
  });
}

void GameAIController::start() {
  if (!_flags.aiMode) return;
  // The order decides when several flags are set: playing all levels goes before loading or
  // picturing them, and these before many games. Plain AI mode just starts the board.
  if (_flags.playingAllLevels) {
    ++_gameIndex;
    _board.start();
  } else if (_flags.loadingAllLevels || _flags.screenshottingAllLevels) {
    showNextLevel();
  } else if (_flags.aiManyMode) {
    later(static_cast<int>(500 * GameConfig::CORE_SPEED), [this] { playOneGame(); });
  } else {
    _board.start();
  }
}

void GameAIController::showNextLevel() {
  ++_gameIndex;
  const std::string level = _road.currentLevel();
  // "1_5" is logged as episode 1, level 5. A name without an underscore is logged whole as the
  // episode, with an empty level.
  const size_t split = level.find('_');
  Logging::trace("loaded episode:", level.substr(0, split),
                 "   level:", split == std::string::npos ? "" : level.substr(split + 1),
                 "   level index:", _gameIndex);
  if (_road.nextLevel()) {
    _board.bus().dispatchEventWith(NotificationType::REQUEST_START_GAME);
    notifyReadyWithDelay(_flags.screenshottingAllLevels ? PICTURE_DELAY : NEXT_LEVEL_DELAY);
  } else {
    // No level follows, so the number of games is drawn down to the index. This must precede
    // FINISHED_ONE_GAME, whose listeners compare the two.
    _numGames = _gameIndex;
  }
  dispatchEventWith(FINISHED_ONE_GAME);
}

void GameAIController::playOneGame() {
  _timers.cancel(_pending);
  _board.aiPlayOneGame();
}

void GameAIController::notifyReadyWithDelay(int milliseconds) {
  later(milliseconds, [this] { dispatchEventWith(READY_FOR_LEVEL); });
}

void GameAIController::requestLevel() {
  // A step that is already waiting is left alone, so repeated requests neither push it back nor
  // bring the level twice.
  if (!_pending) notifyReadyWithDelay(NEXT_LEVEL_DELAY);
}

void GameAIController::advanceLevel(bool isWon) {
  // start() has raised the index to 1 for the first level of the run, so counts left by an earlier
  // run are dropped here, before this result is added.
  if (_gameIndex == 1) resetNums();
  ++(isWon ? _won : _lost);
  if (_road.nextLevel()) {
    notifyReadyWithDelay(NEXT_LEVEL_DELAY);
  } else {
    _numGames = _gameIndex;
  }
  dispatchEventWith(FINISHED_ONE_GAME);
}

void GameAIController::replay() {
  // With the other modes off, start() falls through to a plain board start, while score checking
  // keeps onGameFinished() counting.
  _flags.aiMode = _flags.aiScoreCheckingMode = true;
  _flags.aiManyMode = _flags.aiBonusMode = false;
  _flags.loadingAllLevels = _flags.playingAllLevels = false;
  _flags.screenshottingAllLevels = _flags.showingAllLevels = _flags.soakingAllLevels = false;
  _board.bus().dispatchEventWith(NotificationType::REQUEST_START_GAME);
  notifyReadyWithDelay(NEXT_LEVEL_DELAY);
}

void GameAIController::cancelAI() {
  // The listener goes first, so a game that still ends afterwards isn't added to the results.
  _board.events.off<&GameAIController::onGameFinished>(BoardEventType::AI_FINISHED_ONE_GAME, *this);
  _timers.cancel(_pending);
  _numGames = _gameIndex;
  dispatchEventWith(FINISHED_ONE_GAME);
}

void GameAIController::onGameFinished() {
  // The flags can change after the constructor has subscribed, so they are asked again here.
  if (!_flags.aiManyMode && !_flags.aiScoreCheckingMode && !goesThroughLevels(_flags)) return;
  ++_gameIndex;
  const AiGameResult& game = _board.aiResult;
  const std::string level = _road.currentLevel();
  // Another level is counted anew.
  if (std::exchange(_lastLevel, level) != level) resetNums();
  ++(game.won ? _won : _lost);
  if (game.won) wipeSoakLoss();
  _resultDesc = describe(game, level);
  Logging::trace(_resultDesc);
  _aiGameResults.add(game);
  // Counts down before it compares: with 3 times left, the first two games lead to a replay and
  // the third ends the run.
  --_flags.aiScoreCheckingTimes > 0 ? replay() : cancelAI();
}

}  // namespace match
