#include "logic/ObjectBreakerUtil.h"

namespace match {

// Breaks its column. Four in a row make one.
class ColumnBreakerObject : public GameObject {
 public:
  ColumnBreakerObject(AbstractBoard& board, GameObjectType type)
      : GameObject(board, type, BreakType::COLUMN) {}

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakColumn(*this); }
};

BOARD_PIECE(ColumnBreakerObject)

}  // namespace match
