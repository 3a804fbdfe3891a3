#pragma once

#include "model/Board.h"

namespace match {

// After a win: the moves left turn into specials and points, and the specials go off.
class EndGameBonusUtil {
 public:
  enum class Kind : uint8_t { NONE, LINE_BREAKER, BOMB, DIAMOND, X_BREAKER };
  static constexpr int POINTS_PER_MOVE = 300;

  static void spawn(Kind kind, Board& board);
  static void addObjectsToExplode(Board& board);
};

}  // namespace match
