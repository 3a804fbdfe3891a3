/*
 * Converts a level between its stored record and its fields, and answers questions about its
 * content. fields() pairs each stored name with a reader and a writer; reading and writing both go
 * through it, and toJSONObject() then trims or fills the record for the kind of file. Two results
 * are kept rather than worked out on each call: hard() remembers its first answer, and topColors()
 * shows what setTopColors() last computed. Neither follows later changes by itself.
 */
#include "model/level/LevelDef.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "model/level/LevelRequirementDef.h"
#include "model/level/stored/PackedLayers.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// The order in which the end bonus brings colours in.
constexpr MatchColor ADDED_COLORS[] = {MatchColor::RED,    MatchColor::BLUE,   MatchColor::GREEN,
                                       MatchColor::ORANGE, MatchColor::PURPLE, MatchColor::YELLOW};

// Numbers and texts don't count as lists, so a stored 0 or "" isn't dropped on their account.
bool isEmptyList(const rt::Value& value) {
  return value.isNone() || ((value.isList() || value.isObject()) && value.size() == 0);
}

// The spawner marks rows without a goal as it reads them; files do without these marks.
rt::Value preparedRows(const rt::Value& rows) {
  // Values are handles on shared content, so without the copy the removals below would reach the
  // level's own rows.
  rt::Value prepared = rows.clone();
  for (rt::Value row : prepared.items()) {
    if (row["goal"].isNumber() && row["goal"].number() == 0) row.remove("goal");
  }
  return prepared;
}

// A spawner's colours as old files have them: one row or several.
ColorTable colorsOf(const rt::Value& colors) {
  return ColorTable(colors.isList() ? colors : rt::Value::list({colors}));
}

rt::Value preparedSpawners(const rt::Value& spawners) {
  rt::Value prepared = rt::Value::object();
  for (const auto& [key, spawner] : spawners.members()) {
    rt::Value copy = spawner.clone();
    if (copy.has("spawn_table")) copy.set("spawn_table", preparedRows(copy["spawn_table"]));
    // Comes after the rows are prepared and works on the copy, so the level in memory keeps its
    // empty lists.
    for (const char* list : {"spawn_table", "color_table", "color_table_conditions", "forced_spawn_queue"}) {
      if (isEmptyList(copy[list])) copy.remove(list);
    }
    if (copy["colors"]) copy.set("colors", colorsOf(copy["colors"]).exportColorTable());
    // A spawner is filed under its own name, and under its old key only when it has none.
    prepared.set(copy["name"].text(key), copy);
  }
  return prepared;
}

// A number of moves, or a goal record in a list of one.
void setLimit(LevelDef& level, const rt::Value& value) {
  // Both 25 and [{"value": 25}] give a limit of 25; it is written back as the plain number.
  level.limit = fieldValue<int>(value.isList() ? value[0]["value"] : value);
}

}  // namespace

// Built once, on the first call. "hard" is read but written as an empty value. "layers" is taken
// as it comes, with its runs of cells still packed; LevelDictionary::read() puts the expanded ones
// in their place afterwards, while the writer packs them again by the level's height.
std::span<const Field<LevelDef>> LevelDef::fields() {
  static const Field<LevelDef> all[] = {
      field<&LevelDef::episode>("episode"),
      field<&LevelDef::event>("event"),
      field<&LevelDef::game>("game"),
      field<&LevelDef::version>("version"),
      field<&LevelDef::title>("title"),
      field<&LevelDef::width>("width"),
      field<&LevelDef::height>("height"),
      field<&LevelDef::notes>("notes"),
      field<&LevelDef::numericId>("numericId"),
      field<&LevelDef::replacedLevel>("replacedLevel"),
      {"hard", [](LevelDef& level, const rt::Value& value) { level.setHard(static_cast<bool>(value)); },
       [](const LevelDef&) { return rt::Value(); }},
      {"limit", setLimit, [](const LevelDef& level) { return rt::Value(level.limit); }},
      field<&LevelDef::goals>("goals"),
      field<&LevelDef::scores>("scores"),
      field<&LevelDef::boosters>("boosters"),
      field<&LevelDef::pregame_boosters>("pregame_boosters"),
      field<&LevelDef::data>("data"),
      {"spawn_table", [](LevelDef& level, const rt::Value& value) { level.spawn_table = value; },
       [](const LevelDef& level) { return preparedRows(level.spawn_table); }},
      field<&LevelDef::forced_spawn_queue>("forced_spawn_queue"),
      field<&LevelDef::max_spawn_number>("max_spawn_number"),
      {"spawners", [](LevelDef& level, const rt::Value& value) { level.spawners = value; },
       [](const LevelDef& level) { return preparedSpawners(level.spawners); }},
      field<&LevelDef::cookie_box_table>("cookie_box_table"),
      field<&LevelDef::cookie_box_expired_table>("cookie_box_expired_table"),
      {"color_table",
       [](LevelDef& level, const rt::Value& value) { level.colorTable.importColorTable(value); },
       [](const LevelDef& level) { return level.colorTable.exportColorTable(); }},
      {"color_table_conditions",
       [](LevelDef& level, const rt::Value& value) { level.colorTable.importConditions(value); },
       [](const LevelDef& level) { return level.colorTable.exportConditions(); }},
      {"layers", [](LevelDef& level, const rt::Value& value) { level.layers = value; },
       [](const LevelDef& level) { return compressPieces(level.layers, level.height); }},
  };
  return all;
}

std::string LevelDef::id(int episode, int game) {
  return std::to_string(episode) + '_' + std::to_string(game);
}

std::string LevelDef::cellKey(int x, int y) {
  return std::to_string(x) + '_' + std::to_string(y);
}

// Meant for a fresh level: the colour importers add to what is there, so a second record would
// append its conditions to those of the first.
void LevelDef::fromJSONObject(const rt::Value& record) {
  fillRecord(*this, record);
}

rt::Value LevelDef::toJSONObject(LevelFile file) const {
  rt::Value record = recordObject(*this);
  if (event == 0) record.remove("event");
  if (notes.empty() || notes == "0") record.remove("notes");
  // The key is written even without a value, as null, and the clean-up at the end spares it for
  // the same reason.
  if (replacedLevel.isAbsent()) record.set("replacedLevel", nullptr);
  // These three are in the short record from toLimitedJSON(), and LevelDictionary::addLevels()
  // puts them back from there.
  if (file == LevelFile::SPLIT) {
    for (const char* key : {"title", "scores", "pregame_boosters"}) record.remove(key);
  }
  // A full file names each of these lists even when there is nothing in it, so it returns before
  // empty ones are removed.
  if (file == LevelFile::FULL) {
    for (const char* list : {"goals", "boosters", "pregame_boosters", "data", "spawn_table",
                             "forced_spawn_queue", "cookie_box_table", "cookie_box_expired_table"}) {
      if (!record.has(list)) record.set(list, rt::Value::list());
    }
    if (!record.has("max_spawn_number")) record.set("max_spawn_number", rt::Value::object());
    return record;
  }
  // The other files leave out empty lists and objects. Plain numbers stay, even a limit of 0.
  for (const Field<LevelDef>& field : fields()) {
    if (field.name != "replacedLevel" && isEmptyList(record[field.name])) record.remove(field.name);
  }
  return record;
}

rt::Value LevelDef::toLimitedJSON() const {
  // Only the first goal is described, and its object only for "break_all".
  const rt::Value& first = goals[0];
  rt::Value goal = rt::Value::object();
  goal.set("type", first["type"]);
  if (first["type"].text() == "break_all") goal.set("object_type", first["object_type"]);
  rt::Value record = rt::Value::object({{"episode", episode},
                                        {"game", game},
                                        {"numericId", numericId},
                                        {"title", title},
                                        {"scores", storedValue(scores)},
                                        {"pregame_boosters", pregame_boosters.clone()},
                                        {"goals", rt::Value::list({goal})}});
  if (event > 0) record.set("event", event);
  return record;
}

// Fields are copied by hand, so a new one stays at its default in the copy until it is added here.
// The number isn't copied and has to be set by the caller, as setEventEpisode() does.
rt::Ref<LevelDef> LevelDef::clone() const {
  auto copy = rt::make<LevelDef>();
  copy->episode = episode;
  copy->game = game;
  copy->event = event;
  copy->version = version;
  copy->title = title;
  copy->width = width;
  copy->height = height;
  copy->limit = limit;
  copy->scores = scores;
  copy->colorTable = colorTable;
  // Copying the vector copied only handles to the stored records; this gives the copy records of
  // its own.
  for (ColorTable::Condition& condition : copy->colorTable.conditions)
    condition.stored = condition.stored.clone();
  for (rt::Value LevelDef::*field :
       {&LevelDef::layers, &LevelDef::goals, &LevelDef::boosters, &LevelDef::pregame_boosters,
        &LevelDef::spawn_table, &LevelDef::forced_spawn_queue, &LevelDef::max_spawn_number,
        &LevelDef::spawners, &LevelDef::cookie_box_table, &LevelDef::cookie_box_expired_table}) {
    (*copy).*field = (this->*field).clone();
  }
  // A new list around the same records: adding a mechanic to the copy leaves the source alone, but
  // changing a record shows in both.
  if (data.isList()) copy->data = rt::Value(data.items());
  return copy;
}

std::string LevelDef::createVersion() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  // Twelve digits and the closing zero need 13 places. The fixed width makes versions sort by time
  // as text, with DEFAULT_VERSION before them.
  char text[16];
  std::strftime(text, sizeof text, "%Y%m%d%H%M", &local);
  return text;
}

bool LevelDef::hard() const {
  // The first answer stays, so the level's numbers must be set before anyone asks. setHard(false)
  // doesn't mark a level as easy; it clears the answer, and the next call looks in the list again.
  if (_hard) return *_hard;
  // In an event's set of levels the number is only the place in the set.
  const int number = oldNumericId ? oldNumericId : numericId;
  const int replaced = fieldValue<int>(replacedLevel);
  const rt::Value& listed = ModelManager::instance().data(ModelManager::HARD_LEVELS_CONFIG)["hard"];
  const bool found = std::any_of(listed.items().begin(), listed.items().end(), [&](const rt::Value& entry) {
    const int level = fieldValue<int>(entry);
    // Entries that read as 0 are skipped, or they would match a level whose own or replaced number
    // is 0.
    return level != 0 && (level == number || level == replaced);
  });
  _hard = found;
  return found;
}

int LevelDef::scoreThreshold(int score) const {
  // Goes down from the highest star, so the scores must rise. With 100, 200 and 300, a score of
  // 250 misses the third and gets 2 stars. With fewer scores there are fewer stars to get, and
  // with none the result is 0.
  for (size_t stars = std::min<size_t>(3, scores.size()); stars > 0; --stars) {
    if (score >= scores[stars - 1]) return static_cast<int>(stars);
  }
  return 0;
}

bool LevelDef::isCraftingLevel() const {
  return std::any_of(goals.items().begin(), goals.items().end(),
                     [](const rt::Value& goal) { return goal["type"].text() == "break"; });
}

bool LevelDef::inGrulok() {
  // The callback may not have been set, so it is tested before it is called.
  return GameConfig::GRULOK_V2_EVENT_ENABLED && inGrulokMap && inGrulokMap();
}

int LevelDef::glassStrength(const std::string& cell) const {
  if (!underGlass(cell)) return 0;
  const std::string strength = rt::toText(layers["6"][cell]["data"]);
  // "3" gives 3 and "invincible" gives -1. Text that doesn't begin with a number gives 0, the same
  // result as for a cell without glass, so underGlass() is needed to tell them apart.
  return strength == "invincible" ? -1 : rt::toInt(rt::leadingNumber(strength).value_or(0));
}

bool LevelDef::underGlass(const std::string& cell) const {
  return layers["6"][cell]["type"].text() == "glass";
}

bool LevelDef::hasColorDefined(const std::string& cell) const {
  const rt::Value& record = objects()[cell];
  const std::string& type = record["type"].text();
  // These two types count as colourless even if their record names a colour.
  return record["color"] && type != "empty" && type != "invisible_brick";
}

// Colours already present are set to 1 whatever their weight was, so the result is evenly
// weighted.
ColorWeights LevelDef::addColorsToTable(const ColorWeights& weights, int amount) {
  ColorWeights widened;
  int present = 0;
  for (MatchColor color : ADDED_COLORS) {
    if (weights[color] == 0) continue;
    widened.set(color, 1);
    ++present;
  }
  // Raises the request until MIN_CASCADE_COLORS is met. With red and blue present and an amount of
  // 1, it becomes 4 - 2 = 2, and green and orange join. If fewer colours are left than asked for,
  // all six end up in the table.
  amount = std::max(amount, MIN_CASCADE_COLORS - present);
  for (MatchColor color : ADDED_COLORS) {
    if (amount <= 0) break;
    if (widened[color] != 0) continue;
    widened.set(color, 1);
    --amount;
  }
  return widened;
}

// Collects from the level's table and then from each spawner's. A type named by several conditions
// appears several times.
std::vector<GameObjectType> LevelDef::getObstaclesForTracking() const {
  std::vector<GameObjectType> types = colorTable.getObstaclesForTracking();
  for (const auto& [name, spawner] : spawners.members()) {
    ColorTable own;
    // Old "colors" go first; their conditions come from the numbers in the rows. The newer pair is
    // used only when both parts are there, since rows with no conditions track nothing.
    if (spawner["colors"])
      own = colorsOf(spawner["colors"]);
    else if (spawner["color_table"] && spawner["color_table_conditions"]) {
      own = ColorTable(spawner["color_table"], spawner["color_table_conditions"]);
    }
    const std::vector<GameObjectType> more = own.getObstaclesForTracking();
    types.insert(types.end(), more.begin(), more.end());
  }
  return types;
}

// Has to run again after weights in colorTable change, because the rows made here are copies.
void LevelDef::setTopColors() {
  _topColors.clear();
  for (const ColorTable::Row& row : colorTable.table) {
    std::vector<MatchColor> colors;
    for (MatchColor color : MATCH_COLORS) {
      if (row.weights[color] != 0) colors.push_back(color);
    }
    // Lightest first. Among equal weights the order of MATCH_COLORS stays, so the later colours
    // are the ones more likely to be kept.
    std::stable_sort(colors.begin(), colors.end(),
                     [&](MatchColor a, MatchColor b) { return row.weights[a] < row.weights[b]; });
    ColorTable::Row top{row.id, {}};
    // Rounds in favour of keeping: of the weights 10, 20, 30, 40 and 50 the first 5 / 2 = 2 go and
    // three stay. A single colour is kept.
    for (size_t i = colors.size() / 2; i < colors.size(); ++i)
      top.weights.set(colors[i], row.weights[colors[i]]);
    _topColors.push_back(std::move(top));
  }
}

}  // namespace match
