#include "model/GameObject.h"

namespace match {

// Lets whatever is in it float: even a blocker can be swapped and falls until the bubble bursts.
class BubbleModifier : public GameObjectModifier {
 public:
  BubbleModifier(GameObject& object, const rt::Value&) : GameObjectModifier(object, GameObjectType::BUBBLE) {}

  ModifierReturnValue answer(Can what) const override {
    return what == INTERACTABLE || what == MOVABLE ? ModifierReturnValue::YES : ModifierReturnValue::NA;
  }
  bool shrinks() const override { return true; }
  bool explodable() const override { return true; }
};

BOARD_MODIFIER(BubbleModifier)

}  // namespace match
