#pragma once

#include <optional>
#include <vector>

#include "config/GameConfig.h"
#include "model/GameObject.h"

namespace match {

// Questions about the grid that everyone asks: cells and pixels, finds, and where a piece with a will of its
// own goes.
class GameObjectUtil {
 public:
  static constexpr int BLOCK_SIZE = GameConfig::BLOCK_SIZE;

  // A cell's centre in the board view, whose y grows downwards.
  static double fromXGridToX(int xGrid) { return BLOCK_SIZE * xGrid + BLOCK_SIZE / 2; }
  static double fromYGridToY(int yGrid, const AbstractBoard& board) {
    return BLOCK_SIZE * (board.height() - yGrid - 1) + BLOCK_SIZE / 2;
  }
  static int fromXToXGrid(double x);
  static int fromYToYGrid(double y, const AbstractBoard& board);

  static bool hasObject(GameObjectType type, const AbstractBoard& board);
  static bool hasObjectAt(GameObjectType type, const AbstractBoard& board, int x, int y);
  // On the pieces layer, bottom row first; any colour when none is given.
  static std::vector<GameObject*> findAll(GameObjectType type, const AbstractBoard& board,
                                          MatchColor color = MatchColor::NONE);
  // Whether the level marks the piece's cell with that name, such as "no_shuffle".
  static bool hasTileSpecifier(const GameObject& piece, std::string_view name);
  static GameObject* getFirstBreakableElementRow(const GameObject& object);
  static GameObject* getLastBreakableElementColumn(const GameObject& object);

  static bool isMatchObject(const GameObject& object) { return isAmong(object.type(), MATCH_PIECE); }
  static bool isObstacle(const GameObject& object) { return isAmong(object.type(), OBSTACLE); }
  static bool isBonusObject(const GameObject& object) { return isAmong(object.type(), BONUS); }

  // ---- Where creatures step and butterflies fly
  struct MovePlace {
    int x = 0, y = 0;
    Direction direction = Direction::NONE;
  };
  // Whom a mover may enter, and whom not.
  struct MoveRules {
    std::vector<GameObjectType> canMoveOnObstacles;
    // A match piece with this tag is taken; without a tag no match piece is entered.
    std::optional<Mark> avoidedTag;
    std::vector<GameObjectType> piecesToAvoid;
  };
  static bool findIfMovePlace(const AbstractBoard& board, int x, int y, Direction from,
                              const MoveRules& rules);
  static std::optional<MovePlace> findAdjacentMovePlace(const GameObject& object, const MoveRules& rules,
                                                        Direction ignored = Direction::NONE);
  static bool underDropDown(const GameObject& object);
  static bool popsicleCoverCheck(const GameObject& object);
  static GameObject* getButterflyTargetByScore(const GameObject& butterfly);
};

}  // namespace match
