// Diamonds, squares, and the charge that ends in a blast.

#include <cstdlib>

#include "logic/ObjectBreakerUtil.h"

namespace match {
namespace {

using Type = GameObjectType;
using Cell = ObjectBreakerUtil::Cell;

int sign(int value) {
  return (value > 0) - (value < 0);
}

// The cells at just that many steps: from west over north and east to south and back.
template <class Visit>
void forRing(int x, int y, int ring, Visit visit) {
  for (int i = 0; i < ring; ++i) visit(Cell{x - ring + i, y + i});
  for (int i = 0; i < ring; ++i) visit(Cell{x + i, y + ring - i});
  for (int i = 0; i < ring; ++i) visit(Cell{x + ring - i, y - i});
  for (int i = 0; i < ring; ++i) visit(Cell{x - i, y - ring + i});
}

// The cells of a square's edge: right side, left, top, bottom.
template <class Visit>
void forSquare(int x, int y, int ring, Visit visit) {
  for (int i = -ring + 1; i <= ring; ++i) visit(Cell{x + ring, y + i});
  for (int i = ring - 1; i >= -ring; --i) visit(Cell{x - ring, y + i});
  for (int i = ring - 1; i >= -ring; --i) visit(Cell{x + i, y + ring});
  for (int i = -ring + 1; i <= ring; ++i) visit(Cell{x + i, y - ring});
}

// Steel shields what lies behind it, taffy too unless the level covers it with glass. The way runs from the
// cell to the source, diagonally first.
bool isShielded(const GameObject& source, Cell cell, bool byTaffy) {
  AbstractBoard& board = source.board();
  while (cell.x != source.xGrid() || cell.y != source.yGrid()) {
    cell.x += sign(source.xGrid() - cell.x);
    cell.y += sign(source.yGrid() - cell.y);
    GameObject* between = board.getObject(cell.x, cell.y);
    if (!between) continue;
    if (between->type() == Type::STEEL) {
      board.presenter().wiggle(*between);
      return true;
    }
    const bool isTaffy = byTaffy && between->type() == Type::TAFFY && !between->modifier();
    if (isTaffy && board.isOnBoard(cell.x, cell.y) && !board.levelGlass(board.getKey(cell.x, cell.y)))
      return true;
  }
  return false;
}

}  // namespace

void ObjectBreakerUtil::breakDiamond(GameObject& source, int radius) {
  const rt::Ref<GameObject> keep(&source);
  const bool breaksThrough = source.type() == Type::CANDY_CORN;
  std::vector<Cell> cells;
  for (int ring = 1; ring < radius; ++ring) {
    cells.clear();
    forRing(source.xGrid(), source.yGrid(), ring, [&](Cell cell) {
      if (!source.board().isOnBoard(cell.x, cell.y)) return;
      if (breaksThrough || !isShielded(source, cell, true)) cells.push_back(cell);
    });
    for (Cell cell : cells) breakObject(source, cell.x, cell.y, RING_STEP * ring);
  }
}

std::vector<GameObject*> ObjectBreakerUtil::getDiamondArray(GameObject& source, int radius) {
  const bool breaksThrough = source.type() == Type::CANDY_CORN;
  std::vector<GameObject*> objects;
  for (int ring = 1; ring < radius; ++ring) {
    forRing(source.xGrid(), source.yGrid(), ring, [&](Cell cell) {
      if (!source.board().isOnBoard(cell.x, cell.y)) return;
      if (!breaksThrough && isShielded(source, cell, false)) return;
      GameObject* object = source.board().getObject(cell.x, cell.y);
      if (object && object->type() != Type::INVISIBLE_BRICK) objects.push_back(object);
    });
  }
  return objects;
}

void ObjectBreakerUtil::breakSquare(GameObject& source, int x, int y, int radius, double offset,
                                    bool isBooster, std::string_view effect) {
  const rt::Ref<GameObject> keep(&source);
  for (int ring = 1; ring <= radius; ++ring) {
    forSquare(x, y, ring, [&](Cell cell) {
      if (!source.board().isOnBoard(cell.x, cell.y)) return;
      breakObject(source, cell.x, cell.y, offset + STEP * ring, isBooster, effect);
    });
  }
}

ObjectBreakerUtil::Cell ObjectBreakerUtil::breakInDirectionEndWithBomb(GameObject& source,
                                                                       Direction direction, int radius,
                                                                       bool isBooster,
                                                                       const BlockTest& blocked,
                                                                       std::string_view effect) {
  const rt::Ref<GameObject> keep(&source);
  const AbstractBoard& board = source.board();
  Cell cell{source.xGrid(), source.yGrid()};
  if (stepX(direction) == 0 && stepY(direction) == 0) return cell;
  for (int distance = 0;; ++distance) {
    const Cell next{cell.x + stepX(direction), cell.y + stepY(direction)};
    const bool isBlocked = blocked && blocked(next.x, next.y, isBooster);
    breakObject(source, cell.x, cell.y, STEP * distance, isBooster);
    const GameObject* ahead = board.getObject(next.x, next.y);
    if (isBlocked || !board.isOnBoard(next.x, next.y) || (ahead && isOffBoard(ahead->type()))) {
      breakSquare(source, cell.x, cell.y, radius, STEP * distance, isBooster, effect);
      return cell;
    }
    cell = next;
  }
}

}  // namespace match
