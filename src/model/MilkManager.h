#pragma once

#include <vector>

#include "model/Board.h"
#include "model/IObjectiveManager.h"

namespace match {

// Lets milk spread by one cell after each move in which none was broken. Where there is no milk left, a milk
// source makes new milk after every second such move.
class MilkManager : public IObjectiveManager {
 public:
  explicit MilkManager(Board& board);
  void init() override {}
  void reset() override;
  void continueFrom(const IObjectiveManager& other) override;

  // Some milk was hit since the last move.
  bool broken = false;

 private:
  void onMoveDone();
  void spread(bool hasMilk);
  bool growFrom(GameObject& source);
  bool canSwallow(const GameObject& piece, const GameObject& source) const;

  Board& _board;
  int _movesWithoutMilk = 0;
};

}  // namespace match
