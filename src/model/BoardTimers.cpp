// Hints, the glass's sheen, the computer's own moves, and the shuffle of a board without a move.

#include "logic/BoardMoveMaker.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "runtime/core/Timers.h"

namespace match {
namespace {

constexpr double AI_MOVE_TIME = 0.001;
constexpr double SHEEN_TIME = 5;
constexpr double SHEEN_STAGGER = 0.05;

}  // namespace

// For each level anew, since their periods are settings.
void Board::createTimers() {
  disposeTimers();
  rt::Timers* timers = _surroundings.timers;
  if (!timers) return;
  _hintTimer =
      rt::make<rt::Timer>(*timers, config().HINT_TIME_MILLISECONDS / 1000.0, 0, [this] { onHint(); });
  if (!config().GLASS_AUTO_SHEEN_ENABLED) return;
  _glassTimer = rt::make<rt::Timer>(*timers, SHEEN_TIME, 0, [this] { onGlassSheen(); });
}

void Board::disposeTimers() {
  for (rt::Ref<rt::Timer>* timer : {&_hintTimer, &_glassTimer}) {
    if (*timer) (*timer)->dispose();
    *timer = nullptr;
  }
}

void Board::startTimers() {
  if (flags().aiManyMode) return;
  if (flags().aiMode) {
    endAiMoves();
    if (!_surroundings.timers) return;
    _aiTimer = rt::make<rt::Timer>(*_surroundings.timers, AI_MOVE_TIME, 0, [this] { onAiMove(); });
    _aiTimer->start();
    return;
  }
  createTimers();
  if (_glassTimer) _glassTimer->start();
  if (_hintTimer) _hintTimer->start();
}

void Board::stopTimers() {
  if (_hintTimer) _hintTimer->reset();
  if (_glassTimer) _glassTimer->reset();
}

// The next hint comes a full while after the board last moved.
void Board::restartTimer() {
  rt::Timer* timer = flags().aiMode ? _aiTimer.get() : _hintTimer.get();
  if (!timer || flags().aiManyMode) return;
  timer->reset();
  timer->start();
}

void Board::endAiMoves() {
  if (!_aiTimer) return;
  _aiTimer->dispose();
  _aiTimer = nullptr;
  _startCounter = 0;
}

void Board::onHint() {
  if (!presenter().isComplete() || !_rules->playing() || !hintEnabled || game().isBoosterActive()) return;
  if (const BoardMoveMaker::Move move = _moveMaker->getRandomMove())
    presenter().hint(*move.first, *move.second);
}

// Runs from the top left to the bottom right.
void Board::onGlassSheen() {
  if (!presenter().isComplete()) return;
  for (const rt::Ref<GameObject>& glass : layer(Layer::GLASS)) {
    if (!glass || glass->type() != GameObjectType::GLASS) continue;
    presenter().shine(*glass, SHEEN_STAGGER * (glass->xGrid() + height() - glass->yGrid() - 1));
  }
}

double Board::fractionRandom() const {
  return (4 - flags().aiLevel) / 4.0;
}

void Board::onAiMove() {
  if (interactable()) {
    if (const BoardMoveMaker::Move move = _moveMaker->getAIMove(fractionRandom())) {
      swipeObject(*move.first, *move.second, move.direction);
    }
  }
  const GameState state = _rules->gameState();
  if (state == GameState::GAME_COMPLETE || state == GameState::GAME_OVER) endAiMoves();
  // The rules see to those that are counted, and in a soak the usual popups follow, which look at the board.
  if (state == GameState::GAME_OVER && !flags().aiScoreCheckingMode && !flags().soakingAllLevels)
    aiFinishOneGame();
}

void Board::onNoMove() {
  const bool found = _moveMaker->shuffle();
  // Where nobody looks on, nobody shows it either.
  if (!flags().aiManyMode) {
    shuffling = true;
    events.send({.type = BoardEventType::SHUFFLING, .number = 1});
  }
  if (found) ++_shuffleCount;
  send(found ? BoardEventType::SHUFFLE_COMPLETE : BoardEventType::SHUFFLE_FAIL);
}

void Board::registerShuffleAnimationCompleteCallback() {
  events.on<&Board::onShuffleAnimationComplete>(BoardEventType::SHUFFLE_ANIMATION_COMPLETE, *this);
}

void Board::onShuffleAnimationComplete() {
  events.off<&Board::onShuffleAnimationComplete>(BoardEventType::SHUFFLE_ANIMATION_COMPLETE, *this);
  if (std::exchange(_completionHeld, false)) onAnimationComplete();
}

}  // namespace match
