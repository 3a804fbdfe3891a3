#include "logic/ObjectBreakerUtil.h"

namespace match {

// An X breaker that goes off once more in the next step when it outlives its hit.
class DoubleXBreakerObject : public GameObject {
 public:
  DoubleXBreakerObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type, BreakType::X) {}

  bool willSelfExplode(const BoardMatcher&, GameObject* const*) const override { return explodeCount != 0; }

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakX(*this); }
};

BOARD_PIECE(DoubleXBreakerObject)

}  // namespace match
