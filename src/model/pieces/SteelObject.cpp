#include "model/GameObjectFactory.h"

namespace match {

// Steel, and the sources of milk: only a booster breaks them, and leaves a hole in the board.
class SteelObject : public GameObject {
 public:
  using GameObject::GameObject;

 protected:
  void doExplode() override {
    if (!has(FROM_BOOSTER)) return;
    const rt::Ref<GameObject> keep(this);
    explodeCount = explodeNum;
    board().presenter().playEffect(*this, "smokeExplodeEffect");
    doBaseExplode();
    becomeObject(GameObjectFactory::createModel(GameObjectType::INVISIBLE_BRICK, xGrid(), yGrid(), board()));
  }
};

BOARD_PIECE(SteelObject)

}  // namespace match
