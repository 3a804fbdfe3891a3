#pragma once

#include "features/GameQuestions.h"
#include "features/events/LiveFeature.h"

namespace match {

class Board;
class Singleton;

// What it costs to leave the level in play, and who says so. Features tell what they have at stake
// (`LiveFeature::atStake`, `lastChance`); one with a popup of its own answers `offerLastChance`.
struct QuitWarning {
  static std::vector<LosableItem> atStake(Singleton& game);
  // The second question, a single time in a level: false when there is nothing to say. `isOutOfMoves` when
  // it's the offer of more moves that the player turns down.
  static bool show(Singleton& game, bool isOutOfMoves, const GameQuestions::Then& leave);
};

}  // namespace match
