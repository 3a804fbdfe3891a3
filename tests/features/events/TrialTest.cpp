// Old levels to be won at the first go, and the sword that strikes on the map.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/screens/UIManager.h"
#include "features/trial/FirstTryWinEventManager.h"
#include "features/trial/RavellsTrialEventPopup.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

// Two chests: for one level, and for both.
constexpr int SILVER = 15, GOLD = 35;

const LiveGame::Plan TRIAL{ModelManager::FTW_EVENT_CONFIG,
                           R"({"eventType": "firstTryWinEvent", "eventId": 2, "eventStartServerTime": -24,
                               "eventExpireServerTime": 24, "normalLevelsNum": 2, "hardLevelsNum": 0, "tiers": [
                                 {"amountOfLevels": 1, "rewards": {"coins": 15}},
                                 {"amountOfLevels": 2, "rewards": {"coins": 35}}]})"};

struct Trial : testing::Test {
  Trial() { LiveGame::open(data, "4_2"); }

  static void openChest(const LiveGame& game) {
    EXPECT_EQ(RunningGame::popup(), "RavellsTrialEventRewardPopup");
    game.run.play({"tap _chest", "wait 7"});
  }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(Trial, PaysEveryChestAlsoWhenTimeIsUp) {
  int coins = 0;
  {
    const LiveGame game(data, {TRIAL});
    coins = game.user().lollipops();
    EXPECT_EQ(RunningGame::popup(), "RavellsTrialEventPopup");
    game.run.play({"tap _playBtn", "wait 2"});
    const int first = game.user().currentLevelId();
    game.win();
    // The next one is another of its levels.
    game.run.play({"tap _nextButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
    EXPECT_NE(game.user().currentLevelId(), first);
    game.win(0, 30);
    EXPECT_EQ(game.user().lollipops(), coins) << "the chests are shut";
  }
  const LiveGame game(data, {}, 40);
  openChest(game);
  openChest(game);
  EXPECT_EQ(game.user().lollipops(), coins + SILVER + GOLD);
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(Trial, PaysALevelWhoseBonusNobodySawToItsEnd) {
  const rt::TestFolder copy;
  int coins = 0;
  {
    const LiveGame game(data, {TRIAL});
    coins = game.user().lollipops();
    game.run.play({"tap _playBtn", "wait 2", "tap _playButton", "wait 1"});
    game.winWithBonus(data, copy.path());
  }
  const LiveGame game(copy.path(), {}, 40);
  openChest(game);
  EXPECT_EQ(game.user().lollipops(), coins + SILVER);
}

TEST_F(Trial, ShowsHowFarThePlayerHasCome) {
  const LiveGame game(data, {TRIAL});
  FirstTryWinEventInstance& trial = *game.find<FirstTryWinEventManager>().currentEventInstance();
  trial.countLevel(trial.getNextLevelToPlay(), true);
  game.run.play({"resize 800 1100", "wait 1"});
  const auto* place = dynamic_cast<rt::Container*>(game.run.engine->stage->find("_progressBarContainer"));
  ASSERT_TRUE(place);
  EXPECT_NEAR(dynamic_cast<LoaderMeter*>(place->childAt(0))->progress(), 0.5, 0.01);
}

// However its popup is closed.
TEST_F(Trial, WhoLosesALevelGetsBackToTheMap) {
  const LiveGame game(data, {TRIAL});
  game.run.play({"tap _playBtn", "wait 2"});
  const auto& manager = game.find<FirstTryWinEventManager>();
  int lost = 0;
  for (const char* way : {"key BACK", "tap _exitButton"}) {
    game.run.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    game.run.board().rules().forceGameFail();
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::FAIL_GAME);
    game.run.play({"wait 2"});
    EXPECT_EQ(RunningGame::popup(), "RavellsTrialEventPopup") << way;
    EXPECT_EQ(manager.currentEventInstance()->getLevelsLost(), ++lost);
    EXPECT_FALSE(manager.currentEventInstance()->countLevel(game.user().currentLevelId(), true))
        << "winning it later is no first try";
    game.run.play({way, "wait 4"});
    EXPECT_EQ(game.run.singleton().uiManager()->activeScreenID(), ScreenID::MAP_TEST_SCREEN) << way;
    if (!manager.currentEventActive()) break;
    game.user().setCurrentLevel(
        UserUtil::levelNumericToEp(manager.currentEventInstance()->getNextLevelToPlay()));
    game.run.play({"send requestStartGame", "wait 2"});
  }
  EXPECT_FALSE(manager.currentEventActive()) << "there is nothing left to play for";
}

// The first attempt at 4_2 was made when the way there was opened.
TEST_F(Trial, ASwordMarksWhatWasWonAtTheFirstTry) {
  const LiveGame game(data);
  for (const char* popup : {"", "FirstTryWinIntroPopup", ""}) {
    game.run.play({"send requestStartGame", "wait 2"});
    game.win();
    game.run.play({"tap _nextButton", "wait 12"});
    EXPECT_EQ(RunningGame::popup(), popup) << "it's told of once";
    if (*popup) game.run.play({"tap _exitButton", "wait 2"});
  }
}

}  // namespace
}  // namespace match
