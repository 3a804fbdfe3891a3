#pragma once

#include <string>
#include <vector>

#include "model/Board.h"

namespace match {

// Plays the loaded level again and again without a player, and tells how hard it is. How well it plays is up
// to the run's flags: from any valid move to the one that helps the goals most.
class GameAIController : public rt::Object {
 public:
  // Over some of the games; all 0 when there were none.
  struct Scores {
    int best = 0;
    int worst = 0;
    int average = 0;
  };

  explicit GameAIController(Board& board);

  void play(int games);

  const std::vector<AiGameResult>& aiGameResults() const { return _aiGameResults; }
  // The last game in one line.
  const std::string& resultDesc() const { return _resultDesc; }
  int getAINumWon() const;
  int getAINumLost() const { return static_cast<int>(_aiGameResults.size()) - getAINumWon(); }
  // Moves left in the games that were won.
  Scores movesLeft() const;
  // Pieces missing in those that were lost.
  Scores goalsLeft() const;
  Scores winScores() const;
  Scores loseScores() const;
  double getAIAvgShufflesNum() const;
  // The score that this share of all games reaches at most.
  int scoreAt(double share) const;

 private:
  void onGameFinished();

  Board& _board;
  std::vector<AiGameResult> _aiGameResults;
  std::string _resultDesc;
};

}  // namespace match
