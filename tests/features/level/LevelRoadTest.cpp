// Every road that leads out of a level, walked with a finger.

#include "LevelFixture.h"

namespace match {
namespace {

using LevelRoad = LevelFixture;

TEST_F(LevelRoad, WonWithMovesLeftThenTheNextOne) {
  comeToTheEnd(true, 5);
  tap("_nextButton");
  ASSERT_TRUE(game.awaitMove());
  EXPECT_EQ(game.level(), "1_2");
  // On the same screen: it's all there again, and only once.
  EXPECT_EQ(game.engine->stage->findAll("_settingsButton").size(), 1u);
  // Long chains are cheered again, and nobody has to wait for the words to go.
  game.bus().dispatchEventWith(NotificationType::BLOCKS_MATCH, false, 3);
  game.driver->wait(0.3);
  EXPECT_FALSE(UiKit::instance().popups->isEmpty());
  comeToTheEnd(true, 0);
  EXPECT_FALSE(board().interactable()) << "the swipe counts";
  tap("_exitButton");
  EXPECT_TRUE(waitFor([this] { return !screen(); }));
  EXPECT_EQ(game.singleton().user()->unlockedLevel(), "1_3");
}

TEST_F(LevelRoad, LostThenAgain) {
  const int moves = board().rules().moveLeft();
  comeToTheEnd(false, 0);
  tap("_levelFailedButton");
  ASSERT_TRUE(game.awaitMove());
  EXPECT_EQ(game.level(), "1_1");
  EXPECT_EQ(board().rules().moveLeft(), moves);
}

TEST_F(LevelRoad, LeftAfterASecondThought) {
  tap("_settingsButton");
  tap("settingsmenu_exit");
  tap("dynamic_button_1");
  game.driver->wait(1);
  swipe();
  ASSERT_TRUE(game.awaitMove());
  EXPECT_TRUE(board().rules().moved()) << "play goes on";
  tap("_settingsButton");
  tap("settingsmenu_exit");
  tap("dynamic_button_0");
  tap("generic_exit");
  EXPECT_TRUE(waitFor([this] { return !screen(); }));
  EXPECT_EQ(game.singleton().user()->unlockedLevel(), "1_1");
}

}  // namespace
}  // namespace match
