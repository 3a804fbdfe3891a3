#pragma once

#include "logic/BoardMatcher.h"
#include "logic/MatchSpawner.h"
#include "model/Board.h"

namespace match {

// One break step of the turn: gathers all that explodes in it, makes the specials that were earned, starts a
// combination's effect, explodes, and places the specials.
class BoardReducer {
 public:
  explicit BoardReducer(Board& board);

  // With the pair that was just swapped, or none in a cascade. Whether anything exploded.
  bool reduce(GameObject* first = nullptr, GameObject* second = nullptr);

 private:
  void gather(GameObject& piece);
  void spawnFrom(MatchCombo& match);
  void takeFromQueue();
  void gatherCombination(MatchCombo& combination);
  void gatherMatch(MatchCombo& match, bool isPlayersMatch);
  void gatherSelfExploders(GameObject* first, GameObject* second);

  Board& _board;
  BoardMatcher _matcher;
  MatchSpawner _spawner;
  std::vector<rt::Ref<GameObject>> _exploding, _specials;
};

}  // namespace match
