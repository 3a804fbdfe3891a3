#include "model/level/LevelRequirementDef.h"

#include <algorithm>

#include "app/Record.h"
#include "model/level/TextureName.h"

namespace match {
namespace {

// In the order of LevelRequirementDef::Type.
constexpr std::string_view TYPES[] = {"",        "move",  "time",      "explode",  "score",
                                      "collect", "break", "break_all", "popsicle", "break_modifier"};

}  // namespace

void LevelRequirementDef::setLimit(int moves) {
  type = Type::NONE;
  object_type = GameObjectType::NONE;
  color = MatchColor::NONE;
  id.clear();
  wholeObjects = false;
  value = moves;
  current = 0;
  statusData = 0;
  start_value = current_value = -1;
  objective_percentage = -1;
}

void LevelRequirementDef::fromJSONObject(const rt::Value& goal) {
  auto found = std::find(std::begin(TYPES), std::end(TYPES), goal["type"].text());
  type = found == std::end(TYPES) ? Type::NONE : static_cast<Type>(found - std::begin(TYPES));
  object_type = gameObjectType(goal["object_type"].text());
  value = fieldValue<int>(goal["value"]);
  id = fieldValue<std::string>(goal["id"]);
  color = matchColor(goal["color"].text());
  wholeObjects = goal["layer"].text() == "all";
  statusData = fieldValue<int>(goal["statusData"]);
  objective_percentage = fieldValue<int>(goal["objective_percentage"]);
  current = 0;
  start_value = current_value = -1;
}

std::vector<rt::Ref<LevelRequirementDef>> LevelRequirementDef::readAll(const rt::Value& goals) {
  std::vector<rt::Ref<LevelRequirementDef>> all;
  for (const rt::Value& goal : goals.items()) {
    all.push_back(rt::make<LevelRequirementDef>());
    all.back()->fromJSONObject(goal);
  }
  return all;
}

rt::Value LevelRequirementDef::toJSONObject() const {
  rt::Value goal = rt::Value::object({{"type", TYPES[static_cast<size_t>(type)]}, {"value", value}});
  if (object_type != GameObjectType::NONE) goal.set("object_type", toText(object_type));
  if (!id.empty()) goal.set("id", id);
  if (color != MatchColor::NONE) goal.set("color", toText(color));
  if (wholeObjects) goal.set("layer", "all");
  if (statusData != 0) goal.set("statusData", statusData);
  if (objective_percentage != 0) goal.set("objective_percentage", objective_percentage);
  return goal;
}

std::string LevelRequirementDef::getTargetTextureName() const {
  TextureName name{GameObjectType::MATCH_OBJECT, color};
  name.goal = TYPES[static_cast<size_t>(type)];
  if (type == Type::COLLECT) {
    name.kind = GameObjectType::DROP_DOWN_COLLECTIBLE;
    name.id = id;
  } else if (isItemizedGoal() || type == Type::POPSICLE) {
    name.kind = object_type;
    name.id = std::to_string(statusData);
  }
  return name.get();
}

}  // namespace match
