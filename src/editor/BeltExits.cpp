/*
 * Finds where lines of conveyor belts break off and makes the entries that bring their pieces back
 * to the start. The floor layer is first turned into a map from each belt cell to the cell it
 * leads to. Each belt that leads to no other belt, and isn't carried on by the level's data, is
 * then followed backwards to its line's start. The level itself isn't changed.
 */
#include "editor/BeltExits.h"

#include <algorithm>
#include <map>
#include <utility>

#include "model/pieces/ConveyorBeltObject.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// Row and column.
using Cell = std::pair<int, int>;

// Where each belt leads.
std::map<Cell, Cell> readBelts(const LevelDef& level, const rt::Value& layers) {
  std::map<Cell, Cell> belts;
  const rt::Value& cells = layers[std::to_string(static_cast<int>(Layer::FLOOR))];
  for (int y = 0; y < level.height; ++y) {
    for (int x = 0; x < level.width; ++x) {
      const rt::Value& belt = cells[LevelDef::cellKey(x, y)];
      if (belt["type"].text() != toText(GameObjectType::CONVEYOR_BELT)) continue;
      const Direction way = ConveyorBeltObject::endOf(belt["data"].text());
      belts[{y, x}] = {y + stepY(way), x + stepX(way)};
    }
  }
  return belts;
}

Cell cellOf(const rt::Value& entry, const char* row, const char* column) {
  return {rt::toInt(rt::toNumber(entry[row])), rt::toInt(rt::toNumber(entry[column]))};
}

// Goes back from belt to belt until none leads here. The count of belts limits the steps, so a
// ring can't keep it going forever.
Cell startOf(const std::map<Cell, Cell>& belts, Cell cell) {
  for (size_t i = 0; i < belts.size(); ++i) {
    const auto before =
        std::find_if(belts.begin(), belts.end(), [&](const auto& belt) { return belt.second == cell; });
    if (before == belts.end()) break;
    cell = before->first;
  }
  return cell;
}

}  // namespace

rt::Value BeltExits::missing(const LevelDef& level, const rt::Value& layers) {
  const std::map<Cell, Cell> belts = readBelts(level, layers);
  rt::Value exits = rt::Value::list();
  for (const auto& [end, next] : belts) {
    // An entry counts only if it starts at this very cell and its target still has a belt.
    const bool goesOn = std::any_of(level.data.items().begin(), level.data.items().end(),
                                    [&, end = end](const rt::Value& entry) {
                                      return entry["type"].text() == toText(GameObjectType::CONVEYOR_BELT) &&
                                             cellOf(entry, "from_row", "from_column") == end &&
                                             belts.contains(cellOf(entry, "to_row", "to_column"));
                                    });
    if (goesOn || belts.contains(next)) continue;
    const Cell start = startOf(belts, end);
    // Belts in row 0 at columns 0, 1 and 2, all leading right, give one entry: from column 2 to
    // column 0.
    exits.push(rt::Value::object({{"type", toText(GameObjectType::CONVEYOR_BELT)},
                                  {"from_column", end.second},
                                  {"from_row", end.first},
                                  {"to_column", start.second},
                                  {"to_row", start.first}}));
  }
  return exits;
}

}  // namespace match
