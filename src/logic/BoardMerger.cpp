/*
 * Lets pieces fall into free cells, straight down in pass 1 and with sideways slips in any other
 * pass. `merge` has `look` note what the board contains, then the pass offers cells to
 * `dropObject`, which gets a path from `getDropPath` and has `moveObject` show it and update the
 * board. `_entered` carries the portal outlets of the current path from the search to the move,
 * and `_outlets` remembers them by piece over several merges.
 */
#include "logic/BoardMerger.h"

#include <algorithm>
#include <limits>

#include "logic/PortalUtil.h"

namespace match {
namespace {

// The kind of the last step, so that equal steps in a row can share one path point.
enum class Step : uint8_t { NONE, DOWN, LEFT, RIGHT, PORTAL };

// Later than any place in line, so that nobody is turned away.
constexpr int8_t UNCLAIMED = std::numeric_limits<int8_t>::max();

}  // namespace

BoardMerger::BoardMerger(Board& board) : _board(board) {
  board.events.on<&BoardMerger::forgetOutlets>(BoardEventType::MOVE_COMPLETE, *this);
  board.events.on<&BoardMerger::forgetOutlets>(BoardEventType::RESET, *this);
}

void BoardMerger::continueFrom(const BoardMerger& other) {
  _outlets.clear();
  // Outlets are remembered by piece, so each has to be translated to its copy here; pieces without
  // a copy are dropped.
  for (const auto& [piece, outlet] : other._outlets)
    if (GameObject* copy = _board.copyOf(other._board, *piece)) _outlets.emplace_back(copy, outlet);
}

// Has to run before a path is sought: the flags let the search skip whole kinds of queries, and a
// stale one would make it miss walls or portals.
void BoardMerger::look() {
  _hasPortals = PortalUtil::hasPortals(_board);
  _hasSpawners = !_board.spawners.empty();
  _hasCollectors = !_board.collectors.empty();
  const AbstractBoard::Objects& over = _board.layer(Layer::OVER);
  _hasOver = std::any_of(over.begin(), over.end(), [](const auto& object) { return object != nullptr; });
}

BoardMerger::Footprint BoardMerger::emptyFootprint() const {
  return Footprint(static_cast<size_t>(_board.cells()), UNCLAIMED);
}

// No wall stands between the cell and its neighbour on that side.
bool BoardMerger::isOpen(int x, int y, Direction from) const {
  // A wall may be noted on either cell: for the east side of (2, 3) this asks (2, 3) for E and (3,
  // 3) for W.
  return !_hasOver || (!_board.isClosed(x, y, from) &&
                       !_board.isClosed(x + stepX(from), y + stepY(from), getOpposite(from)));
}

bool BoardMerger::isSpot(int x, int y, Direction from) const {
  // There is no upper bound, since pieces may come in from above the board.
  if (x < 0 || x >= _board.width() || y < 0) return false;
  if (_board.getObject(x, y) || _board.getKey(x, y) == _blockedKey) return false;
  return isOpen(x, y, from) && (!_hasOver || !_board.getObject(x, y, GameObjectType::DISPLAY_CASE));
}

// An `EMPTY` object marks a hole: a straight fall passes over it but doesn't end there.
bool BoardMerger::isHole(int x, int y, Direction from) const {
  const GameObject* piece = _board.getObject(x, y);
  return piece && piece->type() == GameObjectType::EMPTY && isOpen(x, y, from);
}

bool BoardMerger::canFallThrough(int x, int y) const {
  return !_hasOver || (!_board.isClosed(x, y, Direction::S) && !_board.isClosed(x, y - 1, Direction::N) &&
                       !_board.getObject(x, y, GameObjectType::DISPLAY_CASE));
}

bool BoardMerger::isBlockedBelow(int x, int y) const {
  // With portals the way on may not be the cell below, so that cell proves nothing.
  if (_hasPortals) return false;
  const GameObject* piece = _board.getObject(x, y - 1);
  return piece && piece->type() != GameObjectType::EMPTY;
}

bool BoardMerger::isSpawnLocation(int x, int y) const {
  // Without spawners the top row and all above it count: on a board 9 high, y from 8 up.
  return _hasSpawners ? _board.getObject(x, y, GameObjectType::SPAWNER) != nullptr : y >= _board.height() - 1;
}

// Nobody comes out of the same portal twice in a move, or a ring of them would keep pieces falling for ever.
bool BoardMerger::passOutlet(const GameObject* piece, int x, int y) {
  if (!piece || !PortalUtil::fromOutlet(_board, x, y)) return true;
  const int key = _board.getKey(x, y);
  const bool passed = std::any_of(_outlets.begin(), _outlets.end(), [&](const auto& outlet) {
    return outlet.first == piece && outlet.second == key;
  });
  // `_outlets` knows the piece's earlier falls, `_entered` the path being searched now.
  if (passed || std::find(_entered.begin(), _entered.end(), key) != _entered.end()) return false;
  _entered.push_back(key);
  return true;
}

// Straight down on a board with nothing but pieces and holes.
DropPath BoardMerger::getFall(int x, int start) const {
  int end = start, y = start;
  while (--y >= 0) {
    const GameObject* piece = _board.getObject(x, y);
    if (piece ? piece->type() != GameObjectType::EMPTY : _board.getKey(x, y) == _blockedKey) break;
    // Only a free cell moves the end. From 5, with 4 free, 3 a hole, 2 free and 1 taken, the piece
    // ends at 2.
    if (!piece) end = y;
  }
  DropPath path;
  // Empty if the piece stays put or would still be above the board.
  if (end >= std::min(start, _board.height())) return path;
  path.points[0] = {static_cast<int8_t>(x), static_cast<int8_t>(end)};
  path.count = 1;
  return path;
}

DropPath BoardMerger::getDropPath(int x, int y, Style style, int positionIndex, Footprint& footprint) {
  const GameObject* piece = _hasPortals ? _board.getObject(x, y) : nullptr;
  const bool straight = style == Style::STRAIGHT;
  // This way out leaves `_entered` as it was, which does no harm because it is only read on boards
  // with portals.
  if (straight && !_hasPortals && !_hasCollectors && !_hasOver) return getFall(x, y);
  DropPath path;
  Step previous = Step::NONE;
  _entered.clear();
  size_t passed = 0;
  // Holes beneath portals can lead in a ring.
  int stepsLeft = 4 * _board.cells();
  while (y >= 0 && --stepsLeft > 0) {
    if (_hasCollectors && _board.getObject(x, y, GameObjectType::COLLECTOR)) break;
    if (!canFallThrough(x, y)) break;

    Step step = Step::DOWN;
    const Portal* portal = _hasPortals ? PortalUtil::fromInlet(_board, x, y) : nullptr;
    // An inlet replaces the step down: the piece goes on at the outlet cell itself. Resetting
    // `previous` gives each portal a path point of its own, even for two in a row.
    if (portal) {
      x = portal->outletX;
      y = portal->outletY;
      previous = Step::NONE;
      step = Step::PORTAL;
    } else {
      --y;
    }
    if (straight && isHole(x, y, Direction::N)) {
      if (!passOutlet(piece, x, y)) break;
      continue;
    }

    const bool isOutlet = _hasPortals && PortalUtil::fromOutlet(_board, x, y);
    bool lands = isSpot(x, y, Direction::N);
    // A slip goes down and sideways at once, left before right: from (4, 5) with (4, 4) taken and
    // (3, 4) free it lands on (3, 4). Below a spawn place or at an outlet there is none, as those
    // cells are filled from elsewhere.
    if (!straight && !lands && y >= 0 && !isSpawnLocation(x, y) && !isOutlet) {
      if (isSpot(x - 1, y, Direction::E)) {
        --x;
        step = Step::LEFT;
        lands = true;
      } else if (isSpot(x + 1, y, Direction::W)) {
        ++x;
        step = Step::RIGHT;
        lands = true;
      }
    }
    if (!lands) break;

    const int key = _board.getKey(x, y);
    if (!straight && key < static_cast<int>(footprint.size())) {
      int8_t& claim = footprint[static_cast<size_t>(key)];
      // A cell claimed by position 2 turns away position 3, which then doesn't move at all, while
      // position 2 or lower may pass. Keys above the board lie outside the footprint and aren't
      // claimed.
      if (claim < positionIndex) return {};
      claim = static_cast<int8_t>(positionIndex);
    }
    if (!passOutlet(piece, x, y)) break;

    const PathPoint point{static_cast<int8_t>(x), static_cast<int8_t>(y), step == Step::PORTAL};
    // A fall from 5 to 2 is three steps down but one point, at 2; a change of direction opens the
    // next.
    if (step == previous) {
      path.points[static_cast<size_t>(path.count - 1)] = point;
    } else {
      path.points[static_cast<size_t>(path.count++)] = point;
    }
    passed = _entered.size();
    if (path.count > DropPath::LENGTH_CAP) break;
    previous = step;
  }
  // Outlets entered after the last landing aren't part of the path and must not be remembered for
  // the piece.
  _entered.resize(passed);
  if (!path.isEmpty() && path.front().y >= _board.height()) return {};
  return path;
}

void BoardMerger::moveObject(GameObject& object, const DropPath& path, int distance, bool throughPortals) {
  // Clearing the old cell may drop the board's reference, so this one keeps the piece alive until
  // it is set down again.
  rt::Ref<GameObject> keep(&object);
  _board.presenter().fall(object, path, distance);
  object.specifiers = 0;
  if (throughPortals) {
    for (int outlet : _entered) _outlets.emplace_back(keep, outlet);
  }
  // Has to come before `setCell`, after which the object names its new cell.
  _board.setObject(object.xGrid(), object.yGrid(), Layer::PIECES, nullptr);
  object.setCell(path.last().x, path.last().y);
  _board.setObject(object.xGrid(), object.yGrid(), Layer::PIECES, std::move(keep));
}

bool BoardMerger::dropObject(int x, int y, Style style, int positionIndex, Footprint& footprint) {
  GameObject* piece = _board.getObject(x, y);
  // Most pieces stand on another one: a look below saves the search.
  if (!piece || (style == Style::STRAIGHT && isBlockedBelow(x, y)) || !piece->movable()) return false;
  const DropPath path = getDropPath(x, y, style, positionIndex, footprint);
  if (path.isEmpty()) return false;
  moveObject(*piece, path, 0, _hasPortals);
  return true;
}

bool BoardMerger::mergeStraight() {
  bool moved = false;
  if (!_hasPortals) {
    // From the bottom up, so that lower pieces have made room: with (0, 0) free, the piece at y =
    // 1 drops to 0 and then the one at 2 drops to 1.
    for (int y = 1; y < _board.height(); ++y) {
      for (int x = 0; x < _board.width(); ++x) moved |= dropObject(x, y, Style::STRAIGHT, 0, _footprint);
    }
    return moved;
  }
  std::vector<AltitudeLocator::Position> positions = AltitudeLocator::getPositionsByAltitude(_board);
  // Through portals a higher row can feed a lower altitude or the reverse, so altitude gives the
  // order in which room is made; equal ones keep theirs.
  std::stable_sort(positions.begin(), positions.end(),
                   [](const auto& one, const auto& other) { return one.altitude < other.altitude; });
  for (const AltitudeLocator::Position& position : positions) {
    moved |= dropObject(position.x, position.y, Style::STRAIGHT, 0, _footprint);
  }
  return moved;
}

// Row by row from the top. In a row the cells over a gap go first, and a cell that an earlier one of the row
// has passed through is closed to those behind it.
// What something fell towards stays where it is for the rest.
bool BoardMerger::mergeDiagonal() {
  _footprint = emptyFootprint();
  _finished.assign(static_cast<size_t>(_board.cells()), 0);
  std::vector<int> row;
  bool moved = false, sweepMoved = true;
  // Sweeps go on until one moves nothing. Claims and finished cells are set up once and hold for
  // all of them.
  while (sweepMoved) {
    sweepMoved = false;
    for (int y = _board.height() - 1; y >= 0; --y) {
      row.clear();
      for (bool overGap : {true, false}) {
        for (int x = 0; x < _board.width(); ++x) {
          // With four columns and a gap only below x = 2 the row is 2, 0, 1, 3, and the index in
          // it is the position used for claims.
          if ((_board.getObject(x, y - 1) == nullptr) == overGap) row.push_back(x);
        }
      }
      for (size_t i = 0; i < row.size(); ++i) {
        const int x = row[i];
        if (_finished[static_cast<size_t>(_board.getKey(x, y))]) continue;
        sweepMoved |= dropObject(x, y, Style::CONSIDER_DIAGONAL, static_cast<int>(i), _footprint);
        if (!sweepMoved) continue;
        for (int below = y - 1; below >= 0; --below) {
          const GameObject* piece = _board.getObject(x, below);
          if (!piece || !piece->movable()) break;
          _finished[static_cast<size_t>(_board.getKey(x, below))] = 1;
        }
      }
    }
    moved |= sweepMoved;
  }
  return moved;
}

// Most steps of a turn find a full board.
bool BoardMerger::hasGap() const {
  for (int y = 0; y < _board.height(); ++y) {
    for (int x = 0; x < _board.width(); ++x) {
      // Holes hold an `EMPTY` object and so don't count as gaps.
      if (!_board.getObject(x, y)) return true;
    }
  }
  return false;
}

bool BoardMerger::merge(int pass) {
  // Comes before `look`, so a full board costs a single scan.
  if (!hasGap()) return false;
  look();
  return pass == 1 ? mergeStraight() : mergeDiagonal();
}

}  // namespace match
