#include "logic/PortalUtil.h"

#include "model/GameObject.h"

namespace match {
namespace {

constexpr int UNKNOWN = 0;
constexpr int BEING_FOUND = -1;
constexpr int ROW_ALTITUDE = 100;

struct Altitudes {
  const AbstractBoard& board;
  std::vector<AltitudeLocator::Position>& positions;

  AltitudeLocator::Position& at(int x, int y) {
    return positions[static_cast<size_t>(x * board.height() + y)];
  }

  bool isClosed(int x, int y) const {
    const GameObject* wall = board.getObject(x, y, GameObjectType::CUTTINGBOARD);
    return wall && (wall->closes(Direction::S) || wall->closes(Direction::N));
  }

  // The cell into which this one empties, or none.
  const AltitudeLocator::Position* drain(int x, int y) {
    if (const Portal* portal = PortalUtil::fromInlet(board, x, y))
      return &at(portal->outletX, portal->outletY);
    if (y == 0 || board.getObject(x, y, GameObjectType::COLLECTOR)) return nullptr;
    const GameObject* below = board.getObject(x, y - 1);
    if ((below && !below->movable() && !below->empty()) || isClosed(x, y - 1)) return nullptr;
    return &at(x, y - 1);
  }

  int find(int x, int y) {
    AltitudeLocator::Position& position = at(x, y);
    if (position.altitude > 0) return position.altitude;
    const int own = (y + 1) * ROW_ALTITUDE;
    // Portals in a ring lead back here: the ring is cut where it was entered.
    if (position.altitude == BEING_FOUND) return own;
    position.altitude = BEING_FOUND;
    const AltitudeLocator::Position* next = drain(x, y);
    return position.altitude = next ? find(next->x, next->y) + ROW_ALTITUDE : own;
  }
};

}  // namespace

const Portal* PortalUtil::fromInlet(const AbstractBoard& board, int x, int y) {
  for (const Portal& portal : board.portals) {
    if (portal.isComplete() && portal.inletX == x && portal.inletY == y) return &portal;
  }
  return nullptr;
}

const Portal* PortalUtil::fromOutlet(const AbstractBoard& board, int x, int y) {
  for (const Portal& portal : board.portals) {
    if (portal.isComplete() && portal.outletX == x && portal.outletY == y) return &portal;
  }
  return nullptr;
}

std::vector<AltitudeLocator::Position> AltitudeLocator::getPositionsByAltitude(const AbstractBoard& board) {
  std::vector<Position> positions;
  positions.reserve(static_cast<size_t>(board.cells()));
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) {
      positions.push_back({UNKNOWN, static_cast<int8_t>(x), static_cast<int8_t>(y)});
    }
  }
  Altitudes altitudes{board, positions};
  const bool hasPortals = PortalUtil::hasPortals(board);
  for (Position& position : positions) {
    if (hasPortals) {
      altitudes.find(position.x, position.y);
    } else {
      position.altitude = (position.y + 1) * ROW_ALTITUDE;
    }
  }
  for (Position& position : positions) position.altitude += position.x;
  return positions;
}

}  // namespace match
