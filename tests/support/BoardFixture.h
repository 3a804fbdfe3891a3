#pragma once

#include <functional>
#include <sstream>
#include <string>
#include <string_view>

#include "model/GameObject.h"
#include "model/MatchManager.h"
#include "support/TestBoard.h"

namespace match {

// The game around a level, which writes down what it is told.
struct HeardGame : MetaGame {
  void firstMoveMade(bool) override { heard += "life spent, "; }
  void lifeReturned() override { heard += "life returned, "; }
  void reportWin(const LevelDef&, int, int, int) override { heard += "win, "; }
  void unlockNextLevel() override { heard += "next level, "; }
  void reportLoss(const LevelDef&) override { heard += "loss, "; }
  void reportQuit(const LevelDef&, bool moved) override { heard += moved ? "quit, " : "left unplayed, "; }
  std::string heard;
};

// Puts something into a level's cell, on the layer of its kind.
inline void put(LevelDef& level, GameObjectType type, int x, int y, const rt::Value& data = {},
                MatchColor color = MatchColor::ANY) {
  const std::string layer = std::to_string(static_cast<int>(getLayerIdFromType(type)));
  if (!level.layers[layer]) level.layers.set(layer, rt::Value::object());
  rt::Value cells = level.layers[layer];
  cells.set(LevelDef::cellKey(x, y),
            rt::Value::object({{"type", toText(type)}, {"data", data}, {"color", toText(color)}}));
}

// A board for tests, drawn as text with the top row first, and played without pictures:
//
//   r g b y p o   a piece of that colour; with a second sign a special of it: r- row breaker,
//                 r| column breaker, r* bomb, rx X breaker, r@ rainbow, rf butterfly, r+ plus moves
//   c  a collectible   s  steel, which never moves   #  a cell outside the board   .  nothing
//   ?  a piece that came after the first swap
//
// The level is loaded, but not begun: `start()` lets it settle. Cells count from the bottom left.
class BoardFixture : public TestBoard<HeardGame> {
 public:
  using Shape = std::function<void(LevelDef& level)>;

  explicit BoardFixture(std::string_view drawing, const Shape& shape = {}, int seed = 1) : TestBoard(seed) {
    level = rt::make<LevelDef>();
    level->episode = level->game = level->numericId = 1;
    level->limit = 25;
    // Far off, so that the level goes on.
    level->goals = rt::Value::list({rt::Value::object({{"type", "score"}, {"value", 1000000}})});
    draw(drawing);
    if (shape) shape(*level);
    board->loadLevel(*level);
  }

  void start() {
    board->start();
    presenter->settle();
  }
  GameObject* at(int x, int y) { return board->getObject(x, y); }
  // A swipe of two neighbours and all that follows from it.
  void swipe(int x1, int y1, int x2, int y2) {
    if (at(x1, y1) && at(x2, y2)) board->swipeObject(*at(x1, y1), *at(x2, y2));
    presenter->settle();
  }
  MatchManager& rules() { return board->rules(); }

  // The board as it is drawn above, without blanks at the ends of lines.
  std::string text() const {
    std::string text;
    for (int y = board->height() - 1; y >= 0; --y) {
      std::string line;
      for (int x = 0; x < board->width(); ++x) line += (x ? " " : "") + sign(board->getObject(x, y));
      text += line + '\n';
    }
    return text;
  }
  // The same for a drawing: blanks and empty lines count for nothing.
  static std::string tidy(std::string_view drawing) {
    std::istringstream lines{std::string(drawing)};
    std::string text;
    for (std::string line; std::getline(lines, line);) {
      std::istringstream words(line);
      std::string tidied;
      for (std::string word; words >> word;) tidied += (tidied.empty() ? "" : " ") + word;
      if (!tidied.empty()) text += tidied + '\n';
    }
    return text;
  }

  rt::Ref<LevelDef> level;

 private:
  static constexpr std::pair<char, GameObjectType> SPECIALS[] = {
      {'-', GameObjectType::ROW_BREAKER},  {'|', GameObjectType::COLUMN_BREAKER},
      {'*', GameObjectType::BOMB_BREAKER}, {'x', GameObjectType::X_BREAKER},
      {'@', GameObjectType::RAINBOW},      {'f', GameObjectType::CANDY_BUTTERFLY},
      {'+', GameObjectType::PLUS_MOVES},
  };
  static constexpr std::string_view COLORS = "rgbypo";

  void draw(std::string_view drawing) {
    std::istringstream lines(tidy(drawing));
    std::vector<std::vector<std::string>> rows;
    for (std::string line; std::getline(lines, line);) {
      std::istringstream words(line);
      std::vector<std::string>& row = rows.emplace_back();
      for (std::string word; words >> word;) row.push_back(word);
    }
    level->height = static_cast<int>(rows.size());
    level->width = static_cast<int>(rows.front().size());
    rt::Value cells = rt::Value::object();
    for (int y = 0; y < level->height; ++y) {
      const std::vector<std::string>& row = rows[static_cast<size_t>(level->height - 1 - y)];
      for (int x = 0; x < level->width; ++x) {
        cells.set(LevelDef::cellKey(x, y), record(row[static_cast<size_t>(x)]));
      }
    }
    level->layers = rt::Value::object({{"2", cells}});
  }

  static rt::Value record(std::string_view sign) {
    if (sign == ".") return {};
    if (sign == "#") return rt::Value::object({{"type", "empty"}});
    if (sign == "s") return rt::Value::object({{"type", "steel"}});
    if (sign == "c") return rt::Value::object({{"type", "drop_down_collectible"}});
    GameObjectType type = GameObjectType::MATCH_OBJECT;
    for (auto [mark, special] : SPECIALS) {
      if (sign.size() > 1 && sign[1] == mark) type = special;
    }
    const size_t color = COLORS.find(sign[0]);
    return rt::Value::object(
        {{"type", toText(type)},
         {"color", color < COLORS.size() ? toText(MATCH_COLORS[color]) : toText(MatchColor::ANY)}});
  }

  std::string sign(const GameObject* object) const {
    if (!object) return ".";
    if (object->type() == GameObjectType::EMPTY) return "#";
    if (object->type() == GameObjectType::STEEL) return "s";
    if (object->type() == GameObjectType::DROP_DOWN_COLLECTIBLE) return "c";
    if (board->swaps() > 0 && object->spawned() && object->type() == GameObjectType::MATCH_OBJECT) return "?";
    std::string sign(1,
                     isMatchColor(object->color()) ? COLORS[static_cast<size_t>(object->color()) - 1] : '%');
    for (auto [mark, special] : SPECIALS) {
      if (object->type() == special) sign += mark;
    }
    return sign;
  }
};

}  // namespace match
