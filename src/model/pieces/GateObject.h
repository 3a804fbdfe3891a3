#pragma once

#include "model/pieces/FieldObject.h"

namespace match {

// A door across a row. The key of its number opens it; neither matches nor boosters do.
class GateObject : public FieldObject {
 public:
  GateObject(AbstractBoard& board, GameObjectType type) : FieldObject(board, type, 1, 2, 1) {}

  void onMade(const ObjectRecord&) override;
  void explode(double offset = 0) override;
  void onMatchBeside(GameObject&) override {}
  // A butterfly that has chosen the gate brings its key down.
  GameObject* butterflyTarget() override;
  double butterflyScore(double score, const GameObject& butterfly) const override;

  int gateNumber() const { return _gateNumber; }
  void openGate();

 protected:
  void onLastHit() override { openGate(); }

 private:
  GameObject* findKey() const;

  int _gateNumber = 0;
  bool _isOpen = false;
};

}  // namespace match
