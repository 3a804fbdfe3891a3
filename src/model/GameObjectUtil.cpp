/*
 * Converts view positions to grid cells and finds pieces by type, cell, row or column. Some
 * searches walk the board's list of objects, which may hold empty places; the others ask the board
 * cell by cell. The pointers returned are plain ones and do not keep a piece alive.
 */
#include "model/GameObjectUtil.h"

#include <algorithm>

namespace match {
namespace {

constexpr double HALF = GameObjectUtil::BLOCK_SIZE / 2.0;

}  // namespace

int GameObjectUtil::fromXToXGrid(double x) {
  return static_cast<int>((x - HALF) / BLOCK_SIZE);
}

// Flips the axis, as row 0 is at the bottom while the view's y grows downwards: on a board 9 high,
// a y of HALF gives row 8.
int GameObjectUtil::fromYToYGrid(double y, const AbstractBoard& board) {
  return static_cast<int>(board.height() - 1 - (y - HALF) / BLOCK_SIZE);
}

bool GameObjectUtil::hasObject(GameObjectType type, const AbstractBoard& board) {
  return std::any_of(board.objects().begin(), board.objects().end(),
                     [type](const rt::Ref<GameObject>& object) { return object && object->type() == type; });
}

bool GameObjectUtil::hasObjectAt(GameObjectType type, const AbstractBoard& board, int x, int y) {
  return board.getObject(x, y, type);
}

std::vector<GameObject*> GameObjectUtil::findAll(GameObjectType type, const AbstractBoard& board,
                                                 MatchColor color) {
  std::vector<GameObject*> found;
  for (const rt::Ref<GameObject>& object : board.objects()) {
    if (!object || object->type() != type) continue;
    if (color == MatchColor::NONE || object->color() == color) found.push_back(object.get());
  }
  return found;
}

bool GameObjectUtil::hasTileSpecifier(const GameObject& piece, std::string_view name) {
  const GameObject* marks =
      piece.board().getObject(piece.xGrid(), piece.yGrid(), GameObjectType::TILE_SPECIFIER);
  if (!marks) return false;
  const rt::Value::List& names = marks->data().items();
  return std::any_of(names.begin(), names.end(),
                     [name](const rt::Value& given) { return given.text() == name; });
}

GameObject* GameObjectUtil::getFirstBreakableElementRow(const GameObject& object) {
  for (int x = 0; x < object.board().width(); ++x) {
    GameObject* found = object.board().getObject(x, object.yGrid());
    if (found && !isOffBoard(found->type())) return found;
  }
  return nullptr;
}

// Walks up from row 0, so the result is the lowest piece on the screen that `isOffBoard` does not
// rule out, or null.
GameObject* GameObjectUtil::getLastBreakableElementColumn(const GameObject& object) {
  for (int y = 0; y < object.board().height(); ++y) {
    GameObject* found = object.board().getObject(object.xGrid(), y);
    if (found && !isOffBoard(found->type())) return found;
  }
  return nullptr;
}

}  // namespace match
