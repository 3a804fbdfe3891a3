#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/Record.h"
#include "model/level/ColorTable.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

// The files that a level is written to: a list of whole levels, an event's list, or the level's own file
// beside the short record in its episode's.
enum class LevelFile : uint8_t { FULL, EVENT, SPLIT };

// What the tuning service has made of a level: its moves, and the course that the regulator of its colours
// keeps to.
struct DTSVariables {
  bool tuned = false;
  int originalMoves = 0;
  int modifiedMoves = 0;
  double pidKp = 0;
  double pidBetaDistAlpha = 0;
  double pidBetaDistBeta = 0;
  double pidTargetCompletionFraction = 0;
  double pidRoundCount = 0;
};

// The definition of one level: where it sits, the board's size and content cell by cell, goals and move
// limit, the scores of the stars, colour weights and spawn rules. Rows count from 0 at the bottom.
class LevelDef : public rt::Object {
 public:
  // The most cascades of the end bonus before another colour joins, and the least number of colours then.
  static constexpr int MAX_CASCADES = 5;
  static constexpr int MIN_CASCADE_COLORS = 4;
  static constexpr const char* DEFAULT_VERSION = "000000000000";
  // The highest event whose levels the editor shows.
  static inline int MAX_EVENTS = 1;
  // The bandit boss whose levels are in play, by its start time; 0 for none.
  static inline double CHK_EVENT = 0;

  int episode = 0;
  int event = 0;
  int game = 0;
  std::string version = DEFAULT_VERSION;
  std::string title;
  int width = 0;
  int height = 0;
  std::string notes;
  bool adjusted = false;
  int numericId = 0;
  int oldNumericId = 0;
  // The numeric id of the level whose content this one plays; absent when it is its own.
  rt::Value replacedLevel;
  int limit = 0;
  ColorTable colorTable;
  // Layer number, as text, to an object from cell key to cell record.
  rt::Value layers;
  // One record for each mechanic, with its "type".
  rt::Value data;
  // As stored; the board makes a LevelRequirementDef of each.
  rt::Value goals;
  std::vector<int> scores;
  rt::Value boosters;
  rt::Value pregame_boosters;
  rt::Value spawn_table;
  rt::Value forced_spawn_queue;
  rt::Value max_spawn_number;
  rt::Value spawners;
  rt::Value cookie_box_table;
  rt::Value cookie_box_expired_table;

  // The service's answer, for the round that is played by it. No file has these, nor has a copy.
  DTSVariables dtsVariables;

  // Episode and level number, "3_12".
  std::string id() const { return id(episode, game); }
  static std::string id(int episode, int game);
  // Of a cell in the layers, "3_0".
  static std::string cellKey(int x, int y);
  // The cell records of the pieces layer.
  const rt::Value& objects() const { return layers["2"]; }

  // The stored fields under their names in files.
  static std::span<const Field<LevelDef>> fields();
  void fromJSONObject(const rt::Value& record);
  rt::Value toJSONObject(LevelFile file = LevelFile::FULL) const;
  // What the map and the level's popups show of it; all that an episode's file holds.
  rt::Value toLimitedJSON() const;
  // The content, without the level's number, notes and what was found out about it. Mechanics in `data` are
  // shared.
  rt::Ref<LevelDef> clone() const;
  // Local time as "202612312359", by which designers tell versions apart.
  static std::string createVersion();

  // Named in the list of hard levels, or marked as one.
  bool hard() const;
  void setHard(bool hard) { _hard = hard ? std::optional(true) : std::nullopt; }
  // Stars for a score, 0 to 3.
  int scoreThreshold(int score) const;
  bool isCraftingLevel() const;

  // The player is on the bandit boss's own map, as the event's context tells.
  static inline std::function<bool()> inGrulokMap;
  static bool inGrulok();

  // As the level defines it, whatever has become of the cell in play. Strength -1 never breaks.
  int glassStrength(const std::string& cell) const;
  bool underGlass(const std::string& cell) const;
  bool hasColorDefined(const std::string& cell) const;

  // A level's colours, all alike, with some more of the six.
  static ColorWeights addColorsToTable(const ColorWeights& weights, int amount);
  std::vector<GameObjectType> getObstaclesForTracking() const;
  // The heavier half of each colour row.
  const std::vector<ColorTable::Row>& topColors() const { return _topColors; }
  void setTopColors();

 private:
  mutable std::optional<bool> _hard;
  std::vector<ColorTable::Row> _topColors;
};

}  // namespace match
