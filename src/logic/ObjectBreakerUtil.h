#pragma once

#include <functional>
#include <span>
#include <vector>

#include "model/GameObject.h"

namespace match {

// The shapes in which specials, combinations, boosters and blockers break the board. Each starts at a source
// and hands cells to one rule, which decides what happens there. A broken special fires its own shape at
// once, in the same call.
class ObjectBreakerUtil {
 public:
  // A bomb's reach: all cells less than that many steps away.
  static constexpr int BOMB_RAD = 3;
  // Seconds from one cell of a line, and from one ring of an area, to the next.
  static constexpr double STEP = 0.03;
  static constexpr double RING_STEP = 0.05;

  // ---- Lines
  static void breakRow(GameObject& source, int radius = 1, double step = STEP, bool isBooster = false);
  static void breakColumn(GameObject& source, int radius = 1, double step = STEP, bool isBooster = false);
  static void breakRowSynced(GameObject& source, int radius, double step = STEP);
  static void breakColumnSynced(GameObject& source, int radius, double step = STEP);
  static void breakCross(GameObject& source, int radius);
  static void breakCrossSynced(GameObject& source, int radius, double step = STEP);
  static void breakFromObjectInDirection(GameObject& source, Direction direction);
  static void breakX(GameObject& source, int range = 13);
  static void breakXSmall(GameObject& source);
  static void break8Direction(GameObject& source);

  // ---- Areas
  static void breakDiamond(GameObject& source, int radius);
  static std::vector<GameObject*> getDiamondArray(GameObject& source, int radius);
  static void breakSquare(GameObject& source, int x, int y, int radius = 1, double offset = 0,
                          bool isBooster = false, std::string_view effect = {});
  struct Cell {
    int x, y;
  };
  using BlockTest = std::function<bool(int x, int y, bool isBooster)>;
  // A charge that ends in a blast; the cell where it ended.
  static Cell breakInDirectionEndWithBomb(GameObject& source, Direction direction, int radius,
                                          bool isBooster = false, const BlockTest& blocked = {},
                                          std::string_view effect = {});

  // ---- By what pieces are
  static void breakTheSameColor(GameObject& source, bool isBooster = false);
  // The n-th delay is for pieces n cells away, the last one for all beyond.
  static void breakAllWithTime(GameObject& source, std::span<const double> delays);
  static bool canBreakAllBonuses(const AbstractBoard& board);
  static bool breakAllBonuses(AbstractBoard& board);
  static void breakArray(const std::vector<rt::Ref<GameObject>>& objects, bool isBooster = false);
  static void breakArrayOnNextReduce(const std::vector<rt::Ref<GameObject>>& objects);

  // ---- Random pieces to turn into something else
  struct Pick {
    MatchColor avoidedColor = MatchColor::NONE;
    bool onlyMatchObject = true, noModifier = true, notExploded = true, notReplaced = true,
         notUnderGlass = false;
    std::function<bool(const GameObject&)> filter;
  };
  static std::vector<rt::Ref<GameObject>> customGetRandomOnNextReduce(AbstractBoard& board,
                                                                      const GameObject* source, int count,
                                                                      const Pick& pick);
  static std::vector<rt::Ref<GameObject>> customGetRandomOnNextReduce(AbstractBoard& board,
                                                                      const GameObject* source,
                                                                      int count = 3) {
    return customGetRandomOnNextReduce(board, source, count, Pick());
  }

  // ---- Morphs and moves
  static void morphTheSameColorTo(GameObject& source, std::span<const GameObjectType> types);
  static GameObject* morphObjectTo(GameObject* object, std::span<const GameObjectType> types,
                                   MatchColor color = MatchColor::NONE);
  static void moveObjectTo(GameObject& object, int x, int y);
  static void shiftBoard(AbstractBoard& board, int x, int y, Direction direction);

  // ---- Glass
  static void breakGlass(GameObject* object);
  static void breakGlassAt(AbstractBoard& board, int x, int y);

 private:
  static constexpr int TO_THE_EDGE = 1000;
  static void breakLine(GameObject& source, int x, int y, Direction direction, double step, int from,
                        bool isBooster = false, int reach = TO_THE_EDGE);
  // The cell rule; false when a line stops there.
  static bool breakObject(GameObject& source, int x, int y, double delay, bool isBooster = false,
                          std::string_view effect = {});
};

}  // namespace match
