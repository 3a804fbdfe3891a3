#pragma once

namespace match {

class Board;

// How fast the board's time passes. The rules set off one piece after the other when a rainbow has met
// another special, and for as long as there are moves left after a win. All of it counts, but nobody wants to
// wait for it: the more is still to come, and the longer it has been going on, the faster it is seen.
class BoardPace {
 public:
  // So many times as fast as usual, in a frame that took so long.
  double next(const Board& board, double seconds);
  // Something is going on that may be hurried.
  bool isRunning(const Board& board);
  // The player has seen enough of the bonus.
  void hurry();
  void reset() { *this = {}; }

  // The bonus after a win, which is all that a tap shortens.
  static bool isBonus(const Board& board);

 private:
  // Of the chain in this turn, or of the bonus.
  double _time = 0;
  bool _isChain = false;
  bool _isBonus = false;
  bool _isHurried = false;
};

}  // namespace match
