/*
 * Answers questions about directions from one table with a row for each enum value, in the enum's
 * order, so that a value is its row's index. Finding a direction by text scans the table; the
 * other lookups index it.
 */
#include "model/types/Direction.h"

namespace match {
namespace {

struct Row {
  std::string_view text;
  Direction opposite;
  // The same way in the other naming: N has TOP and TOP has N. Both conversions read this column,
  // and isCompass keeps each from answering for the wrong naming.
  Direction counterpart;
  int8_t x, y;
  double rotation;
};

using enum Direction;

// The angles are those that the art was drawn for, not exact fractions of a turn.
constexpr Row ROWS[] = {
    {"", NONE, NONE, 0, 0, 0},      {"N", S, TOP, 0, 1, 3.14},       {"NE", SW, NONE, 1, 1, -2.3},
    {"E", W, RIGHT, 1, 0, -1.55},   {"SE", NW, NONE, 1, -1, -0.65},  {"S", N, BOTTOM, 0, -1, 0},
    {"SW", NE, NONE, -1, -1, 0.65}, {"W", E, LEFT, -1, 0, 1.55},     {"NW", SE, NONE, -1, 1, 2.3},
    {"left", RIGHT, W, 0, 0, 0},    {"right", LEFT, E, 0, 0, 0},     {"top", BOTTOM, N, 0, 0, 0},
    {"bottom", TOP, S, 0, 0, 0},    {"middle", NONE, NONE, 0, 0, 0},
};

const Row& row(Direction direction) {
  return ROWS[static_cast<int>(direction)];
}

bool isCompass(Direction direction) {
  return direction >= N && direction <= NW;
}

}  // namespace

std::string_view toText(Direction direction) {
  return row(direction).text;
}

Direction direction(std::string_view text) {
  for (int i = 1; i < static_cast<int>(std::size(ROWS)); ++i) {
    if (ROWS[i].text == text) return static_cast<Direction>(i);
  }
  return NONE;
}

Direction getOpposite(Direction direction) {
  return row(direction).opposite;
}

Direction getCardinal(Direction relative) {
  return isCompass(relative) ? NONE : row(relative).counterpart;
}

Direction getRelative(Direction cardinal) {
  return isCompass(cardinal) ? row(cardinal).counterpart : NONE;
}

Direction getNextClockwiseDirection(Direction direction) {
  if (!isCompass(direction)) return direction;
  // NW is the last of the eight; adding one to it would give LEFT.
  return direction == NW ? N : static_cast<Direction>(static_cast<int>(direction) + 1);
}

double direction2Rotation(Direction direction) {
  return row(direction).rotation;
}

int stepX(Direction direction) {
  return row(direction).x;
}
int stepY(Direction direction) {
  return row(direction).y;
}

Direction directionBetween(int fromX, int fromY, int toX, int toY) {
  // Indexed by the sign of the x step, then of the y step. From (2, 5) to (4, 6) both differences
  // are positive, so WAYS[2][2] gives NE, although the way isn't an exact diagonal.
  static constexpr Direction WAYS[3][3] = {{SW, W, NW}, {S, NONE, N}, {SE, E, NE}};
  auto sign = [](int value) { return value > 0 ? 2 : value < 0 ? 0 : 1; };
  return WAYS[sign(toX - fromX)][sign(toY - fromY)];
}

}  // namespace match
