#pragma once

#include <functional>

#include "model/Board.h"

namespace match {

// What the medal does when a level begins: its figure comes over the board, and at its cue some of every goal
// flies to the panel, or more moves tick in where things must fall to the collectors. In the end it may hit
// everything that can break.
struct MedalBonus {
  // By "medalOfEverlastingLifeConfig". `done` follows when play may begin.
  static void give(Board& board, std::function<void()> done);
};

}  // namespace match
