#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "app/MathUtil.h"
#include "runtime/core/Value.h"

namespace match {

// The colours that a piece can have or ask for. ANY takes whatever colour is drawn for it, RANDOM the one
// colour that is drawn for the whole level.
enum class MatchColor : uint8_t { NONE, RED, GREEN, BLUE, YELLOW, PURPLE, ORANGE, WHITE, BLACK, ANY, RANDOM };

// The six that match, in their fixed order.
constexpr int MATCH_COLOR_COUNT = 6;
constexpr MatchColor MATCH_COLORS[MATCH_COLOR_COUNT] = {MatchColor::RED,    MatchColor::GREEN,
                                                        MatchColor::BLUE,   MatchColor::YELLOW,
                                                        MatchColor::PURPLE, MatchColor::ORANGE};
constexpr bool isMatchColor(MatchColor color) {
  return color >= MatchColor::RED && color <= MatchColor::ORANGE;
}

// How likely each match colour is for a new piece. One without any entry counts as empty: all six alike.
class ColorWeights {
 public:
  static ColorWeights all() {
    ColorWeights weights;
    for (MatchColor color : MATCH_COLORS) weights.set(color, 1);
    return weights;
  }

  double operator[](MatchColor color) const { return isMatchColor(color) ? _weights[index(color)] : 0; }
  void set(MatchColor color, double weight) {
    if (!isMatchColor(color)) return;
    // A wheel with parts below 0 may never stop at what is looked for.
    _weights[index(color)] = weight > 0 ? weight : 0;
    _empty = false;
  }
  bool isEmpty() const { return _empty; }
  const double* data() const { return _weights.data(); }
  double total() const;
  // How many colours have a weight other than 0.
  int colors() const;

 private:
  static int index(MatchColor color) { return static_cast<int>(color) - static_cast<int>(MatchColor::RED); }

  std::array<double, MATCH_COLOR_COUNT> _weights{};
  bool _empty = true;
};

std::string_view toText(MatchColor color);
// NONE for an empty or unknown name.
MatchColor matchColor(std::string_view name);

// One of the weighted colours, of all six when the weights are empty; NONE when no colour has a weight.
MatchColor selectColor(const ColorWeights& weights, RandomUtil& random);
// The level's colours but one, in random order.
std::vector<MatchColor> findOtherColors(MatchColor color, const ColorWeights& weights, RandomUtil& random);

// Several colours for one piece, written "any-any-red".
std::vector<MatchColor> multiColor(std::string_view text);
std::string toText(const std::vector<MatchColor>& colors);
// Settles the first `count` of them: ANY is drawn, RANDOM is the level's colour. When `unique`, no drawn
// colour comes twice as long as the level has others.
std::vector<MatchColor> selectMultiColor(std::vector<MatchColor> colors, const ColorWeights& weights,
                                         size_t count, MatchColor levelColor, RandomUtil& random,
                                         bool unique = true);

// What text and lines on the board are drawn in, and what liquids and layout pictures are tinted with.
uint32_t name2Color(MatchColor color);
uint32_t name2LayoutColor(MatchColor color);
// Back from the first; NONE for a value that no colour has.
MatchColor colorToName(uint32_t value);

// Shares of the three channels, 0 to 1, as particles take them.
struct ColorTint {
  double r, g, b;
};
// None for a colour that isn't settled.
const ColorTint* name2RGB(MatchColor color);

// Rows of old level files, put right in place: every row says after what it comes into force, empty ones go.
rt::Value checkAndFixColorTables(rt::Value rows);

// A colour that is settled: neither ANY nor RANDOM. The second asks that there is one at all.
constexpr bool isCertainColor(MatchColor color) {
  return color != MatchColor::ANY && color != MatchColor::RANDOM;
}
constexpr bool isExistCertainColor(MatchColor color) {
  return color != MatchColor::NONE && isCertainColor(color);
}

}  // namespace match
