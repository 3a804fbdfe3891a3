/*
 * Tells the milk manager of a game board that milk broke, then explodes as sugar does.
 */
#include "model/pieces/MilkObject.h"

#include "model/MilkManager.h"

namespace match {

void MilkObject::doExplode() {
  // The cast to Board relies on this check.
  if (board().isGameBoard()) {
    if (auto* milk = static_cast<MilkManager*>(static_cast<Board&>(board()).objectiveManager("milk")))
      milk->broken = true;
  }
  SugarObject::doExplode();
}

BOARD_PIECE(MilkObject)

}  // namespace match
