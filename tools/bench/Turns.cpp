// How long players only watch: levels whose turns are the longest, played by somebody who always finds a good
// move.

#include <algorithm>
#include <string>
#include <vector>

#include "Bench.h"
#include "PlayedGame.h"
#include "logic/BoardMoveMaker.h"
#include "model/MatchManager.h"

namespace bench {
namespace {

// Gives the length of each turn in seconds of the game, not of the clock, so a slow machine
// doesn't change it.
std::vector<double> watch(const std::string& level, int seed) {
  PlayedGame game(level, seed);
  game.awaitMove();
  match::Board& board = game.board();
  std::vector<double> turns;
  while (board.interactable()) {
    const match::BoardMoveMaker::Move move = board.moveMaker().getAIMove(0);
    if (!move) break;
    board.swipeObject(*move.first, *move.second, move.direction);
    int frames = 0;
    // A turn is over when the board takes moves again or the level ends. The limit of 1200 frames
    // keeps a board that never settles from holding up the run.
    for (; frames < 1200 && board.rules().playing() && !board.interactable(); ++frames)
      game.engine.frame(FRAME);
    turns.push_back(frames * FRAME);
  }
  return turns;
}

}  // namespace

void turns() {
  for (const char* level : {"4_14", "5_2", "5_12", "5_15"}) {
    std::vector<double> all;
    for (int seed = 1; seed <= 2; ++seed) {
      const std::vector<double> played = watch(level, seed);
      all.insert(all.end(), played.begin(), played.end());
    }
    std::sort(all.begin(), all.end());
    if (all.empty()) continue;
    // Needs the sorted list: with 8 turns this is index 4, the fifth shortest, and back() is the
    // longest.
    say(std::string("turns of ") + level + ", half of them", all[all.size() / 2], "s");
    say("  the longest (at most 6)", all.back(), "s");
  }
}

}  // namespace bench
