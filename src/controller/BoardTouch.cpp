/*
 * Translates touches into board objects in two ways: by walking up from the touched display object
 * to its sprite, or by computing the cell from a point. Swipes take their first piece from the
 * sprite and the second from the grid beside it, while strokes look up each point.
 */
#include "controller/BoardTouch.h"

#include <algorithm>
#include <cmath>

namespace match {
namespace {

// What waits above the board hasn't come yet.
GameObject* pieceAt(const AbstractBoard& board, int x, int y) {
  return board.isOnBoard(x, y) ? board.getObject(x, y) : nullptr;
}

}  // namespace

GameSprite* BoardTouch::findGameSpriteParent(rt::DisplayObject* object) {
  for (; object; object = object->parent()) {
    if (auto* sprite = dynamic_cast<GameSprite*>(object)) return sprite;
  }
  return nullptr;
}

GameObject* BoardTouch::objectAt(rt::Point point, const AbstractBoard& board, Layer layer) {
  // Rounded down, because a plain cast would turn -0.5 into column 0 and so catch points just
  // outside the board.
  const int x = static_cast<int>(std::floor(point.x / GameSprite::CELL));
  // The view counts rows from the top, the board from the bottom: with 9 rows, the top one in the
  // view is y 8.
  const int y = board.height() - 1 - static_cast<int>(std::floor(point.y / GameSprite::CELL));
  return board.isOnBoard(x, y) ? board.getObject(x, y, layer) : nullptr;
}

BoardTouch::Pair BoardTouch::getSwipeObject(const GestureEvent& swipe, const AbstractBoard& board) {
  const GameSprite* sprite = findGameSpriteParent(swipe.beginTarget.get());
  GameObject* first = sprite ? sprite->model() : nullptr;
  if (!first || swipe.swipeDirection == Direction::NONE) return {};
  // Beyond the board's edge the second piece is null, which makes the pair read as false.
  return {first, pieceAt(board, first->xGrid() + stepX(swipe.swipeDirection),
                         first->yGrid() + stepY(swipe.swipeDirection))};
}

std::optional<std::vector<GameObject*>> BoardTouch::getAllSwipedObjects(rt::DisplayObject* beginTarget,
                                                                        const std::vector<rt::Point>& points,
                                                                        const AbstractBoard& board) {
  // Tells a stroke that began off the sprites from one that began on a sprite but met no pieces,
  // which gives an empty list.
  if (!findGameSpriteParent(beginTarget)) return std::nullopt;
  std::vector<GameObject*> swiped;
  for (const rt::Point point : points) {
    GameObject* object = objectAt(point, board);
    if (object && std::find(swiped.begin(), swiped.end(), object) == swiped.end()) swiped.push_back(object);
  }
  return swiped;
}

}  // namespace match
