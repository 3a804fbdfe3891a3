#include "editor/popups/SpawnTableDataGrid.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <set>

#include "runtime/core/Numbers.h"

namespace match {
namespace {

// Of a coin: what it pays out.
constexpr std::pair<const char*, const char*> SPAWN[] = {
    {"s_type", "type"}, {"s_color", "color"}, {"s_data", "data"}};

double goalOf(const rt::Value& row) {
  const double goal = row.has("goal") ? rt::toNumber(row["goal"]) : 0;
  return std::isnan(goal) ? 0 : goal;
}

bool isSaid(const rt::Value& value) {
  return !value.isNone() && !(value.isText() && value.text().empty());
}

}  // namespace

std::vector<std::string> SpawnTableDataGrid::getSortedKeys() const {
  std::set<std::string> names;
  bool hasSpawn = false;
  for (const rt::Value& row : rows().items()) {
    hasSpawn = hasSpawn || row.has("spawn");
    for (const auto& [name, value] : row.members()) names.insert(name);
  }
  if (rows().size() == 0) return {};
  std::vector<std::string> columns = {"type", "percent"};
  for (const char* name : {"type", "percent", "spawn", "s_type", "s_color", "s_data"}) names.erase(name);
  for (const char* name : {"color", "data", "goal", "modifierType"}) names.insert(name);
  columns.insert(columns.end(), names.begin(), names.end());
  if (hasSpawn) columns.insert(columns.end(), {"s_type", "s_color", "s_data"});
  return columns;
}

bool SpawnTableDataGrid::hasCell(const rt::Value& row, const std::string& column) const {
  const bool isSpawn = column.starts_with("s_");
  return row.has("spawn") ? column != "data" : !isSpawn && column != "status";
}

// A coin's data are made of what its cells say.
rt::Value SpawnTableDataGrid::data() const {
  rt::Value table = DataGrid::data();
  for (rt::Value row : table.items()) {
    if (row["type"].text() != "peso") continue;
    rt::Value spawn = rt::Value::object();
    for (const auto& [cell, key] : SPAWN) {
      if (isSaid(row[cell])) spawn.set(key, row[cell]);
    }
    row.set("data", rt::Value::object({{"status", row["status"]}, {"spawn", spawn}}));
  }
  return table;
}

// ---- The shares

// From the start first, then in the order of the rows.
std::vector<double> SpawnTableDataGrid::goals() const {
  std::vector<double> goals = {0};
  for (const rt::Value& row : rows().items()) {
    if (std::find(goals.begin(), goals.end(), goalOf(row)) == goals.end()) goals.push_back(goalOf(row));
  }
  return goals;
}

double SpawnTableDataGrid::goalPct() const {
  const std::vector<double> all = goals();
  return all[_goal < all.size() ? _goal : 0];
}

void SpawnTableDataGrid::goalInc() {
  _goal = (_goal + 1) % goals().size();
  onRowsChanged();
}

double SpawnTableDataGrid::leftPercent() const {
  const auto toThousandths = [](double number) { return rt::rounded(number * 1000) / 1000; };
  double left = 1;
  for (const rt::Value& row : rows().items()) {
    if (goalOf(row) == goalPct())
      left = toThousandths(left - toThousandths(rt::leadingNumber(rt::toText(row["percent"])).value_or(0)));
  }
  return left;
}

std::string SpawnTableDataGrid::status() const {
  const std::string goal = " for goal after " + rt::numberText(goalPct()) + "% collected";
  if (leftPercent() < 0) return "Spawn table: WARNING: sum larger than 100%" + goal + "!";
  char left[32];
  std::snprintf(left, sizeof left, "%.2f", leftPercent() * 100);
  return std::string("Spawn table: Percent left: ") + left + "%" + goal;
}

}  // namespace match
