#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/Lines.h"
#include "runtime/core/Value.h"

namespace levels {

// What the signs in a drawn board stand for. One legend serves all levels; a level may add signs of its own.
class Legend {
 public:
  // SIGN TYPE and the cell's further values: "s2 sugar data 2".
  void add(workshop::Line& line);

  const rt::Value* find(const std::string& sign) const;

  // The sign for a cell; empty when there is none.
  std::string signOf(const rt::Value& cell) const;

  // Gives a cell a new sign that no other uses.
  std::string name(const rt::Value& cell);

 private:
  std::map<std::string, rt::Value> _cells;
};

// The signs of one cell, which "+" joins.
std::vector<std::string> partsOf(const std::string& signs);

// The board layer on which things of this type lie, -1 for a type that there isn't.
int layerOf(const std::string& type);

// Reads levels as people write them: a few short lines, and the board drawn with signs. What stands before a
// file's first level holds for all levels read from then on, the legend's signs too.
class Reader {
 public:
  // Levels as the game's files hold them in full, their layers not yet packed; or as people wrote them, with
  // "all" for what is counted on the board.
  enum class Form { PLAYED, WRITTEN };
  std::vector<rt::Value> read(const std::vector<workshop::Line>& lines, Form form = Form::PLAYED);

  const Legend& legend() const { return _legend; }

 private:
  void statement(workshop::Line& line, rt::Value& level, Legend& legend);

  Legend _legend;
  rt::Value _common;
};

// The next word: a booster for the "boosters" below a board, or for the "pregame_boosters" before it.
// `before` of them stand in the list already.
std::string readBooster(workshop::Line& line, std::string_view list, size_t before);

// Which boosters levels offer, each from one level on: "boosters swap_anywhere 1_9".
class Offers {
 public:
  explicit Offers(const std::vector<workshop::Line>& lines);
  // A level that lists boosters of its own keeps to those.
  void addTo(rt::Value& level) const;
  // Leaves a level only what it has of its own.
  void takeFrom(rt::Value& level) const;

 private:
  struct Offer {
    std::string key, booster;
    int from;
  };
  rt::Value usual(const char* key, const rt::Value& level) const;

  std::vector<Offer> _offers;
};

// What a level says, in the one form that its text gives it, and without what says nothing: two levels are
// the same when their plain forms are. The layers must be written out.
rt::Value plainLevel(const rt::Value& level);

// Lines that speak of one thing: the goals, the colours of one spawner.
struct Topic {
  std::string name;
  std::vector<std::string> lines;
};

// All that a plain level says, but for its board.
std::vector<Topic> topicsOf(const rt::Value& level);

// A plain level as text.
std::string writeLevel(const rt::Value& level, const Legend& legend);

// The place of a level in the order of all levels, from 1.
int numericId(int episode, int game);
// "3_12", as people call it.
std::string nameOf(const rt::Value& level);

// The version of a level that has no date: another one after each change, so that analysts can tell what was
// played. It reads as a date of the year 0.
std::string stampOf(const rt::Value& level);

// Of a cell on its layer.
std::string cellKey(int x, int y);

inline constexpr const char* colours[] = {"red", "blue", "green", "yellow", "purple", "orange"};

}  // namespace levels
