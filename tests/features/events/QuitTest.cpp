// Whoever wants to leave a level is told what that costs.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/collection/CollectionEventManager.h"

namespace match {
namespace {

const LiveGame::Plan HEARTS{ModelManager::COLLECTION_EVENT_CONFIG,
                            R"({"eventType": "collectionEvent", "eventStartServerTime": -24,
                                "eventExpireServerTime": 24, "gameObjectType": "blue", "amountToCollect": 90,
                                "rewards": {"coins": 30}})"};

struct Quit : testing::Test {
  Quit() { LiveGame::open(folder.path(), "2_5"); }
  // In the level, with a move made.
  static void begin(const LiveGame& game, int collected) {
    while (!RunningGame::popup().empty()) game.run.play({"key BACK", "wait 1"});
    game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    const BoardMoveMaker::Move move = game.run.board().moveMaker().getRandomMove();
    game.run.swipe(*move.first, *move.second);
    ASSERT_TRUE(game.run.awaitMove());
    game.run.board().rules().collectionEventObjectiveCollectAmount = collected;
  }

  rt::TestFolder folder;
};

TEST_F(Quit, AsksAgainWhereAnEventLosesSomething) {
  {
    const LiveGame game(folder.path());
    begin(game, 0);
    game.run.play({"send confirmQuit", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "DynamicPopUp");
    game.run.play({"tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup") << "there is nothing more to say";
  }
  const LiveGame game(folder.path(), {HEARTS});
  begin(game, 12);
  game.run.play({"send confirmQuit", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "CollectionEventQuitGamePopup");
  game.run.play({"tap _quitButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "AreYouSurePopUp");
  game.run.play({"tap _greenButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
  // It was said once.
  game.run.play({"send confirmQuit", "wait 1", "tap _quitButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
}

TEST_F(Quit, MeetsTheSameQuestionWhenTheMovesHaveRunOut) {
  LiveGame game(folder.path(), {HEARTS});
  begin(game, 12);
  game.run.wantsMoreMoves = true;
  ASSERT_TRUE(game.run.runOut());
  game.run.play({"tap _exitButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "AreYouSurePopUp");
  game.run.play({"tap _greenButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PreFailSlider") << "the offer stands";
  game.run.play({"tap _exitButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
}

}  // namespace
}  // namespace match
