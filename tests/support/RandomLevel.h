/*
 * Builds odd but repeatable levels out of one seeded stream of random numbers. randomLevel() fixes
 * size and limit, fills the piece layer, adds portals, spawn rules, colours and goals, and then
 * may call addBlockers() and addFields(), which write into that piece layer. All three draw from
 * the same RandomUtil, so the order of draws is part of the result: a draw that is added, dropped
 * or moved changes what follows for the same seed.
 */
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "app/MathUtil.h"
#include "model/level/LevelDef.h"

namespace match {

// Puts blockers of all kinds among a level's pieces, covers over and under them, and cages around them.
inline void addBlockers(LevelDef& level, RandomUtil& random) {
  static constexpr const char* BLOCKERS[] = {"sugar",
                                             "chocolate",
                                             "chocolate_chip",
                                             "chocolate_caramel",
                                             "marshmallow",
                                             "sugar_cookie",
                                             "milk",
                                             "stone",
                                             "steel",
                                             "rock_candy",
                                             "falling_rock_candy",
                                             "taffy",
                                             "pebble",
                                             "soda",
                                             "milk_generator",
                                             "candle",
                                             "cheesecake",
                                             "cookie_box",
                                             "match_exploder",
                                             "calaveras",
                                             "candy_corn",
                                             "peso",
                                             "color_pie",
                                             "color_pie_5",
                                             "color_mini_bomb",
                                             "diagonal_color_splasher",
                                             "direction_breaker_bomb",
                                             "snake",
                                             "pinwheel",
                                             "caterpillar",
                                             "key"};
  // Pairs of layer and type. Layers 2 and 5 aren't among them, so a cover replaces neither a piece
  // nor a portal.
  static constexpr std::pair<const char*, const char*> COVERS[] = {
      {"0", "popsicle"},      {"1", "popsicle_cover"}, {"1", "butter"},        {"3", "color_wall"},
      {"3", "cuttingboard"},  {"6", "glass"},          {"0", "conveyor_belt"}, {"1", "bubble_maker"},
      {"1", "color_changer"}, {"1", "object_spinner"}, {"1", "piece_swapper"}, {"3", "display_case"},
      {"8", "button_tile"}};
  static constexpr const char* BELTS[] = {"up", "left", "down-right", "up-left (CW)"};
  static constexpr const char* WORN[] = {"cage", "bubble", "snake_egg"};
  static constexpr const char* SIDES[] = {"top", "right", "bottom", "left"};
  static constexpr const char* WAYS[] = {"N", "NE", "E", "SE", "S", "SW", "W", "NW"};
  // The upper bound is left out, so each is 0 to 19 percent, drawn once for the level and then
  // rolled cell by cell.
  const int blockers = random.nextMinMax(0, 20), covers = random.nextMinMax(0, 20);
  for (int x = 0; x < level.width; ++x) {
    for (int y = 0; y < level.height; ++y) {
      const std::string cell = LevelDef::cellKey(x, y);
      // Nothing puts `pieces` back into the layers after the changes below, so this relies on the
      // Value sharing its object with the level.
      rt::Value pieces = level.layers["2"];
      // Only plain pieces give way; specials, collectibles, bricks and holes stay as they are.
      const bool isPiece = pieces[cell]["type"].text() == "match_object";
      if (isPiece && random.nextMax(100) < blockers) {
        const std::string_view type = BLOCKERS[random.select(std::size(BLOCKERS))];
        // A number from 1 to 4 is the default. It is drawn even for soda and pebble, which then
        // put a direction or a range in its place.
        rt::Value data = random.nextMinMax(1, 5);
        if (type == "soda") data = WAYS[random.select(std::size(WAYS))];
        if (type == "pebble") data = rt::Value::object({{"min", 1}, {"max", 4}});
        pieces.set(cell, rt::Value::object({{"type", type}, {"data", data}}));
      } else if (isPiece && random.nextMax(100) < blockers / 4) {
        // Needs a second roll after the first has failed. The quarter is a whole number: 19 gives
        // 4 percent, and anything below 4 gives none.
        pieces.set(cell, rt::Value::object({{"type", "match_object"},
                                            {"modifierType", WORN[random.select(3)]},
                                            {"modifierData", random.nextMinMax(1, 3)}}));
      }
      if (random.nextMax(100) >= covers) continue;
      const auto [layer, type] = COVERS[random.select(std::size(COVERS))];
      rt::Value data = random.nextMinMax(1, 4);
      const std::string_view cover = type;
      if (cover == "popsicle") data = "2x1";
      if (cover == "conveyor_belt") data = BELTS[random.select(4)];
      // This comes before the test for layer 3, because a display case lies there too but takes a
      // word, not a list of sides.
      if (cover == "display_case") {
        data = "any";
      } else if (*layer == '3')
        data = rt::Value::list({SIDES[random.select(4)], SIDES[random.select(4)]});
      if (level.layers[layer].isNone()) level.layers.set(layer, rt::Value::object());
      rt::Value others = level.layers[layer];
      others.set(cell, rt::Value::object({{"type", type}, {"data", data}}));
    }
  }
}

// Puts things that cover several cells over the pieces.
inline void addFields(LevelDef& level, RandomUtil& random) {
  static constexpr const char* FIELDS[] = {"brownie_plate", "lava_cake", "button", "gate"};
  rt::Value pieces = level.layers["2"];
  // At most 3 fields, as the upper bound is left out. A later one may write over cells of an
  // earlier one.
  for (int i = random.nextMinMax(0, 4); i > 0; --i) {
    const std::string type = FIELDS[random.select(4)];
    // Keeps the field inside the level, as it also takes the column to the right and, unless it is
    // a gate, the row below. With a width of 5, `left` is 0 to 3, so the second column is at most
    // 4.
    const int left = random.nextMinMax(0, level.width - 1), top = random.nextMinMax(1, level.height);
    for (int x = left; x < left + 2; ++x) {
      for (int y = top; y > (type == "gate" ? top - 1 : top - 2); --y) {
        rt::Value data;
        if (x == left && y == top) data = rt::Value::object({{"master", true}, {"data", 2}});
        if (data && type == "gate") data.set("data", rt::Value::object({{"min", 2}, {"max", 2}}));
        pieces.set(LevelDef::cellKey(x, y), rt::Value::object({{"type", type}, {"data", data}}));
      }
    }
  }
}

// Levels that no designer would draw: any size, holes, portals, collectors, specials in the opening,
// blockers, odd colours, goals and limits. The same seed gives the same level.
inline rt::Ref<LevelDef> randomLevel(int seed) {
  RandomUtil random(seed);
  auto chance = [&](int percent) { return random.nextMax(100) < percent; };
  // Both ends count here, unlike in nextMinMax(), hence the + 1.
  auto between = [&](int low, int high) { return random.nextMinMax(low, high + 1); };
  auto record = [](const char* type) { return rt::Value::object({{"type", type}}); };

  auto level = rt::make<LevelDef>();
  level->episode = level->game = level->numericId = 1;
  level->width = between(3, 10);
  level->height = between(3, 10);
  level->limit = between(1, 30);
  level->scores = {1000, 2000, 3000};

  static constexpr const char* SPECIALS[] = {"row_breaker",       "column_breaker",   "bomb_breaker",
                                             "x_breaker",         "rainbow",          "candy_butterfly",
                                             "plus_five_seconds", "double_x_breaker", "generic_bomb_breaker",
                                             "generic_x_breaker", "plus_moves"};
  // Percentages drawn once for the whole level; 0 turns a kind off, since no roll is below 0.
  const int holes = chance(50) ? between(0, 25) : 0;
  const int specials = chance(40) ? between(0, 20) : 0;
  const int bricks = chance(20) ? between(0, 10) : 0;
  const bool collects = chance(30);
  rt::Value pieces = rt::Value::object();
  for (int x = 0; x < level->width; ++x) {
    for (int y = 0; y < level->height; ++y) {
      // Later rolls win over earlier ones: a cell that rolls a special and then a hole is a hole.
      // Collectibles are kept out of the bottom row, y = 0.
      const char* type = "match_object";
      if (chance(specials)) type = SPECIALS[random.select(std::size(SPECIALS))];
      if (collects && y > 0 && chance(8)) type = "drop_down_collectible";
      if (chance(bricks)) type = "brick";
      if (chance(holes)) type = "empty";
      pieces.set(LevelDef::cellKey(x, y), record(type));
    }
  }
  level->layers = rt::Value::object({{"2", pieces}});

  rt::Value ends = rt::Value::object();
  // The number of pairs is drawn once, as the loop begins. An end that lands on a taken cell
  // replaces the one there, so a pair may come out incomplete.
  for (int id = 0, count = chance(25) ? between(1, 3) : 0; id < count; ++id) {
    for (const char* end : {"portal_inlet", "portal_outlet"}) {
      rt::Value portal = record(end);
      portal.set("data", id);
      ends.set(LevelDef::cellKey(between(0, level->width - 1), between(0, level->height - 1)), portal);
    }
  }
  if (ends.size() > 0) level->layers.set("5", ends);

  // Rarely, and never the last one: specials or moves that rain in make a level without an end.
  level->spawn_table = rt::Value::list();
  for (int i = 0, count = chance(30) ? between(1, 3) : 0; i < count; ++i) {
    // One less than the size leaves out plus_moves. Dividing by 100.0 keeps the fraction: 3
    // becomes 0.03, where whole numbers would give 0.
    level->spawn_table.push(rt::Value::object({{"type", SPECIALS[random.select(std::size(SPECIALS) - 1)]},
                                               {"percent", between(1, 4) / 100.0},
                                               {"goal", chance(30) ? 50 : 0}}));
  }
  if (chance(20)) level->max_spawn_number = rt::Value::object({{SPECIALS[0], between(0, 4)}});

  rt::Value colors = rt::Value::object({{"id", "0"}});
  // At least 4 colours when specials are spawned, otherwise 3, and never more than 6. They come
  // from the front of MATCH_COLORS, so the goal below can pick among the first three and find its
  // colour in the table.
  for (int i = 0, count = between(level->spawn_table.size() > 0 ? 4 : 3, 6); i < count; ++i)
    colors.set(toText(MATCH_COLORS[i]), between(1, 4));
  level->colorTable.importColorTable(rt::Value::list({colors}));

  level->goals = rt::Value::list();
  if (collects) {
    level->goals.push(rt::Value::object({{"type", "collect"}, {"id", "1"}, {"value", between(1, 4)}}));
    level->data = rt::Value::list({rt::Value::object({{"type", "drop_down"},
                                                      {"collectible_on_board", between(0, 3)},
                                                      {"collectible_spawn_interval", between(0, 4)},
                                                      {"spawn_after_collect", between(0, 1)}})});
  }
  // Without collectibles this goal is always set, so no level is left without one; with them it
  // joins in about half the cases.
  if (!collects || chance(50)) {
    level->goals.push(rt::Value::object({{"type", "break"},
                                         {"object_type", "match_object"},
                                         {"color", toText(MATCH_COLORS[between(0, 2)])},
                                         {"value", between(1, 40)}}));
  }
  // Blockers go first, as they look for plain pieces; fields then write over whatever a cell
  // holds, be it a blocker or a hole.
  if (chance(60)) addBlockers(*level, random);
  if (chance(30)) addFields(*level, random);
  return level;
}

}  // namespace match
