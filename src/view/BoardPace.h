#pragma once

namespace match {

class Board;

// How fast the board's time passes. A rainbow that meets another special sets off one piece after the other,
// what falls matches again and again, and after a win there may be many moves left. All of it counts, but
// nobody wants to wait for it: the more is still to come, and the longer it has been going on, the faster it
// is seen.
class BoardPace {
 public:
  // So many times as fast as usual, in a frame that took so long.
  double next(const Board& board, double seconds);
  // Something is going on that may be hurried.
  static bool isRunning(const Board& board);
  // The player has seen enough of the bonus.
  void hurry();
  void reset() { *this = {}; }

  // The bonus after a win, which is all that a tap shortens.
  static bool isBonus(const Board& board);

 private:
  // How much there is to hurry for: pieces that are still to go off, and waves past the usual ones.
  double crowd(const Board& board) const;

  // Of the turn, or of the bonus, and how much of that went by as usual.
  double _watched = 0, _usual = 0;
  int _wavesBefore = 0;
  bool _isUsual = true;
  bool _isBonus = false;
  bool _isHurried = false;
};

}  // namespace match
