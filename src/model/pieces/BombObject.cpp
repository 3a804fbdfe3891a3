#include "logic/ObjectBreakerUtil.h"

namespace match {

// Breaks all that lies within two steps. An L makes one.
class BombObject : public GameObject {
 public:
  BombObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type, BreakType::BOMB) {}

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakDiamond(*this, ObjectBreakerUtil::BOMB_RAD); }
};

BOARD_PIECE(BombObject)

}  // namespace match
