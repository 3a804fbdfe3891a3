// How the regulator shifts the colours of a level, without a game around it.

#include <gtest/gtest.h>

#include "features/tuning/VLRPIDController.h"
#include "runtime/core/Json.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

PIDConfigVO configOf(const char* text) {
  PIDConfigVO config;
  fillRecord(config, rt::parseJson(text));
  return config;
}

// Half of the way is half of the goals, and the answer is the gap alone.
constexpr const char* CONFIG = R"({"enabled": true, "extraMoves": 0, "maxWeightPercentage": 2,
    "levelRanges": [{"minLevel": 1, "maxLevel": 9}],
    "baseLevel": {"dt": 1, "kp": 2, "ki": 0, "kd": 0, "max": 1, "min": -1, "movesForCalculation": 2,
                  "alpha": 1, "beta": 1, "objectives": {"red": {}, "green": {"max": 0}, "blue": {}}}})";

TEST(Regulator, HelpsWhoIsBehind) {
  const struct {
    const char* what;
    const char* goal;  // the first one
    int done;          // of ten, after ten of twenty moves
    bool helpOnly;
    double red, green, blue;
  } cases[] = {
      {"behind by a quarter", "red", 2, false, 16, 10, 10},
      {"far behind", "red", 0, false, 20, 10, 10},
      {"ahead", "red", 8, false, 4, 10, 10},
      {"ahead, where nothing gets harder", "red", 8, true, 10, 10, 10},
      {"a colour that can't be helped", "green", 0, false, 10, 10, 10},
      {"no goal of a colour", "", 0, false, 10, 10, 24},
  };
  for (const auto& each : cases) {
    BoardFixture game("r g b r g", [&](LevelDef& level) {
      const bool hasColor = *each.goal;
      level.limit = 20;
      level.goals = rt::Value::list({rt::Value::object({{"type", "break"},
                                                        {"object_type", hasColor ? "match_object" : "waffle"},
                                                        {"color", each.goal},
                                                        {"value", 10}})});
      // Most of it is blue.
      level.colorTable = ColorTable(rt::parseJson(
          rt::join(R"([{"id": "0", "red": 10, "green": 10, "blue": )", hasColor ? 10 : 12, "}]")));
    });
    PIDConfigVO config = configOf(CONFIG);
    config.helpOnly = each.helpOnly;
    VLRPIDController regulator(*game.level, config, config.getLevel(5));
    game.board->rules().silentMoveSet(10);
    game.board->goals.front()->current = each.done;
    const auto weight = [&](MatchColor color) { return game.level->colorTable.table.front().weights[color]; };
    regulator.calculate(*game.board);
    EXPECT_EQ(weight(MatchColor::RED), 10) << "not with every move";
    regulator.calculate(*game.board);
    // The course is known by samples.
    EXPECT_NEAR(weight(MatchColor::RED), each.red, 1) << each.what;
    EXPECT_NEAR(weight(MatchColor::GREEN), each.green, 1) << each.what;
    EXPECT_NEAR(weight(MatchColor::BLUE), each.blue, 2.1) << each.what;
    regulator.reset(*game.board);
    EXPECT_EQ(weight(MatchColor::RED), 10) << each.what;
  }
}

TEST(Regulator, ReadsWhatHoldsForALevel) {
  const PIDConfigVO config = configOf(R"({"levelRanges": [{"minLevel": 3, "maxLevel": 5}],
      "baseLevel": {"kp": 1, "alpha": 2}, "levels": {"4": {"kp": 3, "dt": 1, "ki": 0, "kd": 0, "max": 1, "min": 0,
      "objectives": {"red": {"kp": 7}, "blue": {}}}}})");
  EXPECT_FALSE(config.getLevel(2));
  EXPECT_EQ(config.getLevel(3)->alpha, 2);
  const PIDLevelDef own = *config.getLevel(4);
  EXPECT_EQ(own.alpha, 0) << "a record of its own is whole";
  EXPECT_EQ(own.getObjective(MatchColor::RED)->kp, 7);
  EXPECT_EQ(own.getObjective(MatchColor::BLUE)->kp, 3);
  EXPECT_EQ(own.getObjective(MatchColor::GREEN), nullptr);
  EXPECT_TRUE(own.getObjective(MatchColor::RED)->isComplete());

  BoardFixture game("r g b");
  EXPECT_FALSE(VLRPIDController(*game.level, config, config.getLevel(2)).enabled);
}

}  // namespace
}  // namespace match
