#include "logic/ObjectBreakerUtil.h"

namespace match {

// Takes the colour of the first match beside it. From then on it matches, and breaks its neighbours with it.
class ColorMiniBombObject : public GameObject {
 public:
  ColorMiniBombObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "berry_bomb_explode";
    reduceSound = "berry_bomb_break";
  }

  void setColor(MatchColor color) override {
    GameObject::setColor(color);
    setCan(MATCHABLE, isExistCertainColor(color));
  }
  void onMatchBeside(GameObject& matched) override {
    if (modifier()) return explode(matched.animationOffset);
    if (color() != MatchColor::ANY || matched.type() == GameObjectType::MATCH_EXPLODER) return;
    board().presenter().playSound("berry_bomb_break");
    setColor(matched.color());
    board().presenter().changed(*this);
  }

 protected:
  void breakPattern() override {
    if (!isExistCertainColor(color())) return;
    breakType = BreakType::BOMB;
    board().presenter().playSound("berry_bomb_break");
    board().presenter().playEffect(*this, "splat");
    ObjectBreakerUtil::breakDiamond(*this, 2);
  }
};

BOARD_PIECE(ColorMiniBombObject)

}  // namespace match
