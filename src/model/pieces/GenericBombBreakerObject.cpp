#include "logic/ObjectBreakerUtil.h"

namespace match {

// The small bomb: breaks the four pieces beside it.
class GenericBombBreakerObject : public GameObject {
 public:
  GenericBombBreakerObject(AbstractBoard& board, GameObjectType type)
      : GameObject(board, type, BreakType::SMALL_BOMB) {}

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakDiamond(*this, ObjectBreakerUtil::BOMB_RAD - 1); }
};

BOARD_PIECE(GenericBombBreakerObject)

}  // namespace match
