// Every road that leads out of a level, walked with a finger.

#include "LevelFixture.h"

namespace match {
namespace {

using LevelRoad = LevelFixture;

TEST_F(LevelRoad, WonWithMovesLeftThenTheNextOne) {
  comeToTheEnd(true, 5);
  tap("_nextButton");
  game.play({"wait 1", "send requestStartGame"});
  tap("_playButton");
  ASSERT_TRUE(game.awaitMove());
  EXPECT_EQ(game.level(), "1_2");
  // On the same screen: it's all there again, and only once.
  EXPECT_EQ(game.engine->stage->findAll("_settingsButton").size(), 1u);
  // A long chain is cheered again while it runs, and nobody has to wait for the words to go.
  std::string cheered;
  for (int match = 1; match <= 11; ++match) {
    game.bus().dispatchEventWith(NotificationType::BLOCKS_MATCH, false, match);
    game.driver->wait(0.3);
    if (!UiKit::instance().popups->isEmpty()) cheered += rt::join(match, ' ');
    game.driver->wait(1.2);
  }
  EXPECT_EQ(cheered, "3 6 9 ");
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
  tap("_playButton");
  ASSERT_TRUE(game.awaitMove());
  EXPECT_EQ(game.level(), "1_1");
  EXPECT_EQ(board().rules().moveLeft(), moves);
}

TEST_F(LevelRoad, LeftAfterASecondThought) {
  const auto hasFan = [this] {
    game.driver->wait(0.5);
    const rt::DisplayObject* exit = game.engine->stage->find("settingsmenu_exit");
    return exit && exit->isVisible();
  };
  swipe();
  game.play({"wait 0.1", "tap _settingsButton"});
  EXPECT_FALSE(board().interactable());
  EXPECT_FALSE(hasFan()) << "pieces are still falling";
  ASSERT_TRUE(game.awaitMove());
  tap("_settingsButton");
  EXPECT_TRUE(hasFan());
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

// Whoever asks for a level, and whatever is still open: it begins once, and nothing leads out of it.
TEST_F(LevelRoad, ALevelThatComesInBetweenBeginsOnce) {
  int begun = 0, left = 0;
  game.bus().on(NotificationType::START_GAME_SLIDER_END, *game.app, [&](rt::Event&) { ++begun; });
  game.bus().on(NotificationType::EXIT_GAME, *game.app, [&](rt::Event&) { ++left; });
  const auto expectOneLevel = [&](const char* when) {
    game.driver->wait(8);
    EXPECT_EQ(begun, 1) << when;
    EXPECT_EQ(left, 0) << when;
    EXPECT_TRUE(screen() && board().interactable()) << when;
    EXPECT_TRUE(UiKit::instance().popups->isEmpty()) << when;
    begun = 0;
  };
  game.play({"send startGame", "send startGame"});
  expectOneLevel("twice at once");
  game.play({"send startGame", "wait 1", "send startGame"});
  expectOneLevel("under the banner");
  comeToTheEnd(false, 0);
  waitFor([this] { return game.engine->stage->find("_levelFailedButton") != nullptr; });
  game.play({"wait 1", "send startGame"});
  expectOneLevel("under the lost level's popup");
  comeToTheEnd(true, 0);
  waitFor([this] { return game.engine->stage->find("_nextButton") != nullptr; });
  game.play({"wait 1", "send startGame"});
  expectOneLevel("under the won level's popup");
}

}  // namespace
}  // namespace match
