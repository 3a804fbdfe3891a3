#pragma once

#include <string>
#include <vector>

#include "config/MatchColors.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Value.h"

namespace match {

// How far a level has come, as far as its colours depend on it.
struct LevelProgress {
  int moves = 0;
  // Of the goals, 0 to 100.
  int objectives = 0;
  // Broken objects by type; none before the first one broke.
  const std::vector<int>* obstacles = nullptr;
};

// The colour weights of a level or of a spawner: rows by id, and conditions that say when a row other than
// "0" is in force.
class ColorTable {
 public:
  struct Row {
    std::string id;
    ColorWeights weights;
  };
  struct Condition {
    enum class Type : uint8_t { MOVES, OBJECTIVES, OBSTACLE, UNKNOWN };
    Type type = Type::MOVES;
    std::string table_id;
    int threshold = 0;
    GameObjectType object_type = GameObjectType::NONE;
    // As it came from the file, so that nothing unknown is lost when the level is written again.
    rt::Value stored;
  };

  ColorTable() = default;
  explicit ColorTable(const rt::Value& rows, const rt::Value& conditions = {});

  void importColorTable(const rt::Value& rows, bool replace = false);
  void importConditions(const rt::Value& conditions, bool replace = false);
  rt::Value exportColorTable() const;
  rt::Value exportConditions() const;
  void cleanData();

  // The row in force, or none when the table has no row for it and no row "0".
  const Row* select(const LevelProgress& progress) const;
  const Row* getColorSetById(std::string_view id) const;
  ColorWeights defaultColorSet() const;
  std::vector<GameObjectType> getObstaclesForTracking() const;
  bool checkDuplicateObjectives() const;
  bool checkMultipleTypeObjectives() const;

  // The live lists; the regulator changes weights in place.
  std::vector<Row> table;
  std::vector<Condition> conditions;
};

}  // namespace match
