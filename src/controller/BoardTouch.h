#pragma once

#include <optional>
#include <vector>

#include "controller/gestures/GestureEvent.h"
#include "model/AbstractBoard.h"
#include "view/GameSprite.h"

namespace match {

// What of the board lies under the finger.
struct BoardTouch {
  struct Pair {
    explicit operator bool() const { return first && second; }
    rt::Ref<GameObject> first, second;
  };

  // The board sprite that an object is part of, if any.
  static GameSprite* findGameSpriteParent(rt::DisplayObject* object);
  // What lies at a point of the board's view.
  static GameObject* objectAt(rt::Point point, const AbstractBoard& board, Layer layer = Layer::PIECES);
  // The object where a swipe began and the piece beside it that the swipe points at. How far the finger went
  // plays no part, nor whether the two can move.
  static Pair getSwipeObject(const GestureEvent& swipe, const AbstractBoard& board);
  // The pieces under a stroke, each once, in the order in which it reached them; none for a stroke that began
  // off all sprites. Points are those of the board's view.
  static std::optional<std::vector<GameObject*>> getAllSwipedObjects(rt::DisplayObject* beginTarget,
                                                                     const std::vector<rt::Point>& points,
                                                                     const AbstractBoard& board);
};

}  // namespace match
