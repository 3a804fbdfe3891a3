#pragma once

#include <cstdint>
#include <string_view>

namespace match {

// Ways on the board: compass names clockwise from north (north is the larger row), then sides of a cell.
enum class Direction : uint8_t { NONE, N, NE, E, SE, S, SW, W, NW, LEFT, RIGHT, TOP, BOTTOM, MIDDLE };

std::string_view toText(Direction direction);
Direction direction(std::string_view text);

// NONE for a name without an opposite.
Direction getOpposite(Direction direction);
// "top" is north, "right" east, and back; NONE for the others.
Direction getCardinal(Direction relative);
Direction getRelative(Direction cardinal);
// The next of the eight; any other name stays.
Direction getNextClockwiseDirection(Direction direction);
// Art that points south, turned this way (radians, clockwise).
double direction2Rotation(Direction direction);

// One step on the grid; 0 for the sides of a cell.
int stepX(Direction direction);
int stepY(Direction direction);
// The way from one cell to another; NONE for the same cell.
Direction directionBetween(int fromX, int fromY, int toX, int toY);

}  // namespace match
