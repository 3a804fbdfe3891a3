// Turning pieces into others, and moving them, without breaking anything.

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"

namespace match {
namespace {

rt::Ref<GameObject> morph(GameObject& piece, std::span<const GameObjectType> types, MatchColor color) {
  AbstractBoard& board = piece.board();
  ObjectRecord record;
  record.type = types[types.size() > 1 ? board.random().select(types.size()) : 0];
  record.xGrid = piece.xGrid();
  record.yGrid = piece.yGrid();
  record.color = color;
  rt::Ref<GameObject> made = GameObjectFactory::createModel(record, board);
  made->setColor(color);
  board.morphObject(piece, made);
  return made;
}

}  // namespace

void ObjectBreakerUtil::morphTheSameColorTo(GameObject& source, std::span<const GameObjectType> types) {
  const rt::Ref<GameObject> keep(&source);
  AbstractBoard& board = source.board();
  std::vector<rt::Ref<GameObject>> made;
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) {
      GameObject* piece = board.getObject(x, y);
      if (!piece || !piece->isFamily() || piece->color() != source.color() || piece->modifier()) continue;
      if (piece->type() == GameObjectType::RAINBOW || !GameObjectUtil::isMatchObject(*piece)) continue;
      made.push_back(morph(*piece, types, source.color()));
      if (source.morphType == BreakType::RAINBOW) board.presenter().playEffect(*made.back(), "rainbowEffect");
    }
  }
  breakArrayOnNextReduce(made);
}

GameObject* ObjectBreakerUtil::morphObjectTo(GameObject* object, std::span<const GameObjectType> types,
                                             MatchColor color) {
  if (!object || object->isDisposed()) return nullptr;
  return morph(*object, types, color == MatchColor::NONE ? object->color() : color).get();
}

// The old cell is freed only if the piece still holds it, so a chain can be moved in any order.
void ObjectBreakerUtil::moveObjectTo(GameObject& object, int x, int y) {
  const rt::Ref<GameObject> keep(&object);
  AbstractBoard& board = object.board();
  board.presenter().addPosition(object, x, y);
  board.removeReference(object);
  object.setCell(x, y);
  board.setObject(x, y, object.layer(), keep);
}

// A row or column turns by one cell: what leaves over the edge comes in on the other side.
void ObjectBreakerUtil::shiftBoard(AbstractBoard& board, int x, int y, Direction direction) {
  const int dx = stepX(direction), dy = stepY(direction);
  if ((dx == 0) == (dy == 0)) return;
  const int length = dx ? board.width() : board.height();
  // The n-th cell behind the edge over which pieces leave.
  auto cell = [&](int n) {
    return Cell{dx ? (dx > 0 ? length - 1 - n : n) : x, dy ? (dy > 0 ? length - 1 - n : n) : y};
  };
  const rt::Ref<GameObject> leaving = board.getObject(cell(0).x, cell(0).y);
  if (leaving) board.removeReference(*leaving);
  for (int n = 1; n < length; ++n) {
    if (GameObject* piece = board.getObject(cell(n).x, cell(n).y))
      moveObjectTo(*piece, cell(n - 1).x, cell(n - 1).y);
  }
  if (!leaving) return;
  board.presenter().slideOut(*leaving, cell(-1).x, cell(-1).y);
  leaving->setCell(cell(length).x, cell(length).y);
  board.presenter().changed(*leaving);
  moveObjectTo(*leaving, cell(length - 1).x, cell(length - 1).y);
}

}  // namespace match
