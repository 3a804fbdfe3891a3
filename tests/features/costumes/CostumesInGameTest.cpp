// Costumes in the running game: won, worn, and helping on the board.

#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/box/VideoAdMysteryBoxManager.h"
#include "features/costumes/CollectingPerk.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/GlobalEnergyNeedMoreEnergyPopUp.h"
#include "features/rewards/GrantLedger.h"
#include "features/rewards/RewardsManager.h"
#include "features/season/SeasonReward.h"
#include "features/store/PurchaseFlowManager.h"
#include "features/store/StoreManager.h"
#include "features/store/TestPurchaseService.h"
#include "gs/GS.h"
#include "gs/id/IdentityManager.h"
#include "runtime/core/Json.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct CostumesInGame : testing::Test {
  static void setLevel(int level) {
    const auto config = ModelManager::instance().getModel(ModelManager::GAME_CONFIG);
    rt::Value changed = config->objects().clone();
    changed.set("minCostumeLevel", level);
    config->setObjects(changed);
  }
  // In place of the torero's coins, since the first one of an id counts.
  static void setPerk(const char* json) {
    const auto config = ModelManager::instance().getModel(ModelManager::PERKS_CONFIG);
    rt::Value all = rt::Value::list({rt::parseJson(json)});
    for (const rt::Value& perk : config->objects()["perks"].items()) all.push(perk);
    config->setObjects(rt::Value::object({{"perks", all}}));
  }
  ~CostumesInGame() override {
    setLevel(50);
    ModelManager::instance().getModel(ModelManager::PERKS_CONFIG)->setObjects(perks);
  }

  void start(const std::string& level, const char* perk = nullptr) {
    run = std::make_unique<RunningGame>(folder / "data", level, 7, "", RunningGame::UNTAUGHT, "",
                                        [perk](rt::Engine&) {
                                          setLevel(1);
                                          if (perk) setPerk(perk);
                                        });
    run->singleton().gsUser()->ftueComplete();
  }
  void wear(const std::string& id) const {
    CostumeManager& costumes = *CostumeManager::current();
    costumes.give(id + "_all");
    costumes.equipCostume(id);
  }
  // Its colours are those of a level that begins in it, and now there are enough of each.
  CollectingPerk& fill() const {
    run->play({"send replayGame", "wait 1", "tap _playButton", "wait 1"});
    EXPECT_TRUE(run->awaitMove());
    CollectingPerk& perk = *CostumeManager::current()->collectingPerk();
    perk.setActive(true);
    for (const std::string& color : CollectingPerk::colorsOf(*run->board().level()))
      for (int i = 0; i < perk.def().amount; ++i) perk.addColorToTable(matchColor(color));
    return perk;
  }
  void move() const {
    const BoardMoveMaker::Move move = run->board().moveMaker().getRandomMove();
    run->swipe(*move.first, *move.second);
  }
  bool awaitPopup(const char* name) const {
    for (int i = 0; i < 100 && run->popup() != name; ++i) run->driver->wait(0.1);
    return run->popup() == name;
  }
  const rt::Value perks = ModelManager::instance().data(ModelManager::PERKS_CONFIG);
  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
};

TEST_F(CostumesInGame, AreForSaleWhileThePlayerLacksOne) {
  start("1_12");
  CostumeManager& costumes = *CostumeManager::current();
  StoreManager& store = *run->singleton().storeManager();
  const StoreManager::Item pack = store.getStoreObjectBySku("com.orvo.velloran.bundleCostume");
  const auto& all = costumes.getCostumes();
  for (size_t i = 2; i < all.size(); ++i) costumes.give(all[i]->id + "_all");
  EXPECT_TRUE(store.isOfUse(*pack));
  const StoreManager::Item bag = store.getStoreObjectBySku("com.orvo.velloran.bundleTier1");
  const auto saleOf = [&](size_t i) {
    return rt::parseJson(rt::join(R"({"items": [{"type": "costume_)", all[i]->id, R"("}]})"));
  };
  EXPECT_TRUE(store.canSell(*bag, saleOf(0)));
  EXPECT_FALSE(store.canSell(*bag, saleOf(2)));
  StoreObjectDef part = *pack;
  part.data = rt::Value::object({{"costume", all[2]->id + "_1"}});
  EXPECT_TRUE(store.isOfUse(part)) << "it comes as energy";
  // As if asked for in an earlier run, and never answered.
  const rt::Value promise = rt::Value::object({{"order", "1"}, {"contents", store.contentsOf(*pack)}});
  store.payments().recover("", 0,
                           rt::Value::object({{"promises", rt::Value::object({{pack->sku, promise}})}}));
  EXPECT_TRUE(store.isOfUse(*pack)) << "whoever never had an answer may ask again";
  run->singleton().purchaseService().outcome = TestPurchaseService::Outcome::LATE;
  store.setupCustomStoreObjectFromCRMData(*bag, saleOf(0));
  for (size_t i : {0, 1}) {
    (i == 0 ? bag : pack)->requestPayment();
    run->play({"wait 20"});
    EXPECT_FALSE(i == 0 ? store.canSell(*bag, saleOf(0)) : store.isOfUse(*pack)) << "it may still come";
    EXPECT_FALSE(all[i]->isComplete());
    run->play({"wait 45"});
    EXPECT_TRUE(all[i]->isComplete());
  }
  EXPECT_FALSE(store.isOfUse(*pack));
}

TEST_F(CostumesInGame, BringSweetsForColoursCollected) {
  start("1_12");
  wear("chef");
  CollectingPerk& perk = fill();
  CostumeManager& costumes = *CostumeManager::current();
  run->play({"wait 1"});
  const rt::Value shown = gs::GS::api().service<gs::IdentityManager>()->displayData();
  EXPECT_EQ(shown["current_costume"].text(), "chef") << "others see it";
  EXPECT_TRUE(perk.isGivingPrize());
  move();
  EXPECT_TRUE(awaitPopup("PerkPopup"));
  EXPECT_TRUE(GameObjectUtil::findAll(GameObjectType::RAINBOW, run->board()).empty());
  run->play({"wait 1", "wait 7"});
  EXPECT_EQ(GameObjectUtil::findAll(GameObjectType::RAINBOW, run->board()).size(), 1u);
  EXPECT_EQ(costumes.energy().amountEnergy(), 80);
  EXPECT_TRUE(run->awaitMove());
}

TEST_F(CostumesInGame, BringThemAlsoToWhoeverBuysMoreMoves) {
  start("1_12");
  wear("chef");
  run->wantsMoreMoves = true;
  run->singleton().user()->setLollipops(100);
  fill();
  ASSERT_TRUE(run->runOut());
  run->play({"tap _keepPlayingButton", "wait 1"});
  ASSERT_TRUE(run->awaitMove());
  move();
  EXPECT_TRUE(awaitPopup("PerkPopup"));
}

TEST_F(CostumesInGame, StrengthenBoosters) {
  start("1_12", R"({"id": "extra_coin", "type": "PregameRainbowBoosterMultiplier", "booster": "rainbow",
                    "amount": 3})");
  wear("torero");
  CostumeManager& costumes = *CostumeManager::current();
  Board& board = run->board();
  costumes.multiplyBoosters(board);
  EXPECT_TRUE(board.pregameBoosters.empty()) << "none was chosen";
  board.pregameBoosters = {rt::Value::object({{"type", "rainbow"}})};
  costumes.multiplyBoosters(board);
  ASSERT_EQ(board.pregameBoosters.size(), 3u);
  EXPECT_TRUE(board.pregameBoosters[2]["reward"]) << "it costs the player none";
  EXPECT_EQ(costumes.energy().amountEnergy(), 90);
  board.pregameBoosters.clear();
}

TEST_F(CostumesInGame, BringMoreMoves) {
  start("1_12", R"({"id": "extra_coin", "type": "PregamePlusExtraMovesBoosterMultiplier",
                    "booster": "plus_extra_moves", "amount": 2})");
  wear("torero");
  run->play({"send replayGame", "wait 1", "tap _playButton", "wait 1"});
  ASSERT_TRUE(run->awaitMove());
  const BoardMoveMaker::Move move = run->board().moveMaker().getRandomMove();
  run->swipe(*move.first, *move.second);
  run->play({"wait 4"});
  const int before = run->board().rules().moveLeft();
  run->play({"send plusExtraMoves", "wait 2.5"});
  EXPECT_EQ(run->board().rules().moveLeft(), before + 7);
  EXPECT_EQ(run->popup(), "") << "the player goes on";
  EXPECT_TRUE(CostumeManager::current()->hasPerkToShow()) << "the map tells of it";
}

TEST_F(CostumesInGame, OpenTheBoxEarlier) {
  start("2_5", R"({"id": "extra_coin", "type": "MysteryBox", "cooldown": 3})");
  wear("torero");
  auto& box = *VideoAdMysteryBoxManager::current();
  const LevelDef& hard = *run->board().level();
  const auto energy = [] { return CostumeManager::current()->energy().amountEnergy(); };
  CostumeManager::current()->levelWon(hard, 0, 1);
  EXPECT_EQ(energy(), 100) << "it can be opened anyway";
  box.setLastRedeemedTimeStamp(TimeFormat::timestamp(run->engine->clock));
  const int wait = box.getTimeLeft();
  CostumeManager::current()->levelWon(hard, 0, 1);
  EXPECT_EQ(wait - box.getTimeLeft(), 3 * 3600);
  EXPECT_EQ(energy(), 90);
}

// What the configs of tower and season promise can be given.
TEST_F(CostumesInGame, LieInTheTowerAndAtTheEndOfTheSeason) {
  start("1_12");
  RewardsManager& rewards = *run->singleton().rewardManager();
  const rt::Value& tower = ModelManager::instance().data(ModelManager::MYSTERY_TOWER_CONFIG);
  rt::Value::List found = {tower["finalFloorReward"]};
  for (const auto& [floor, golden] : tower["goldenFloors"].members()) found.push_back(golden["reward"]);
  rt::Value pool = rt::Value::object();
  for (const rt::Value& reward : found)
    if (reward.has("rewardType")) pool.set(reward["rewardName"].text(), reward);
  EXPECT_EQ(pool.size(), 4u);
  rewards.claimRewards({"tower", 1}, rewards.generateRewardsArray(pool), "tower");
  EXPECT_TRUE(CostumeManager::current()->getCostume(tower["costume"].text())->isComplete());
  for (const rt::Value& each :
       ModelManager::instance().data(ModelManager::SEASON_PASS_CONFIG)["rewards"].items())
    EXPECT_EQ(rewards.generateRewardsArray(SeasonReward(each, 0, {}).rewardObject()).size(), 1u)
        << each["rewardName"].text();
}

// Where energy isn't shared yet, a part that comes again charges its costume.
TEST_F(CostumesInGame, AreToldOfOnTheMap) {
  start("1_12");
  CostumeManager& costumes = *CostumeManager::current();
  costumes.energy().init(50);
  run->play({"send exitGame", "wait 4"});
  for (const auto& [popup, charges] : {std::pair("CostumeWinPopUp", ""), {"CostumeRepeatPartPopUp", "+2"}}) {
    costumes.give("torero_1");
    run->play({"send mapReady2", "wait 1"});
    EXPECT_EQ(run->popup(), popup);
    const auto* text = dynamic_cast<rt::TextField*>(run->engine->stage->find("_chargeAmount"));
    EXPECT_EQ(text ? text->text() : "", charges);
    run->play({"key BACK", "wait 1"});
  }
}

// The map says once that there is no energy left, and sells it.
TEST_F(CostumesInGame, RestWithoutEnergy) {
  start("1_12");
  wear("torero");
  CostumeManager& costumes = *CostumeManager::current();
  costumes.setLastEarnedSeen();
  run->singleton().user()->setLollipops(100);
  run->singleton().grantLedger()->exchange(rt::Value::object({{"global_energy", -95}}));
  run->play({"send exitGame", "wait 4"});
  EXPECT_EQ(run->popup(), "CostumeNoChargePopup");
  run->play({"tap _buyBtn", "wait 1.5"});
  EXPECT_EQ(run->popup(), "GlobalEnergyNeedMoreEnergyPopUp");
  run->play({"tap _chargeWithCoinsButton", "wait 2"});
  EXPECT_EQ(costumes.energy().amountEnergy(), 100);
  EXPECT_EQ(run->singleton().user()->lollipops(), 81);
  EXPECT_EQ(run->popup(), "");

  run->singleton().grantLedger()->exchange(rt::Value::object({{"global_energy", -95}}));
  rt::make<GlobalEnergyNeedMoreEnergyPopUp>()->displayPopUp();
  run->play({"wait 1", "clock +14400", "wait 2", "tap _chargeWithCoinsButton", "wait 2"});
  EXPECT_EQ(costumes.energy().amountEnergy(), 100);
  EXPECT_EQ(run->singleton().user()->lollipops(), 72) << "time has brought half of it";

  // Also while the player is away for coins.
  run->singleton().grantLedger()->exchange(rt::Value::object({{"global_energy", -95}}));
  run->singleton().user()->setLollipops(0);
  rt::make<GlobalEnergyNeedMoreEnergyPopUp>()->displayPopUp();
  run->play({"wait 1", "tap _chargeWithCoinsButton", "wait 1", "clock +14400", "wait 2"});
  run->singleton().user()->setLollipops(72);
  run->singleton().purchaseFlowManager()->finish();
  EXPECT_EQ(costumes.energy().amountEnergy(), 100);
  EXPECT_EQ(run->singleton().user()->lollipops(), 63);
}

}  // namespace
}  // namespace match
