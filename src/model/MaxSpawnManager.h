#pragma once

#include <array>

#include "model/types/GameObjectType.h"

namespace match {

class GameObject;
class LevelDef;

// How many objects of a type may be on the board at once, and how many are. Types without a cap are never
// limited. Caterpillars share the butterflies' count, eggs the snakes'.
class MaxSpawnManager {
 public:
  void init(const LevelDef* level);
  bool canSpawn(GameObjectType type) const;
  void addMaxSpawnNumber(GameObjectType type);
  void minusMaxSpawnNumber(GameObjectType type);
  // An object took a hit; with its last one it counts off.
  void tryMinusMaxSpawnNumber(const GameObject& object);
  int getSpawnNumber(GameObjectType type) const;
  int getMaxSpawnNumber(GameObjectType type) const;

 private:
  static constexpr int NO_CAP = -1;
  struct Cap {
    int count = 0;
    int max = NO_CAP;
  };
  std::array<Cap, static_cast<size_t>(GameObjectType::COUNT)> _caps;
  bool _any = false;
};

}  // namespace match
