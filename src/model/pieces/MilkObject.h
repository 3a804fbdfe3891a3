#pragma once

#include "model/pieces/SugarObject.h"

namespace match {

// Spreads after each move in which none of it was broken (see MilkManager).
class MilkObject : public SugarObject {
 public:
  using SugarObject::SugarObject;

  // The way that it came, and whether out of a milk source. None for milk that the level began with.
  Direction spawnDirection = Direction::NONE;
  bool fromGenerator = false;

 protected:
  void doExplode() override;
};

}  // namespace match
