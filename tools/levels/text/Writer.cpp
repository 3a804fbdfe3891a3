#include <algorithm>

#include "levels/text/LevelText.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace levels {

namespace {

std::string word(const rt::Value& value) {
  return value.isText() ? value.text() : rt::writeJson(value);
}

std::string words(const rt::Value& record, std::initializer_list<const char*> known) {
  std::string text;
  for (const auto& [key, value] : record.members()) {
    if (std::find(known.begin(), known.end(), key) == known.end()) text += " " + key + " " + word(value);
  }
  return text;
}

std::string list(const char* name, const rt::Value& values) {
  if (values.size() == 0) return "";
  std::string text = name;
  for (const rt::Value& value : values.items()) text += " " + word(value);
  return text + "\n";
}

std::string goalText(const rt::Value& goal) {
  std::string text = "goal " + goal["type"].text();
  bool named = true;
  if (goal.has("id"))
    text += " " + goal["id"].text();
  else if (goal["object_type"].text() == "match_object" && goal.has("color"))
    text += " " + goal["color"].text();
  else if (goal.has("object_type"))
    text += " " + goal["object_type"].text(), named = false;
  text += " " + word(goal["value"]);
  return text +
         (named ? words(goal, {"type", "id", "object_type", "color", "value", "objective_percentage"})
                : words(goal, {"type", "object_type", "value", "objective_percentage"})) +
         "\n";
}

std::string coloursText(const rt::Value& owner, const std::string& from) {
  std::string text;
  for (const rt::Value& row : owner["color_table"].items()) {
    text += "colours";
    for (const auto& [colour, weight] : row.members()) {
      if (colour != "id") text += " " + colour + (weight == rt::Value(1) ? "" : " " + word(weight));
    }
    for (const rt::Value& condition : owner["color_table_conditions"].items()) {
      if (!(condition["table_id"] == row["id"])) continue;
      const std::string& type = condition["type"].text();
      if (type == "objectives")
        text += " after goals " + word(condition["percentage"]);
      else
        text += " after " + (type == "moves" ? type : condition["object_type"].text()) + " " +
                word(condition["amount"]);
    }
    text += (from.empty() ? "" : " from " + from) + "\n";
  }
  return text;
}

std::string sharesText(const char* name, const rt::Value& shares, const std::string& from = "") {
  std::string text;
  const double whole = std::string_view(name) == "spawn" ? 100 : 1;
  for (const rt::Value& share : shares.items()) {
    text += std::string(name) + " " + share["type"].text() + " " +
            word(rt::rounded(share["percent"].number() * whole)) + words(share, {"type", "percent"}) +
            (from.empty() ? "" : " from " + from) + "\n";
  }
  return text;
}

// The board as one drawing: the signs of all layers of a cell joined by "+".
std::string boardText(const rt::Value& level, Legend& legend, std::string& newSigns) {
  const int width = level["width"].integer(), height = level["height"].integer();
  const rt::Value plain = rt::Value::object({{"type", "match_object"}});
  std::vector<std::string> cells;
  std::size_t widest = 1;
  for (int y = height - 1; y >= 0; --y) {
    for (int x = 0; x < width; ++x) {
      const std::string key = std::to_string(x) + "_" + std::to_string(y);
      std::string text;
      for (const auto& [layer, things] : level["layers"].members()) {
        const rt::Value& cell = things[key];
        if (cell.isNone() || cell == plain) continue;
        std::string sign = legend.signOf(cell);
        if (sign.empty()) {
          sign = legend.name(cell);
          newSigns += "cell " + sign + " " + cell["type"].text() + words(cell, {"type"}) + "\n";
        }
        text += (text.empty() ? "" : "+") + sign;
      }
      if (text.empty()) text = level["layers"]["2"].has(key) ? "." : "-";
      widest = std::max(widest, text.size());
      cells.push_back(text);
    }
  }
  std::string text = "board\n";
  for (std::size_t i = 0; i < cells.size(); ++i) {
    const bool last = (i + 1) % static_cast<std::size_t>(width) == 0;
    text += (i % static_cast<std::size_t>(width) == 0 ? "  " : " ") + cells[i];
    text += last ? "\n" : std::string(widest - cells[i].size(), ' ');
  }
  return text;
}

}  // namespace

std::string writeLevel(const rt::Value& level, Legend legend) {
  std::string text =
      "level " + word(level["episode"]) + "_" + word(level["game"]) + " " + level["title"].text() + "\n";
  text += "moves " + word(level["limit"]) + "\n" + list("scores", level["scores"]);
  text += list("boosters", level["boosters"]) + list("pregame", level["pregame_boosters"]);
  for (const rt::Value& goal : level["goals"].items()) text += goalText(goal);
  text += coloursText(level, "") + sharesText("spawn", level["spawn_table"]);
  for (const auto& [name, spawner] : level["spawners"].members()) {
    text += sharesText("spawn", spawner["spawn_table"], name) + coloursText(spawner, name);
  }
  for (const auto& [type, most] : level["max_spawn_number"].members())
    text += "most " + type + " " + word(most) + "\n";
  const rt::Value::List& queue = level["forced_spawn_queue"].items();
  for (auto piece = queue.rbegin(); piece != queue.rend(); ++piece) {
    text += "first " + (*piece)["type"].text() + words(*piece, {"type"}) + "\n";
  }
  for (const rt::Value& rule : level["data"].items())
    text += "rule " + rule["type"].text() + words(rule, {"type"}) + "\n";
  text += sharesText("box", level["cookie_box_table"]) +
          sharesText("stalebox", level["cookie_box_expired_table"]);
  if (level.has("notes")) text += "notes " + level["notes"].text() + "\n";
  std::string signs;
  const std::string board = boardText(level, legend, signs);
  return text + signs + board;
}

}  // namespace levels
