#include "logic/ObjectBreakerUtil.h"

namespace match {

// Breaks both diagonals out to the edges. A T makes one.
class XBreakerObject : public GameObject {
 public:
  XBreakerObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type, BreakType::X) {}

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakX(*this); }
};

BOARD_PIECE(XBreakerObject)

}  // namespace match
