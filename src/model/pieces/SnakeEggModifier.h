#pragma once

#include "model/GameObject.h"

namespace match {

// A snake's egg around a piece, which still falls and can be swapped. One that isn't broken by the end of the
// move hatches, and a snake takes the piece's cell.
class SnakeEggModifier : public GameObjectModifier {
 public:
  SnakeEggModifier(GameObject& object, const rt::Value&);

  ModifierReturnValue answer(Can what) const override {
    return what == INTERACTABLE || what == MOVABLE ? ModifierReturnValue::YES : ModifierReturnValue::NA;
  }
  bool explodable() const override { return true; }
  void explode() override;

 private:
  void onMoveDone();
};

}  // namespace match
