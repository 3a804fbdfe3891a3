#include "logic/BoardSwapper.h"

#include "model/BoardConfig.h"
#include "model/MatchManager.h"

namespace match {
namespace {

bool isInDisplayCase(const AbstractBoard& board, const GameObject& piece) {
  return board.getObject(piece.xGrid(), piece.yGrid(), GameObjectType::DISPLAY_CASE);
}

}  // namespace

bool BoardSwapper::blockedByWall(const GameObject& first, const GameObject& second,
                                 Direction direction) const {
  if (direction == Direction::NONE) direction = first.directionTo(second);
  return _board.isClosed(first.xGrid(), first.yGrid(), direction) ||
         _board.isClosed(second.xGrid(), second.yGrid(), getOpposite(direction));
}

bool BoardSwapper::blockedByObject(const GameObject& first, const GameObject& second) const {
  return isInDisplayCase(_board, first) || isInDisplayCase(_board, second);
}

bool BoardSwapper::canSwap(const GameObject& first, const GameObject& second, Direction direction) const {
  if (blockedByWall(first, second, direction)) return false;
  const MatchManager* rules = _board.matchManager();
  if (rules && (rules->UnderGlass(first) || rules->UnderGlass(second))) return false;
  return !blockedByObject(first, second) && first.interactable() && second.interactable();
}

void BoardSwapper::swap(GameObject& first, GameObject& second, bool animate, bool canSwapCheck) {
  if (canSwapCheck && !_board.config().GOD_MODE_ENABLED && !canSwap(first, second)) return;
  _board.exchange(first, second);
  if (!animate) return;
  for (GameObject* piece : {&first, &second})
    _board.presenter().addPosition(*piece, piece->xGrid(), piece->yGrid());
}

}  // namespace match
