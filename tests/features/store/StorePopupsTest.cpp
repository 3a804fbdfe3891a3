// Players in the store: what they see from the first tap on a thing to its place in their bag.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "config/ModelManager.h"

#include "features/store/StoreManager.h"
#include "features/store/TestPurchaseService.h"
#include "features/store/popups/PackTile.h"
#include "features/store/popups/StoreRowAlt.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {
namespace {

using Outcome = TestPurchaseService::Outcome;

struct StorePopupsTest : testing::Test {
  explicit StorePopupsTest(const std::string& level = "1_1") : run(folder.path(), level) {
    run.play({"send exitGame", "wait 2"});
    run.bus().on(NotificationType::PURCHASE_COMPLETE, *run.app,
                 [this](rt::Event& event) { told += event.data().boolean() ? "bought " : "left "; });
  }
  ~StorePopupsTest() override { GameConfig::NEW_STORE_POPUP_ENABLED = true; }

  int coins() const { return run.singleton().user()->lollipops(); }
  // More of them than the player can pay.
  void order(int more = 1) const {
    const auto item = run.singleton().storeManager()->getStoreItem(StoreManager::BOOSTER, "color_breaker");
    item->amount = more;
    item->amount += coins() / item->cost();
    run.bus().dispatchEventWith(NotificationType::PURCHASE_ITEM, false, item);
    run.play({"wait 1", "tap purchase_button", "wait 1"});
  }

  rt::TestFolder folder;
  RunningGame run;
  std::string told;
};

// The way is open up to level 17.
struct StoreAtLevel17 : StorePopupsTest {
  StoreAtLevel17() : StorePopupsTest("2_2") {}
};

TEST_F(StorePopupsTest, LeadFromTheWishThroughThePaymentToTheThing) {
  for (const bool isNew : {true, false}) {
    GameConfig::NEW_STORE_POPUP_ENABLED = isNew;
    told.clear();
    const int before = coins();
    // Nobody is thanked twice.
    run.singleton().purchaseService().outcome = isNew ? Outcome::TWICE : Outcome::PAID;
    order();
    EXPECT_EQ(RunningGame::popup(), isNew ? "StorePopupAlt" : "StorePopUp");
    rt::Value click;
    UiKit::instance().track = [&](std::string_view, const rt::Value& data) { click = data; };
    run.play({"tap _buyButton"});
    UiKit::instance().track = {};
    EXPECT_NE(click["click_cd"].text(), "");
    EXPECT_EQ(click["product_sku"].text(), isNew ? "" : "com.orvo.velloran." + click["click_cd"].text());
    run.play({"wait 0.7"});
    EXPECT_EQ(RunningGame::popup(), "RequestPurchasePopup");
    run.play({"wait 2"});
    EXPECT_EQ(RunningGame::popup(), "DynamicPopUp");
    run.play({"tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "");
    EXPECT_EQ(told, "bought ");
    EXPECT_NE(coins(), before);
  }
}

TEST_F(StorePopupsTest, TellHowElseItEnds) {
  const int before = coins();
  // However it is left, it's told once.
  for (const char* way : {"tap _exitButton", "key BACK", "send closePopups"}) {
    told.clear();
    order();
    run.play({way, "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "") << way;
    EXPECT_EQ(told, "left ") << way;
  }
  const struct {
    Outcome outcome;
    const char* wait;
    const char* popup;
  } ends[] = {{Outcome::REFUSED, "wait 2", "DynamicPopUp"},
              {Outcome::NEVER, "wait 14", "RequestPurchasePopup"},
              {Outcome::NEVER, "wait 18", "NetworkUnavailablePopup"}};
  for (const auto& end : ends) {
    told.clear();
    run.singleton().purchaseService().outcome = end.outcome;
    order();
    run.play({"tap _buyButton", "wait 0.5", end.wait});
    EXPECT_EQ(RunningGame::popup(), end.popup) << end.wait;
    run.play({"send closePopups", "wait 6", "send closePopups", "wait 1"});
    EXPECT_EQ(told, "left ") << end.wait;
  }
  EXPECT_EQ(coins(), before);
}

// Its coins buy what the player has come for meanwhile.
TEST_F(StoreAtLevel17, SaysFromWhichLevelOnABoosterIsOfUse) {
  const struct {
    std::string_view kind, booster;
    const char* says;
  } cases[] = {{StoreManager::BOOSTER, "single_block_breaker", ""},
               {StoreManager::BOOSTER, "whip_breaker", "From level 19"},
               {StoreManager::PREGAME_BOOSTER, "rainbow", ""},
               {StoreManager::PREGAME_BOOSTER, "generic_bomb_breaker", "From level 18"}};
  for (const auto& [kind, booster, says] : cases) {
    run.bus().dispatchEventWith(NotificationType::PURCHASE_ITEM, false,
                                run.singleton().storeManager()->getStoreItem(kind, booster));
    run.play({"wait 1"});
    const auto* hint = dynamic_cast<rt::TextField*>(run.engine->stage->find("purchase_hint"));
    ASSERT_TRUE(hint) << booster;
    const size_t end = hint->text().find('\n');
    EXPECT_EQ(end == std::string::npos ? "" : hint->text().substr(end + 1), says) << booster;
    run.play({"send closePopups", "wait 1"});
  }
}

TEST_F(StorePopupsTest, GoWhenALatePaymentHasBoughtTheThing) {
  for (const bool isEnough : {false, true}) {
    told.clear();
    run.singleton().purchaseService().outcome = Outcome::LATE;
    run.singleton().questions().openCoinStore(0);
    run.play({"wait 1", "tap _buyButton", "wait 20", "send closePopups", "wait 1"});
    order(isEnough ? 1 : 7);
    EXPECT_EQ(RunningGame::popup(), "StorePopupAlt");
    run.play({"wait 45"});
    EXPECT_EQ(told, isEnough ? "bought " : "");
    EXPECT_EQ(RunningGame::popup(), "DynamicPopUp");
    run.play({"tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), isEnough ? "" : "StorePopupAlt");
    if (isEnough) continue;
    // The player goes on choosing.
    run.singleton().purchaseService().outcome = Outcome::PAID;
    run.play({"tap _buyButton", "wait 3", "tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(told, "bought ");
  }
}

TEST_F(StorePopupsTest, AskForOnePaymentHoweverManyAreOpen) {
  int asked = 0;
  run.singleton().purchaseService().on(PurchaseService::REQUESTED, *run.app, [&](rt::Event&) { ++asked; });
  for (int i = 0; i < 2; ++i) {
    run.singleton().questions().openCoinStore(0);
    run.driver->wait(1);
  }
  const rt::Point place = run.engine->stage->find("_buyButton")->bounds(nullptr).centre();
  run.play({rt::join("tap ", place.x, ' ', place.y), "wait 3"});
  EXPECT_EQ(asked, 1);
}

TEST_F(StorePopupsTest, HaveAllThatTheCatalogueSellsForMoney) {
  const StoreManager& store = *run.singleton().storeManager();
  for (const rt::Value& pack : ModelManager::instance().data(ModelManager::STORE_CONFIG).items()) {
    const std::string& sku = pack["sku"].text();
    EXPECT_TRUE(sku.empty() || store.getStoreObjectByTypeSku(pack["type"].text(), sku)) << sku;
  }
}

TEST_F(StorePopupsTest, OfferWhatIsThereForSomeTimeOnceInARun) {
  run.singleton().gsUser()->ftueComplete();
  run.singleton().lifeManager()->infiniteWipe();
  ObjectDefDictionary& config = *ModelManager::instance().getModel(ModelManager::STORE_TIER_CONFIG);
  const rt::Value before = config.objects();
  const auto offerFor = [&](int seconds) {
    const double now = static_cast<double>(run.engine->clock.epochMilliseconds()) / 1000;
    rt::Value tiers = before.clone();
    tiers.set("specialBundleReplacement",
              rt::Value::list({rt::Value::object({{"sku", "com.orvo.velloran.bundleTier3"},
                                                  {"startTime", 1},
                                                  {"endTime", now + seconds},
                                                  {"minLevel", 0},
                                                  {"maxLevel", 9999}})}));
    config.setObjects(tiers);
    run.singleton().storeManager()->storeTier().refresh();
    run.play({"send mapReady2", "wait 1"});
  };
  offerFor(-10);
  EXPECT_EQ(RunningGame::popup(), "");
  offerFor(5);
  EXPECT_EQ(RunningGame::popup(), "SpecialOfferPopup");
  run.play({"wait 6"});
  EXPECT_EQ(RunningGame::popup(), "") << "its time is over";
  offerFor(60);
  EXPECT_EQ(RunningGame::popup(), "");
  config.setObjects(before);
}

TEST_F(StorePopupsTest, ShowEverythingToWhoeverAsksForMore) {
  run.singleton().questions().openCoinStore(0);
  run.play({"wait 1", "tap _moreButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "StorePopupAlt");
  // It stays so when the device is turned.
  run.play({"resize 768 1024", "wait 1"});
  EXPECT_FALSE(run.engine->stage->find("_bottomPart")->isVisible());
  run.play({"swipe 320 800 320 300", "wait 1", "tap _exitButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(StorePopupsTest, PromiseNothingThatAPackDoesNotHold) {
  run.singleton().user()->setUnlockedLevel("2_1");
  rt::Value(ModelManager::instance().data(ModelManager::GAME_CONFIG)).set("infinitePurchasable", 1);
  AbstractStoreObject& pack =
      *run.singleton().storeManager()->getStoreObjectBySku("com.orvo.velloran.currencyTier1");
  pack.includes_bonus = 1;
  for (const bool isFull : {false, true}) {
    // As a promotion fills it.
    if (isFull) pack.data.set("coins", 50);
    run.singleton().questions().openCoinStore(0);
    run.driver->wait(1);
    EXPECT_EQ(run.engine->stage->find("_infiniteLivesBonus")->isVisible(), !isFull);
    EXPECT_EQ(run.singleton().storeManager()->contentsOf(pack).size(), isFull ? 1u : 2u);
    run.play({"tap _exitButton", "wait 1"});
  }
}

TEST_F(StorePopupsTest, TellHowLongThingsLast) {
  const struct {
    const char* thing;
    int seconds;
    const char* text;
  } things[] = {{"unlimited_bomb", 900, "15 min"},
                {"unlimited_bomb", 3600, "60 min"},
                {"unlimited_bomb", 5400, "1 h"},
                {"infinite_global_energy", 1800, "30 min"},
                {"infinite_global_energy", 3601, "1 h 0 min"},
                {"infinite_global_energy", 5400, "1 h 30 min"}};
  StoreObjectDef pack;
  for (const auto& thing : things) {
    pack.data = rt::Value::object({{thing.thing, thing.seconds}});
    ASSERT_EQ(PackTile::of(pack).size(), 1u);
    EXPECT_EQ(PackTile::of(pack).front().amount, thing.text) << thing.thing << ' ' << thing.seconds;
  }
  // Those that come with a pack of coins.
  run.singleton().questions().bonusLivesTime.answer(*run.app, [](int tier) { return tier * 1800; });
  AbstractStoreObject& coins =
      *run.singleton().storeManager()->getStoreObjectBySku("com.orvo.velloran.currencyTier1");
  coins.includes_bonus = 1;
  for (const auto& [tier, text] : {std::pair(1, "0.5 h"), {3, "1.5 h"}, {4, "2 h"}}) {
    coins.bonus_tier = tier;
    const auto row = rt::make<StoreRowAlt>(rt::Ref<AbstractStoreObject>(&coins));
    EXPECT_EQ(dynamic_cast<rt::TextField*>(row->find("_hourText"))->text(), text);
  }
}

// In the plain store, also where the catalogue doesn't say it.
TEST_F(StorePopupsTest, PointOutWhatMostTakeAndWhatIsTheBestBuy) {
  AbstractStoreObject& pack =
      *run.singleton().storeManager()->getStoreObjectBySku("com.orvo.velloran.currencyTier1");
  const auto dealOf = [&](int amount, bool isPlain) {
    pack.amount = amount;
    const auto row = rt::make<StoreRowAlt>(rt::Ref<AbstractStoreObject>(&pack), isPlain);
    std::string shown;
    for (const char* deal : {"popular", "best"})
      if (row->find(deal)->isVisible()) shown += deal;
    return shown;
  };
  EXPECT_EQ(dealOf(275, true), "popular");
  EXPECT_EQ(dealOf(3125, true), "best");
  EXPECT_EQ(dealOf(2400, true) + dealOf(50, true) + dealOf(275, false), "");
}

}  // namespace
}  // namespace match
