#pragma once

#include "model/QuietBoard.h"

namespace match {

// A board for tests: 50 points for each match, 10 for each object.
template <class Game = MetaGame>
struct TestBoard : QuietBoard<Game> {
  explicit TestBoard(int seed) : QuietBoard<Game>(settings(), {.aiMode = true}, seed) {}

 private:
  static BoardConfig settings() {
    BoardConfig config;
    config.matchScore.fill(50);
    config.objectScore.fill(10);
    return config;
  }
};

}  // namespace match
