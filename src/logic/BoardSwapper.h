#pragma once

#include "model/Board.h"
#include "model/GameObject.h"

namespace match {

// Whether two pieces may trade cells, and the trade. That they are neighbours is the caller's business. A
// direction that isn't given is the one from the first to the second.
class BoardSwapper {
 public:
  explicit BoardSwapper(AbstractBoard& board) : _board(board) {}

  bool blockedByWall(const GameObject& first, const GameObject& second,
                     Direction direction = Direction::NONE) const;
  bool blockedByObject(const GameObject& first, const GameObject& second) const;
  bool canSwap(const GameObject& first, const GameObject& second,
               Direction direction = Direction::NONE) const;
  void swap(GameObject& first, GameObject& second, bool animate = true, bool canSwapCheck = true);

 private:
  AbstractBoard& _board;
};

}  // namespace match
