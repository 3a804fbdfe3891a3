#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

#include "model/Board.h"
#include "model/GameObject.h"

namespace match {

struct PathPoint {
  int8_t x = 0, y = 0;
  bool fromPortalOutlet = false;
};

// Where a piece falls, without the cell that it leaves: one point for each straight run, slide and portal.
struct DropPath {
  // A path stops growing once it holds more than ten points; the next step of the turn goes on.
  static constexpr int LENGTH_CAP = 10;

  std::array<PathPoint, LENGTH_CAP + 1> points;
  int count = 0;

  bool isEmpty() const { return count == 0; }
  const PathPoint& front() const { return points[0]; }
  const PathPoint& last() const { return points[static_cast<size_t>(count - 1)]; }
};

// Gravity. Pass 1 drops pieces straight down, pass 2 lets them slide past what is in their way.
class BoardMerger : public rt::Object {
 public:
  enum class Style : uint8_t { STRAIGHT = 1, CONSIDER_DIAGONAL = 2 };
  // For each cell the place in line of the last path through it.
  using Footprint = std::vector<int8_t>;

  explicit BoardMerger(Board& board);

  // Whether anything moved.
  bool merge(int pass);
  // For a piece that stands there or waits above a spawner. Call `look` first.
  DropPath getDropPath(int x, int y, Style style, int positionIndex, Footprint& footprint);
  // `throughPortals` right after the search that found the path, for pieces that were on the board.
  void moveObject(GameObject& object, const DropPath& path, int distance = 0, bool throughPortals = false);
  // Nothing falls straight down from there. Call `look` first.
  bool isBlockedBelow(int x, int y) const;
  // Takes in what the board has besides pieces, once for a row of searches.
  void look();
  Footprint emptyFootprint() const;
  // For a copy of that one's board, in the middle of a move.
  void continueFrom(const BoardMerger& other);
  // A cell that the next searches take as occupied; -1 for none.
  void block(int key) { _blockedKey = key; }

 private:
  // The portal outlets that pieces came out of in this move.
  using Outlets = std::vector<std::pair<rt::Ref<GameObject>, int>>;

  bool isOpen(int x, int y, Direction from) const;
  bool isSpot(int x, int y, Direction from) const;
  bool isHole(int x, int y, Direction from) const;
  DropPath getFall(int x, int start) const;
  bool canFallThrough(int x, int y) const;
  bool isSpawnLocation(int x, int y) const;
  bool passOutlet(const GameObject* piece, int x, int y);
  bool hasGap() const;

  bool dropObject(int x, int y, Style style, int positionIndex, Footprint& footprint);
  bool mergeStraight();
  bool mergeDiagonal();
  void forgetOutlets() { _outlets.clear(); }

  Board& _board;
  Outlets _outlets;
  // Those on the way that was searched last.
  std::vector<int> _entered;
  int _blockedKey = -1;
  bool _hasPortals = false;
  bool _hasSpawners = false;
  bool _hasCollectors = false;
  bool _hasOver = false;
  Footprint _footprint;
  std::vector<uint8_t> _finished;
};

}  // namespace match
