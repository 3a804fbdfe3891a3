#include "model/GameObject.h"

namespace match {

// Loses a layer by each match of its own colour beside it. Its other make is a cupcake that falls: that one
// loses its cream first, and shrinks from other colours.
class RockCandyObject : public GameObject {
 public:
  RockCandyObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = isCupcake() ? "sound_break_flan" : "sound_explode_rock_candy";
    reduceSound = isCupcake() ? "sound_reduce_flan" : "sound_reduce_sugar";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    readHits(data);
  }
  void onMatchBeside(GameObject& matched) override {
    if (matched.color() == color()) return explodeBeside(matched);
    if (isCupcake() && !modifier()) board().presenter().playEffect(*this, "bump");
  }

 protected:
  void doExplode() override {
    GameObject::doExplode();
    // The cream is gone.
    if (isCupcake()) reduceSound = {};
  }

 private:
  bool isCupcake() const { return type() == GameObjectType::FALLING_ROCK_CANDY; }
};

BOARD_PIECE(RockCandyObject)

}  // namespace match
