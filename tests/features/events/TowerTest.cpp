// The tower as players see it, from the key to the prizes.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/tower/MysteryTowerManager.h"
#include "features/tower/MysteryTowerPopups.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {
namespace {

// No snakes but those that are called.
constexpr const char* CONFIG = R"({
  "enabled": true, "minLevel": 1, "doorAmount": 4, "keysInDiscount": 5, "keyAmountPurchaseOption": [1, 5, 10],
  "keepPlayingTiers": [5], "goldenFloors": {}, "immunityFloors": {}, "badDoor": {"baseChance": -5},
  "finalFloorReward": {"rewardName": "coins", "rewardAmount": 100},
  "rewardPool": [{"rewardName": "coins", "amount": 10, "normalWeight": 1},
                 {"rewardName": "coins", "amount": 10, "normalWeight": 1},
                 {"rewardName": "coins", "amount": 10, "normalWeight": 1},
                 {"rewardName": "coins", "amount": 10, "normalWeight": 1}]})";

struct TowerGame {
  TowerGame(const std::string& data, int floors)
      : run(data, {}, 7, {}, RunningGame::UNTAUGHT, {}, [floors](rt::Engine&) {
          GameConfig::DAILY_REWARDS_ENABLED = false;
          rt::Value config = rt::parseJson(CONFIG);
          config.set("maxFloors", floors);
          ModelManager::instance().getModel(ModelManager::MYSTERY_TOWER_CONFIG)->setObjects(config);
          // They would speak first.
          ModelManager::instance()
              .getModel(ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG)
              ->setObjects(rt::parseJson(R"({"eventList": []})"));
        }) {
    run.play({"wait 1"});
    if (!run.singleton().inited()) run.play({"tap _genericButton"});
    run.play({"wait 4"});
  }
  MysteryTowerManager& tower() const { return *run.singleton().features().find<MysteryTowerManager>(); }
  int coins() const { return run.singleton().user()->lollipops(); }
  // The costume's part was found last.
  void findSixPrizes() const {
    rt::Value kept = tower().persist(""), state = kept["managerData"];
    state.set(
        "currentRewardPool",
        rt::parseJson(R"({"coins": 12, "unlimited_lives": 900000, "row_breaker": 1, "unlimited_bomb": 600,
                          "rainbow": 1,
                          "torero_1": {"rewardType": "costume", "rewardAmount": 1, "rewardAsset": "Torero_part1"}})"));
    tower().recover("", 0, kept);
  }

  RunningGame run;
};

struct Tower : testing::Test {
  Tower() { LiveGame::open(data, "2_5"); }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(Tower, LeadsFromTheKeyToThePool) {
  const TowerGame game(data, 9);
  const int coins = game.coins();
  EXPECT_EQ(RunningGame::popup(), "MysteryTowerMenuScreen");
  // A turn skips no page of the lesson.
  game.run.play({"tap _playButton", "wait 3", "resize 820 1180", "wait 1", "resize 640 960", "wait 1"});
  game.run.play({"expect step11", "tap _FTUE", "wait 0.5", "expect step12", "tap _FTUE", "wait 0.5"});
  game.tower().cheatSnake();
  game.run.play({"tap 80 560", "wait 2", "tap _FTUE"});
  const rt::Stage& stage = *game.run.engine->stage;
  for (int i = 0; i < 20 && !stage.find("_bottomButtons")->isVisible(); ++i) game.run.driver->wait(0.05);
  const rt::Point finger = stage.find("_greenButton")->bounds(nullptr).centre();
  game.run.play({rt::join("tap ", finger.x, ' ', finger.y), "wait 0.7"});
  EXPECT_EQ(game.tower().snakeDoor(), 0) << "that tap was meant for what was there before";
  // The screen is built anew, and nothing else has changed.
  game.run.play({"resize 820 1180", "wait 1", "resize 640 960", "wait 1", "tap _greenButton", "wait 0.5"});
  EXPECT_TRUE(game.tower().isBoarded(0));
  game.run.play({"resize 820 1180", "wait 1", "resize 640 960", "wait 1"});
  EXPECT_TRUE(game.run.engine->stage->find("_exitHelp")->isVisible()) << "snakes may take all the doors";
  game.run.play({"tap 80 560", "wait 1"});
  EXPECT_EQ(game.tower().currentFloor(), 1);
  game.run.play({"tap 240 560", "wait 5", "tap 240 560", "wait 5"});
  EXPECT_EQ(game.tower().currentFloor(), 3);
  game.run.play({"tap _exitButton", "wait 1", "tap _leaveWithRewardsButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "MysteryTowerSuccessPopUp");
  game.run.play({"resize 820 1180", "wait 1", "key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_EQ(game.coins(), coins + 20);
  EXPECT_FALSE(game.tower().gameStarted());
}

TEST_F(Tower, ShowsWhatIsAtStake) {
  const TowerGame game(data, 9);
  game.run.play({"send closePopups", "wait 1"});
  game.findSixPrizes();
  MysteryTowerPopups::showAreYouSure();
  game.run.play({"wait 1"});
  const auto* row =
      dynamic_cast<rt::ScrollContainer*>(game.run.engine->stage->find("_rewardsScrollContainer"));
  ASSERT_TRUE(row);
  ASSERT_EQ(row->childCount(), 6);
  const auto tile = [&](int place) {
    const auto& whole = dynamic_cast<const rt::Container&>(*row->childAt(place));
    return whole.find("_rewardBg")->bounds(row);
  };
  const auto& first = dynamic_cast<const BaseRewardElement&>(*row->childAt(0));
  EXPECT_EQ(first._rewardTexture->texture(), game.run.singleton().assets().getTexture("Torero_part1"))
      << "there is only one of it";
  EXPECT_LE(tile(4).right(), row->width());
  EXPECT_LT(tile(5).x, row->width()) << "one sees that there is more";
}

TEST_F(Tower, HasToolsForDevelopers) {
  const TowerGame game(data, 9);
  rt::Value config = ModelManager::instance().data(ModelManager::GAME_CONFIG);
  config.set("devTool", true);
  game.run.play({"tap _playButton", "wait 3", "tap _FTUE", "wait 0.5", "tap _FTUE", "wait 0.5"});
  game.run.play({"tap towerTools", "tap towerFloor", "key End", "key Backspace", "type 4", "tap forceSnake",
                 "tap towerTools"});
  EXPECT_EQ(game.tower().currentFloor(), 4);
  game.run.play({"tap 80 560", "wait 2"});
  EXPECT_EQ(game.tower().snakeDoor(), 0);
  config.set("devTool", false);
}

TEST_F(Tower, SnakesCoverNoPrizesOnLongPhones) {
  const TowerGame game(data, 9);
  game.run.play({"tap _playButton", "wait 3", "tap _FTUE", "wait 0.5", "tap _FTUE", "wait 0.5"});
  game.findSixPrizes();
  game.tower().cheatSnake();
  game.run.play({"resize 780 1688", "wait 1", "tap 80 985", "wait 3"});
  game.run.play({"tap _FTUE", "wait 2"});
  const rt::Stage& stage = *game.run.engine->stage;
  const auto& pool = dynamic_cast<const rt::ScrollContainer&>(*stage.find("_rewardPoolContainer"));
  ASSERT_EQ(pool.childCount(), 6);
  for (const char* name : {"_snakeRewardsTrapped1", "_snakeRewardsTrapped2"}) {
    ASSERT_TRUE(stage.find(name)->isVisible());
    EXPECT_GE(stage.find(name)->bounds(nullptr).y, pool.childAt(5)->bounds(nullptr).centre().y) << name;
  }
}

TEST_F(Tower, ItsFirstPopupLeavesWithTheMap) {
  const TowerGame game(data, 9);
  ASSERT_EQ(RunningGame::popup(), "MysteryTowerMenuScreen");
  game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
  ASSERT_TRUE(game.run.awaitMove());
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(Tower, PaysOnceThoughTheGameEndsInTheLastScene) {
  int coins = 0;
  {
    const TowerGame game(data, 2);
    coins = game.coins();
    game.run.play({"tap _playButton", "wait 3", "tap _FTUE", "wait 0.5", "tap _FTUE", "wait 0.5"});
    game.run.play({"tap 80 560", "wait 6"});
  }
  {
    const TowerGame game(data, 2);
    game.run.play({"tap 64 260", "wait 1", "tap _playButton", "wait 13"});
    EXPECT_EQ(RunningGame::popup(), "MysteryTowerSuccessPopUp");
    EXPECT_EQ(game.coins(), coins + 110);
  }
  const TowerGame game(data, 2);
  EXPECT_FALSE(game.tower().gameStarted());
  EXPECT_EQ(game.coins(), coins + 110);
}

}  // namespace
}  // namespace match
