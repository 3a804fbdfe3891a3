// A row of won levels: what it brings, how it ends, and how it's saved.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/streak/StreakManager.h"
#include "support/BatteryDies.h"

namespace match {
namespace {

const LiveGame::Plan STREAK{ModelManager::STREAK_REWARD_CONFIG,
                            R"({"eventType": "sombreroBonusEvent", "eventStartServerTime": -24,
                                "eventExpireServerTime": 240, "levelMustPass": 10, "rewards": [
                                  {"streak_threshold": 2, "bonus": [{"type": "rainbow"}]},
                                  {"streak_threshold": 4, "bonus": [{"type": "rainbow"}, {"type": "plus_extra_moves"}]}]})"};

struct Streak : testing::Test {
  Streak() { LiveGame::open(folder.path(), "2_5"); }
  // With a move made, so that it counts.
  static void play(const LiveGame& game) {
    game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    const BoardMoveMaker::Move move = game.run.board().moveMaker().getRandomMove();
    game.run.swipe(*move.first, *move.second);
    ASSERT_TRUE(game.run.awaitMove());
  }
  static void win(const LiveGame& game) {
    game.run.play({"send requestStartGame", "wait 2"});
    game.win();
    game.run.play({"tap _nextButton", "wait 8"});
  }
  static void lose(const LiveGame& game) {
    play(game);
    game.run.play({"send confirmQuit", "wait 1", "tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "AreYouSurePopUp") << "the row is at stake";
    game.run.play({"tap _exitButton", "wait 1", "tap generic_exit", "wait 5"});
  }

  rt::TestFolder folder;
};

TEST_F(Streak, BringsBoostersFromItsStepsOn) {
  const LiveGame game(folder.path(), {STREAK});
  const auto& streak = game.find<StreakManager>();
  EXPECT_EQ(RunningGame::popup(), "StreakEventPopup") << "it introduces itself";
  game.run.play({"tap _greenButton", "wait 1"});
  for (const int wins : {1, 2}) {
    win(game);
    EXPECT_EQ(game.user().currentStreak(), wins);
    EXPECT_EQ(RunningGame::popup(), "StreakEventPopup");
    game.run.play({"wait 3", "tap _greenButton", "wait 3"});
    EXPECT_EQ(RunningGame::popup(), "") << "and the map goes on";
  }
  EXPECT_EQ(streak.getStreakTier(), 1);
  game.run.play(
      {"send requestStartGame", "wait 2", "expect _sombreroPrizeIcon", "tap _playButton", "wait 1"});
  ASSERT_TRUE(game.run.awaitMove());
  const auto& boosters = game.run.board().rules().currentBoosters;
  ASSERT_EQ(boosters.size(), 1U);
  EXPECT_EQ(boosters[0].source, StreakManager::TYPE);
}

// At its last step a costume adds something, which is told before the prize can be taken.
TEST_F(Streak, BringsACostumesGiftAtItsEnd) {
  LiveGame::open(folder.path(), "4_6");
  const LiveGame game(folder.path(), {{ModelManager::STREAK_REWARD_CONFIG,
                                       R"({"eventType": "sombreroBonusEvent", "eventStartServerTime": -24,
                            "eventExpireServerTime": 240,
                            "rewards": [{"streak_threshold": 1, "bonus": [{"type": "rainbow"}]}]})"},
                                      {ModelManager::PERKS_CONFIG, R"({"perks": [
                            {"id": "extra_coin", "type": "SombreroStreakReward", "booster": "coins", "amount": 9},
                            {"id": "recover_life"}, {"id": "chef_collection"}, {"id": "summer_collection"},
                            {"id": "missterypomo_collection"}]})"}});
  game.run.play({"tap _greenButton", "wait 1"});
  CostumeManager& costumes = *CostumeManager::current();
  costumes.give("torero_all");
  costumes.equipCostume("torero");
  costumes.setLastEarnedSeen();
  const int coins = game.user().lollipops();
  win(game);
  EXPECT_EQ(game.user().lollipops(), coins + 9);
  game.run.play({"wait 3"});
  EXPECT_EQ(RunningGame::popup(), "PerkPopup");
  game.run.play({"wait 10"});
  EXPECT_EQ(RunningGame::popup(), "StreakEventPopup");
  game.run.play({"tap _greenButton", "wait 3"});
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(Streak, EndsWithALossUnlessAVideoSavesIt) {
  const rt::TestFolder later;
  {
    // New players are shown no videos.
    const LiveGame game(folder.path(), {STREAK}, 100);
    game.user().setUserAge(30);
    // The network came after the start.
    game.run.singleton().setNetworkAvailable(false);
    game.find<StreakManager>().init();
    game.run.singleton().setNetworkAvailable(true);
    game.run.play({"tap _greenButton", "wait 1"});
    game.user().setCurrentStreak(3);
    lose(game);
    EXPECT_EQ(RunningGame::popup(), "StreakEventWatchAdPopup");
    // Nobody leaves while the video is on its way.
    game.run.play({"resize 800 1100", "wait 1", "tap _watchButton", "key BACK"});
    for (int i = 0; i < 200 && RunningGame::popup() != "DynamicPopUp"; ++i) game.run.play({"wait 0.1"});
    EXPECT_EQ(RunningGame::popup(), "DynamicPopUp") << "it is saved";
    batteryDies(folder.path(), later.path());
    game.run.play({"wait 1", "tap dynamic_button_0", "resize 640 960", "wait 1"});
    EXPECT_EQ(game.user().currentStreak(), 3);
    // Once in a row.
    lose(game);
    EXPECT_EQ(game.user().currentStreak(), 0);
    EXPECT_EQ(RunningGame::popup(), "StreakEventPopup") << "which the player is told";
    game.run.play({"wait 3", "key BACK", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "");
  }
  const LiveGame game(later.path(), {STREAK}, 100);
  EXPECT_EQ(game.user().currentStreak(), 3) << "saved is saved";
}

// Who tries again at once isn't asked about the lost row.
TEST_F(Streak, IsLostOnceAndGrowsAgain) {
  const LiveGame game(folder.path(), {STREAK});
  const auto level = rt::make<LevelDef>();
  game.run.singleton().questions().offerToSaveStreak();
  for (const int left : {0, 2}) {
    game.user().setCurrentStreak(2);
    game.find<StreakManager>().attemptStarts(*level);
    EXPECT_EQ(game.user().currentStreak(), left);
  }
}

TEST_F(Streak, IsLostWithALevelThatTheGameWasClosedInUnlessThatWasWon) {
  const rt::TestFolder open, won;
  {
    const LiveGame game(folder.path(), {STREAK});
    game.run.play({"tap _greenButton", "wait 1"});
    game.user().setCurrentStreak(3);
    game.user().store();
    play(game);
    game.run.singleton().saveNow();
    batteryDies(folder.path(), open.path());
    game.winWithBonus(folder.path(), won.path());
  }
  for (const auto& [copy, streak] : {std::pair(&open, 0), std::pair(&won, 4)}) {
    const LiveGame game(copy->path(), {STREAK});
    EXPECT_EQ(game.user().currentStreak(), streak);
  }
}

TEST_F(Streak, OutlastsAClockThatWasAhead) {
  {
    const LiveGame game(folder.path(), {STREAK});
    game.user().setCurrentStreak(3);
    game.user().store();
  }
  { const LiveGame ahead(folder.path(), {STREAK}, 720); }
  const LiveGame game(folder.path(), {STREAK});
  EXPECT_EQ(game.user().currentStreak(), 3);
}

TEST_F(Streak, RemindsAfterItsBeginningAndBeforeItsEnd) {
  constexpr int64_t MINUTE = 60000;
  const struct {
    double hours;
    int64_t first, second;
  } cases[] = {
      {-23.5, 30 * MINUTE, (238 * 60 + 23 * 60 + 30) * MINUTE}, {0, -1, 238 * 60 * MINUTE}, {239, -1, -1}};
  for (const auto& each : cases) {
    const LiveGame game(folder.path(), {STREAK}, each.hours);
    auto& streak = game.find<StreakManager>();
    EXPECT_NEAR(streak.getScheduleTime("streak_event_1"), each.first, MINUTE) << each.hours;
    EXPECT_NEAR(streak.getScheduleTime("streak_event_2"), each.second, MINUTE) << each.hours;
  }
}

}  // namespace
}  // namespace match
