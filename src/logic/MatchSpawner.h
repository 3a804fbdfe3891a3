#pragma once

#include "model/Board.h"
#include "model/GameObject.h"
#include "model/MatchCombo.h"

namespace match {

// What a match leaves behind, and what a swap of two specials does.
class MatchSpawner {
 public:
  explicit MatchSpawner(Board& board) : _board(board) {}

  // The special that a match earns, not on the board yet; none when it earns none.
  rt::Ref<GameObject> spawnFromMatch(MatchCombo& match);
  // Starts a combination's effect.
  void applyBreakerFromMatch(MatchCombo& match);

 private:
  void releaseTwoButterflies(MatchCombo& match);

  Board& _board;
};

}  // namespace match
