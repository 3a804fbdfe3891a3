/*
 * Makes several cells act as one object with a common hit count. A hit on a cell goes through
 * explode() to the master, which counts it and gets onHit(), and with the last one onLastHit(). No
 * links are stored: master() and cells() search the board by the master's size.
 */
#include "model/pieces/FieldObject.h"

#include <algorithm>

namespace match {

FieldObject* FieldObject::master() const {
  if (isMaster()) return const_cast<FieldObject*>(this);
  // Those above and to the left, as far as they reach here.
  for (int x = xGrid(); x >= 0; --x) {
    for (int y = yGrid(); y < board().height(); ++y) {
      auto* other = static_cast<FieldObject*>(board().getObject(x, y, type()));
      // A 2 by 2 master at (3, 5) covers x 3 to 4 and y 5 to 4. For the cell (4, 4), 3 + 2 > 4 and
      // 5 - 2 < 4 hold; for (5, 4) the first fails.
      if (other && other->isMaster() && x + other->_width > xGrid() && y - other->_height < yGrid())
        return other;
    }
  }
  return nullptr;
}

std::vector<rt::Ref<FieldObject>> FieldObject::cells() const {
  std::vector<rt::Ref<FieldObject>> found;
  const FieldObject* whole = master();
  if (!whole) return found;
  for (int x = whole->xGrid(); x < whole->xGrid() + whole->_width; ++x) {
    for (int y = whole->yGrid(); y > whole->yGrid() - whole->_height; --y) {
      if (GameObject* cell = board().getObject(x, y, type()))
        found.emplace_back(static_cast<FieldObject*>(cell));
    }
  }
  return found;
}

void FieldObject::onMatchBeside(GameObject& matched) {
  mark(ADJACENT_MATCH);
  explode(matched.animationOffset);
}

void FieldObject::explode(double offset) {
  if (isDisposed()) return;
  if (animationOffset < 0 || offset < animationOffset) animationOffset = offset;
  const rt::Ref<FieldObject> whole = master();
  // EXPLODED is marked on the cell that was hit, so two cells hit in one step add two to the
  // master's count.
  if (has(EXPLODED) || !whole || whole->explodeCount >= whole->explodeNum) return;
  const rt::Ref<GameObject> keep(this);
  mark(EXPLODED);
  explodeCount = ++whole->explodeCount;
  whole->onHit();
  board().send(BoardEventType::EXPLODE, this);
  tellCell();
  board().presenter().changed(*whole);
  if (whole->explodeCount < whole->explodeNum) return board().presenter().queueEmpty();
  // Must come before onLastHit(), as GateObject::openGate() goes by COUNTED.
  for (const rt::Ref<FieldObject>& cell : whole->cells()) cell->mark(COUNTED);
  whole->onLastHit();
}

void FieldObject::removeAll() {
  // The list is complete before the first cell is removed; without the master on the board the
  // others couldn't be found.
  for (const rt::Ref<FieldObject>& cell : cells()) {
    cell->explodeCount = cell->explodeNum;
    cell->animationOffset = std::max(animationOffset, 0.0);
    board().removeReference(*cell);
    board().presenter().explode(*cell);
  }
}

}  // namespace match
