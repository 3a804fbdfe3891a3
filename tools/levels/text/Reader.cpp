/*
 * Turns lines of text into levels. Reader::read sorts them by kind: indented lines are rows of the
 * current board, "level" closes one level and opens the next, "board" begins a drawing, and the
 * rest go to statement, which fills the level or, before the first one, the part that levels have
 * in common. A level stays open until the next "level" or the end; then its drawings become
 * layers, its faults are checked and its goals are settled, in that order. Checks report through
 * line.fail, and the code after them counts on its not returning.
 */
#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "levels/text/Goals.h"
#include "levels/text/LevelText.h"
#include "levels/text/Words.h"
#include "model/level/stored/LevelFaults.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace levels {

using workshop::Line;

namespace {

bool isColour(const std::string& word) {
  return std::find(std::begin(colours), std::end(colours), word) != std::end(colours);
}

bool isModifier(const std::string& type) {
  return match::isAmong(match::gameObjectType(type), match::MODIFIER);
}

void checkType(const std::string& type, const Line& line) {
  // Modifiers have no layer and fail here too, so callers that accept them ask isModifier first.
  if (layerOf(type) < 0) line.fail("there is no \"" + type + "\" on boards");
}

double amount(Line& line, const char* what) {
  const std::string text = line.word(what);
  const std::optional<double> number = rt::wholeNumber(text);
  if (!number) line.fail("\"" + text + "\" is no number for " + what);
  if (*number < 0) line.fail(std::string(what) + " can't be below 0");
  // This bound also keeps the cast to int in wholeNumber within range.
  if (*number > 1e9) line.fail(std::string(what) + " is too much");
  return *number;
}

rt::Value wholeNumber(Line& line, const char* what) {
  const double number = amount(line, what);
  if (number != std::floor(number)) line.fail(std::string(what) + " must be a whole number");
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

// A share in percent as a part of one, which is how the game counts; what the shares leave free are plain
// pieces. No digit goes astray on the way.
double partOf(double percent) {
  // 12.5 becomes 12500000 and then 0.125. Rounding before the one division drops the small errors
  // of binary fractions.
  return rt::rounded(percent * 1e6) / 1e8;
}

// "TYPE NUMBER key value key value": who comes how often, and as what.
rt::Value readShare(Line& line) {
  const std::string type = line.word("a type");
  if (!isModifier(type)) checkType(type, line);
  // Still in percent: statement turns it into a part of one for "spawn" and leaves it as it is for
  // the boxes.
  rt::Value record = rt::Value::object({{"type", type}, {"percent", amount(line, "its share")}});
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
    // A colour stands for plain pieces of that colour: "break red 30" gives the object_type
    // "match_object", the color "red" and the value 30.
    goal.set("object_type", isColour(what) ? "match_object" : what);
    if (isColour(what)) goal.set("color", what);
  }
  if (line.done()) {
    // Without a number nothing else can follow either, since the next word would be read as the
    // number.
    if (kind != "break_all") line.fail("how many?");
    goal.set("value", "all");
  } else {
    goal.set("value", line.peek() == "all" ? rt::Value(line.word("all")) : wholeNumber(line, "the number"));
  }
  readValues(line, goal);
  return goal;
}

// The spawner of that name, from its first mention on.
rt::Value spawnerOf(const rt::Value& level, const std::string& name) {
  // append, queue and readColours write into what this returns, so it must stay the spawner that
  // the level holds and not a clone of it.
  rt::Value spawners = level["spawners"];
  if (!spawners.has(name)) spawners.set(name, rt::Value::object({{"name", name}}));
  return spawners[name];
}

// Whom a row that ends in "from NAME" belongs to, else the level itself.
rt::Value takeOwner(const rt::Value& level, rt::Value& record) {
  if (!record.has("from")) return level;
  // toText takes the name whatever kind of value was read for it. "from" is then removed, as it
  // says where the row goes and isn't part of it.
  const std::string name = rt::toText(record["from"]);
  record.remove("from");
  return spawnerOf(level, name);
}

void append(rt::Value owner, const char* list, const rt::Value& record) {
  rt::Value records = owner[list];
  if (records.isNone()) owner.set(list, records = rt::Value::list());
  records.push(record);
}

// Pieces are taken from the end, so whatever comes first has to stand last.
void queue(rt::Value owner, const rt::Value& piece) {
  rt::Value::List pieces = owner["forced_spawn_queue"].items();
  // "first" lines for a and then b give the list b, a, from whose end a is taken first.
  pieces.insert(pieces.begin(), piece);
  owner.set("forced_spawn_queue", rt::Value(std::move(pieces)));
}

// "colours red 2 blue green after moves 10 from NAME": weights, when they come into force, and for which
// spawner.
void readColours(Line& line, const rt::Value& level) {
  rt::Value row = rt::Value::object(), condition, owner = level;
  while (!line.done()) {
    const std::string word = line.word("a colour");
    if (isColour(word)) {
      // A number behind a colour is its weight, so "red 2 blue" gives red 2 and blue 1.
      row.set(word, line.nextIsNumber() ? rt::Value(amount(line, "its weight")) : rt::Value(1));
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
      owner = spawnerOf(level, rt::toText(readValue(line, "a spawner")));
    } else {
      line.fail("\"" + word + "\" is no colour");
    }
  }
  rt::Value rows = owner["color_table"], conditions = owner["color_table_conditions"];
  // The list put into the owner has to be the one kept in `rows`, so that the push at the end
  // reaches the owner's table.
  if (rows.isNone()) owner.set("color_table", rows = rt::Value::list());
  if (conditions.isNone()) owner.set("color_table_conditions", conditions = rt::Value::list());
  // The first row has no condition and each later one needs one; plainColours relies on row 0
  // being the start.
  if (rows.size() == 0 && !condition.isAbsent()) line.fail("the first colours hold from the start");
  if (rows.size() > 0 && condition.isAbsent()) line.fail("after what do these colours follow the others?");
  // The id is the row's place in the table, 0 for the start and 1 for the first change, so it is
  // taken before the row is pushed. The condition points to it through "table_id".
  row.set("id", std::to_string(rows.size()));
  if (!condition.isAbsent()) {
    condition.set("table_id", row["id"]);
    conditions.push(condition);
  }
  rows.push(row);
}

// The lines of one drawn board, top row first.
struct Sketch {
  std::vector<std::vector<std::string>> rows;
  std::vector<Line> lines;
};

void place(rt::Value& layers, const rt::Value& cell, int x, int y, const Line& line) {
  const std::string layer = std::to_string(layerOf(cell["type"].text()));
  if (!layers.has(layer)) layers.set(layer, rt::Value::object());
  rt::Value cells = layers[layer];
  // A layer holds one thing per cell, whichever board it was drawn on, so signs on two boards can
  // clash here as well.
  if (cells.has(cellKey(x, y))) {
    line.fail("in column " + std::to_string(x + 1) + " \"" + cell["type"].text() + "\" lies where \"" +
              cells[cellKey(x, y)]["type"].text() + "\" is already");
  }
  // A clone for each cell, so that cells drawn with the same sign can be changed apart from each
  // other.
  cells.set(cellKey(x, y), cell.clone());
}

// Turns drawings into layers. A cell without a piece of its own gets a plain one.
void buildBoard(const std::vector<Sketch>& drawings, const Legend& legend, rt::Value& level) {
  const Sketch& first = drawings.front();
  const int height = static_cast<int>(first.rows.size()), width = static_cast<int>(first.rows.front().size());
  if (height > match::MOST_ROWS || width > match::MOST_ROWS)
    first.lines.front().fail("a board has at most 10 by 10 cells");
  rt::Value layers = rt::Value::object();
  for (const Sketch& drawing : drawings) {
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
        for (const std::string& sign : partsOf(signs[static_cast<std::size_t>(x)])) {
          if (sign == "." || sign == "-") continue;  // "-" leaves the cell without anything
          const rt::Value* cell = legend.find(sign);
          if (!cell) line.fail("the legend has no \"" + sign + "\"");
          // Rows run from the top and y from the bottom: of 9 rows, row 0 is y 8.
          place(layers, *cell, x, height - 1 - row, line);
        }
      }
    }
  }
  // Has to wait for the drawings to be read to the end, as a piece may stand on a later board. "-"
  // keeps a cell empty just as the first part on the first board.
  for (int x = 0; x < width; ++x) {
    for (int y = 0; y < height; ++y) {
      const std::string& sign =
          first.rows[static_cast<std::size_t>(height - 1 - y)][static_cast<std::size_t>(x)];
      if (partsOf(sign).front() == "-" || layers["2"].has(cellKey(x, y))) continue;
      place(layers, rt::Value::object({{"type", "match_object"}}), x, y, first.lines.front());
    }
  }
  level.set("width", width);
  level.set("height", height);
  level.set("layers", layers);
}

rt::Value emptyLevel() {
  rt::Value level = rt::Value::object();
  // The boosters aren't among these lists: a level that lacks them is one that Offers::addTo may
  // fill.
  for (const char* list : {"goals", "scores", "data", "spawn_table", "forced_spawn_queue", "cookie_box_table",
                           "cookie_box_expired_table", "color_table", "color_table_conditions"}) {
    level.set(list, rt::Value::list());
  }
  for (const char* object : {"max_spawn_number", "spawners"}) level.set(object, rt::Value::object());
  level.set("version", "000000000000");
  level.set("replacedLevel", nullptr);
  return level;
}

}  // namespace

int numericId(int episode, int game) {
  // How many levels the episodes have from each first one on.
  static constexpr std::pair<int, int> lengths[] = {{1, 15}, {13, 30}, {23, 15}, {27, 20}, {160, 10}};
  // Adds up the levels of earlier episodes, span by span. For 14_3, episodes 1 to 12 give 12 * 15
  // = 180, episode 13 gives 30, and 3 more make 213.
  int before = 0;
  for (std::size_t i = 0; i < std::size(lengths); ++i) {
    const int next = i + 1 < std::size(lengths) ? std::min(lengths[i + 1].first, episode) : episode;
    // Without this check, spans that begin after the episode would count as negative.
    if (next > lengths[i].first) before += (next - lengths[i].first) * lengths[i].second;
  }
  return before + game;
}

std::string nameOf(const rt::Value& level) {
  return std::to_string(level["episode"].integer()) + "_" + std::to_string(level["game"].integer());
}

std::string cellKey(int x, int y) {
  return std::to_string(x) + "_" + std::to_string(y);
}

// Lines such as "moves", "scores" and "boosters" replace what the level took from the common part,
// while goals, spawn rows, rules, boxes, colours and notes add to it. So a level can't drop a goal
// that stands before the first level.
void Reader::statement(Line& line, rt::Value& level, Legend& legend) {
  const std::string name = line.word("a line of the level");
  const auto replaceList = [&](const char* key) {
    rt::Value list = rt::Value::list();
    while (!line.done()) list.push(line.nextIsNumber() ? wholeNumber(line, key) : rt::Value(line.word(key)));
    level.set(key, list);
  };
  const auto replaceBoosters = [&](const char* key) {
    rt::Value list = rt::Value::list();
    // "none" writes an empty list, which keeps Offers::addTo from filling it in.
    if (line.peek() == "none")
      line.word("none");
    else
      while (!line.done()) list.push(readBooster(line, key, list.size()));
    level.set(key, list);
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
    append(level, "goals", readGoal(line));
  else if (name == "colours")
    readColours(line, level);
  else if (name == "spawn") {
    rt::Value share = readShare(line);
    share.set("percent", partOf(share["percent"].number()));
    append(takeOwner(level, share), "spawn_table", share);
  } else if (name == "spawner") {
    spawnerOf(level, rt::toText(readValue(line, "its name")));
  } else if (name == "most") {
    rt::Value most = level["max_spawn_number"];
    const std::string type = line.word("a type");
    checkType(type, line);
    most.set(type, wholeNumber(line, "how many"));
  } else if (name == "first") {
    rt::Value piece = readRecord(line);
    queue(takeOwner(level, piece), piece);
  } else if (name == "rule") {
    append(level, "data", readRecord(line));
  } else if (name == "box")
    append(level, "cookie_box_table", readShare(line));
  else if (name == "stalebox")
    append(level, "cookie_box_expired_table", readShare(line));
  else if (name == "version")
    level.set("version", line.word("when it was made"));
  else if (name == "notes") {
    const std::string before = level["notes"].text();
    // Several lines of notes become one text: "a" and then "b" give "a^b".
    level.set("notes", (before.empty() ? "" : before + "^") + readPhrase(line));
  } else
    line.fail("a level has no \"" + name + "\"");
  // Catches what is left over on lines that read a fixed number of words, such as "moves 20 5".
  if (!line.done()) line.fail("\"" + line.peek() + "\" is one word too many");
}

std::vector<rt::Value> Reader::read(const std::vector<Line>& lines, Form form) {
  std::vector<rt::Value> levels;
  std::optional<Line> head;
  Legend legend;
  std::vector<Sketch> drawings;
  // The layers come first, since settleGoals counts on them and levelFault is given the level with
  // its board. At the first "level" line there is no head yet, and so nothing to close.
  const auto close = [&] {
    if (!head) return;
    if (!drawings.empty()) buildBoard(drawings, legend, levels.back());
    if (const std::string fault = match::levelFault(levels.back()); !fault.empty()) head->fail(fault);
    if (form == Form::PLAYED) settleGoals(levels.back());
    drawings.clear();
  };
  // The common part and _legend outlive the call, so a later read goes on with them.
  _common = _common.isAbsent() ? emptyLevel() : _common.clone();  // a copy of this reader may share it
  for (Line line : lines) {
    if (line.indented()) {
      // close empties the drawings, so a new level needs a "board" line of its own before any
      // rows.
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
                                           {"title", readPhrase(line)}});
      // Cloned value by value, so that what one level appends doesn't reach the common part or the
      // other levels.
      for (const auto& [key, value] : _common.members()) level.set(key, value.clone());
      levels.push_back(level);
      // Starts afresh from the shared legend, which drops the signs that the level before added
      // for itself.
      legend = _legend;
    } else if (line.peek() == "board") {
      if (!head) line.fail("this board belongs to no level");
      drawings.emplace_back();
    } else if (head) {
      // Once a level has begun, lines belong to the newest one, and signs they add go to its own
      // legend.
      statement(line, levels.back(), legend);
    } else {
      statement(line, _common, _legend);
    }
  }
  // No "level" line follows the last level, so it is closed here.
  close();
  return levels;
}

}  // namespace levels
