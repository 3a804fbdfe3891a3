#include "logic/ObjectBreakerUtil.h"

namespace match {

// Breaks its row. Four in a column make one.
class RowBreakerObject : public GameObject {
 public:
  RowBreakerObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type, BreakType::ROW) {}

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakRow(*this); }
};

BOARD_PIECE(RowBreakerObject)

}  // namespace match
