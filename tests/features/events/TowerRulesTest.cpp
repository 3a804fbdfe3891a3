// The tower without a picture: doors, snakes, keys and what is paid.

#include "config/ModelManager.h"
#include "features/lives/LifeManager.h"
#include "features/store/StoreFixture.h"
#include "features/tower/MysteryTowerManager.h"
#include "features/tower/MysteryTowerMenuTimer.h"
#include "features/tower/MysteryTowerPurchaseAssistant.h"
#include "support/Times.h"

namespace match {
namespace {

using Manager = MysteryTowerManager;
using Found = Manager::Found;
using rt::Value;

// Three floors to climb, with a medal on the second and gold on the third.
constexpr const char* SMALL = R"({
  "enabled": true, "minLevel": 1, "doorAmount": 3, "maxFloors": 4, "keysInDiscount": 5,
  "keyAmountPurchaseOption": [1, 5, 10], "keepPlayingTiers": [5, 9],
  "goldenFloors": {"3": {"floorNumber": 3, "reward": {"rewardName": "coins", "rewardAmount": 7}}},
  "immunityFloors": {"2": true}, "finalFloorReward": {"rewardName": "coins", "rewardAmount": 100},
  "rewardPool": [
    {"rewardName": "coins", "amount": 10, "normalWeight": 3, "goldenWeight": 0},
    {"rewardName": "row_breaker", "amount": 1, "normalWeight": 1, "goldenWeight": 1},
    {"rewardName": "rainbow", "amount": 1, "normalWeight": 1, "goldenWeight": 1},
    {"rewardName": "shuffle_booster", "amount": 2, "normalWeight": 0, "goldenWeight": 1},
    {"rewardName": "pirate_1", "rewardType": "costume", "rewardAmount": 1, "normalWeight": 99, "goldenWeight": 99}],
  "badDoor": {"baseChance": 10, "isPayerChance": 5}})";

struct TowerRules : StoreFixture {
  explicit TowerRules() { enter(); }

  void enter(const Value& config = rt::parseJson(SMALL)) {
    ModelManager::instance().getModel(ModelManager::MYSTERY_TOWER_CONFIG)->setObjects(config);
    lives = rt::make<LifeManager>(LifeManager::Services{*bus, timers, questions, flags, *user});
    lives->joinLedger(*ledger);
    rewards = rt::make<RewardsManager>(RewardsManager::Services{*ledger, *user, *lives});
    tower = rt::make<Manager>(
        Manager::Services{*bus, questions, *user, *ledger, *rewards, [this] { return draw(); },
                          [this](std::string_view, const Value& record) { medals.push_back(record); }});
    tower->keepIn(gs::GS::api().persistence());
    timer = rt::make<MysteryTowerMenuTimer>(MysteryTowerMenuTimer::Services{*bus, timers, questions, *tower});
    timer->keepIn(gs::GS::api().persistence());
    tower->init();
    timer->init();
    open();
    shop = rt::make<MysteryTowerPurchaseAssistant>(
        MysteryTowerPurchaseAssistant::Services{*bus, questions, *tower});
  }
  void enterAgain(double hoursLater = 0, const Value& config = rt::parseJson(SMALL)) {
    gs::GS::api().persistence().saveNow();
    shop = nullptr;
    timer = nullptr;
    tower = nullptr;
    rewards = nullptr;
    lives = nullptr;
    clock.advance(hoursLater * HOUR);
    openAgain();
    enter(config);
  }
  double draw() {
    if (isSafe) return 0.999;
    return isSnake ? 0.0 : random.nextNumber();
  }
  Found openDoor(int door, bool snake = false) {
    isSafe = !snake;
    isSnake = snake;
    const Found found = tower->openDoor(door).found;
    isSafe = isSnake = false;
    return found;
  }

  RandomUtil random{5};
  std::vector<Value> medals;
  bool isSafe = false, isSnake = false;
  rt::Ref<LifeManager> lives;
  rt::Ref<RewardsManager> rewards;
  rt::Ref<Manager> tower;
  rt::Ref<MysteryTowerMenuTimer> timer;
  rt::Ref<MysteryTowerPurchaseAssistant> shop;
};

TEST_F(TowerRules, LeadFromTheFirstKeyToTheTop) {
  user->setLollipops(0);
  EXPECT_EQ(tower->currentKeys(), 1);
  ASSERT_TRUE(tower->startGame());
  EXPECT_FALSE(tower->startGame()) << "it goes on";
  EXPECT_EQ(openDoor(3), Found::NOTHING) << "there are three";
  EXPECT_EQ(openDoor(0), Found::REWARD);
  EXPECT_TRUE(tower->hasImmunity());
  EXPECT_EQ(openDoor(1), Found::REWARD);
  EXPECT_TRUE(tower->isGoldenFloor());
  EXPECT_EQ(openDoor(0, true), Found::BEATEN_SNAKE) << "the medal is there until one comes";
  ASSERT_EQ(medals.size(), 1u);
  EXPECT_EQ(medals[0]["room_id"], 3);
  EXPECT_EQ(openDoor(0), Found::NOTHING) << "it's boarded up";

  const Value pool = tower->userRewardPool().clone();
  enterAgain();
  EXPECT_EQ(tower->userRewardPool(), pool);
  EXPECT_EQ(tower->currentFloor(), 3);
  EXPECT_EQ(openDoor(2), Found::REWARD);
  enterAgain();
  EXPECT_TRUE(tower->isTopFloor());
  EXPECT_EQ(openDoor(0), Found::NOTHING) << "nothing is above it";
  const int coins = tower->userRewardPool()["coins"].integer();
  EXPECT_GE(coins, 107);
  EXPECT_EQ(tower->claimRewards().size(), tower->userRewardPool().size());
  EXPECT_TRUE(tower->claimRewards().empty());
  EXPECT_EQ(user->lollipops(), coins);
  EXPECT_STREQ(tower->resultOfLeaving(), Manager::RETIRED);
  tower->quitGame(Manager::RETIRED);
  enterAgain();
  EXPECT_FALSE(tower->gameStarted());
  EXPECT_EQ(user->lollipops(), coins);
}

TEST_F(TowerRules, EndAtASnakeUnlessThePlayerPays) {
  user->setLollipops(30);
  ASSERT_TRUE(tower->startGame());
  for (const int price : {5, 9}) {
    EXPECT_EQ(openDoor(price == 9, true), Found::SNAKE);
    EXPECT_EQ(openDoor(2), Found::NOTHING);
    EXPECT_TRUE(tower->claimRewards().empty());
    EXPECT_EQ(shop->obtainKeepPlayingValue(), price);
    shop->buyKeepPlaying();
    EXPECT_TRUE(tower->gameStarted());
  }
  EXPECT_EQ(user->lollipops(), 16);
  shop->buyKeepPlaying();
  EXPECT_EQ(user->lollipops(), 16) << "there is no snake";
  enterAgain();
  EXPECT_TRUE(tower->isBoarded(0) && tower->isBoarded(1));
  EXPECT_EQ(openDoor(2, true), Found::SNAKE);
  enterAgain();
  EXPECT_FALSE(tower->gameStarted()) << "whoever goes before they have paid has lost";
  tower->earnKeys(1);
  ASSERT_TRUE(tower->startGame());
  EXPECT_EQ(tower->userRewardPool().size(), 0u);
}

TEST_F(TowerRules, PayOnceHoweverThePayoutIsCutOff) {
  user->setLollipops(0);
  ASSERT_TRUE(tower->startGame());
  EXPECT_EQ(openDoor(0), Found::REWARD);
  const int coins = tower->userRewardPool()["coins"].integer();
  // The ledger's row is on the disk, and nothing else yet.
  const Value before = tower->persist("").clone();
  tower->claimRewards();
  tower->recover("", 0, before);
  tower->store();
  enterAgain();
  EXPECT_FALSE(tower->gameStarted());
  EXPECT_TRUE(tower->claimRewards().empty());
  EXPECT_EQ(user->lollipops(), coins);
}

TEST_F(TowerRules, FollowAConfigThatHasChanged) {
  ASSERT_TRUE(tower->startGame());
  tower->cheatFloor(3);
  Value config = rt::parseJson(SMALL);
  config.set("maxFloors", 2);
  config.set("tutorialCompleted", true);
  config.set("finalFloorReward", config["rewardPool"][4]);
  for (int start = 0; start < 2; ++start) {
    enterAgain(0, config);
    EXPECT_TRUE(tower->isTopFloor());
    EXPECT_TRUE(tower->userRewardPool().has("pirate_1")) << "who stands above the top has reached it";
    tower->verifyFirstTime();
    EXPECT_EQ(tower->currentKeys(), start == 0) << "the first key comes once, also without a lesson";
    if (start > 0) break;
    tower->quitGame(Manager::RETIRED);
    ASSERT_TRUE(tower->startGame());
    tower->cheatFloor(2);
  }
}

TEST_F(TowerRules, SellKeysAndGiveOneADay) {
  const struct {
    int step, amount, paid;
  } orders[] = {{3, 1, 1}, {3, 4, 2}, {3, 10, 4}, {5, 5, 4}, {5, 20, 13}, {1, 6, 6}, {0, 6, 6}};
  for (const auto& order : orders) {
    Value config = rt::parseJson(SMALL);
    config.set("keysInDiscount", order.step);
    ModelManager::instance().getModel(ModelManager::MYSTERY_TOWER_CONFIG)->setObjects(config);
    tower->init();
    EXPECT_EQ(shop->calculateMysteryTowerDiscount(order.amount).amountToPay, order.paid)
        << order.amount << " by " << order.step;
  }
  enterAgain();
  user->setLollipops(1000);
  ASSERT_TRUE(tower->startGame());
  EXPECT_EQ(tower->currentKeys(), 0);
  EXPECT_EQ(timer->getTimeLeft(), 24 * HOUR);
  shop->buyKeys(5);
  EXPECT_EQ(tower->currentKeys(), 5);
  EXPECT_EQ(1000 - user->lollipops(), shop->calculatePriceToPay(5));
  enterAgain(30);
  EXPECT_EQ(tower->currentKeys(), 5) << "only who has none gets one";
  while (tower->currentKeys() > 0) {
    tower->quitGame(Manager::RETIRED);
    ASSERT_TRUE(tower->startGame());
  }
  pass(24 * HOUR - 5);
  EXPECT_EQ(tower->currentKeys(), 0);
  pass(6);
  pass(6);
  EXPECT_EQ(tower->currentKeys(), 1);

  tower->quitGame(Manager::RETIRED);
  ASSERT_TRUE(tower->startGame());
  enterAgain(-1000);
  pass(2);
  pass(24 * HOUR);
  EXPECT_EQ(tower->currentKeys(), 1) << "the clock was ahead when the last climb began";
}

TEST_F(TowerRules, OpenForWhoeverComesFarEnough) {
  Value config = rt::parseJson(SMALL);
  config.set("minLevel", 5);
  tower->startGame();
  tower->quitGame(Manager::RETIRED);
  enterAgain(30, config);
  EXPECT_FALSE(store->getStoreItem(StoreManager::MYSTERY_TOWER_KEY));
  timer->updateManager();
  EXPECT_EQ(tower->currentKeys(), 0);
  user->setUnlockedLevel("1_6");
  timer->updateManager();
  EXPECT_EQ(tower->currentKeys(), 1);
  EXPECT_TRUE(store->getStoreItem(StoreManager::MYSTERY_TOWER_KEY));
  // Other features give keys too.
  const auto promised = rewards->generateRewardsArray(rt::parseJson(R"({"mystery_tower_key": 2})"));
  rewards->claimRewards({"race", 7}, promised, "race");
  EXPECT_EQ(tower->currentKeys(), 3);
  config.set("enabled", false);
  enterAgain(0, config);
  EXPECT_TRUE(rewards->generateRewardsArray(rt::parseJson(R"({"mystery_tower_key": 2})")).empty());
}

// By weight, each thing once; and snakes in as many of a hundred as the chances add up to, and one more.
TEST_F(TowerRules, DrawAsTheConfigSays) {
  constexpr int TIMES = 10000;
  int firstIsCoins = 0, snakes = 0;
  DoorChosenState chosen(rt::parseJson(SMALL), [this] { return random.nextNumber(); });
  const Value::List pool = rt::parseJson(SMALL)["rewardPool"].items();
  for (int i = 0; i < TIMES; ++i) {
    const Value doors =
        DoorPickState::fill({pool.begin(), pool.end() - 1}, 3, false, [this] { return random.nextNumber(); });
    ASSERT_EQ(doors.size(), 3u);
    firstIsCoins += doors[0]["rewardName"].text() == "coins";
    snakes += chosen.isBadDoor({1, false, true});
  }
  EXPECT_NEAR(firstIsCoins, 0.6 * TIMES, 200);
  EXPECT_NEAR(snakes, 0.16 * TIMES, 150);

  const struct {
    const char* chances;
    DoorChosenState::Climber climber;
    int expected[3];
  } cases[] = {{R"({"baseChance": 10, "afterGoldenFloorChance": 2})", {8}, {16, 16, 16}},
               {R"({"baseChance": 10, "afterGoldenFloorChance": 2})", {5}, {14, 14, 14}},
               {R"({"baseChance": 0, "isImmunityFloorChance": 10, "isImmunityFloorChanceAugment": 5})",
                {1, true},
                {10, 15, 20}}};
  for (const auto& each : cases) {
    const Value config = rt::parseJson(
        rt::join(R"({"goldenFloors": {"3": {"floorNumber": 3}, "5": {"floorNumber": 5}}, "badDoor": )",
                 each.chances, "}"));
    for (const int over : {0, 1}) {
      int drawn = 0;
      DoorChosenState state(config, [&] { return (drawn + over + 0.5) / 100; });
      for (const int expected : each.expected) {
        drawn = expected;
        EXPECT_EQ(state.isBadDoor(each.climber), !over) << each.chances;
        if (!over) break;
      }
    }
  }
}

// With the real config a key is worth trying, whoever goes on and on has more to lose than to win, and few
// see the top.
TEST_F(TowerRules, AreWorthAKey) {
  Value config = BootstrapConfig(system->content).getParsedObject("mysteryTowerConfig")["data"].clone();
  config.set("minLevel", 1);
  enterAgain(0, config);
  const auto worthOf = [this](const std::string& name, double amount) {
    if (name == "coins") return amount;
    if (name == "unlimited_lives") return amount / 600000;
    if (name.starts_with("unlimited_")) return amount / 100;
    for (const char* type : {"booster", "pregame_booster", "mystery_tower_key"})
      if (const auto item = store->getStoreItem(type, name)) return item->price_per_unit * amount;
    ADD_FAILURE() << name << " isn't worth anything";
    return 0.0;
  };
  constexpr int TIMES = 2000;
  const struct {
    int leaveAt;
    double arrive[2], worth[2];  // at least and at most, in coins
  } players[] = {{3, {0.75, 0.9}, {2, 6}},
                 {6, {0.5, 0.7}, {7, 13}},
                 {11, {0.25, 0.45}, {10, 18}},
                 {21, {0.06, 0.15}, {7, 18}},
                 {40, {0.002, 0.02}, {1, 12}}};
  for (const auto& player : players) {
    double arrived = 0, worth = 0;
    for (int i = 0; i < TIMES; ++i) {
      if (tower->currentKeys() == 0) tower->earnKeys(100);
      ASSERT_TRUE(tower->startGame());
      while (tower->currentFloor() < player.leaveAt) {
        int door = 0;
        while (tower->isBoarded(door)) ++door;
        if (tower->openDoor(door).found == Found::SNAKE) break;
      }
      if (tower->gameStarted()) {
        ++arrived;
        for (const auto& [name, amount] : tower->userRewardPool().members())
          worth += worthOf(name, amount.number());
      }
      tower->quitGame(Manager::RETIRED);
    }
    const auto isWithin = [](double value, const double(&limits)[2]) {
      return value >= limits[0] && value <= limits[1];
    };
    EXPECT_TRUE(isWithin(arrived / TIMES, player.arrive)) << player.leaveAt << ": " << arrived / TIMES;
    EXPECT_TRUE(isWithin(worth / TIMES, player.worth)) << player.leaveAt << ": " << worth / TIMES;
  }
}

}  // namespace
}  // namespace match
