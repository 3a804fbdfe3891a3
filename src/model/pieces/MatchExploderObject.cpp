#include <algorithm>
#include <array>

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"

namespace match {

// Black, and matches its like only. What it breaks depends on the shape of the match.
class MatchExploderObject : public GameObject {
 public:
  MatchExploderObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    GameObject::setColor(MatchColor::BLACK);
  }

  void setColor(MatchColor) override {}

 protected:
  // What stands beside it is hit by the blast, before it hears of the match.
  void doExplode() override {
    breakPattern();
    doBaseExplode();
  }
  void breakPattern() override {
    using Break = ObjectBreakerUtil;
    constexpr double EVERYTHING[] = {0.05, 0.1, 0.15, 0.2, 0.25, 0.3, 0.35, 0.4, 0.45};
    switch (matchExploderType) {
      case MatchType::MATCH_3:
        return Break::breakDiamond(*this, 2);
      case MatchType::MATCH_4_COLUMN:
        return Break::breakRow(*this, 1, std::max(animationOffset, 0.0));
      case MatchType::MATCH_4_ROW:
        return Break::breakColumn(*this, 1, std::max(animationOffset, 0.0));
      case MatchType::MATCH_L:
        return Break::breakDiamond(*this, Break::BOMB_RAD + 1);
      case MatchType::MATCH_T:
        return Break::breakX(*this, 4);
      // Once for the whole match.
      case MatchType::MATCH_B:
        return has(MATCH_EXPLODER_CENTER) ? releaseButterfly() : void();
      case MatchType::MATCH_5:
        return has(MATCH_EXPLODER_CENTER) ? Break::breakAllWithTime(*this, EVERYTHING) : void();
      default:
        return;
    }
  }

 private:
  void releaseButterfly() {
    const rt::Ref<GameObject> butterfly =
        GameObjectFactory::createModel(GameObjectType::CANDY_BUTTERFLY, xGrid(), yGrid(), board());
    butterfly->arm(type());
    butterfly->animationOffset = animationOffset;
    board().presenter().added(*butterfly);
    butterfly->explode(animationOffset);
  }
};

BOARD_PIECE(MatchExploderObject)

}  // namespace match
