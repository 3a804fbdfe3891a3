#include "view/BoardPace.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "model/Board.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// What each piece that is still to go off adds, and each wave past the usual ones.
constexpr double HASTE = 0.6;
constexpr int USUAL_WAVES = 4;
// Up to here a turn is seen as it is, in seconds.
constexpr double PATIENCE = 2.2;
// No turn and no bonus lasts longer, whatever it brings.
constexpr double LONGEST = 4.5;
// More than that is too much work for a frame.
constexpr double FASTEST = 40;

}  // namespace

bool BoardPace::isBonus(const Board& board) {
  return board.rules().gameState() == GameState::GAME_COMPLETE && !board.rules().cheatWin && !board.paused;
}

bool BoardPace::isRunning(const Board& board) {
  return isBonus(board) || (board.rules().playing() && !board.shuffling && !board.presenter().isComplete());
}

void BoardPace::hurry() {
  // A finger that was still on its way to one more move means something else.
  constexpr double SURPRISE = 0.4;
  if (_isBonus && _watched > SURPRISE) _isHurried = true;
}

double BoardPace::crowd(const Board& board) const {
  if (_isBonus) return 0;
  const int waves = board.waves() - _wavesBefore;
  return static_cast<double>(board.explodeQueue.size()) + std::max(waves - USUAL_WAVES, 0);
}

double BoardPace::next(const Board& board, double seconds) {
  if (!isRunning(board) || isBonus(board) != _isBonus) reset();
  if (!isRunning(board)) return 1;
  // Games that are only counted go by as fast as whoever counts them wants.
  if (board.flags().aiMode && board.flags().aiScoreCheckingMode)
    return std::clamp(GameConfig::CORE_SPEED, 1.0, FASTEST);
  if (_watched == 0) {
    _wavesBefore = board.waves();
    _isBonus = isBonus(board);
  }
  const double waiting = crowd(board);
  _isUsual &= !_isBonus && waiting == 0 && _watched < PATIENCE;
  _watched += seconds;
  if (_isUsual) _usual = _watched;
  const double left = (LONGEST - _watched) / (LONGEST - _usual);
  if (_isHurried || left <= 0) return FASTEST;
  return std::min(std::max(1 + HASTE * waiting, 1 / (left * left)), FASTEST);
}

}  // namespace match
