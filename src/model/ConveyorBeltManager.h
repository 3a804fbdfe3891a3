#pragma once

#include <map>
#include <vector>

#include "model/Board.h"
#include "model/IObjectiveManager.h"

namespace match {

class ConveyorBeltObject;

// After each move every line of belts carries what is on it on by one cell, all at once. The level may lead
// the end of a line back to its beginning, wherever that is.
class ConveyorBeltManager : public IObjectiveManager {
 public:
  explicit ConveyorBeltManager(Board& board);
  void init() override;
  void reset() override;
  // The copied belts have their numbers.
  void continueFrom(const IObjectiveManager& other) override {
    _lines = static_cast<const ConveyorBeltManager&>(other)._lines;
  }

 private:
  void onMoveDone();
  ConveyorBeltObject* targetOf(const ConveyorBeltObject& belt) const;
  void numberLines();
  std::vector<bool> findHeldLines() const;
  void carry(GameObject& load, const ConveyorBeltObject& belt, const ConveyorBeltObject& target) const;

  Board& _board;
  std::vector<rt::Ref<ConveyorBeltObject>> _belts;
  // From the last cell of a line to the one where it goes on.
  std::map<int, int> _leaps;
  int _lines = 0;
};

}  // namespace match
