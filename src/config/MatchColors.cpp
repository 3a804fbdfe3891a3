/*
 * Holds what belongs to each colour, its name, display values and tint, and draws colours for
 * pieces. The lookups go through one constant table, by place from a colour and by search from a
 * name or value. The drawing functions take the level's weights and the caller's random source and
 * keep no state, so the same source in the same state gives the same colours.
 */
#include "config/MatchColors.h"

#include <algorithm>

#include "app/StringUtil.h"

namespace match {
namespace {

struct Look {
  MatchColor color;
  std::string_view name;
  uint32_t display;
  uint32_t layout;
  ColorTint tint;
};

// RANDOM shows a marker, not a colour, so that it can be told from black.
constexpr Look LOOKS[] = {
    {MatchColor::NONE, "", 0, 0, {}},
    {MatchColor::RED, "red", 0xFF3C24, 0xFF1F17, {1, 0.1, 0.1}},
    {MatchColor::GREEN, "green", 0x73FF55, 0x88E33F, {0.2, 1, 0.2}},
    {MatchColor::BLUE, "blue", 0x1A9AFF, 0x00A9E7, {0.4, 0.4, 1}},
    {MatchColor::YELLOW, "yellow", 0xFFE73A, 0xFFEC2E, {0.5, 0.6, 0}},
    {MatchColor::PURPLE, "purple", 0xF38FFF, 0xBD47C4, {1, 0.2, 1}},
    {MatchColor::ORANGE, "orange", 0xFF6010, 0xFFA11A, {1, 0.6, 0.2}},
    {MatchColor::WHITE, "white", 0xFFFFFF, 0xFFFFFF, {1, 1, 1}},
    {MatchColor::BLACK, "black", 0, 0, {0, 0, 0}},
    {MatchColor::ANY, "any", 0, 0x9F9F9F, {}},
    {MatchColor::RANDOM, "random", 0x12345678, 0x9F9F9F, {}},
};

// The enum value is the row number, so the rows must stay in the order of MatchColor, and a new
// colour needs its row at the same place.
constexpr const Look& look(MatchColor color) {
  return LOOKS[static_cast<size_t>(color)];
}

}  // namespace

double ColorWeights::total() const {
  double sum = 0;
  for (double weight : _weights) sum += weight;
  return sum;
}

int ColorWeights::colors() const {
  return static_cast<int>(
      std::count_if(_weights.begin(), _weights.end(), [](double weight) { return weight != 0; }));
}

std::string_view toText(MatchColor color) {
  return look(color).name;
}

MatchColor matchColor(std::string_view name) {
  for (const Look& each : LOOKS) {
    if (each.name == name) return each.color;
  }
  // An empty name has matched the first row already; this is for unknown ones.
  return MatchColor::NONE;
}

MatchColor selectColor(const ColorWeights& weights, RandomUtil& random) {
  if (weights.isEmpty()) return MATCH_COLORS[random.select(MATCH_COLOR_COUNT)];
  size_t place = random.roulette(weights.data(), MATCH_COLOR_COUNT);
  // A place beyond the six means that the wheel found nothing to stop at.
  return place < MATCH_COLOR_COUNT ? MATCH_COLORS[place] : MatchColor::NONE;
}

std::vector<MatchColor> findOtherColors(MatchColor color, const ColorWeights& weights, RandomUtil& random) {
  std::vector<MatchColor> others;
  for (MatchColor each : MATCH_COLORS) {
    if (weights.isEmpty() || weights[each] != 0) others.push_back(each);
  }
  // Shuffled before `color` is taken out, so what is drawn from `random` depends on the level's
  // colours and not on the one left out.
  random.shuffle(others);
  others.erase(std::remove(others.begin(), others.end(), color), others.end());
  return others;
}

std::vector<MatchColor> multiColor(std::string_view text) {
  std::vector<MatchColor> colors;
  if (text.empty()) return colors;
  // An unknown name becomes NONE and keeps its place, so the others don't move up.
  for (std::string_view name : StringUtil::split(text, '-')) colors.push_back(matchColor(name));
  return colors;
}

std::string toText(const std::vector<MatchColor>& colors) {
  std::string text;
  for (const MatchColor& color : colors) {
    // Compares addresses, not colours: by value, the second part of "red-red" would lose its dash.
    if (&color != &colors.front()) text += '-';
    text += toText(color);
  }
  return text;
}

std::vector<MatchColor> selectMultiColor(std::vector<MatchColor> colors, const ColorWeights& weights,
                                         size_t count, MatchColor levelColor, RandomUtil& random,
                                         bool unique) {
  // Empty weights are written out as 1 for each colour. Otherwise setting the first used colour to
  // 0 would make them count as filled, with nothing left to draw.
  const ColorWeights all = weights.isEmpty() ? ColorWeights::all() : weights;
  ColorWeights pool = all;
  // With red and green in the level, "any-any-any" gets both in some order; the pool is then at 0
  // and the third is drawn from `all`. Entries past `count` stay as they are, even ANY.
  for (size_t i = 0; i < std::min(count, colors.size()); ++i) {
    MatchColor& color = colors[i];
    if (color == MatchColor::RANDOM) {
      color = levelColor;
    } else if (color == MatchColor::ANY) {
      color = selectColor(pool, random);
      // Every colour of the level is taken: one comes twice rather than none.
      if (color == MatchColor::NONE) color = selectColor(all, random);
    }
    // Colours that were fixed from the start or come from the level leave the pool as well, so
    // later draws avoid them.
    if (unique) pool.set(color, 0);
  }
  return colors;
}

uint32_t name2Color(MatchColor color) {
  return look(color).display;
}

uint32_t name2LayoutColor(MatchColor color) {
  return look(color).layout;
}

MatchColor colorToName(uint32_t value) {
  for (const Look& each : LOOKS) {
    // The first match wins: 0 gives BLACK, because NONE is skipped and ANY, which has the same
    // value, comes later.
    if (each.display == value && each.color != MatchColor::NONE) return each.color;
  }
  return MatchColor::NONE;
}

const ColorTint* name2RGB(MatchColor color) {
  // Points into the constant table, so the caller may keep it and must not free it.
  return isExistCertainColor(color) ? &look(color).tint : nullptr;
}

rt::Value checkAndFixColorTables(rt::Value rows) {
  if (!rows.isList()) return rt::Value::list();
  // Goes backwards, so that a removal only moves rows that have been seen already.
  for (size_t i = rows.size(); i-- > 0;) {
    rt::Value row = rows[i];
    if (!row.isObject()) continue;
    if (row.size() == 0) {
      rows.removeAt(i);
      continue;
    }
    if (!row.has("Event")) {
      // {"red": 1} comes into force at move "0". A "Number" that is there is kept, and a row with
      // an "Event" isn't changed at all.
      row.set("Event", "moves");
      if (!row.has("Number")) row.set("Number", "0");
    }
  }
  return rows;
}

}  // namespace match
