#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectUtil.h"

namespace match {
namespace {

// What stays, as a bottle does, has a pattern of its own still before it.
void showPattern(GameObject& target, BreakType look) {
  if (target.board().getObject(target.xGrid(), target.yGrid()) != &target) target.breakType = look;
}

// A butterfly that carries another special's pattern breaks it where it lands, with all that is seen of it.
void deliver(GameObjectType held, GameObject& target) {
  switch (held) {
    case GameObjectType::MATCH_EXPLODER:
      return ObjectBreakerUtil::breakSquare(target, target.xGrid(), target.yGrid());
    case GameObjectType::BOMB_BREAKER:
      showPattern(target, BreakType::BIG_BOMB);
      return ObjectBreakerUtil::breakDiamond(target, ObjectBreakerUtil::BOMB_RAD + 1);
    case GameObjectType::ROW_BREAKER:
      showPattern(target, BreakType::ROW);
      return ObjectBreakerUtil::breakRow(target);
    case GameObjectType::COLUMN_BREAKER:
      showPattern(target, BreakType::COLUMN);
      return ObjectBreakerUtil::breakColumn(target);
    case GameObjectType::X_BREAKER:
      showPattern(target, BreakType::X);
      return ObjectBreakerUtil::breakX(target);
    default:
      return;
  }
}

}  // namespace

// Flies to the piece that helps the level most, and breaks it. Four in a square make one.
class CandyButterflyObject : public GameObject {
 public:
  using GameObject::GameObject;

 protected:
  void doExplode() override {
    if (rt::Ref<GameObject> target = GameObjectUtil::getButterflyTargetByScore(*this)) {
      // Nobody else flies there.
      target->mark(REPLACED);
      board().presenter().play(*this, AnimationType::FLYER_SPAWN, target.get(),
                               [target, color = color(), held = heldExplosionType] {
                                 target->colorExplode(color);
                                 deliver(held, *target);
                               });
    }
    doBaseExplode();
  }
};

BOARD_PIECE(CandyButterflyObject)

}  // namespace match
