#pragma once

#include "model/GameObject.h"
#include "model/level/LevelRequirementDef.h"

namespace match {

class ObjectiveUtil {
 public:
  // Whether an object still on the board is one that the goal asks for, by type and colour, or wears it.
  static bool doesGameObjectMeetRequirement(const GameObject& object, GameObjectType type,
                                            const LevelRequirementDef& goal);
  // Whether a hit on the object counts: by type, by modifier, by the hits that it has left, and by colour.
  static bool countsForGoal(const GameObject& object, const LevelRequirementDef& goal);
};

}  // namespace match
