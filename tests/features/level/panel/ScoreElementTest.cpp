// The panel above the board, as a player sees it: by the names and texts on the stage.

#include "features/level/panel/ScoreElement.h"

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/screens/UIManager.h"
#include "model/MatchManager.h"
#include "runtime/engine/Driver.h"
#include "support/TestBoard.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct MapGame : MetaGame {
  bool inEpicFiestaMap() const override { return isFiesta; }
  bool isFiesta = false;
};

rt::Value goal(const char* color, int value) {
  return rt::Value::object(
      {{"type", "break"}, {"object_type", "match_object"}, {"color", color}, {"value", value}});
}

struct ScoreElementTest : testing::Test {
  ScoreElementTest() {
    bool isReady = false;
    singleton.load({"common", "game", "particle", "game_banner", "game_ravell", "title_screen"},
                   *engine.stage, [&] { isReady = true; });
    for (int i = 0; i < 600 && !isReady; ++i) driver.wait(0.1);
    EXPECT_TRUE(isReady);
    singleton.init(*engine.stage);
    singleton.uiManager()->dispose();
    level->episode = level->game = level->numericId = 1;
    level->width = level->height = 4;
    level->limit = 20;
    level->scores = {100, 200, 400};
    level->goals = rt::Value::list({goal("red", 4), goal("blue", 6)});
    ScoreElement::reset();
  }
  ~ScoreElementTest() override { engine.stage->removeChildren(0, -1, true); }

  void show() {
    engine.stage->removeChildren(0, -1, true);
    panel = rt::make<ScoreElement>(*board);
    engine.stage->addChild(panel);
  }
  template <class T>
  T& part(std::string_view name) {
    return dynamic_cast<T&>(*panel->find(name));
  }
  std::string text(std::string_view name) { return part<VSTextField>(name).text(); }
  int shownScore() { return std::stoi(text("score_element_score")); }
  void score(int score) {
    quiet.board->rules().setScore(score);
    panel->update();
  }
  // Which stars are bursting, and how excited the friend is a little later, if there is one.
  std::string cheers() {
    driver.wait(0.3);
    std::string cheers;
    for (const char* star : {"0", "1", "2"})
      cheers += part<rt::Image>("meter_element_star_" + std::string(star)).scale() > 1.1 ? "*" : "-";
    driver.wait(1.5);
    auto* head = dynamic_cast<rt::MovieClip*>(panel->find("score_element_doile_image_instance_head"));
    return head ? cheers + std::to_string(head->currentFrame() / 3) : cheers;
  }

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton{engine};
  rt::Driver driver{engine, singleton.bus()};
  TestBoard<MapGame> quiet{1};
  rt::Ref<Board> board = quiet.board;
  rt::Ref<LevelDef> level = rt::make<LevelDef>();
  rt::Ref<ScoreElement> panel;
};

TEST_F(ScoreElementTest, WarnsOfTheLastMoves) {
  board->loadLevel(*level);
  show();
  const struct {
    int left, underway;
    std::string shown;
    bool warns;
  } rows[] = {{20, 0, "20", false}, {6, 0, "6", false}, {5, 0, "5", true}, {1, 0, "1", true},
              {8, 3, "5", true},    {9, 0, "9", false}, {0, 0, "0", false}};
  for (const auto& row : rows) {
    board->rules().setMove(level->limit - row.left);
    panel->limitOffset = row.underway;
    panel->update();
    EXPECT_EQ(text("score_element_limit"), row.shown);
    const auto& red = part<VSTextField>("score_element_limit_overlay");
    double strongest = 0;
    for (int i = 0; i < 16; ++i, driver.wait(0.1))
      strongest = std::max(strongest, red.isVisible() ? red.alpha() : 0);
    EXPECT_EQ(strongest > 0.7, row.warns) << row.shown;
  }
  EXPECT_EQ(panel->limitText()->scale(), 1);
  board->rules().setMove(level->limit - 3);
  panel->update();
  const auto& red = part<VSTextField>("score_element_limit_overlay");
  EXPECT_TRUE(red.isVisible());
  board->rules().setGameState(GameState::GAME_COMPLETE);
  board->bus().dispatchEventWith(NotificationType::GLAZE_BURST);
  EXPECT_FALSE(red.isVisible()) << "a won level has nothing to warn of";
}

TEST_F(ScoreElementTest, CountsUpAndCheersOnceForEachStar) {
  board->loadLevel(*level);
  show();
  score(40);
  driver.wait(0.2);
  const int before = shownScore();
  EXPECT_TRUE(before > 0 && before < 40) << before;
  score(90);
  EXPECT_EQ(shownScore(), before) << "the count goes on from what is seen";
  EXPECT_EQ(cheers(), "---0");
  EXPECT_EQ(shownScore(), 90);

  score(100);
  EXPECT_EQ(cheers(), "*--1");
  // Laid out anew, the friend keeps its mood and the star isn't won again.
  show();
  score(150);
  EXPECT_EQ(cheers(), "---1");
  score(1000);
  EXPECT_EQ(cheers(), "-**2");
  score(0);
  EXPECT_EQ(cheers(), "---2");
  ScoreElement::reset();
  show();
  EXPECT_EQ(cheers(), "---0");
}

TEST_F(ScoreElementTest, OnTheFiestasMapGoalsBringTheStars) {
  quiet.game.isFiesta = true;
  board->loadLevel(*level);
  show();
  score(1000);
  EXPECT_EQ(cheers(), "---");
  board->goals[1]->current = 6;
  panel->update();
  EXPECT_EQ(cheers(), "**-");
}

TEST_F(ScoreElementTest, RestsWhileNobodyTouchesTheGame) {
  board->loadLevel(*level);
  show();
  board->rules().setMove(level->limit - 3);
  panel->update();
  const auto moves = [&] {
    const auto& head = part<rt::MovieClip>("score_element_doile_image_instance_head");
    const double rotation = head.rotation();
    for (int i = 0; i < 40; ++i, driver.wait(0.1))
      if (head.rotation() != rotation) return true;
    return part<VSTextField>("score_element_limit_overlay").isVisible();
  };
  EXPECT_TRUE(moves());
  driver.wait(75);
  EXPECT_FALSE(moves());
  driver.step("tap 20 20");
  EXPECT_TRUE(moves());
}

// The board counts at once, the tile when the pieces land.
TEST_F(ScoreElementTest, GoalsCountDownAsPiecesLand) {
  board->loadLevel(*level);
  show();
  RecipeObjective* tile = panel->getObjectiveByTarget(board->goals[0]->getTargetTextureName());
  ASSERT_TRUE(tile);
  EXPECT_FALSE(panel->getObjectiveByTarget("nobody"));
  const auto land = [&] {
    tile->animate();
    driver.wait(0.5);
    const bool isDone = tile->child("generic_check_green")->isVisible();
    EXPECT_NE(tile->child("recipe_element_count")->isVisible(), isDone);
    return isDone ? "done" : tile->child<VSTextField>("recipe_element_count")->text();
  };
  board->goals[0]->current = 1;
  EXPECT_EQ(land(), "3");
  EXPECT_EQ(land(), "3") << "never below what is still needed";
  board->goals[0]->current = 5;
  EXPECT_EQ(land(), "2");
  EXPECT_EQ(land(), "1");
  EXPECT_EQ(land(), "done");
  EXPECT_EQ(land(), "done");
}

TEST_F(ScoreElementTest, OnlyWhatIsCountedHasATile) {
  const rt::Value points = rt::Value::object({{"type", "score"}, {"value", 900}});
  const rt::Value butter =
      rt::Value::object({{"type", "break_all"}, {"object_type", "butter"}, {"value", 1}});
  const TextManager texts;
  const struct {
    rt::Value goals;
    size_t tiles;
    const char* title;
  } cases[] = {{rt::Value::list({points}), 0, "order"},
               {rt::Value::list({points, goal("red", 4)}), 1, "order"},
               {rt::Value::list({butter}), 1, "objective"}};
  for (const auto& [goals, tiles, title] : cases) {
    level->goals = goals;
    board->loadLevel(*level);
    show();
    EXPECT_EQ(text("score_element_objectives_title"), texts.getText(title));
    EXPECT_EQ(part<ObjectivesDisplay>("objectivesDisplay_instance_0").objectives().size(), tiles);
    const auto* words = dynamic_cast<rt::TextField*>(panel->find("score_element_objectives"));
    EXPECT_EQ(words ? words->text() : "", tiles > 0 ? "" : texts.getText("playlevel_body_decorating"));
  }
}

}  // namespace
}  // namespace match
