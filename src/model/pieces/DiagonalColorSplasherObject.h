#pragma once

#include "model/GameObject.h"

namespace match {

// A flask that a hit brings to the boil. At the end of the move it bursts, and dyes the pieces at its four
// corners.
class DiagonalColorSplasherObject : public GameObject {
 public:
  DiagonalColorSplasherObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_taffy";
  }

  void onMade(const ObjectRecord&) override;
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  // It boils.
  bool willSplash() const { return _willSplash; }

 protected:
  void doExplode() override;

 private:
  void onMoveDone();
  void splash();
  void dye(GameObject& piece) const;

  bool _willSplash = false, _isBursting = false;
};

}  // namespace match
