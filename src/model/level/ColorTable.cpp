/*
 * Reads colour rows and conditions from stored values, picks the row that fits a level's progress,
 * and writes both lists back. Rows and conditions are tied by id text alone, so either may be
 * imported first. Importing rows can also add conditions, because an old numbered row is split
 * into a row and a condition that names it. select() weighs the conditions against the progress
 * and then looks up the row, with row "0" to fall back on.
 */
#include "model/level/ColorTable.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Condition = ColorTable::Condition;

// In the order of Condition::Type: a position here is cast to the enum and back, so a new type
// needs the same place in both.
constexpr std::string_view CONDITION_TYPES[] = {"moves", "objectives", "obstacle"};

// Nothing, "0" and what is no number all count as 0.
double amountOf(const rt::Value& value) {
  double number = rt::toNumber(value);
  return std::isnan(number) ? 0 : number;
}

// A text that isn't listed gives the position past the end, 3, which is UNKNOWN.
Condition::Type conditionType(std::string_view text) {
  auto found = std::find(std::begin(CONDITION_TYPES), std::end(CONDITION_TYPES), text);
  return static_cast<Condition::Type>(found - std::begin(CONDITION_TYPES));
}

std::string_view thresholdKey(Condition::Type type) {
  return type == Condition::Type::OBJECTIVES ? "percentage" : "amount";
}

// How far the level is past a condition; below 0 while it isn't reached.
int marginOf(const Condition& condition, const LevelProgress& progress) {
  switch (condition.type) {
    case Condition::Type::MOVES:
      return progress.moves - condition.threshold;
    case Condition::Type::OBJECTIVES:
      // A threshold of 120 counts as 100 here, so finishing all goals still reaches it; the
      // condition itself keeps its number.
      return progress.objectives - std::clamp(condition.threshold, 0, 100);
    case Condition::Type::OBSTACLE: {
      if (condition.object_type == GameObjectType::NONE || !progress.obstacles) return -1;
      const auto place = static_cast<size_t>(condition.object_type);
      // A type past the end of the list counts as 0 broken, so a threshold of 5 gives -5.
      return (place < progress.obstacles->size() ? (*progress.obstacles)[place] : 0) - condition.threshold;
    }
    default:
      return -1;
  }
}

}  // namespace

ColorTable::ColorTable(const rt::Value& rows, const rt::Value& conditions) {
  importColorTable(rows);
  importConditions(conditions);
}

// Old files write a row together with the condition that puts it in force: such a row gets the next free
// number.
void ColorTable::importColorTable(const rt::Value& rows, bool replace) {
  if (replace) table.clear();
  int numbered = 0;
  for (const rt::Value& entry : rows.items()) {
    if (entry.size() == 0) continue;
    // A row with neither an id nor a number becomes the fallback row "0".
    Row row{"0", {}};
    if (entry.has("id")) {
      row.id = rt::toText(entry["id"]);
    } else if (amountOf(entry["Number"]) != 0) {
      // Rows numbered 0, 10 and 20 get the ids "0", "1" and "2"; the last two also get conditions
      // with the thresholds 10 and 20.
      row.id = std::to_string(++numbered);
      const std::string type = entry["Event"].text("moves");
      rt::Value condition = rt::Value::object({{"type", type}, {"table_id", row.id}});
      // The threshold has to go under the key that importConditions() will read for this type.
      condition.set(thresholdKey(conditionType(type)), entry["Number"]);
      if (entry["Type"]) condition.set("object_type", entry["Type"]);
      importConditions(rt::Value::list({condition}));
    }
    for (MatchColor color : MATCH_COLORS) {
      if (double weight = amountOf(entry[toText(color)]); weight != 0) row.weights.set(color, weight);
    }
    // Ids stay unique: a later row replaces the earlier one and moves to the end, which can change
    // what defaultColorSet() returns.
    std::erase_if(table, [&](const Row& old) { return old.id == row.id; });
    table.push_back(std::move(row));
  }
}

void ColorTable::importConditions(const rt::Value& added, bool replace) {
  if (replace) conditions.clear();
  for (const rt::Value& entry : added.items()) {
    Condition condition;
    condition.type = conditionType(entry["type"].text());
    condition.table_id = rt::toText(entry["table_id"]);
    condition.threshold = rt::toInt(amountOf(entry[thresholdKey(condition.type)]));
    const std::string& object = entry["object_type"].text();
    condition.object_type = object == "n/a" ? GameObjectType::NONE : gameObjectType(object);
    // A copy, so that later changes to the imported value don't show up in an export.
    condition.stored = entry.clone();
    conditions.push_back(std::move(condition));
  }
}

rt::Value ColorTable::exportColorTable() const {
  rt::Value rows = rt::Value::list();
  for (const Row& row : table) {
    rt::Value entry = rt::Value::object({{"id", row.id}});
    for (MatchColor color : MATCH_COLORS) {
      if (row.weights[color] != 0) entry.set(toText(color), row.weights[color]);
    }
    rows.push(entry);
  }
  return rows;
}

rt::Value ColorTable::exportConditions() const {
  rt::Value entries = rt::Value::list();
  for (const Condition& condition : conditions) {
    // Starting from the stored record keeps unknown keys; the known ones are then written over it.
    rt::Value entry = condition.stored.isObject() ? condition.stored.clone() : rt::Value::object();
    entry.set("table_id", condition.table_id);
    // UNKNOWN has no text in CONDITION_TYPES, so its index would run past the end. The type text
    // from the file stays as it was.
    if (condition.type != Condition::Type::UNKNOWN) {
      entry.set("type", CONDITION_TYPES[static_cast<size_t>(condition.type)]);
      entry.set(thresholdKey(condition.type), condition.threshold);
    }
    if (condition.object_type != GameObjectType::NONE && condition.object_type != GameObjectType::UNKNOWN) {
      entry.set("object_type", toText(condition.object_type));
    }
    for (std::string_view key : {"amount", "percentage"}) {
      // A threshold of 0 needs no key, since the import reads a missing one as 0.
      if (amountOf(entry[key]) == 0) entry.remove(key);
    }
    entries.push(entry);
  }
  return entries;
}

void ColorTable::cleanData() {
  table.clear();
  conditions.clear();
}

// Of the conditions that hold, the one reached last is in force; between equals the first.
const ColorTable::Row* ColorTable::select(const LevelProgress& progress) const {
  const Condition* best = nullptr;
  int smallest = 0;
  for (const Condition& condition : conditions) {
    const int margin = marginOf(condition, progress);
    // After 12 moves, thresholds of 5 and 10 leave margins of 7 and 2, so the row for 10 wins.
    // Margins of different types are compared as plain numbers.
    if (margin < 0 || (best && margin >= smallest)) continue;
    best = &condition;
    smallest = margin;
    // No margin that holds is below 0, and a later equal one would lose anyway.
    if (margin == 0) break;
  }
  // A condition that names a missing row falls back to "0" as well.
  const Row* row = best ? getColorSetById(best->table_id) : nullptr;
  return row ? row : getColorSetById("0");
}

// The pointer leads into `table`, so it holds only until rows are added or removed.
const ColorTable::Row* ColorTable::getColorSetById(std::string_view id) const {
  auto row = std::find_if(table.begin(), table.end(), [&](const Row& each) { return each.id == id; });
  return row == table.end() ? nullptr : &*row;
}

// Takes the first row whatever its id, and looks at no condition.
ColorWeights ColorTable::defaultColorSet() const {
  return table.empty() ? ColorWeights::all() : table.front().weights;
}

std::vector<GameObjectType> ColorTable::getObstaclesForTracking() const {
  std::vector<GameObjectType> types;
  for (const Condition& condition : conditions) {
    if (condition.type == Condition::Type::OBSTACLE && condition.object_type != GameObjectType::NONE) {
      types.push_back(condition.object_type);
    }
  }
  return types;
}

bool ColorTable::checkDuplicateObjectives() const {
  for (size_t i = 0; i < conditions.size(); ++i) {
    for (size_t j = i + 1; j < conditions.size(); ++j) {
      if (conditions[i].type == conditions[j].type && conditions[i].threshold == conditions[j].threshold)
        return true;
    }
  }
  return false;
}

bool ColorTable::checkMultipleTypeObjectives() const {
  // front() is safe to call here because the predicate doesn't run on an empty list.
  return std::any_of(conditions.begin(), conditions.end(),
                     [&](const Condition& condition) { return condition.type != conditions.front().type; });
}

}  // namespace match
