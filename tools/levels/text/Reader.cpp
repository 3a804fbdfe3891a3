#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <sstream>

#include "levels/text/LevelText.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Json.h"

namespace levels {

using workshop::Line;

namespace {

constexpr const char* colours[] = {"red", "blue", "green", "yellow", "purple", "orange"};
constexpr int largest = 10;
constexpr int mostMoves = 999;

bool isColour(const std::string& word) {
  return std::find(std::begin(colours), std::end(colours), word) != std::end(colours);
}

bool isModifier(const std::string& type) {
  return match::isAmong(match::gameObjectType(type), match::MODIFIER);
}

void checkType(const std::string& type, const Line& line) {
  if (layerOf(type) < 0) line.fail("there is no \"" + type + "\" on boards");
}

std::string cellKey(int x, int y) {
  return std::to_string(x) + "_" + std::to_string(y);
}

rt::Value readValue(Line& line, const char* what) {
  const std::string text = line.word(what);
  const rt::Value value = rt::parseJson(text);
  return value.isAbsent() ? rt::Value(text) : value;
}

rt::Value wholeNumber(Line& line, const char* what) {
  const float number = line.number(what);
  if (number != std::floor(number) || number < 0) line.fail(std::string(what) + " must be a whole number");
  if (number > 1e9) line.fail(std::string(what) + " is too much");
  return static_cast<int>(number);
}

void readValues(Line& line, rt::Value& record) {
  while (!line.done()) {
    const std::string key = line.word("a value's name");
    record.set(key, readValue(line, key.c_str()));
  }
}

// "TYPE key value key value".
rt::Value readRecord(Line& line) {
  rt::Value record = rt::Value::object({{"type", line.word("a type")}});
  readValues(line, record);
  return record;
}

// "TYPE NUMBER key value key value": who comes how often, and as what.
rt::Value readShare(Line& line) {
  const std::string type = line.word("a type");
  if (!isModifier(type)) checkType(type, line);
  rt::Value record = rt::Value::object({{"type", type}, {"percent", wholeNumber(line, "its share")}});
  readValues(line, record);
  return record;
}

// "goal break sugar 12", "goal break red 30", "goal break_all butter", "goal collect cherry 2", "goal score
// 5000".
rt::Value readGoal(Line& line) {
  static const std::set<std::string> kinds = {"break",   "break_all", "break_modifier",
                                              "collect", "explode",   "score"};
  const std::string kind = line.word("a goal");
  if (!kinds.count(kind)) line.fail("there is no goal \"" + kind + "\"");
  rt::Value goal = rt::Value::object({{"type", kind}});
  if (kind == "collect" || kind == "explode") {
    goal.set("id", line.word("what to bring"));
  } else if (kind != "score") {
    const std::string what = line.word("what to break");
    if (!isColour(what) && !isModifier(what) && what != "line_breaker") checkType(what, line);
    goal.set("object_type", isColour(what) ? "match_object" : what);
    if (isColour(what)) goal.set("color", what);
  }
  if (line.done()) {
    if (kind != "break_all") line.fail("how many?");
    goal.set("value", "all");
  } else {
    goal.set("value", line.peek() == "all" ? rt::Value(line.word("all")) : wholeNumber(line, "the number"));
  }
  readValues(line, goal);
  return goal;
}

// "colours red 2 blue green after moves 10 from NAME": weights, when they come into force, and for which
// spawner.
void readColours(Line& line, rt::Value& level) {
  rt::Value row = rt::Value::object(), condition;
  std::string spawner;
  while (!line.done()) {
    const std::string word = line.word("a colour");
    if (isColour(word)) {
      row.set(word, line.nextIsNumber() ? wholeNumber(line, "its weight") : rt::Value(1));
    } else if (word == "after") {
      const std::string what = line.word("moves, goals or a type");
      const rt::Value amount = wholeNumber(line, "how many");
      if (what == "moves")
        condition = rt::Value::object({{"type", "moves"}, {"amount", amount}});
      else if (what == "goals")
        condition = rt::Value::object({{"type", "objectives"}, {"percentage", amount}});
      else if (layerOf(what) < 0)
        line.fail("colours can't change after \"" + what + "\"");
      else
        condition = rt::Value::object({{"type", "obstacle"}, {"object_type", what}, {"amount", amount}});
    } else if (word == "from") {
      spawner = line.word("a spawner");
    } else {
      line.fail("\"" + word + "\" is no colour");
    }
  }
  const auto comes = [](const auto& color) { return color.second.integer() > 0; };
  if (std::count_if(row.members().begin(), row.members().end(), comes) < 2)
    line.fail("pieces of one colour would match for ever");
  rt::Value owner = level;
  if (!spawner.empty()) {
    if (!level["spawners"].has(spawner)) line.fail("nothing is spawned from \"" + spawner + "\" yet");
    owner = level["spawners"][spawner];
  }
  rt::Value rows = owner["color_table"], conditions = owner["color_table_conditions"];
  if (rows.isNone()) owner.set("color_table", rows = rt::Value::list());
  if (conditions.isNone()) owner.set("color_table_conditions", conditions = rt::Value::list());
  if (rows.size() == 0 && !condition.isAbsent()) line.fail("the first colours hold from the start");
  if (rows.size() > 0 && condition.isAbsent()) line.fail("after what do these colours follow the others?");
  row.set("id", std::to_string(rows.size()));
  if (!condition.isAbsent()) {
    condition.set("table_id", row["id"]);
    conditions.push(condition);
  }
  rows.push(row);
}

// The lines of one drawn board, top row first.
struct Drawing {
  std::vector<std::vector<std::string>> rows;
  std::vector<Line> lines;
};

void place(rt::Value& layers, const rt::Value& cell, int x, int y, const Line& line) {
  const std::string layer = std::to_string(layerOf(cell["type"].text()));
  if (!layers.has(layer)) layers.set(layer, rt::Value::object());
  rt::Value cells = layers[layer];
  if (cells.has(cellKey(x, y))) {
    line.fail("in column " + std::to_string(x + 1) + " \"" + cell["type"].text() + "\" lies where \"" +
              cells[cellKey(x, y)]["type"].text() + "\" is already");
  }
  cells.set(cellKey(x, y), cell.clone());
}

// Turns drawings into layers. A cell without a piece of its own gets a plain one.
void buildBoard(const std::vector<Drawing>& drawings, const Legend& legend, rt::Value& level) {
  const Drawing& first = drawings.front();
  const int height = static_cast<int>(first.rows.size()), width = static_cast<int>(first.rows.front().size());
  if (height > largest || width > largest) first.lines.front().fail("a board has at most 10 by 10 cells");
  rt::Value layers = rt::Value::object();
  for (const Drawing& drawing : drawings) {
    if (drawing.rows.size() != first.rows.size())
      drawing.lines.back().fail("this board isn't as high as the first");
    for (int row = 0; row < height; ++row) {
      const Line& line = drawing.lines[static_cast<std::size_t>(row)];
      const std::vector<std::string>& signs = drawing.rows[static_cast<std::size_t>(row)];
      if (static_cast<int>(signs.size()) != width) {
        line.fail("this row has " + std::to_string(signs.size()) + " cells, the first has " +
                  std::to_string(width));
      }
      for (int x = 0; x < width; ++x) {
        std::istringstream parts(signs[static_cast<std::size_t>(x)]);
        for (std::string sign; std::getline(parts, sign, '+');) {
          if (sign == "." || sign == "-") continue;  // "-" leaves the cell without anything
          const rt::Value* cell = legend.find(sign);
          if (!cell) line.fail("the legend has no \"" + sign + "\"");
          place(layers, *cell, x, height - 1 - row, line);
        }
      }
    }
  }
  for (int x = 0; x < width; ++x) {
    for (int y = 0; y < height; ++y) {
      const std::string& sign =
          first.rows[static_cast<std::size_t>(height - 1 - y)][static_cast<std::size_t>(x)];
      if (sign == "-" || layers["2"].has(cellKey(x, y))) continue;
      place(layers, rt::Value::object({{"type", "match_object"}}), x, y, first.lines.front());
    }
  }
  level.set("width", width);
  level.set("height", height);
  level.set("layers", layers);
}

// What breaks in layers counts for its goal with every hit, unless the goal asks for whole objects.
int hitsOf(const rt::Value& cell, bool isModifier) {
  constexpr std::string_view LAYERED[] = {"sugar",      "chocolate", "chocolate_chip",
                                          "rock_candy", "glass",     "falling_rock_candy"};
  constexpr int PLATE = 8;
  if (isModifier) return std::max(cell["modifierData"].integer(), 1);
  const std::string& type = cell["type"].text();
  if (match::isFieldObject(match::gameObjectType(type))) {
    const bool isMaster = cell["data"].text() == "master" || cell["data"]["master"];
    return !isMaster ? 0 : type == "brownie_plate" ? PLATE : 1;
  }
  const bool isLayered = std::find(std::begin(LAYERED), std::end(LAYERED), type) != std::end(LAYERED);
  return isLayered ? std::max(cell["data"].integer(), 1) : 1;
}

int countOnBoard(const rt::Value& goal, const rt::Value& layers) {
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

// What no player could ever bring: it stays on the board, turns into something else, or runs out.
void checkGoal(const rt::Value& goal, const rt::Value& layers, const Line& line) {
  constexpr std::string_view ENDLESS[] = {"sugar_cookie", "calaveras", "steel", "milk_generator", "pebble"};
  const std::string& type = goal["object_type"].text();
  if (std::find(std::begin(ENDLESS), std::end(ENDLESS), type) != std::end(ENDLESS))
    line.fail("\"" + type + "\" can't be a goal, for no match breaks it");
  const bool hasSource = countOnBoard(rt::Value::object({{"object_type", "milk_generator"}}), layers) > 0;
  if (type == "milk" && !hasSource && goal["value"].integer() > countOnBoard(goal, layers))
    line.fail("there is less milk than its goal asks for, and no source");
}

// They match each other, whatever their colour.
void checkExploders(const rt::Value& level, const rt::Value& spawnTable, const Line& line) {
  double share = 0;
  for (const rt::Value& entry : spawnTable.items()) {
    if (entry["type"].text() == "match_exploder") share += entry["percent"].number();
  }
  if (share >= 1 && !level["max_spawn_number"].has("match_exploder"))
    line.fail("where nothing but exploders falls in they would match for ever");
}

// What can only be known once the whole level has been read.
void finish(rt::Value& level, const Line& line) {
  if (level["layers"].isNone()) line.fail("this level has no board");
  if (level["limit"].integer() < 1) line.fail("this level has no moves");
  if (level["limit"].integer() > mostMoves) line.fail("nobody plays a level of so many moves");
  const rt::Value scores = level["scores"];
  if (scores.size() != 3 ||
      !(scores[0].number() < scores[1].number() && scores[1].number() < scores[2].number())) {
    line.fail("this level needs three rising scores");
  }
  if (level["goals"].size() == 0) line.fail("this level has no goal");
  if (level["color_table"].size() == 0) line.fail("this level has no colours");
  checkExploders(level, level["spawn_table"], line);
  for (const auto& [name, spawner] : level["spawners"].members())
    checkExploders(level, spawner["spawn_table"], line);

  int shared = 0;
  for (const rt::Value& goal : level["goals"].items()) shared += goal["type"].text() != "score";
  int left = 100;
  for (rt::Value goal : level["goals"].items()) {
    if (goal["value"].text() == "all") {
      const int count = countOnBoard(goal, level["layers"]);
      if (count == 0) line.fail("the board has no " + goal["object_type"].text() + " for its goal");
      goal.set("value", count);
    }
    checkGoal(goal, level["layers"], line);
    if (goal["type"].text() == "score") continue;
    goal.set("objective_percentage", left / shared);
    left -= left / shared--;
  }
}

rt::Value emptyLevel() {
  rt::Value level = rt::Value::object();
  for (const char* list :
       {"goals", "scores", "boosters", "pregame_boosters", "data", "spawn_table", "forced_spawn_queue",
        "cookie_box_table", "cookie_box_expired_table", "color_table", "color_table_conditions"}) {
    level.set(list, rt::Value::list());
  }
  for (const char* object : {"max_spawn_number", "spawners"}) level.set(object, rt::Value::object());
  level.set("version", "000000000000");
  level.set("replacedLevel", nullptr);
  return level;
}

std::string rest(Line& line) {
  std::string text;
  while (!line.done()) text += (text.empty() ? "" : " ") + line.word("a word");
  return text;
}

}  // namespace

int numericId(int episode, int game) {
  // How many levels the episodes have from each first one on.
  static constexpr std::pair<int, int> lengths[] = {{1, 15}, {13, 30}, {23, 15}, {27, 20}, {160, 10}};
  int before = 0;
  for (std::size_t i = 0; i < std::size(lengths); ++i) {
    const int next = i + 1 < std::size(lengths) ? std::min(lengths[i + 1].first, episode) : episode;
    if (next > lengths[i].first) before += (next - lengths[i].first) * lengths[i].second;
  }
  return before + game;
}

void Reader::statement(Line& line, rt::Value& level, Legend& legend) {
  const std::string name = line.word("a line of the level");
  const auto replaceList = [&](const char* key) {
    rt::Value list = rt::Value::list();
    while (!line.done()) list.push(line.nextIsNumber() ? wholeNumber(line, key) : rt::Value(line.word(key)));
    level.set(key, list);
  };
  const auto replaceBoosters = [&](const char* key) {
    rt::Value list = rt::Value::list();
    while (!line.done()) list.push(readBooster(line, key));
    level.set(key, list);
  };
  const auto append = [&](const char* key, const rt::Value& value) {
    rt::Value list = level[key];
    list.push(value);
  };
  if (name == "cell")
    legend.add(line);
  else if (name == "moves")
    level.set("limit", wholeNumber(line, "moves"));
  else if (name == "scores")
    replaceList("scores");
  else if (name == "boosters")
    replaceBoosters("boosters");
  else if (name == "pregame")
    replaceBoosters("pregame_boosters");
  else if (name == "goal")
    append("goals", readGoal(line));
  else if (name == "colours")
    readColours(line, level);
  else if (name == "spawn") {
    rt::Value share = readShare(line);
    // The game counts in parts of one; what the shares leave free are plain pieces.
    share.set("percent", share["percent"].number() / 100);
    const std::string from = share["from"].text();
    if (from.empty()) return append("spawn_table", share);
    share.remove("from");
    rt::Value spawners = level["spawners"];
    if (!spawners.has(from))
      spawners.set(from, rt::Value::object({{"name", from}, {"spawn_table", rt::Value::list()}}));
    rt::Value table = spawners[from]["spawn_table"];
    table.push(share);
  } else if (name == "most") {
    rt::Value most = level["max_spawn_number"];
    const std::string type = line.word("a type");
    checkType(type, line);
    most.set(type, wholeNumber(line, "how many"));
  } else if (name == "first") {
    // Pieces are taken from the end, so whatever comes first has to stand last.
    rt::Value::List queue = level["forced_spawn_queue"].items();
    queue.insert(queue.begin(), readRecord(line));
    level.set("forced_spawn_queue", rt::Value(std::move(queue)));
  } else if (name == "rule") {
    append("data", readRecord(line));
  } else if (name == "box")
    append("cookie_box_table", readShare(line));
  else if (name == "stalebox")
    append("cookie_box_expired_table", readShare(line));
  else if (name == "notes") {
    const std::string before = level["notes"].text();
    level.set("notes", (before.empty() ? "" : before + "^") + rest(line));
  } else
    line.fail("a level has no \"" + name + "\"");
  if (!line.done()) line.fail("\"" + line.peek() + "\" is one word too many");
}

std::vector<rt::Value> Reader::read(const std::vector<Line>& lines) {
  std::vector<rt::Value> levels;
  std::optional<Line> head;
  Legend legend;
  std::vector<Drawing> drawings;
  const auto close = [&] {
    if (!head) return;
    if (!drawings.empty()) buildBoard(drawings, legend, levels.back());
    finish(levels.back(), *head);
    drawings.clear();
  };
  _common = _common.isAbsent() ? emptyLevel() : _common.clone();  // a copy of this reader may share it
  for (Line line : lines) {
    if (line.indented()) {
      if (drawings.empty()) line.fail("only the rows of a board are indented");
      drawings.back().lines.push_back(line);
      drawings.back().rows.emplace_back();
      while (!line.done()) drawings.back().rows.back().push_back(line.word("a cell"));
    } else if (line.peek() == "level") {
      close();
      line.word("level");
      head = line;
      const std::string id = line.word("the level's number, such as 1_3");
      int episode = 0, game = 0;
      if (std::sscanf(id.c_str(), "%d_%d", &episode, &game) != 2 || episode < 1 || game < 1) {
        line.fail("\"" + id + "\" isn't an episode and a level such as 1_3");
      }
      rt::Value level = rt::Value::object({{"episode", episode},
                                           {"game", game},
                                           {"numericId", numericId(episode, game)},
                                           {"title", rest(line)}});
      for (const auto& [key, value] : _common.members()) level.set(key, value.clone());
      levels.push_back(level);
      legend = _legend;
    } else if (line.peek() == "board") {
      if (!head) line.fail("this board belongs to no level");
      drawings.emplace_back();
    } else if (head) {
      statement(line, levels.back(), legend);
    } else {
      statement(line, _common, _legend);
    }
  }
  close();
  return levels;
}

}  // namespace levels
