#pragma once

#include "runtime/core/Object.h"

namespace match {

class Board;

// Shifts a level's colour weights while it is played, so that it gets neither too easy nor too hard.
class ColorRegulator : public rt::Object {
 public:
  // After a counted move.
  virtual void calculate(Board& board) = 0;
  // Puts the level's own weights back.
  virtual void reset(Board& board) = 0;

  bool enabled = true;
  // Times that the player ran out of moves in this attempt.
  int roundCount = 0;
};

}  // namespace match
