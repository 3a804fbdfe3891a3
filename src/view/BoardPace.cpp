#include "view/BoardPace.h"

#include <algorithm>

#include "model/Board.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// What each piece that is still to go off adds.
constexpr double HASTE = 0.6;
// No chain and no bonus lasts longer, in seconds, whatever it brings.
constexpr double LONGEST = 5;
// More than that is too much work for a frame.
constexpr double FASTEST = 40;

}  // namespace

bool BoardPace::isBonus(const Board& board) {
  return board.rules().gameState() == GameState::GAME_COMPLETE && !board.rules().cheatWin && !board.paused;
}

bool BoardPace::isRunning(const Board& board) {
  if (isBonus(board)) return true;
  // What falls into the gaps belongs to it, up to the end of the turn.
  _isChain = !board.presenter().isComplete() && (_isChain || !board.explodeQueue.empty());
  return _isChain;
}

void BoardPace::hurry() {
  // A finger that was still on its way to one more move means something else.
  constexpr double SURPRISE = 0.4;
  if (_isBonus && _time > SURPRISE) _isHurried = true;
}

double BoardPace::next(const Board& board, double seconds) {
  if (!isRunning(board)) {
    reset();
    return 1;
  }
  if (isBonus(board) && !_isBonus) {
    reset();
    _isBonus = true;
  }
  _time += seconds;
  const double left = 1 - _time / LONGEST;
  if (_isHurried || left <= 0) return FASTEST;
  const double waiting = _isBonus ? 0 : static_cast<double>(board.explodeQueue.size());
  return std::min(std::max(1 + HASTE * waiting, 1 / (left * left)), FASTEST);
}

}  // namespace match
