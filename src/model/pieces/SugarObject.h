#pragma once

#include "model/GameObject.h"

namespace match {

// A blocker that loses a layer by each match beside it. Its data say how many it has.
class SugarObject : public GameObject {
 public:
  SugarObject(AbstractBoard& board, GameObjectType type);

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    readHits(data);
  }
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
};

}  // namespace match
