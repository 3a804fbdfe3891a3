// The band on the road: ahead, found, and gone.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/band/MariachiEventManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"
#include "features/screens/UIManager.h"

namespace match {
namespace {

// Plays one band event over two starts of the game on the same folder. In the first start the band
// waits on the map, and winning the level before it brings up its popup. The second start, an hour
// later, finds the event known and running, buys extra moves in a level and then lets the time run
// out. The plan's start and end are hours around the present, while eventTime is in seconds and
// counts from the meeting.
const LiveGame::Plan BAND{
    ModelManager::MARIACHI_CONFIG,
    R"({"eventType": "mariachiEvent", "eventStartServerTime": -24, "eventExpireServerTime": 24,
                              "eventId": 5, "levelDistance": 1, "eventTime": 7200, "extraMoves": 8})"};

TEST(Band, WaitsAheadAndSellsMovesOnceFound) {
  rt::TestFolder folder;
  LiveGame::open(folder.path(), "2_5");
  {
    const LiveGame game(folder.path(), {BAND});
    const auto& manager = game.find<MariachiEventManager>();
    EXPECT_TRUE(manager.showMariachiInMap());
    // A levelDistance of 1 puts the band one level ahead, so a single win reaches it.
    EXPECT_EQ(manager.band().level, 21);
    game.run.play({"send requestStartGame", "wait 2"});
    game.win();
    game.run.play({"tap _nextButton", "wait 8"});
    EXPECT_EQ(RunningGame::popup(), "MariachisEventPopup");
    EXPECT_FALSE(manager.showMariachiInMap());
    game.run.play({"tap _playOnBtn", "wait 2"});
  }
  LiveGame game(folder.path(), {BAND}, 1);
  const auto& manager = game.find<MariachiEventManager>();
  EXPECT_EQ(RunningGame::popup(), "") << "it is known";
  // Of the 7200 seconds one hour is gone; the tolerance covers the time that playing took.
  EXPECT_NEAR(manager.getTimeLeft(), 3600, 60);
  game.user().setLollipops(50);
  game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
  ASSERT_TRUE(game.run.awaitMove());
  game.run.wantsMoreMoves = true;
  ASSERT_TRUE(game.run.runOut());
  game.run.play({"tap bandButton", "wait 3"});
  // The moves were used up before, so what is left is exactly the plan's extraMoves.
  EXPECT_EQ(game.run.board().rules().moveLeft(), 8);
  EXPECT_EQ(manager.band().purchases, 1);
  // Another 1.1 hours are 3960 seconds, more than the 3600 or so that were left.
  game.later(1.1);
  EXPECT_EQ(manager.getTimeLeft(), 0);
  EXPECT_EQ(manager.currentEventInstance()->instanceState, EventInstance::STATE_COMPLETED);
}

}  // namespace
}  // namespace match
