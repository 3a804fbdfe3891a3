/*
 * Turns the cells a finger passes into belts on the board. Each new cell gets a straight belt, and
 * the one before it is redrawn if the way bends there. The caller feeds goTo cell by cell and must
 * ask isDrawn before end, which forgets the cells.
 */
#include "editor/BeltPath.h"

#include <algorithm>
#include <cstdlib>

#include "model/pieces/ConveyorBeltObject.h"

namespace match {
namespace {

constexpr std::string_view BELT = "conveyor_belt";
// The smallest ring.
constexpr size_t RING = 4;

}  // namespace

Direction BeltPath::step(Cell from, Cell to) {
  // The same cell gives 0 and a diagonal one 2, so neither counts as a step.
  const bool isBeside = std::abs(from.x - to.x) + std::abs(from.y - to.y) == 1;
  return isBeside ? directionBetween(from.x, from.y, to.x, to.y) : Direction::NONE;
}

void BeltPath::draw(Cell cell, std::string_view direction) {
  _board.setObject(BELT, cell.x, cell.y, "any", direction);
}

void BeltPath::turn(Cell cell, Direction in, Direction out) {
  const std::string_view direction = ConveyorBeltObject::directionFor(getOpposite(in), out);
  // A straight belt is already right, and leaving it alone also saves a step of the board's
  // history.
  if (in != out && !direction.empty()) draw(cell, direction);
}

void BeltPath::goTo(int x, int y) {
  if (_isFinished || !_board.isOnBoard(x, y)) return;
  const Cell cell{x, y};
  const Direction way = _cells.empty() ? Direction::NONE : step(_cells.back(), cell);
  const rt::Value belt = _board.getObject(x, y, Layer::FLOOR);
  if (belt["type"].text() == BELT) {
    // Existing belts, the path's own included, are never drawn over. Only a return to the first
    // cell from beside it, after four cells or more, closes the ring.
    if (_cells.size() < RING || _cells.front() != cell || way == Direction::NONE) return;
    turn(_cells.back(), step(_cells[_cells.size() - 2], _cells.back()), way);
    turn(cell, way, step(cell, _cells[1]));
    _isFinished = true;
    return;
  }
  if (way == Direction::NONE) {
    // The first belt waits for the second cell, to know where it leads.
    _cells = {cell};
    return;
  }
  const std::string_view direction = ConveyorBeltObject::directionFor(getOpposite(way), way);
  if (_cells.size() == 1)
    draw(_cells.back(), direction);
  else
    turn(_cells.back(), step(_cells[_cells.size() - 2], _cells.back()), way);
  draw(cell, direction);
  _cells.push_back(cell);
}

void BeltPath::end() {
  _cells.clear();
  _isFinished = false;
}

rt::Value BeltPath::toData(const rt::Value& choice) {
  const std::string& text = choice.text();
  const size_t split = text.find('_');
  if (split == std::string::npos) return choice;
  // In "left_down" the pieces move left as they enter, so they come from the opposite side, the
  // right.
  const Direction in = ConveyorBeltObject::endOf(text.substr(0, split));
  const std::string_view direction =
      ConveyorBeltObject::directionFor(getOpposite(in), ConveyorBeltObject::endOf(text.substr(split + 1)));
  return direction.empty() ? choice : rt::Value(direction);
}

}  // namespace match
