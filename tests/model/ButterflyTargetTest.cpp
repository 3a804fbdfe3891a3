// Where butterflies fly.

#include <gtest/gtest.h>

#include "model/GameObjectUtil.h"
#include "runtime/core/Json.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Type = GameObjectType;
using rt::Value;

// Steel is never flown to.
constexpr std::string_view SCORES = R"({"candy_butterfly_score_count": {
  "exclude_type": {"steel": true, "key": true, "candy_butterfly": true},
  "general_case": {"goal": 100, "drop_down": 60, "bonus": -30, "obstacle": 20},
  "special_case": {"no_popsicle": -50},
  "object_case": {
    "candy_corn": {"color_check": {"true": 60, "false": -200}},
    "snake": {"state_check": {"head": 40}},
    "peso": {"status_check": {"positive": -40}},
    "gate": {"isMaster": 80},
    "stone": {"add_on": 20}
  }}})";

// One cell wide.
void putGate(LevelDef& level) {
  put(level, Type::GATE, 1, 1,
      Value::object({{"master", true}, {"data", Value::object({{"min", 1}, {"max", 1}})}}));
}

BoardFixture::Shape corn(const char* colors) {
  // The shape keeps just the pointer and is run later, so colors has to outlive it, as a literal
  // does.
  return [colors](LevelDef& level) {
    put(level, Type::CANDY_CORN, 2, 0);
    Value corn = level.objects()["2_0"];
    corn.set("color", colors);
  };
}

// The butterfly is in the upper left corner, and red.
TEST(Butterfly, FliesWhereItHelpsMost) {
  const struct {
    const char *name, *board;
    BoardFixture::Shape shape;
    int x, y;
  } CASES[] = {
      {"an open goal", "rf s b \n s g s",
       [](LevelDef& level) {
         level.goals = Value::list({Value::object(
             {{"type", "break"}, {"object_type", "match_object"}, {"color", "green"}, {"value", 9}})});
       },
       1, 0},
      {"the piece below a collectible", "rf c b \n s g s", {}, 1, 0},
      {"rather a plain piece than a special", "rf s b- \n s g s", {}, 1, 0},
      {"a blocker that counts more than others", "rf s s \n s s s",
       [](LevelDef& level) {
         put(level, Type::TAFFY, 1, 0);
         put(level, Type::STONE, 2, 0);
       },
       2, 0},
      {"a snake's head", "rf s s \n s s s",
       [](LevelDef& level) {
         put(level, Type::SNAKE, 1, 0);
         put(level, Type::STONE, 2, 0);
       },
       1, 0},
      {"no coin that would pay", "rf s s \n s g s",
       [](LevelDef& level) {
         put(level, Type::PESO, 2, 0, Value::object({{"status", 0}}));
       },
       1, 0},
      {"corn that lacks its colour", "rf s s \n s g s", corn("green-red-blue"), 2, 0},
      {"no corn that lacks others", "rf s s \n s g s", corn("green-yellow-blue"), 1, 0},
      {"a gate's key", "rf s s \n s s s",
       [](LevelDef& level) {
         putGate(level);
         put(level, Type::STONE, 0, 0);
         // Key 1 fits the gate and is chosen, although SCORES excludes keys as targets. In the
         // next case key 2 doesn't fit, and the plain piece wins.
         put(level, Type::KEY, 2, 0, 1);
       },
       2, 0},
      {"no gate without its key", "rf s s \n s g s",
       [](LevelDef& level) {
         putGate(level);
         put(level, Type::KEY, 2, 0, 2);
       },
       1, 0},
      {"but for want of anything else", "rf s s \n s s s", [](LevelDef& level) { putGate(level); }, 1, 1},
  };
  // Row 0 is the bottom row, so the butterfly is at 0, 1. SCORES decides between the cells: green
  // with an open goal gets 100; the stone beats the taffy by its add_on of 20; a snake's head,
  // with 40, beats that stone; corn that still lacks red gets 60, while corn that doesn't gets
  // -200 and loses to the plain piece.
  for (const auto& test : CASES) {
    SCOPED_TRACE(test.name);
    // Several seeds, because a target merely drawn among equals would still come out right now and
    // then.
    for (int seed = 1; seed <= 5; ++seed) {
      BoardFixture game(test.board, test.shape, seed);
      // The table has to be in the config before the target is chosen, since the scores come from
      // there.
      game.config.readLevelEditTemplate(rt::parseJson(SCORES));
      const GameObject* target = GameObjectUtil::getButterflyTargetByScore(*game.at(0, 1));
      // ASSERT and not EXPECT, since the target is dereferenced next.
      ASSERT_TRUE(target);
      EXPECT_EQ(std::pair(target->xGrid(), target->yGrid()), std::pair(test.x, test.y)) << seed;
    }
  }
}

}  // namespace
}  // namespace match
