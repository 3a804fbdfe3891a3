#pragma once

#include <vector>

#include "model/Board.h"

namespace match {

// What came of the games that were played without a player, and how hard the level looks by them.
class AiResults {
 public:
  // Over some of the games; all 0 when there were none.
  struct Scores {
    int best = 0;
    int worst = 0;
    int average = 0;
  };

  void add(const AiGameResult& result) { _games.push_back(result); }
  const std::vector<AiGameResult>& games() const { return _games; }

  int won() const;
  // Moves left in the games that were won.
  Scores movesLeft() const;
  // Pieces missing in those that were lost; the fewest are the best.
  Scores goalsLeft() const;
  Scores scores() const;
  double averageShuffles() const;
  // What this share of the games reaches at most: their scores, of those that were won, and the waves of
  // their longest turns.
  int scoreAt(double share) const;
  int longestTurnAt(double share) const;

 private:
  template <class Which>
  Scores figures(int AiGameResult::*figure, Which which) const;
  template <class Which>
  int reachedBy(double share, int AiGameResult::*figure, Which which) const;

  std::vector<AiGameResult> _games;
};

}  // namespace match
