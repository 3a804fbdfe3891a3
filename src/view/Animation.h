#pragma once

#include <functional>
#include <vector>

#include "app/NotificationType.h"
#include "model/GameObject.h"
#include "model/types/AnimationType.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Geometry.h"
#include "runtime/core/Object.h"

namespace match {

class GameSprite;

// How a piece moves along its way: evenly and slowly, gathering speed, or at the top speed of a fall.
enum class MoveEase : uint8_t { NONE, DROP_ACC, DROP_LINEAR };

// How a way begins, and what the bus is told of it.
struct MoveManner {
  double delay = 0;
  MoveEase ease = MoveEase::NONE;
  NotificationType::Name startEventType = {}, completeEventType = {};
};

// Something that a board sprite is to show while the turn waits. Set as the sprite's `animation` it goes on
// the queue. Which of the fields count depends on the type.
struct Animation : rt::Object {
  struct Cell {
    int x = 0, y = 0;
  };
  using SpriteCall = std::function<void(GameSprite&)>;

  explicit Animation(AnimationType type);
  static rt::Ref<Animation> create(AnimationType type);
  // Appends a cell to the way that the sprite is to go. The first cell brings the manner, and with it a place
  // on the queue.
  static void addPosition(GameSprite& sprite, Cell cell, const MoveManner& manner = {});

  // For how long it is to be seen, whatever it is made of.
  void setLength(double seconds);

  AnimationType type;
  // Whom it flies to or turns into, or none.
  rt::Ref<GameObject> other;
  // The sprite's own way to show a type that the queue has no routine for. It must end with the queue's
  // `onAnimateSpriteEnd`, within a few seconds.
  std::function<void()> play;
  // At the end, before and after the sprite has its usual look again. Neither comes when the sprite is gone.
  SpriteCall callback;
  std::function<void()> onComplete;

  std::vector<Cell> positions;
  MoveManner manner;
  rt::Point endPoint;
  double alpha = 0, scale = 1, rotation = 0;
  double width = 0, height = 0;
  // In seconds, of the whole; 0 leaves it to the routine.
  double length = 0;
  double time = 0, duration = 0, expendTime = 0, holdTime = 0, shrinkTime = 0;
  int repeat = 1;
  GameObjectType modifierType = GameObjectType::NONE;
  bool noRemove = false;
};

}  // namespace match
