// Chests on the road: they come nearer with each new level, and pay once.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/map/MapScreen.h"
#include "features/progression/LevelProgressionEventManager.h"
#include "features/progression/LevelProgressionEventPopUp.h"
#include "model/level/UserUtil.h"
#include "support/LastLevel.h"

namespace match {
namespace {

const LiveGame::Plan CHESTS{ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
                            R"({"eventType": "levelProgressionEvent", "eventStartServerTime": -24,
                                "eventExpireServerTime": 24, "tiers": [
                                  {"chestLevel": 0, "DistanceFromUser": 1, "rewards": {"coins": 5}},
                                  {"chestLevel": 1, "DistanceFromUser": 2, "rewards": {"coins": 7}}]})"};

struct Progression : testing::Test {
  Progression() { LiveGame::open(folder.path(), "2_5"); }
  static void win(const LiveGame& game) {
    game.run.play({"send requestStartGame", "wait 2"});
    game.win();
  }
  rt::TestFolder folder;
};

TEST_F(Progression, ShowsChestsAheadAndPaysEachOnce) {
  int coins = 0;
  {
    const LiveGame game(folder.path(), {CHESTS});
    coins = game.user().lollipops();
    EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_event_on");
    game.run.play({"key BACK", "wait 1", "tap chest", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_show_rewards");
    game.run.play({"key BACK", "wait 1"});
    win(game);
    EXPECT_EQ(game.user().lollipops(), coins + 5) << "it's paid with the win";
  }
  // Nobody has seen it yet.
  const LiveGame game(folder.path(), {CHESTS});
  EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_event_on");
  game.run.play({"key BACK", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_claim_rewards");
  game.run.play({"tap _goButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_add_to_inventory");
  game.run.play({"wait 5"});
  EXPECT_EQ(RunningGame::popup(), "");

  win(game);
  game.run.play({"tap _nextButton", "wait 8"});
  EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_claim_rewards");
  EXPECT_EQ(game.user().lollipops(), coins + 12);
  game.run.play({"tap _goButton", "wait 6"});
  EXPECT_EQ(RunningGame::popup(), "");
  win(game);
  EXPECT_EQ(game.user().lollipops(), coins + 12) << "that was the last one";
}

TEST_F(Progression, EndsOnlyAfterTheLevelInPlay) {
  const LiveGame game(folder.path(), {CHESTS});
  game.run.play({"key BACK", "wait 1", "send requestStartGame", "wait 2"});
  game.win(0, 30);
  game.run.play({"tap _nextButton", "wait 8"});
  EXPECT_EQ(RunningGame::popup(), "LevelProgressionEventPopUp_claim_rewards");
  game.run.play({"tap _goButton", "wait 6", "resize 800 1100", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_FALSE(game.find<LevelProgressionEventManager>().currentEventInstance());
}

TEST_F(Progression, ShowsAChestThatWasReachedInTimeHoweverLate) {
  {
    const LiveGame game(folder.path(), {CHESTS});
    game.run.play({"key BACK", "wait 1"});
    win(game);
  }
  for (const char* popup : {"LevelProgressionEventPopUp_claim_rewards", ""}) {
    const LiveGame game(folder.path(), {}, 30);
    EXPECT_EQ(RunningGame::popup(), popup);
    game.run.play({"key BACK", "wait 2"});
  }
}

// The battery dies in the turn that wins.
TEST_F(Progression, CountsAWinThatWasCutOff) {
  const rt::TestFolder later;
  int coins = 0;
  {
    const LiveGame game(folder.path(), {CHESTS});
    coins = game.user().lollipops();
    game.run.play({"key BACK", "wait 1", "send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    game.winWithBonus(folder.path(), later.path());
  }
  const LiveGame game(later.path(), {CHESTS});
  EXPECT_EQ(game.find<LevelProgressionEventManager>().currentEventInstance()->levelCount, 1);
  EXPECT_EQ(game.user().lollipops(), coins + 5);
}

// The next level is open, and nobody else has heard of the win.
TEST_F(Progression, CountsAWinThatNobodyWasToldOf) {
  int coins = 0;
  {
    const LiveGame game(folder.path(), {CHESTS});
    coins = game.user().lollipops();
    game.run.play({"key BACK", "wait 1", "send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    MetaGame& rules = game.run.board().game();
    const LevelDef& level = *game.run.board().level();
    rules.bonusStarts(level, 5000, 2, 3);
    rules.reportWin(level, 5000, 2, 3);
    rules.unlockNextLevel();
  }
  const LiveGame game(folder.path(), {CHESTS});
  EXPECT_EQ(game.user().unlockedLevel(), "2_6");
  EXPECT_EQ(game.find<LevelProgressionEventManager>().currentEventInstance()->levelCount, 1);
  EXPECT_EQ(game.user().lollipops(), coins + 5);
}

// Where too few levels are left, the chests stand closer to each other, and stay where they are.
TEST_F(Progression, KeepsItsStepsToTheEndOfTheMap) {
  const LiveGame::Plan usual{ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
                             R"({"eventType": "levelProgressionEvent", "eventStartServerTime": -24,
                                 "eventExpireServerTime": 24, "tiers": [
                                   {"DistanceFromUser": 2, "rewards": {"coins": 5}},
                                   {"DistanceFromUser": 5, "rewards": {"coins": 5}},
                                   {"DistanceFromUser": 8, "rewards": {"coins": 5}},
                                   {"DistanceFromUser": 12, "rewards": {"coins": 5}}]})"};
  const struct {
    int left, paid;
    std::vector<int> steps;
  } cases[] = {{12, 0, {2, 5, 8, 12}}, {6, 5, {1, 2, 3, 4}}};
  for (const auto& [left, paid, steps] : cases) {
    const rt::TestFolder own;
    LiveGame::open(own.path(), UserUtil::levelNumericToEp(lastLevel() - left));
    const LiveGame game(own.path(), {usual});
    const int coins = game.user().lollipops();
    game.run.play({"key BACK", "wait 1"});
    const LevelProgressionEventManager& race = game.find<LevelProgressionEventManager>();
    ASSERT_TRUE(race.currentEventInstance()) << left;
    EXPECT_EQ(race.currentEventInstance()->levelTiers(), steps) << left;
    win(game);
    EXPECT_EQ(game.user().lollipops(), coins + paid) << left;
    EXPECT_EQ(race.currentEventInstance()->levelTiers(), steps) << left;
  }
}

// Players at the end of the map wait for that.
TEST_F(Progression, GoesOnWhenNewLandsOpen) {
  LiveGame::open(folder.path(), UserUtil::levelNumericToEp(lastLevel() - 1));
  for (const bool isAgain : {false, true}) {
    const LiveGame game(folder.path(), {CHESTS});
    LevelProgressionEventManager& race = game.find<LevelProgressionEventManager>();
    EXPECT_FALSE(race.currentEventInstance() && race.currentEventActive());
    const int lands = GameConfig::MAX_EPISODES++;
    race.updateManager();
    ASSERT_TRUE(race.currentEventInstance()) << isAgain;
    EXPECT_GT(race.getTimeLeft(), 0) << isAgain;
    EXPECT_EQ(race.currentEventInstance()->levelCount, 0) << isAgain;
    GameConfig::MAX_EPISODES = lands;
  }
}

TEST_F(Progression, IsAsTheServerHasIt) {
  { const LiveGame game(folder.path(), {CHESTS}); }
  const LiveGame game(folder.path(), {{ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
                                       R"({"eventType": "levelProgressionEvent", "eventStartServerTime": -24,
                            "eventExpireServerTime": 24, "tiers": [
                              {"chestLevel": 2, "DistanceFromUser": 3, "rewards": {"coins": 9}}]})"}});
  const LevelProgressionEventManager& race = game.find<LevelProgressionEventManager>();
  EXPECT_EQ(race.topTier(), 3);
  EXPECT_EQ(race.currentEventInstance()->getRewardsArray(0).front().amount, 9);
  for (const bool isOn : {false, true}) {
    LiveGame::configure(rt::join(R"({"gameConfig": [["data.levelProgressionEvent", )",
                                 isOn ? "true" : "false", R"(], ["data.epicFiestaEvent", )",
                                 isOn ? "true" : "false", "]]}"));
    game.run.singleton().features().updateManagers();
    EXPECT_EQ(race.currentEventInstance() != nullptr, isOn);
    EXPECT_EQ(EpicFiestaManager::EVENT_ENABLED, isOn);
  }
}

// A part in each, until the costume is complete. Then there is what the config says.
TEST_F(Progression, BringsTheFirstCostume) {
  LiveGame::open(folder.path(), "4_6");
  const LiveGame game(folder.path(), {{ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
                                       R"({"eventType": "levelProgressionEvent", "eventStartServerTime": -24,
                            "eventExpireServerTime": 24, "tiers": [
                              {"DistanceFromUser": 1, "rewards": {"coins": 5}},
                              {"DistanceFromUser": 2, "rewards": {"coins": 5}},
                              {"DistanceFromUser": 3, "rewards": {"coins": 5}},
                              {"DistanceFromUser": 4, "rewards": {"coins": 5},
                               "rewardsWithCostumes": {"costume": "any"}}]})"}});
  CostumeManager& costumes = *CostumeManager::current();
  LevelProgressionEventInstance& race = *game.find<LevelProgressionEventManager>().currentEventInstance();
  const auto win = [&, level = rt::make<LevelDef>()](int chest) {
    level->numericId = race.currentLevel + 1;
    race.tryAddLevelCount(*level, game.user().unlockedLevelIdPure());
    const std::vector<RewardDef> shown = race.getRewardsArray(chest);
    EXPECT_EQ(shown.back().content, race.getRewardsArray(chest).back().content)
        << "it was given, not drawn again";
    return shown.back().content;
  };
  // A part that was there already shows up nowhere else.
  const auto tellsOfEnergy = [&](int chest) {
    const auto popup = rt::make<LevelProgressionEventPopUp>(LevelProgressionEventPopUp::ADD_TO_INVENTORY, 0,
                                                            race.getRewardsArray(chest));
    popup->displayPopUp();
    game.run.play({"wait 1"});
    return popup->find("partAgain")->isVisible();
  };
  for (int chest = 0; chest < 4; ++chest)
    EXPECT_TRUE(game.run.singleton().questions().hasCostumeInChest(chest));
  EXPECT_EQ(win(0), "costume_part:torero_1");
  EXPECT_FALSE(tellsOfEnergy(0)) << "it's the first one";
  EXPECT_EQ(costumes.getCostume("torero")->currentParts(), std::set<int>{1});
  costumes.give("torero_all");
  EXPECT_EQ(win(1), "costume_part:torero_2") << "as it was shown";
  EXPECT_EQ(win(2), "coins");
  const int parts = costumes.totalEarnedParts();
  EXPECT_TRUE(win(3).starts_with("costume_part:"));
  EXPECT_GE(costumes.totalEarnedParts(), parts);
  EXPECT_TRUE(tellsOfEnergy(1));
  EXPECT_FALSE(tellsOfEnergy(2)) << "coins alone";
}

// One level has brought something for three events.
TEST_F(Progression, SharesAVisitToTheMap) {
  const LiveGame::Plan streak{ModelManager::STREAK_REWARD_CONFIG,
                              R"({"eventType": "sombreroBonusEvent", "eventStartServerTime": -24,
                                  "eventExpireServerTime": 24,
                                  "rewards": [{"streak_threshold": 1, "bonus": [{"type": "rainbow"}]}]})"},
      hearts{ModelManager::COLLECTION_EVENT_CONFIG,
             R"({"eventType": "collectionEvent", "eventStartServerTime": -24, "eventExpireServerTime": 24,
                 "gameObjectType": "red", "amountToCollect": 9, "rewards": {"coins": 30}})"};
  const LiveGame game(folder.path(), {CHESTS, streak, hearts});
  const auto seen = [&] {
    std::string names;
    for (int i = 0; i < 200; ++i) {
      game.run.play({"wait 0.1"});
      const std::string popup = RunningGame::popup();
      if (popup.empty() || popup == "CollectionEventCollectSuccessPopup") continue;
      names += popup + ' ';
      // The next level may offer itself, but only once all is told.
      if (popup == "PlayLevelPopup") return names;
      game.run.play({"wait 6", "key BACK", "wait 0.5"});
    }
    return names;
  };
  EXPECT_EQ(seen(), "StreakEventPopup CollectionEventPopup_event_on LevelProgressionEventPopUp_event_on ");
  game.run.play({"send requestStartGame", "wait 2"});
  game.win(9);
  game.run.play({"tap _nextButton", "wait 1"});
  const std::string told = seen();
  EXPECT_TRUE(told.starts_with(
      "CollectionEventPopup_claim_rewards StreakEventPopup LevelProgressionEventPopUp_claim_rewards "))
      << told;
  EXPECT_FALSE(game.run.engine->stage->find("mapOverlay")) << "nothing can be touched";
}

}  // namespace
}  // namespace match
