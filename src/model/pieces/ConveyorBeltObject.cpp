/*
 * Translates between the text that a belt stores and the two sides of its cell that it joins. WAYS
 * serves both ways: from(), to() and endOf() look up by name, directionFor() by the pair of sides.
 */
#include "model/pieces/ConveyorBeltObject.h"

#include <algorithm>
#include <iterator>

namespace match {
namespace {

// The corners are named by how the belt turns: "(CW)" with the clock, the others against it.
constexpr struct Way {
  std::string_view name;
  // "up-right" lets a thing in from the west and out to the north, which turns it against the
  // clock.
  Direction from, to;
} WAYS[] = {
    {"right", Direction::W, Direction::E},
    {"left", Direction::E, Direction::W},
    {"up", Direction::S, Direction::N},
    {"down", Direction::N, Direction::S},
    {"up-right", Direction::W, Direction::N},
    {"up-left", Direction::S, Direction::W},
    {"down-right", Direction::N, Direction::E},
    {"down-left", Direction::E, Direction::S},
    {"up-right (CW)", Direction::S, Direction::E},
    {"up-left (CW)", Direction::E, Direction::N},
    {"down-right (CW)", Direction::W, Direction::S},
    {"down-left (CW)", Direction::N, Direction::W},
};

const Way& wayOf(std::string_view name) {
  const Way* way =
      std::find_if(std::begin(WAYS), std::end(WAYS), [name](const Way& each) { return each.name == name; });
  // An unknown name counts as "down".
  return way == std::end(WAYS) ? WAYS[3] : *way;
}

}  // namespace

Direction ConveyorBeltObject::from() const {
  return wayOf(direction()).from;
}

Direction ConveyorBeltObject::to() const {
  return endOf(direction());
}

Direction ConveyorBeltObject::endOf(std::string_view direction) {
  return wayOf(direction).to;
}

std::string_view ConveyorBeltObject::directionFor(Direction from, Direction to) {
  const Way* way = std::find_if(std::begin(WAYS), std::end(WAYS),
                                [&](const Way& each) { return each.from == from && each.to == to; });
  // The table has all twelve pairs of different sides, so among N, E, S and W only equal ones end
  // here.
  return way == std::end(WAYS) ? std::string_view() : way->name;
}

ConveyorBeltObject* ConveyorBeltObject::getNext() const {
  // Goes by type alone and doesn't ask whether that belt's from() faces this one.
  GameObject* next = board().getObject(xGrid() + stepX(to()), yGrid() + stepY(to()), type());
  return static_cast<ConveyorBeltObject*>(next);
}

BOARD_PIECE(ConveyorBeltObject)

}  // namespace match
