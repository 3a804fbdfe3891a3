#pragma once

#include "model/GameObject.h"

namespace match {

// Covers a rectangle of cells, with an object in each. The one in the upper left cell is the master: it has
// the level's data and counts the hits for all.
class FieldObject : public GameObject {
 public:
  FieldObject(AbstractBoard& board, GameObjectType type, int hits, int width = 2, int height = 2)
      : GameObject(board, type), _width(width), _height(height) {
    explodeNum = hits;
  }

  int fieldWidth() const override { return _width; }
  int fieldHeight() const override { return _height; }
  GameObject* findMaster() const override { return master(); }
  bool isMaster() const { return data() == "master" || data()["master"]; }
  FieldObject* master() const;
  // From the upper left one down, column by column.
  std::vector<rt::Ref<FieldObject>> cells() const;

  // At most one hit a step for each cell.
  void explode(double offset = 0) override;
  void onMatchBeside(GameObject& matched) override;

 protected:
  // These come to the master.
  virtual void onHit() {}
  virtual void onLastHit() { removeAll(); }
  void removeAll();

  int _width, _height;
};

}  // namespace match
