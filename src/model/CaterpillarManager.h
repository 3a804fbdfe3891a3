#pragma once

#include "config/MatchColors.h"
#include "model/CreatureManager.h"

namespace match {

// New caterpillars take the place of a piece, or an empty cell.
class CaterpillarManager : public CreatureManager {
 public:
  explicit CaterpillarManager(Board& board)
      : CreatureManager(board, GameObjectType::CATERPILLAR, GameObjectType::CANDY_BUTTERFLY) {}

 protected:
  void readEntry(const rt::Value& entry) override;
  void spawn() override;

 private:
  rt::Ref<GameObject> pickPlace() const;

  ColorWeights _colors;
};

}  // namespace match
