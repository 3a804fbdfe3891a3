#include "model/level/stored/LevelFaults.h"

#include <algorithm>
#include <string_view>

#include "model/types/GameObjectType.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

template <size_t N>
bool isIn(const std::string_view (&names)[N], std::string_view name) {
  return std::find(std::begin(names), std::end(names), name) != std::end(names);
}

int hitsOf(const rt::Value& cell, bool isModifier) {
  constexpr int PLATE = 8;
  if (isModifier) return std::max(cell["modifierData"].integer(), 1);
  const std::string& type = cell["type"].text();
  if (isFieldObject(gameObjectType(type))) {
    const bool isMaster = cell["data"].text() == "master" || cell["data"]["master"];
    return !isMaster ? 0 : type == "brownie_plate" ? PLATE : 1;
  }
  return isAmong(gameObjectType(type), LAYERED) ? std::max(cell["data"].integer(), 1) : 1;
}

// Whether the word stands anywhere: as what something is, or as what comes with a weight.
bool mentions(const rt::Value& value, std::string_view word) {
  if (value.isText()) return value.text().find(word) != std::string::npos;
  if (value[word].number() > 0) return true;
  const auto does = [word](const rt::Value& each) { return mentions(each, word); };
  return std::any_of(value.items().begin(), value.items().end(), does) ||
         std::any_of(value.members().begin(), value.members().end(),
                     [&](const auto& member) { return does(member.second); });
}

// Whether a part of the level brings it, apart from that one.
bool brings(const rt::Value& level, std::string_view word, std::string_view apart = {}) {
  // These only speak of it.
  constexpr std::string_view WORDS[] = {"goals", "title", "notes"};
  return std::any_of(level.members().begin(), level.members().end(), [&](const auto& member) {
    return member.first != apart && !isIn(WORDS, member.first) && mentions(member.second, word);
  });
}

// What neither lies on the board nor falls in.
std::string lackOf(const rt::Value& goal, const rt::Value& level) {
  const std::string& color = goal["color"].text();
  const bool isColor = goal["object_type"].text() == "match_object" && !color.empty() && color != "any";
  if (isColor && !brings(level, color)) return "no " + color + " falls in for its goal";
  if (goal["type"].text() != "collect") return "";
  // By a rule or by itself.
  const bool falls = brings(level, "drop_down", "layers");
  if (!falls && goal["value"].integer() > countForGoal(goal, level["layers"]))
    return "there is less fruit than its goal asks for, and no rule drop_down";
  return "";
}

// What no player could ever bring: it stays on the board, turns into something else, or runs out.
std::string goalFault(const rt::Value& goal, const rt::Value& level) {
  const rt::Value& layers = level["layers"];
  constexpr std::string_view ENDLESS[] = {"sugar_cookie", "calaveras", "steel", "milk_generator", "pebble"};
  const std::string& type = goal["object_type"].text();
  if (isIn(ENDLESS, type)) return "\"" + type + "\" can't be a goal, for no match breaks it";
  const bool isCounted = goal["value"].text() == "all" || isAmong(gameObjectType(type), FINITE);
  if (isCounted && countForGoal(goal, layers) == 0) return "the board has no " + type + " for its goal";
  const bool hasSource = countForGoal(rt::Value::object({{"object_type", "milk_generator"}}), layers) > 0;
  if (type == "milk" && !hasSource && goal["value"].integer() > countForGoal(goal, layers))
    return "there is less milk than its goal asks for, and no source";
  const bool isOpen =
      goal["value"].isNone() || goal["value"].text() == "all" || goal["type"].text() == "break_all";
  if (!isOpen && rt::toNumber(goal["value"]) < 1) return "a goal of 0 is reached before the first move";
  return lackOf(goal, level);
}

// What falls in of itself may match without end.
std::string supplyFault(const rt::Value& source) {
  for (const rt::Value& colours : source["color_table"].items()) {
    const auto comes = [](const auto& colour) { return colour.first != "id" && colour.second.number() > 0; };
    if (std::count_if(colours.members().begin(), colours.members().end(), comes) < 2)
      return "pieces of one colour would match for ever";
  }
  return "";
}

// They match each other, whatever their colour.
bool hasOnlyExploders(const rt::Value& level, const rt::Value& source) {
  double share = 0;
  for (const rt::Value& entry : source["spawn_table"].items())
    if (entry["type"].text() == "match_exploder") share += entry["percent"].number();
  return share >= 1 && !level["max_spawn_number"].has("match_exploder");
}

std::string endlessFault(const rt::Value& level) {
  rt::Value::List sources{level};
  for (const auto& [name, spawner] : level["spawners"].members()) sources.push_back(spawner);
  for (const rt::Value& source : sources) {
    if (const std::string fault = supplyFault(source); !fault.empty()) return fault;
    if (hasOnlyExploders(level, source))
      return "where nothing but exploders falls in they would match for ever";
  }
  return "";
}

}  // namespace

int countForGoal(const rt::Value& goal, const rt::Value& layers) {
  int count = 0;
  const bool collect = goal["type"].text() == "collect", modifier = goal["type"].text() == "break_modifier";
  for (const auto& [layer, cells] : layers.members()) {
    for (const auto& [key, cell] : cells.members()) {
      const std::string& type = cell[modifier ? "modifierType" : "type"].text();
      const bool same = type == (collect ? "drop_down_collectible" : goal["object_type"].text());
      if (!same || (goal.has("color") && goal["color"] != cell["color"])) continue;
      count += goal["layer"].text() == "all" ? 1 : hitsOf(cell, modifier);
    }
  }
  return count;
}

std::string levelFault(const rt::Value& level) {
  if (level["layers"].size() == 0) return "this level has no board";
  if (level["limit"].integer() < 1) return "this level has no moves";
  if (level["limit"].integer() > MOST_MOVES) return "nobody plays a level of so many moves";
  const rt::Value& scores = level["scores"];
  if (scores.size() != 3 ||
      !(scores[0].number() < scores[1].number() && scores[1].number() < scores[2].number())) {
    return "this level needs three rising scores";
  }
  if (level["goals"].size() == 0) return "this level has no goal";
  if (level["color_table"].size() == 0) return "this level has no colours";
  for (const rt::Value& goal : level["goals"].items()) {
    if (const std::string fault = goalFault(goal, level); !fault.empty()) return fault;
  }
  return endlessFault(level);
}

}  // namespace match
