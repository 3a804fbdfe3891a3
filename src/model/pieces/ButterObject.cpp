#include "model/GameObjectUtil.h"

namespace match {

// Lies under the pieces, and loses a layer with each one that breaks on it.
class ButterObject : public GameObject {
 public:
  ButterObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    setColor(MatchColor::WHITE);
    explodeSound = reduceSound = "sound_explode_butter";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    readHits(data);
  }
  void onHitWithin(GameObject& hit) override {
    if (GameObjectUtil::isMatchObject(hit)) explode(hit.animationOffset);
  }
};

BOARD_PIECE(ButterObject)

}  // namespace match
