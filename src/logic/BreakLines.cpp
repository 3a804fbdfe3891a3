// Rows, columns, diagonals and what is made of them.

#include <cstdlib>

#include "logic/ObjectBreakerUtil.h"

namespace match {
namespace {

constexpr Direction DIAGONALS[] = {Direction::NE, Direction::SE, Direction::NW, Direction::SW};

}  // namespace

// Goes outward until the edge, a cell that stops it, or its reach. `from` is the first cell's distance.
void ObjectBreakerUtil::breakLine(GameObject& source, int x, int y, Direction direction, double step,
                                  int from, bool isBooster, int reach) {
  const AbstractBoard& board = source.board();
  for (int distance = from; distance < reach; ++distance) {
    const int toX = x + stepX(direction) * distance, toY = y + stepY(direction) * distance;
    if (!board.isOnBoard(toX, toY) || !breakObject(source, toX, toY, step * distance, isBooster)) return;
  }
}

void ObjectBreakerUtil::breakRow(GameObject& source, int radius, double step, bool isBooster) {
  const rt::Ref<GameObject> keep(&source);
  const int x = source.xGrid(), y = source.yGrid();
  for (int row = y - radius + 1; row < y + radius; ++row) {
    for (Direction way : {Direction::W, Direction::E}) breakLine(source, x, row, way, step, 1, isBooster);
  }
}

void ObjectBreakerUtil::breakColumn(GameObject& source, int radius, double step, bool isBooster) {
  const rt::Ref<GameObject> keep(&source);
  const int x = source.xGrid(), y = source.yGrid();
  for (int column = x - radius + 1; column < x + radius; ++column) {
    for (Direction way : {Direction::S, Direction::N}) breakLine(source, column, y, way, step, 1, isBooster);
  }
}

void ObjectBreakerUtil::breakRowSynced(GameObject& source, int radius, double step) {
  const rt::Ref<GameObject> keep(&source);
  const int x = source.xGrid(), y = source.yGrid();
  for (int row = y - radius + 1; row < y + radius; ++row) {
    breakLine(source, x, row, Direction::E, step, 0);
    breakLine(source, x, row, Direction::W, step, 1);
  }
}

void ObjectBreakerUtil::breakColumnSynced(GameObject& source, int radius, double step) {
  const rt::Ref<GameObject> keep(&source);
  const int x = source.xGrid(), y = source.yGrid();
  for (int column = x - radius + 1; column < x + radius; ++column) {
    breakLine(source, column, y, Direction::S, step, 0);
    breakLine(source, column, y, Direction::N, step, 1);
  }
}

void ObjectBreakerUtil::breakCross(GameObject& source, int radius) {
  breakRow(source, radius);
  breakColumn(source, radius);
}

void ObjectBreakerUtil::breakCrossSynced(GameObject& source, int radius, double step) {
  breakRowSynced(source, radius, step);
  breakColumnSynced(source, radius, step);
}

void ObjectBreakerUtil::breakFromObjectInDirection(GameObject& source, Direction direction) {
  if (stepX(direction) == 0 && stepY(direction) == 0) return;
  const rt::Ref<GameObject> keep(&source);
  breakLine(source, source.xGrid(), source.yGrid(), direction, STEP, 1);
}

void ObjectBreakerUtil::breakX(GameObject& source, int range) {
  const rt::Ref<GameObject> keep(&source);
  const int x = source.xGrid(), y = source.yGrid();
  for (Direction way : DIAGONALS) breakLine(source, x, y, way, STEP, 1, false, range);
}

void ObjectBreakerUtil::breakXSmall(GameObject& source) {
  const rt::Ref<GameObject> keep(&source);
  const double offset = source.animationOffset + STEP;
  for (Direction way : DIAGONALS) {
    const int x = source.xGrid() + stepX(way), y = source.yGrid() + stepY(way);
    if (!source.board().isOnBoard(x, y)) continue;
    const rt::Ref<GameObject> target = source.board().getObject(x, y);
    if (!target) {
      breakGlassAt(source.board(), x, y);
    } else if (target->breakable()) {
      target->explode(offset);
    } else {
      breakGlass(target.get());
    }
  }
}

void ObjectBreakerUtil::break8Direction(GameObject& source) {
  breakCross(source, 1);
  breakX(source);
}

}  // namespace match
