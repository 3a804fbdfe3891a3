#include "logic/ObjectBreakerUtil.h"

namespace match {

// Takes every piece of its colour along. Five in a line make one; it joins no match itself.
class RainbowObject : public GameObject {
 public:
  using GameObject::GameObject;

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakTheSameColor(*this); }
};

BOARD_PIECE(RainbowObject)

}  // namespace match
