#include "model/GameObjectFactory.h"
#include "model/pieces/SugarObject.h"

namespace match {

// Turns into a plain piece of the colour that is matched beside it. Anything else breaks it.
class SugarCookieObject : public SugarObject {
 public:
  using SugarObject::SugarObject;

  // That one has no colour to give.
  void onMatchBeside(GameObject& matched) override {
    if (matched.type() != GameObjectType::MATCH_EXPLODER) explodeBeside(matched);
  }

 protected:
  void doExplode() override {
    if (!has(ADJACENT_MATCH)) return SugarObject::doExplode();
    const rt::Ref<GameObject> keep(this);
    ObjectRecord record;
    record.type = GameObjectType::MATCH_OBJECT;
    record.xGrid = xGrid();
    record.yGrid = yGrid();
    record.color = explodeColorInfo;
    const rt::Ref<GameObject> piece = GameObjectFactory::createModel(record, board());
    becomeObject(piece);
    board().presenter().playSound("sound_reduce_sugar");
    board().presenter().playEffect(*piece, "smokeExplodeEffect");
  }
};

BOARD_PIECE(SugarCookieObject)

}  // namespace match
