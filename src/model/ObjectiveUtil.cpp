/*
 * Answers two questions about an object and a goal: whether a hit on it counts, and whether it is
 * something the goal still asks for. The first tests kind and then colour; the second compares
 * against a type given by the caller.
 */
#include "model/ObjectiveUtil.h"

namespace match {
namespace {

using Goal = LevelRequirementDef;
using Type = GameObjectType;

bool isOfGoalsKind(const GameObject& object, const Goal& goal) {
  // A worn modifier takes the hit, so the object beneath counts for nothing yet.
  if (object.modifier()) {
    return goal.type == Goal::Type::BREAK_MODIFIER && goal.object_type == object.modifier()->type();
  }
  const bool isOne =
      object.type() == Type::LAVA_CAKE || object.type() == Type::BUTTON || object.type() == Type::GATE;
  const bool wholeObjects = isOne || (goal.type == Goal::Type::BREAK && goal.wholeObjects);
  // With explodeNum 3, hits that bring explodeCount to 1 or 2 don't count; the third does.
  if (wholeObjects && object.explodeCount != object.explodeNum) return false;
  if (goal.type == Goal::Type::COLLECT && object.type() == Type::DROP_DOWN_COLLECTIBLE)
    return object.isWantedBy(goal);
  if (object.type() == goal.object_type) return true;
  return goal.object_type == Type::LINE_BREAKER &&
         (object.type() == Type::ROW_BREAKER || object.type() == Type::COLUMN_BREAKER);
}

}  // namespace

bool ObjectiveUtil::countsForGoal(const GameObject& object, const Goal& goal) {
  return isOfGoalsKind(object, goal) &&
         (goal.color == MatchColor::NONE || goal.color == MatchColor::ANY || goal.color == object.color());
}

bool ObjectiveUtil::doesGameObjectMeetRequirement(const GameObject& object, Type type, const Goal& goal) {
  // A match through the modifier ignores the goal's colour.
  if (object.type() != type) return object.modifier() && object.modifier()->type() == type;
  if (type == Type::DROP_DOWN_COLLECTIBLE) return !goal.id.empty() && object.isWantedBy(goal);
  return goal.color == MatchColor::NONE || goal.color == object.color();
}

}  // namespace match
