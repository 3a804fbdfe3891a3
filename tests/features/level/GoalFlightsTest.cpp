// What flies from the board to the panel counts there when it lands.

#include "LevelFixture.h"

namespace match {
namespace {

struct Flights : LevelFixture {
  // As the rules tell it when a piece has counted.
  void collect(LevelRequirementDef& goal, int x) {
    ++goal.current;
    board().events.send(
        {.type = BoardEventType::COLLECT_GOAL, .object = board().getObject(x, 3), .goal = &goal});
  }
  void waitUntil(double time) {
    game.driver->wait(time - _now);
    _now = time;
  }

 private:
  double _now = 0;
};

TEST_F(Flights, ComeOneAfterTheOther) {
  LevelRequirementDef& goal = *board().goals[0];
  const RecipeObjective* tile = screen()->getObjectiveByTarget(goal.getTargetTextureName());
  ASSERT_TRUE(tile);
  const int value = tile->value();
  for (int i = 0; i < 3; ++i) collect(goal, 1);
  const struct {
    double time;
    int landed;
  } steps[] = {{0.65, 0}, {0.8, 1}, {1, 2}, {1.2, 3}};
  for (const auto& step : steps) {
    waitUntil(step.time);
    EXPECT_EQ(value - tile->value(), step.landed) << "after " << step.time << " s";
  }
}

TEST_F(Flights, MovesAreShownWhenTheyLand) {
  const std::string before = screen()->scoreElement()->limitText()->text();
  board().rules().plusMoves(5, board().getObject(1, 3));
  game.driver->wait(0.5);
  EXPECT_EQ(screen()->scoreElement()->limitText()->text(), before);
  game.driver->wait(0.5);
  EXPECT_EQ(screen()->scoreElement()->limitText()->text(), std::to_string(std::stoi(before) + 5));
}

}  // namespace
}  // namespace match
