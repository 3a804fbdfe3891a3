#include "model/GameObjectFactory.h"
#include "model/pieces/SugarObject.h"

namespace match {

// Whatever hits it lets out the milk in it.
class ChocolateCaramelObject : public SugarObject {
 public:
  using SugarObject::SugarObject;

 protected:
  void doExplode() override {
    const rt::Ref<GameObject> keep(this);
    explodeCount = explodeNum;
    doBaseExplode();
    board().presenter().playSound("sound_reduce_sugar");
    becomeObject(GameObjectFactory::createModel(GameObjectType::MILK, xGrid(), yGrid(), board()));
  }
};

BOARD_PIECE(ChocolateCaramelObject)

}  // namespace match
