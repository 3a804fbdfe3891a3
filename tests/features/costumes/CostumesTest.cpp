// The wardrobe and its energy by the rules, without a picture.

#include "features/costumes/CostumeManager.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/costumes/Perk.h"
#include "features/rewards/RewardFixture.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::Value;

void configure(ModelManager::Name name, const char* json) {
  ModelManager::instance().getModel(name)->setObjects(rt::parseJson(json));
}

struct Costumes : RewardFixture {
  Costumes() {
    GameConfig::COSTUMES_ENABLED = true;
    configure(ModelManager::COSTUME_CONFIG, R"({"payer": true, "nonpayer": true,
      "FTUE": {"costumeId": "torero", "events": ["race"]},
      "costumes": [
        {"id": "torero", "charges": 10, "initialChargePercent": 50, "rechargePercent": 5, "weight": 1,
         "partWeights": [1, 1, 1], "enable": true, "globalEnergy": 20, "perk": "coin"},
        {"id": "ghost", "charges": 100, "initialChargePercent": 29, "partWeights": [1], "weight": 0,
         "enable": true, "globalEnergy": 30, "perk": "life"},
        {"id": "old", "partWeights": [1, 1], "enable": false}]})");
    configure(ModelManager::PERKS_CONFIG, R"({"perks": [
        {"id": "coin", "type": "ExtraCoin", "amount": 50, "newLevels": true},
        {"id": "life", "type": "FullyRecoverLife"}]})");
    user->setLollipops(0);
    reach(60);
    begin();
  }
  ~Costumes() override { GameConfig::COSTUMES_ENABLED = false; }

  static void energy(bool isOn, int most = 100) {
    const Value config = Value::object({{"globalEnergyEnabled", isOn},
                                        {"maxEnergy", most},
                                        {"totalMilliSecondsUntilEnergyCharge", 300000},
                                        {"duplicatedPieceAmountOfMinutes", 10}});
    ModelManager::instance().getModel(ModelManager::GLOBAL_ENERGY_CONFIG)->setObjects(config);
  }
  void reach(int level) const {
    user->setUnlockedEpisodePure((level - 1) / 15 + 1);
    user->setUnlockedGamePure((level - 1) % 15 + 1);
  }
  void begin() {
    wardrobe = rt::make<CostumeManager>(CostumeManager::Services{
        *bus, timers, questions, *user, *ledger, *lives, [] { return nullptr; }, [] { return true; },
        [] { return true; }, [this](int amount) { collected += amount; },
        [] { return std::string("berry"); }});
    rewards->drawCostume = [this](const std::string& text) { return wardrobe->getCostumeReward(text); };
    wardrobe->keepIn(gs::GS::api().persistence());
    wardrobe->energy().keepIn(gs::GS::api().persistence());
    wardrobe->init();
    ledger->finishOpen();
  }
  // The game is closed for a while, with other settings for energy if need be.
  void closeFor(double seconds) {
    stop();
    wardrobe = nullptr;
    rewards = nullptr;
    lives = nullptr;
    startAgain();
    clock.advance(seconds);
    joinRewards();
    begin();
  }
  bool give(const char* contents) { return ledger->pay(rt::join("gift/", ++gifts), rt::parseJson(contents)); }
  Costume& torero() const { return *wardrobe->getCostume("torero"); }
  void win(int level, int event = 0) const {
    const auto def = rt::make<LevelDef>();
    def->numericId = def->game = level;
    def->event = event;
    wardrobe->levelWon(*def, 0, 60);
  }

  int gifts = 0, collected = 0;
  rt::Ref<CostumeManager> wardrobe;
};

TEST_F(Costumes, ArePutTogetherFromPartsAndStay) {
  energy(false);
  closeFor(0);
  EXPECT_EQ(wardrobe->getCostumes().size(), 2u) << "one that isn't offered, and of which nobody has a part";
  wardrobe->equipCostume("torero");
  EXPECT_EQ(wardrobe->getEquipedCostume(), nullptr) << "only whole ones are worn";
  // The same part twice in one go, and two different ones.
  EXPECT_TRUE(give(R"({"costume_part:torero_1": 2, "costume_part:torero_3": 1})"));
  EXPECT_EQ(wardrobe->totalEarnedParts(), 2);
  EXPECT_FALSE(give(R"({"costume_part:torero_4": 1})")) << "there is no such part";
  EXPECT_FALSE(give(R"({"costume_part:pirate_1": 1})"));
  EXPECT_TRUE(give(R"({"costume_part:torero_2": 1})"));
  EXPECT_EQ(wardrobe->lastEarned(), Value::object({{"id", "torero"}}));
  EXPECT_EQ(torero().currentCharges(), 5);
  wardrobe->equipCostume("torero");
  EXPECT_EQ(questions.equippedCostume(), "Torero");
  EXPECT_TRUE(give(R"({"costume:ghost": 1, "costume_part:torero_2": 1})"));
  EXPECT_EQ(torero().currentCharges(), 6) << "a part that comes again charges it, by one at least";
  EXPECT_EQ(wardrobe->getCostume("ghost")->currentCharges(), 28);

  closeFor(0);
  EXPECT_EQ(questions.equippedCostume(), "Torero");
  EXPECT_EQ(torero().currentCharges(), 6);
  EXPECT_TRUE(give(R"({"costume_part:torero_2": 1})"));
  EXPECT_EQ(torero().currentCharges(), 7);

  // Another device of this player has found a part, too.
  wardrobe->resetCostumes();
  user->user_stats.costume_data = rt::parseJson(R"({"costumes": {"torero": {"currentParts": [2, 9]}}})");
  wardrobe->updateManager();
  EXPECT_EQ(torero().currentParts(), std::set<int>{2});
}

TEST_F(Costumes, AreDrawnWhenTheyArePromised) {
  const struct {
    const char *promise, *content, *picture, *won;
  } cases[] = {{"torero_all", "costume:torero", "pomo_costume_any", "torero"},
               {"torero_3", "costume_part:torero_3", "Torero_part3", "Torero_part3"},
               {"ghost", "costume_part:ghost_1", "pomo_costume_any", "Ghost_part1"},
               {"torero_7", "", "", ""},
               {"pirate_1", "", "", ""}};
  for (const auto& each : cases) {
    const auto drawn = wardrobe->getCostumeReward(each.promise);
    EXPECT_EQ(drawn.content, each.content) << each.promise;
    EXPECT_EQ(drawn.picture, each.picture) << each.promise;
    EXPECT_EQ(drawn.wonPicture, each.won) << each.promise;
  }
  EXPECT_FALSE(ledger->isKept(Value::object({{"costume:pirate", 1}}))) << "nobody is to pay for it";
  EXPECT_TRUE(give(R"({"costume:torero_all": 1})")) << "as sales may name it";
  EXPECT_EQ(wardrobe->getCostumeReward("complete").content, "costume:ghost") << "the one that's missing";
  const auto any =
      rewards->generateRewardsArray(rt::parseJson(R"({"costume": "any", "random_piece_chest": 2})"));
  ASSERT_EQ(any.size(), 2u);
  EXPECT_EQ(any[0].imageName, "puzzle_icon");
  EXPECT_TRUE(any[0].content.starts_with("costume_part:torero_")) << "the other one weighs nothing";
  const auto won = rewards->claimRewards({"race", 5}, any, "race");
  ASSERT_EQ(won.size(), 2u);
  EXPECT_TRUE(won[0].imageName.starts_with("Torero_part"));
  // What came last doesn't come again at once.
  wardrobe->setLastEarnedSeen();
  const int last = wardrobe->lastPartsGranted()[0]["part"].integer();
  for (int i = 0; i < 20; ++i)
    EXPECT_NE(wardrobe->getCostumeReward("torero").content, rt::join("costume_part:torero_", last));
}

TEST_F(Costumes, ShareEnergyThatTimeBringsBack) {
  energy(true);
  closeFor(0);
  GlobalEnergyManager* pool = &wardrobe->energy();
  const auto spend = [&](int amount) {
    return ledger->exchange(Value::object({{"global_energy", -amount}}));
  };
  EXPECT_EQ(pool->amountEnergy(), 100);
  EXPECT_TRUE(spend(97));
  EXPECT_FALSE(spend(4));
  closeFor(14 * 60);
  pool = &wardrobe->energy();
  EXPECT_EQ(pool->amountEnergy(), 5);
  EXPECT_EQ(pool->getTimeLeft(), 60) << "the rest of the time counts";
  for (int i = 0; i < 61; ++i) pass(1);
  EXPECT_EQ(pool->amountEnergy(), 6);
  closeFor(25 * 3600);
  pool = &wardrobe->energy();
  EXPECT_EQ(pool->amountEnergy(), 100) << "after a day";

  // A part that the player has already: 95 and 10 are full, and five minutes for nothing.
  EXPECT_TRUE(give(R"({"costume:torero": 1})"));
  EXPECT_TRUE(spend(5));
  EXPECT_TRUE(give(R"({"costume_part:torero_1": 1})"));
  EXPECT_EQ(pool->amountEnergy(), 100);
  EXPECT_EQ(pool->getTimeLeftInfiniteEnergy(), 300);
  EXPECT_TRUE(give(R"({"infinite_global_energy": 3600, "costume_part:torero_1": 1})"));
  EXPECT_EQ(pool->getTimeLeftInfiniteEnergy(), 300 + 3600 + 600) << "both, though paid in one go";
  constexpr double YEAR = 365 * 86400.0;
  clock.shiftDeviceTime(YEAR);
  pass(1);
  EXPECT_FALSE(pool->infiniteEnergy());
  clock.shiftDeviceTime(-YEAR);
  pass(1);
  EXPECT_TRUE(pool->infiniteEnergy()) << "it was over only by a clock that was ahead";
  EXPECT_EQ(pool->getTimeLeftInfiniteEnergy(), 300 + 3600 + 600 - 2);
  clock.shiftDeviceTime(YEAR);
  pass(1);
  EXPECT_TRUE(give(R"({"infinite_global_energy": 3600})"));
  clock.shiftDeviceTime(-YEAR);
  pass(1);
  EXPECT_EQ(pool->getTimeLeftInfiniteEnergy(), 3600) << "given while it was ahead";
  closeFor(4500);
  pool = &wardrobe->energy();
  EXPECT_FALSE(pool->infiniteEnergy());
  EXPECT_TRUE(give(R"({"global_energy": 60})"));
  EXPECT_EQ(pool->getTimeLeftInfiniteEnergy(), 3600) << "nothing that was paid for is lost";
  reach(40);
  EXPECT_EQ(questions.globalEnergy(), -1) << "costumes come later";
}

TEST_F(Costumes, HelpWhileTheyAreWornAndPaidFor) {
  energy(true);
  closeFor(0);
  EXPECT_TRUE(give(R"({"costume:torero": 1, "costume:ghost": 1})"));
  win(60);
  EXPECT_EQ(user->lollipops(), 0) << "it hangs in the wardrobe";
  wardrobe->equipCostume("torero");
  win(12);
  EXPECT_EQ(user->lollipops(), 0) << "that level was won before";
  win(60);
  EXPECT_EQ(user->lollipops(), 50);
  EXPECT_EQ(wardrobe->energy().amountEnergy(), 80);
  EXPECT_TRUE(wardrobe->hasPerkToShow());
  EXPECT_EQ(wardrobe->wornPerk()->count(), "+50");
  // The boss has levels of his own, and nobody wins one twice. The last one opens none.
  questions.grulokEvent.answer(*bus, [] { return 7; });
  questions.grulokLevelCount.answer(*bus, [] { return 2; });
  for (const int level : {1, 2}) win(level, 7);
  EXPECT_EQ(user->lollipops(), 100);
  for (int i = 0; i < 4; ++i) win(60);
  EXPECT_EQ(user->lollipops(), 250);
  EXPECT_EQ(wardrobe->energy().amountEnergy(), 0);

  EXPECT_TRUE(give(R"({"global_energy": 40})"));
  wardrobe->equipCostume("ghost");
  lives->setNumLife(1);
  bus->dispatchEventWith(NotificationType::FAIL_GAME);
  EXPECT_EQ(lives->numLife(), 1);
  lives->setNumLife(0);
  bus->dispatchEventWith(NotificationType::FAIL_GAME);
  EXPECT_EQ(lives->numLife(), 5);
  EXPECT_EQ(wardrobe->energy().amountEnergy(), 10);
}

// Each type of perk, with what it gives, when, and how that is shown.
TEST_F(Costumes, HelpInManyWays) {
  GameConfig::STREAKS_ENABLED = true;
  questions.isStreakEventActive.answer(*bus, [] { return true; });
  questions.streakRewards.answer(*bus, [] { return rt::parseJson(R"([{"streak_threshold": 3}])"); });
  int wait = 7200;
  const auto level = rt::make<LevelDef>();
  level->numericId = 60;
  level->goals = rt::parseJson(R"([{"object_type": "popsicle"}, {"object_type": "popsicle"}])");
  using When = PerkTrigger;
  const struct {
    const char* perk;
    When when;
    const char *count, *icon;
    std::function<int()> gain;
    int given, cost = 1;
  } cases[] = {
      {R"({"type": "ExtraCoin", "amount": 5})", When::WIN, "+5", "generic_coin",
       [&] { return user->lollipops(); }, 5},
      {R"({"type": "ExtraLife", "amount": 2})", When::WIN, "+2", "generic_heart",
       [&] { return lives->numLife(); }, 2},
      {R"({"type": "FullyRecoverLife"})", When::LOSS, "+5", "generic_heart", [&] { return lives->numLife(); },
       5},
      {R"({"type": "ExtraBooster", "amount": 1, "bonusType": "booster", "booster": "row_breaker",
           "boosterAssets": "row"})",
       When::WIN, "+1", "row", [&] { return boosters->getBooster("booster", "row_breaker"); }, 1},
      {R"({"type": "ExtraBoosterCornLevel", "amount": 1, "bonusType": "booster", "booster": "row_breaker"})",
       When::WIN, "+1", "", [&] { return boosters->getBooster("booster", "row_breaker"); }, 2, 2},
      {R"({"type": "UnlimitedLivesBooster", "booster": "hammer", "unlimitedLivesTime": 30})",
       When::BOOSTER_USED, "+30", "generic_heart_unlimited", [&] { return lives->infiniteActive() ? 1 : 0; },
       1},
      {R"({"type": "ExtraPiecesCollectionEvent", "amount": 4})", When::WIN, "+4", "berry",
       [&] { return collected; }, 4},
      {R"({"type": "SombreroStreakReward", "booster": "coins", "amount": 9})", When::WIN, "+9",
       "generic_coin", [&] { return user->lollipops(); }, 9},
      {R"({"type": "FasterSombreroStreak"})", When::WIN, "x2", "pomo_sombrero_3",
       [&] { return user->currentStreak(); }, 1},
      {R"({"type": "PregameRainbowBoosterMultiplier", "booster": "rainbow", "amount": 3})", When::BOARD, "+3",
       "add_rainbow_booster", [] { return 0; }, 0},
      {R"({"type": "PregamePlusExtraMovesBoosterMultiplier", "booster": "hammer", "amount": 2})",
       When::EXTRA_MOVES, "+2", "plus_extra_moves", [] { return 0; }, 0},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.perk);
    Value perk = rt::parseJson(each.perk);
    perk.set("id", "coin");
    Value rest = rt::parseJson(R"({"id": "life", "type": "FullyRecoverLife"})");
    ModelManager::instance()
        .getModel(ModelManager::PERKS_CONFIG)
        ->setObjects(Value::object({{"perks", Value::list({perk, rest})}}));
    energy(true);
    closeFor(0);
    user->setLollipops(0);
    user->setCurrentStreak(3);
    lives->infiniteWipe();
    lives->setNumLife(0);
    wardrobe->mysteryBoxWait = [&] { return wait; };
    if (!torero().isComplete()) give(R"({"costume:torero": 1})");
    give(rt::join(R"({"global_energy": )", 100 - wardrobe->energy().amountEnergy(), "}").c_str());
    const int before = each.gain();
    const PerkMoment moment{each.when, level.get(), true, "hammer"};
    Perk& its = *wardrobe->perkOf(torero());
    wardrobe->equipCostume("torero");
    EXPECT_TRUE(its.on(moment));
    EXPECT_EQ(each.gain() - before, each.given);
    EXPECT_EQ(wardrobe->energy().amountEnergy(), 100 - 20 * each.cost);
    EXPECT_EQ(its.count(), each.count);
    EXPECT_EQ(its.icon(), each.icon);
    EXPECT_TRUE(its.hasPerkToShow());
    EXPECT_FALSE(its.on({each.when == When::LOSS ? When::WIN : When::LOSS, level.get(), true, ""}));
  }
  GameConfig::STREAKS_ENABLED = false;
}

TEST_F(Costumes, TellOfAGiftThatTheLastRunHasNotShown) {
  energy(true);
  closeFor(0);
  EXPECT_TRUE(give(R"({"costume:torero": 1})"));
  wardrobe->equipCostume("torero");
  closeFor(0);
  EXPECT_FALSE(wardrobe->hasPerkToShow());
  win(60);
  EXPECT_EQ(user->lollipops(), 50);
  closeFor(0);
  EXPECT_TRUE(wardrobe->hasPerkToShow());
  EXPECT_EQ(user->lollipops(), 50);
}

// The game ends at the worst moment: the gift is promised, and nothing has changed yet.
TEST_F(Costumes, AreNeitherLostNorPaidTwice) {
  energy(true);
  closeFor(0);
  EXPECT_TRUE(give(R"({"costume:torero": 1})"));
  ledger->exchange(Value::object({{"global_energy", -50}}));
  ledger->join("coins", {[](std::string_view, double) { return Value(1); },
                         [this](std::string_view, const Value&) {
                           stop();
                           throw std::runtime_error("the battery is empty");
                         },
                         {}});
  EXPECT_THROW(give(R"({"costume_part:torero_1": 1, "costume_part:ghost_1": 1, "coins": 1})"),
               std::runtime_error);
  closeFor(0);
  EXPECT_TRUE(wardrobe->getCostume("ghost")->isComplete());
  EXPECT_EQ(wardrobe->energy().amountEnergy(), 60) << "for the part that was there";
  closeFor(0);
  EXPECT_EQ(wardrobe->energy().amountEnergy(), 60);
}

}  // namespace
}  // namespace match
