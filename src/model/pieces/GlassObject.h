#pragma once

#include "model/GameObject.h"

namespace match {

// A pane over a cell. It holds the piece in its place and takes the hits that are aimed at it.
class GlassObject : public GameObject {
 public:
  GlassObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_explode_glass";
    reduceSound = "sound_reduce_glass";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    readHits(data);
  }
  void onHitWithin(GameObject& hit) override;

  // A booster was aimed at the piece under it: from then on every hit there reaches the glass.
  bool fromBooster = false;
};

}  // namespace match
