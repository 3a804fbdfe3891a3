// Pieces of one colour, from the announcement to the prize.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/collection/CollectionEventManager.h"
#include "support/BatteryDies.h"

namespace match {
namespace {

constexpr int COLLECTION_PRIZE = 30;

LiveGame::Plan collection(int goal) {
  return {
      ModelManager::COLLECTION_EVENT_CONFIG,
      rt::join(R"({"eventType": "collectionEvent", "eventStartServerTime": -24, "eventExpireServerTime": 24,
                       "gameObjectType": "red", "rewards": {"coins": 30}, "amountToCollect": )",
               goal, "}")};
}

struct Collection : testing::Test {
  Collection() { LiveGame::open(data, "2_5"); }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(Collection, GrowsWithWonLevelsAndPaysOnceWheneverItIsClaimed) {
  int coins = 0;
  {
    const LiveGame game(data, {collection(20)});
    const CollectionEventInstance& event = *game.find<CollectionEventManager>().currentEventInstance();
    coins = game.user().lollipops();
    EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_event_on");
    game.run.play({"tap _greenButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
    game.win(8);
    game.run.play({"tap _nextButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "CollectionEventCollectSuccessPopup");
    game.run.play({"wait 6"});
    EXPECT_EQ(RunningGame::popup(), "");
    EXPECT_EQ(event.amountCollected, 8);
    game.run.play({"send requestStartGame", "wait 2"});
    game.win(50);
    EXPECT_EQ(event.amountCollected, 20);
  }
  // The event is over and no calendar knows it any more. Whoever goes away before the prize still finds it.
  for (const char* step : {"key BACK", "tap _greenButton"}) {
    const LiveGame game(data, {}, 100);
    EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards") << step;
    game.run.play({step, "wait 1"});
  }
  const LiveGame game(data, {collection(20)});
  EXPECT_EQ(RunningGame::popup(), "") << "the clock is back, and the event was had";
  EXPECT_EQ(game.user().lollipops(), coins + COLLECTION_PRIZE);
}

TEST_F(Collection, EndsOnlyAfterTheLevelInPlay) {
  const LiveGame game(data, {collection(20)});
  game.run.play({"tap _greenButton", "wait 2"});
  game.win(20, 30);
  game.run.play({"tap _nextButton", "wait 8"});
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards");
}

// The battery dies in the bonus of the level that completes it.
TEST_F(Collection, IsCompletedByAWinThatWasCutOffHoweverLateThePlayerComesBack) {
  const rt::TestFolder later;
  const std::string soon = later / "soon", late = later / "late";
  {
    const LiveGame game(data, {collection(20)});
    game.run.bus().on(NotificationType::END_GAME_BONUS_START, *game.run.app, [&](rt::Event&) {
      batteryDies(data, soon);
      batteryDies(data, late);
    });
    game.run.play({"tap _greenButton", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    Board& board = game.run.board();
    for (const rt::Ref<LevelRequirementDef>& goal : board.goals) goal->current = goal->value;
    board.rules().collectionEventObjectiveCollectAmount = 20;
    const BoardMoveMaker::Move move = board.moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    game.run.swipe(*move.first, *move.second);
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
  }
  {
    const LiveGame next(soon, {collection(20)});
    EXPECT_EQ(next.find<CollectionEventManager>().currentEventInstance()->amountCollected, 20);
  }
  // Its time is over, and no calendar knows it any more.
  const LiveGame next(late, {}, 100);
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards");
}

}  // namespace
}  // namespace match
