/*
 * Turns a level into lines of text. topicsOf gives the lines grouped by topic in the order in
 * which a new level is written, and writeLevel adds the signs and the boards below them. The
 * topics also serve to compare two states of a level, so their names must match those that the
 * rewriter finds in the text.
 */
#include <algorithm>

#include "levels/text/Boards.h"
#include "levels/text/Words.h"
#include "runtime/core/Numbers.h"

namespace levels {

namespace {

// Fields that the caller hasn't put into words follow as pairs of key and value, so that none of
// them is lost.
std::string words(const rt::Value& record, std::initializer_list<const char*> known) {
  std::string text;
  for (const auto& [key, value] : record.members()) {
    if (std::find(known.begin(), known.end(), key) == known.end()) text += " " + key + " " + wordOf(value);
  }
  return text;
}

// An empty list says "none", which differs from a list that isn't mentioned at all.
std::string list(const char* name, const rt::Value& values) {
  std::string text = name;
  for (const rt::Value& value : values.items()) text += " " + wordOf(value);
  return values.size() == 0 ? text + " none" : text;
}

// Names the goal by its id, else by its colour if it asks for coloured match objects, else by its
// object type. A "collect" goal for match objects with the color red and the value 20 becomes
// "goal collect red 20".
std::string goalText(const rt::Value& goal) {
  std::string text = "goal " + goal["type"].text();
  const bool isColour = goal["object_type"].text() == "match_object" && goal.has("color");
  const char* const named = goal.has("id") ? "id" : isColour ? "color" : "object_type";
  if (goal.has(named)) text += " " + wordOf(goal[named]);
  // "all" goes without saying for break_all, but not when further fields follow, as those stand
  // behind the value.
  const bool isWhole = goal["type"].text() == "break_all" && goal["value"].text() == "all";
  const std::string further = words(goal, {"type", named, isColour ? "object_type" : named, "value"});
  return text + (isWhole && further.empty() ? "" : " " + wordOf(goal["value"])) + further;
}

// A weight of 1 is left out: red with 1 and blue with 2 give "colours red blue 2". A row that
// applies later ends in something like "after moves 10" or "after goals 50".
std::string coloursText(const rt::Value& row) {
  std::string text = "colours";
  for (const auto& [colour, weight] : row["weights"].members()) {
    text += " " + colour + (weight == rt::Value(1) ? "" : " " + wordOf(weight));
  }
  const rt::Value& after = row["after"];
  if (after.isNone()) return text;
  const std::string& type = after["type"].text();
  if (type == "objectives") return text + " after goals " + wordOf(after["percentage"]);
  return text + " after " + (type == "moves" ? type : after["object_type"].text()) + " " +
         wordOf(after["amount"]);
}

std::string shareText(const char* name, const rt::Value& share) {
  return name + (" " + wordOf(share["type"].text())) + " " + wordOf(share["percent"]) +
         words(share, {"type", "percent"});
}

// The game counts in parts of one.
std::string spawnText(const rt::Value& share) {
  rt::Value percent = share.clone();
  // Makes percent of it, rounded to six decimals. 0.07 times 100 would come out as
  // 7.000000000000001; this way it is 7000000 divided by 1e6, which is 7.
  percent.set("percent", rt::rounded(share["percent"].number() * 1e8) / 1e6);
  return shareText("spawn", percent);
}

std::string recordText(const char* name, const rt::Value& record) {
  return name + (" " + wordOf(record["type"].text())) + words(record, {"type"});
}

// Collects lines under the topic added last. Lines of one topic must be added in a row: a name
// that comes back later starts a second topic, and the rewriter looks only at the first with that
// name.
class Topics {
 public:
  void add(const std::string& name, const std::string& line) {
    if (_topics.empty() || _topics.back().name != name) _topics.push_back({name, {}});
    _topics.back().lines.push_back(line);
  }
  template <class Text>
  void addAll(const std::string& name, const rt::Value& records, Text text) {
    for (const rt::Value& record : records.items()) add(name, text(record));
  }
  // What a level says of new pieces, and its spawners of theirs.
  void addSpawns(const rt::Value& owner, const std::string& from) {
    // Puts the owner behind each line, just as it stands in the name of the topic. For the level
    // itself it is empty.
    const auto owned = [&](auto text) {
      return [text, from](const rt::Value& row) { return text(row) + from; };
    };
    addAll("colours" + from, owner["colours"], owned(coloursText));
    addAll("spawn" + from, owner["spawn_table"], owned(spawnText));
    // The first one stands last.
    const rt::Value::List& queue = owner["forced_spawn_queue"].items();
    // A queue of a, b is written as "first b" and then "first a".
    for (auto piece = queue.rbegin(); piece != queue.rend(); ++piece)
      add("first" + from, recordText("first", *piece) + from);
  }
  std::vector<Topic> take() { return std::move(_topics); }

 private:
  std::vector<Topic> _topics;
};

}  // namespace

// The level line has to come first, since a block of text starts with it. Optional fields get a
// line only if the level has them.
std::vector<Topic> topicsOf(const rt::Value& level) {
  Topics topics;
  const std::string id = wordOf(level["episode"]) + "_" + wordOf(level["game"]);
  const std::string title = phraseOf(level["title"].text());
  topics.add("level", "level " + id + (title.empty() ? "" : " " + title));
  const std::string& notes = level["notes"].text();
  for (size_t at = 0; at < notes.size();) {
    // Each part between two '^' gets a line of its own: "a^b" gives "notes a" and "notes b".
    // Without a further '^' the part runs to the end, and the loop stops after it.
    const size_t end = std::min(notes.find('^', at), notes.size());
    topics.add("notes", "notes " + phraseOf(notes.substr(at, end - at)));
    at = end + 1;
  }
  if (level.has("version")) topics.add("version", "version " + level["version"].text());
  topics.add("moves", "moves " + wordOf(level["limit"]));
  topics.add("scores", list("scores", level["scores"]));
  if (level.has("boosters")) topics.add("boosters", list("boosters", level["boosters"]));
  if (level.has("pregame_boosters")) topics.add("pregame", list("pregame", level["pregame_boosters"]));
  topics.addAll("goal", level["goals"], goalText);
  topics.addSpawns(level, "");
  for (const auto& [name, spawner] : level["spawners"].members()) {
    // A spawner without colours, shares or queue has no line that mentions it and would be lost,
    // so it gets one of its own.
    const bool isSaid =
        spawner["colours"].size() + spawner["spawn_table"].size() + spawner["forced_spawn_queue"].size();
    if (!isSaid) topics.add("spawner", "spawner " + wordOf(name));
    topics.addSpawns(spawner, " from " + wordOf(name));
  }
  for (const auto& [type, most] : level["max_spawn_number"].members())
    topics.add("most", "most " + type + " " + wordOf(most));
  topics.addAll("rule", level["data"], [](const rt::Value& rule) { return recordText("rule", rule); });
  topics.addAll("box", level["cookie_box_table"],
                [](const rt::Value& share) { return shareText("box", share); });
  topics.addAll("stalebox", level["cookie_box_expired_table"],
                [](const rt::Value& share) { return shareText("stalebox", share); });
  return topics.take();
}

// Writes a level from scratch, with no old drawings to follow. The signs stand above the boards
// that use them.
std::string writeLevel(const rt::Value& level, const Legend& legend) {
  std::string text;
  const auto write = [&](const std::vector<std::string>& lines) {
    for (const std::string& line : lines) text += line + "\n";
  };
  for (const Topic& topic : topicsOf(level)) write(topic.lines);
  const DrawnLevel drawn = drawLevel(level, legend);
  write(drawn.signs);
  text += "\n";
  for (const Drawing& board : drawn.boards) {
    text += "board\n";
    write(rowsOf(board));
  }
  return text;
}

}  // namespace levels
