#pragma once

#include <vector>

#include "model/AbstractBoard.h"

namespace match {

// A piece that falls out of a portal's inlet lands in its outlet instead of the cell below. An inlet without
// an outlet is a plain cell.
class PortalUtil {
 public:
  static bool hasPortals(const AbstractBoard& board) { return !board.portals.empty(); }
  static const Portal* fromInlet(const AbstractBoard& board, int x, int y);
  static const Portal* fromOutlet(const AbstractBoard& board, int x, int y);
};

// The order in which cells drop, so that a piece moves before those that will fall after it, through portals
// too.
class AltitudeLocator {
 public:
  struct Position {
    int altitude = 0;
    int8_t x = 0, y = 0;
  };
  // Column by column, not sorted.
  static std::vector<Position> getPositionsByAltitude(const AbstractBoard& board);
};

}  // namespace match
