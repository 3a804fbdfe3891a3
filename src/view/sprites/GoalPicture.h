#pragma once

#include "assets/AssetManager.h"
#include "model/level/LevelRequirementDef.h"
#include "runtime/stage/DisplayObject.h"

namespace match {

// Goals that ask for a piece in one colour show it as the player knows it from the board, if need be put
// together from its parts.
struct GoalPicture {
  // A cell in size. None for all others: `getTargetTextureName` names their picture.
  static rt::Ref<rt::DisplayObject> getTargetSprite(AssetManager& assets, const LevelRequirementDef& goal);
  // Either.
  static rt::Ref<rt::DisplayObject> create(AssetManager& assets, const LevelRequirementDef& goal);
};

}  // namespace match
