/*
 * Looks for faults in a level and writes text reports on its pieces and on the scores. check()
 * calls small helpers that each return a complaint or an empty text, and joins the results under
 * one heading. Belts and popsicles are judged by the layers passed in, the rest by the level's own
 * fields. countObjects() and scores() stand apart from this: they take their rows from the edit
 * template and the display names from the model manager.
 */
#include "editor/LevelChecks.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <set>
#include <vector>

#include "config/ModelManager.h"
#include "editor/BeltExits.h"
#include "editor/EditTemplate.h"
#include "editor/EditorBoard.h"
#include "model/level/stored/LevelFaults.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Type = GameObjectType;

// Layers are keyed by their number written as text. Types that share a layer get the same cells,
// so callers still have to test each cell's type.
const rt::Value& layerOf(const rt::Value& layers, Type type) {
  return layers[std::to_string(static_cast<int>(getLayerIdFromType(type)))];
}

bool isType(const rt::Value& cell, Type type) {
  return cell["type"].text() == toText(type);
}

// An absent value isn't zero here; the field has to be there and come to 0.
bool isZero(const rt::Value& value) {
  return !value.isAbsent() && rt::toNumber(value) == 0;
}

template <class Test>
bool hasAny(const rt::Value& list, Test test) {
  return std::any_of(list.items().begin(), list.items().end(), test);
}

bool hasEntry(const rt::Value& list, std::string_view type) {
  return hasAny(list, [type](const rt::Value& entry) { return entry["type"].text() == type; });
}

// Calls with each cell of one kind, row by row from below.
template <class Call>
void eachOf(const LevelDef& level, const rt::Value& layers, Type type, Call call) {
  const rt::Value& cells = layerOf(layers, type);
  for (int y = 0; y < level.height; ++y) {
    for (int x = 0; x < level.width; ++x) {
      // Cells are looked up by position within width and height, so entries beyond the level's
      // edge aren't passed on.
      const rt::Value& cell = cells[LevelDef::cellKey(x, y)];
      if (isType(cell, type)) call(x, y, cell);
    }
  }
}

std::string checkBelts(const LevelDef& level, const rt::Value& layers) {
  return BeltExits::missing(level, layers).size() > 0 ? "Conveyor missing data\n" : "";
}

std::string checkFruit(const LevelDef& level) {
  // A drop_down entry is at fault just when all three fields are present and 0. With 0, 0 and 2 it
  // passes, and so does one that leaves a field out.
  const bool isInvalid = hasAny(level.data, [](const rt::Value& entry) {
    return entry["type"].text() == "drop_down" && isZero(entry["collectible_on_board"]) &&
           isZero(entry["collectible_spawn_interval"]) && isZero(entry["spawn_after_collect"]);
  });
  const bool isMissing = hasEntry(level.goals, "collect") && !hasEntry(level.data, "drop_down");
  return std::string(isInvalid ? "Invalid Dropdown Data\n" : "") +
         (isMissing ? "Missing Dropdown Data\n" : "");
}

std::string checkBoosters(const LevelDef& level) {
  constexpr int ROOM = 3;
  int pieces = 0;
  eachOf(level, level.layers, Type::MATCH_OBJECT, [&](int, int, const rt::Value&) { ++pieces; });
  const bool needsRoom = hasAny(level.pregame_boosters, [](const rt::Value& booster) {
    return booster.text() == "generic_bomb_breaker" || booster.text() == "rainbow";
  });
  // With 3 match objects a rainbow among the boosters is reported, with 4 it isn't.
  return pieces <= ROOM && needsRoom ? "Pregame Booster can't be placed\n" : "";
}

std::string checkPortals(const LevelDef& level) {
  std::multiset<int> ends[2];
  for (int i : {0, 1}) {
    eachOf(
        level, level.layers, i == 0 ? Type::PORTAL_INLET : Type::PORTAL_OUTLET,
        [&](int, int, const rt::Value& portal) { ends[i].insert(rt::toInt(rt::toNumber(portal["data"]))); });
  }
  // Each number must occur exactly once on the other side, and both sides are asked, so missing
  // partners and doubles are both caught. Inlets 1, 2 with outlet 1 fail at 2; inlets 1, 1 with
  // outlet 1 fail when the outlet finds two.
  for (int i : {0, 1}) {
    for (int number : ends[i]) {
      if (ends[1 - i].count(number) != 1) return "Invalid Portal Setup\n";
    }
  }
  return "";
}

// By the share of the goals from which the rows hold.
std::map<double, double> sharesOf(const rt::Value& spawnTable) {
  std::map<double, double> sums;
  for (const rt::Value& row : spawnTable.items()) {
    const double goal = rt::toNumber(row["goal"]);
    // A goal that isn't above 0 falls under 0, NaN included, which as a key would break the map's
    // order. Rows of 0.6 and 0.5 at goal 0 and of 0.3 at goal 50 give 1.1 for 0 and 0.3 for 50.
    sums[goal > 0 ? goal : 0] += rt::toNumber(row["percent"]);
  }
  return sums;
}

std::string checkSpawns(const LevelDef& level) {
  std::string report;
  for (auto [goal, sum] : sharesOf(level.spawn_table)) {
    if (sum > 1)
      report += "Spawn table: sum larger than 100% for " + rt::numberText(goal) + " goal percent!\n";
  }
  if (level.colorTable.checkDuplicateObjectives())
    report += "Color table have duplicate objectives! Unpredictable results!\n";
  if (level.colorTable.checkMultipleTypeObjectives())
    report += "Color table have multiple objective type! some sets will never be used!\n";
  for (const auto& [name, spawner] : level.spawners.members()) {
    const rt::Value& table = spawner["spawn_table"];
    // True when the table has rows and each row's type has a limit in max_spawn_number. The size
    // is tested first because hasAny() finds nothing in an empty table, which would then pass for
    // capped.
    const bool isCapped = table.size() > 0 && !hasAny(table, [&](const rt::Value& row) {
                            return !level.max_spawn_number[row["type"].text()];
                          });
    for (auto [goal, sum] : sharesOf(table)) {
      // Percent is held as a fraction, so 1 is the whole. At exactly 1 the rows leave no share for
      // a type without a limit, which is why a capped table is reported there too.
      if (sum > 1) {
        report += "Spawn table in spawner " + spawner["name"].text() +
                  ": sum larger than 100% for goal percent of " + rt::numberText(goal) + "!\n";
      } else if (sum == 1 && isCapped) {
        report += "Custom spawn table conflict with max spawn number for goal percent at " +
                  rt::numberText(goal) + "!\n";
      }
    }
  }
  return report;
}

std::string checkPopsicles(const LevelDef& level, const rt::Value& layers) {
  constexpr int LISTED = 4;
  int found = 0;
  std::string report;
  const rt::Value& covers = layerOf(layers, Type::POPSICLE_COVER);
  eachOf(level, layers, Type::POPSICLE, [&](int x, int y, const rt::Value& popsicle) {
    const Footprint area = Footprint::of(Type::POPSICLE, popsicle["data"]);
    for (int i = 0; i < area.width; ++i) {
      for (int j = 0; j < area.height; ++j) {
        // The area runs right and down from the popsicle's own cell: 2 wide and 1 high at (3, 5)
        // takes in (3, 5) and (4, 5). One cover anywhere in it is enough, and the return ends this
        // popsicle's turn, not the walk over the level.
        if (isType(covers[LevelDef::cellKey(x + i, y - j)], Type::POPSICLE_COVER)) return;
      }
    }
    // Six bare popsicles give four positions and a single "etc..." from the fifth. No newline
    // closes the text, as check() puts it last.
    if (++found == 1) report = "Corn is completely uncovered at: ";
    if (found <= LISTED) report += rt::join(found > 1 ? ", (" : "(", x, ", ", y, ")");
    if (found == LISTED + 1) report += ", etc...";
  });
  return report;
}

// What the level workshop would refuse.
std::string checkWhole(const LevelDef& level) {
  std::string fault = levelFault(rt::Value::object({{"limit", level.limit},
                                                    {"scores", storedValue(level.scores)},
                                                    {"goals", level.goals},
                                                    {"color_table", level.colorTable.exportColorTable()},
                                                    {"layers", level.layers},
                                                    {"data", level.data},
                                                    {"spawn_table", level.spawn_table},
                                                    {"spawners", level.spawners},
                                                    {"forced_spawn_queue", level.forced_spawn_queue}}));
  // An empty text means no fault, and it has to leave here because the next line writes to the
  // first character.
  if (fault.empty()) return fault;
  fault[0] = static_cast<char>(std::toupper(fault[0]));
  return fault + "\n";
}

std::string nameOf(const std::string& type) {
  return ModelManager::instance().getDisplayName(type);
}

}  // namespace

std::string LevelChecks::check(const LevelDef& level, const rt::Value& layers) {
  // Worked out first, since its result decides whether checkWhole() runs at all.
  const std::string fruit = checkFruit(level);
  // The workshop has words of its own for fruit that never comes; once is enough.
  const std::string report = checkBelts(level, layers) + fruit + checkBoosters(level) + checkPortals(level) +
                             checkSpawns(level) + (fruit.empty() ? checkWhole(level) : "") +
                             checkPopsicles(level, layers);
  return report.empty() ? report : "Errors Found:\n" + report;
}

std::string LevelChecks::countObjects(const LevelDef& level) {
  const rt::Value& rules = editTemplate()["object_count_list"]["data"];
  std::string text;
  for (const rt::Value& rule : rules.items()) {
    const std::string& type = rule["type"].text();
    const char* const kind = rule["modifier"] ? "modifierType" : "type";
    const char* const amount = rule["modifier"] ? "modifierData" : "data";
    int count = 0, hits = 0;
    std::map<std::string, int> statuses;
    for (const auto& [key, cell] : layerOf(level.layers, gameObjectType(type)).members()) {
      if (cell[kind].text() != type) continue;
      const rt::Value& data = cell[amount];
      // masterString is asked before masterData, and with neither of them each cell of the type
      // counts.
      const bool isCounted = rule["masterString"] ? data.text() == "master"
                             : rule["masterData"] ? static_cast<bool>(data["master"])
                                                  : true;
      count += isCounted;
      // Cells that isCounted leaves out still add to hits and statuses. Data that starts with 3
      // adds 3; 0, or no leading number, adds 1.
      if (rule["layers"]) hits += std::max(rt::toInt(rt::leadingNumber(rt::toText(data)).value_or(0)), 1);
      if (rule["status"] && data.has("status")) ++statuses[rt::toText(data["status"])];
    }
    const std::string name = nameOf(type);
    if (count > 0) text += rt::join(name, " counts: ", count, "\n");
    // Four counted with a factor of 3 print 12, on a line after the plain count.
    if (const int factor = rule["objectCountMul"].integer(); count > 0 && factor > 0)
      text += rt::join(name, " with mul ", factor, " counts: ", count * factor, "\n");
    if (hits > 0) text += rt::join(name, " layer counts: ", hits, "\n");
    for (const auto& [status, times] : statuses)
      text += rt::join(name, " status ", status, " counts: ", times, "\n");
  }
  return text;
}

std::string LevelChecks::scores() {
  // Nothing of them breaks.
  static const std::set<std::string_view> SILENT = {"empty",
                                                    "invisible_brick",
                                                    "portal_inlet",
                                                    "portal_outlet",
                                                    "spawner",
                                                    "collector",
                                                    "color_changer",
                                                    "object_spinner",
                                                    "conveyor_belt",
                                                    "cuttingboard",
                                                    "bubble_maker",
                                                    "display_case",
                                                    "calaveras",
                                                    MapEditType::REMOVE,
                                                    MapEditType::NO_SHUFFLE,
                                                    "tile_specifier",
                                                    MapEditType::NO_REPLACE,
                                                    "steel",
                                                    "milk_generator",
                                                    "pebble"};
  ModelManager& models = ModelManager::instance();
  const rt::Value& scores = models.data(ModelManager::GAME_BOARD_CONFIG)["object_score"];
  std::vector<std::string> scored, others;
  const auto add = [&](std::vector<std::string>& list, const std::string& name, const std::string& type,
                       const char* key) {
    list.push_back(name + "\t(" + type + "):\t" + rt::toText(scores[key]) + "\n");
  };
  for (const auto& [type, entry] : editTemplate()["object_list"].members()) {
    // A declared score goes before the SILENT list, so a silent type that has one is still
    // printed.
    if (scores.has(type)) {
      add(scored, nameOf(type), type, type.c_str());
    } else if (type == "peso") {
      // Each side has a score under its own key, such as peso_positive. The pointer from c_str()
      // lasts until the call ends, which is as long as add() needs it.
      for (const char* side : {"_positive", "_negative"})
        add(scored, nameOf(type) + side, type + side, (type + side).c_str());
    } else if (!SILENT.count(type)) {
      // The line names the type but shows the value stored under "default".
      add(others, nameOf(type), type, "default");
    }
  }
  std::string text = "Object Score List:\n\n";
  // The scored list has to go first, since the second heading is added right after it. Lines begin
  // with the display name, so the sort goes by that.
  for (std::vector<std::string>* list : {&scored, &others}) {
    std::sort(list->begin(), list->end());
    for (const std::string& line : *list) text += line;
    if (list == &scored) text += "\nObject Without Declared Score List:\n\n";
  }
  return text + "\nCustomize scores in GameBoardConfig.json.\n";
}

}  // namespace match
