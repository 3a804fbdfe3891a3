#include <algorithm>

#include "model/GameObject.h"

namespace match {

// Holds a piece where it is. It can still be matched, which breaks the cage in its place.
class CageModifier : public GameObjectModifier {
 public:
  CageModifier(GameObject& object, const rt::Value& data)
      : GameObjectModifier(object, GameObjectType::CAGE, data) {
    explodeNum = std::max(data.integer(), 1);
  }

  ModifierReturnValue answer(Can what) const override {
    return what == INTERACTABLE || what == MOVABLE ? ModifierReturnValue::NO : ModifierReturnValue::NA;
  }
  bool explodable() const override { return true; }
};

BOARD_MODIFIER(CageModifier)

}  // namespace match
