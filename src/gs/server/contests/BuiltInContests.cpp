#include "gs/server/contests/Contest.h"
#include "runtime/core/Json.h"

namespace gs::server {
namespace {

// When: "every" so many days for "days" days, from the day "day" on, counted from a Monday. They lie in the
// last week of a round of the game's calendar (content/configs/README.md): competitions in one round, the
// boss in the next. Boards follow each other, so that whoever has won every level always has some to play.
//
// Who: groups of "size", of which "rivals" aren't players. The weakest and the strongest of these play so
// often ("bouts"), and bring so much each time ("gain"). They are tuned for two kinds of players: who plays
// eight levels a day may well come first, but isn't sure of it, and who plays four is among the first three
// about every second time.
//
// What for: "prizes" by place. The first "up" places rise by a band. "down" is the last place that stays; in
// a collection so many from the bottom fall. "game" is for the games as it stands.
//
// "colors" are collected by turns: only those that all levels have from "minLevel" on. "multiplier" says how
// often a piece counts on the player's newest level and on hard ones. More than once would leave those who
// have won every level without a chance.
constexpr const char* CONTESTS = R"json({
  "race": {
    "type": "race", "every": 56, "day": 21, "days": 3,
    "size": 10, "rivals": 7, "bouts": [1, 10], "gain": [1, 2],
    "up": 3, "down": 6,
    "prizes": [
      {"frame": 0, "coins": 60, "rainbow": 2, "unlimited_lives": 3600000},
      {"frame": 1, "coins": 40, "rainbow": 1},
      {"frame": 2, "coins": 25, "plus_extra_moves": 1},
      {"frame": 2, "coins": 10}
    ],
    "game": {
      "minLevel": 58, "levelBeforeEOC": -1, "newLevels": true,
      "intermediateRewards": [{"score": 1, "type": "rainbow", "amount": 1}]
    }
  },
  "collection": {
    "type": "collection", "every": 56, "day": 24, "days": 4,
    "size": 20, "rivals": 15, "bouts": [1, 14], "gain": [35, 100],
    "up": 5, "down": 4,
    "colors": ["blue", "yellow"],
    "prizes": [
      {"frame": 0, "coins": 80, "generic_bomb_breaker": 2, "unlimited_lives": 3600000},
      {"frame": 1, "coins": 50, "generic_bomb_breaker": 1},
      {"frame": 1, "coins": 35, "rainbow": 1},
      {"frame": 2, "coins": 20}, {"frame": 2, "coins": 20},
      {"frame": 2, "coins": 10}, {"frame": 2, "coins": 10}, {"frame": 2, "coins": 10}
    ],
    "game": {
      "minLevel": 58, "multiplier": 1,
      "intermediateRewards": [{"score": 100, "type": "coins", "amount": 10}]
    }
  },
  "boss": {
    "type": "grulok", "every": 56, "day": 49, "days": 4,
    "size": 10, "rivals": 7, "bouts": [3, 9], "gain": [1, 3],
    "up": 3, "down": 6,
    "game": {"minLevel": 70}
  },
  "Forgotten_Levels": {
    "type": "board", "every": 28, "day": 0, "days": 28,
    "rivals": 60, "bouts": [1, 97], "gain": [1, 2],
    "game": {
      "rewards": [
        {"from": 0, "to": 1, "rewards": [
          {"type": "coins", "amount": 150, "subtype": "currency", "asset": "generic_coin", "descriptionKey": "season_gift_coins"},
          {"type": "rainbow", "amount": 3, "subtype": "pregame_booster", "asset": "add_rainbow_booster", "descriptionKey": "store_rainbow"},
          {"type": "unlimited_lives", "amount": 7200000, "subtype": "unlimited_lives", "asset": "generic_heart_unlimited", "descriptionKey": "season_gift_lives"}]},
        {"from": 1, "to": 3, "rewards": [
          {"type": "coins", "amount": 90, "subtype": "currency", "asset": "generic_coin", "descriptionKey": "season_gift_coins"},
          {"type": "rainbow", "amount": 2, "subtype": "pregame_booster", "asset": "add_rainbow_booster", "descriptionKey": "store_rainbow"},
          {"type": "unlimited_lives", "amount": 3600000, "subtype": "unlimited_lives", "asset": "generic_heart_unlimited", "descriptionKey": "season_gift_lives"}]},
        {"from": 3, "to": 10, "rewards": [
          {"type": "coins", "amount": 50, "subtype": "currency", "asset": "generic_coin", "descriptionKey": "season_gift_coins"},
          {"type": "rainbow", "amount": 1, "subtype": "pregame_booster", "asset": "add_rainbow_booster", "descriptionKey": "store_rainbow"}]},
        {"from": 10, "to": 30, "rewards": [
          {"type": "coins", "amount": 20, "subtype": "currency", "asset": "generic_coin", "descriptionKey": "season_gift_coins"}]}
      ],
      "rewardsWeight": [
        {"type": "single_block_breaker", "weight": 40},
        {"type": "row_breaker", "weight": 30},
        {"type": "column_breaker", "weight": 30}
      ]
    }
  }
})json";

}  // namespace

rt::Value builtInContests() {
  static const rt::Value contests = rt::parseJson(CONTESTS);
  return contests;
}

}  // namespace gs::server
