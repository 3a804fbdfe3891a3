#pragma once

#include "model/CreatureManager.h"

namespace match {

// Lays an egg around a piece. After the next move a snake creeps out of it.
class SnakeManager : public CreatureManager {
 public:
  explicit SnakeManager(Board& board)
      : CreatureManager(board, GameObjectType::SNAKE, GameObjectType::SNAKE) {}

 protected:
  void spawn() override;
};

}  // namespace match
