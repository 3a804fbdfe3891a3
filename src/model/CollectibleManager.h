#pragma once

#include <string>
#include <vector>

#include "model/IObjectiveManager.h"

namespace match {

class Board;
class LevelRequirementDef;

// Decides when a spawner may drop a collectible, in which columns, and which goal each new one serves.
class CollectibleManager : public IObjectiveManager {
 public:
  static constexpr int MOVES_SINCE_EATEN = 5;

  explicit CollectibleManager(Board& board);
  void init() override;
  void reset() override;
  void continueFrom(const IObjectiveManager& other) override;

  bool isCollectibleLevel() const { return _isCollectibleLevel; }
  // The id of a goal that still lacks collectibles; empty when none does.
  std::string getNextCollectibleId();
  bool willSpawnCollectibleOnColumn(int column);

 private:
  // Goals for which there are too few, counting those on the board.
  std::vector<const LevelRequirementDef*> lackingGoals() const;
  void onMoveIncrement();
  void onMovePostComplete();
  void onCollected();
  void onEaten();

  Board& _board;
  bool _isCollectibleLevel = false;
  int _interval = 0;
  bool _afterCollect = false;
  bool _spawnedThisMove = false;
  // Counted moves since each collection that no new collectible has answered yet.
  std::vector<int> _collected;
  std::vector<int> _eaten;
  std::vector<bool> _spotColumns;
};

}  // namespace match
