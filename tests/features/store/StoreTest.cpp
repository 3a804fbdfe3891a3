// What is for sale, to whom, at which price; and the way from too few coins to the thing itself.

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/store/CurrencyUtil.h"
#include "features/store/StoreFixture.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using Outcome = TestPurchaseService::Outcome;
using rt::Value;

struct CoinStoreTest : StoreFixture {
  CoinStoreTest() {
    open();
    user->setLollipops(0);
    questions.openCoinStore.answer(*bus, [this](int coins) { missing = coins; });
    questions.showNoNetwork.answer(*bus, [this] { missing = -1; });
    bus->on(NotificationType::PURCHASE_COMPLETE, *bus,
            [this](rt::Event& event) { heard += event.data().boolean() ? "bought " : "left "; });
  }

  int missing = 0;
  std::string heard;
};

// From the tap on the thing to its use there is one choice: the pack.
TEST_F(CoinStoreTest, TheWayToAThingLeadsThroughTheStoreAndEndsThere) {
  const struct {
    Outcome outcome;
    bool isOnline;
    const char* heard;
    int missing, coins, breakers;  // after two minutes
  } roads[] = {{Outcome::PAID, true, "bought ", 14, 10 + 50 - 24, 2},
               {Outcome::TWICE, true, "bought ", 14, 10 + 50 - 24, 2},
               {Outcome::REFUSED, true, "left ", 14, 10, 0},
               {Outcome::CANCELLED, true, "left ", 14, 10, 0},
               {Outcome::NEVER, true, "left ", 14, 10, 0},
               // Nobody buys unasked what was wanted a minute ago.
               {Outcome::LATE, true, "left ", 14, 10 + 50, 0},
               // The next tap asks again.
               {Outcome::PAID, false, "", -1, 10, 0}};
  for (const auto& road : roads) {
    heard.clear();
    missing = 0;
    user->setLollipops(10);
    boosters->setBoosters(Value::object(), Value::object());
    isOnline = road.isOnline;
    service->outcome = road.outcome;
    EXPECT_EQ(questions.coinPrice("booster", "row_breaker", 2), 24);
    bus->dispatchEventWith(NotificationType::PURCHASE_ITEM_CONFIRM, false,
                           Value::object({{"type", "booster"}, {"name", "row_breaker"}, {"amount", 2}}));
    EXPECT_EQ(missing, road.missing);
    const StoreTierDef::Tier tier = store->storeTier().getConditionalTier("", missing);
    if (isOnline) store->getStoreObjectBySku(tier.currencies.front())->requestPayment();
    wait(120);
    EXPECT_EQ(heard, road.heard);
    EXPECT_EQ(user->lollipops(), road.coins);
    EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), road.breakers);
  }
}

TEST_F(CoinStoreTest, APurchaseThatWasLeftNeverComesBack) {
  const StoreManager::Item whip = store->getStoreItem("booster", "whip_breaker");
  const Value order =
      Value::object({{"storeItemType", "booster"}, {"storeItemID", "whip_breaker"}, {"amount", 10}});
  bus->dispatchEventWith(NotificationType::PMV2_REQUEST_PURCHASE, false, order);
  EXPECT_EQ(missing, 150);
  bus->dispatchEventWith(NotificationType::PURCHASE_ITEM_EXIT_FLOW);
  user->setLollipops(1000);
  wait(2);
  EXPECT_EQ(user->lollipops(), 1000);
  EXPECT_EQ(whip->amount, 1);
  EXPECT_EQ(questions.coinPrice("booster", "whip_breaker", 10), 150);
  EXPECT_EQ(questions.itemForSale("booster", "whip_breaker").instance<AbstractStoreObject>(), whip.get());
  bus->dispatchEventWith(NotificationType::PMV2_REQUEST_PURCHASE, false, order);
  EXPECT_EQ(user->lollipops(), 850);
  EXPECT_EQ(boosters->getBooster("booster", "whip_breaker"), 10);
  missing = 0;
  boosters->addBooster("booster", "whip_breaker", 989);
  user->setLollipops(0);
  EXPECT_FALSE(whip->buy());
  bus->dispatchEventWith(NotificationType::PURCHASE_ITEM_CONFIRM, false, whip);
  EXPECT_EQ(missing, 0) << "nobody buys coins for what they have no room for";
}

TEST_F(CoinStoreTest, ThingsCostWhatTheStoreSays) {
  std::string level;
  for (const NotificationType::Name event : {NotificationType::CONTINUED, NotificationType::KEEP_PLAYING})
    bus->on(event, *bus, [&level, event](rt::Event&) { level += std::string(event) + ' '; });
  const struct {
    const char *type, *name;
    int price, costOverride;
  } things[] = {{"booster", "row_breaker", 12, 0},
                {"booster", "row_breaker", 7, 7},
                {"pregame_booster", "rainbow", 15, 0},
                {"postgame_booster", "keep_playing_3", 20, 0}};
  for (const auto& thing : things) {
    const StoreManager::Item item = store->getStoreItem(thing.type, thing.name);
    ASSERT_TRUE(item) << thing.name;
    user->setLollipops(thing.price - 1);
    EXPECT_FALSE(item->buy({}, thing.costOverride));
    EXPECT_EQ(user->lollipops(), thing.price - 1);
    user->setLollipops(100);
    EXPECT_TRUE(item->buy({}, thing.costOverride));
    EXPECT_EQ(user->lollipops(), 100 - thing.price) << thing.name;
  }
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 2);
  EXPECT_EQ(level, "continued keepPlaying1 ");
  // What costs money is for coins only when somebody names a price.
  const StoreManager::Item pack = store->getStoreItem("bundle", "bundleTier1");
  for (const auto& [coins, price, left] : {std::tuple(29, 30, 29), {100, 0, 100}, {100, 30, 100 - 30 + 80}}) {
    user->setLollipops(coins);
    EXPECT_EQ(pack->buy({}, price), left != coins) << price;
    EXPECT_EQ(user->lollipops(), left) << price;
    user->setLollipops(coins);
    if (coins > price) flow->simplePurchase(pack, price);
    EXPECT_EQ(user->lollipops(), left) << price;
  }
  EXPECT_FALSE(store->getStoreItem("life")) << "nobody keeps lives here";
  StoreManager::Item offer = store->getStoreItem("postgame_booster", "keep_playing_1");
  offer->variations = Value::object({{"numFails", Value::list({10, 0, 30})}});
  const std::pair<int, int> prices[] = {{1, 10}, {2, 30}, {3, 30}, {5, 30}, {0, 30}};
  for (const auto& [fails, price] : prices) {
    offer->setCurrentVariation(fails);
    EXPECT_EQ(offer->currentVariation, price) << fails;
  }
}

TEST_F(CoinStoreTest, ASaleHasItsOwnCoinsAndNoOthers) {
  const StoreManager::Item pack = store->getStoreObjectBySku("com.orvo.velloran.currencyTier3");
  const Value item = Value::object({{"type", "coins"}, {"amount", 100}});
  for (const int coins : {900, 0}) {
    Value sale = Value::object({{"items", Value::list({item})}});
    if (coins > 0) sale.set("coins", coins);
    store->setupCustomStoreObjectFromCRMData(*pack, sale);
    const int sold = coins > 0 ? coins : 100;
    EXPECT_EQ(store->contentsOf(*pack)["coins"], sold);
    EXPECT_EQ(pack->amount, sold) << "as the analysts hear it";
  }
}

// A server may misspell a thing, and somebody would pay for it.
TEST_F(CoinStoreTest, NothingIsSoldThatTheGameDoesNotHave) {
  bool hasRoom = true;
  for (const char* kind : {"costume", "glazepass", "infinite_global_energy", "unlimited_lives"})
    ledger->join(kind, {[&](std::string_view, double) { return hasRoom ? Value(1) : Value(); },
                        {},
                        {},
                        [](std::string_view name) { return name != "torrero"; }});
  const struct {
    const char *pack, *sale;
    bool isSold;
  } sales[] = {
      {"currencyTier3", R"({"coins": 900, "items": [{"type": "row_breaker", "amount": 3}]})", true},
      {"currencyTier3", R"({"coins": 900, "items": [{"type": "row_braker", "amount": 3}]})", false},
      {"currencyTier3", R"({"items": [{"type": "rainbow", "amount": 1}, {"type": "coin", "amount": 9}]})",
       false},
      {"currencyTier3", R"({"coins": "900", "items": [{"type": "rainbow", "amount": 1}]})", false},
      {"currencyTier3", R"({"coin": 900})", false},
      {"bundleTier1", R"({"items": [{"type": "unlimited_lives", "amount": 0.5}]})", true},
      {"bundleTier1",
       R"({"items": [{"subtype": "coins", "amount": 9}, {"powerup": "rainbow", "amount": 1}]})", true},
      {"bundleTier1", R"({"items": [{"type": "costume_torero"}, {"type": "unlimited_bomb", "amount": 60}]})",
       true},
      {"bundleTier1", R"({"items": [{"type": "costume_torrero"}]})", false},
      // What else the pack holds stays in it.
      {"glazepass", "{}", true},
      {"bundleCostume", R"({"coins": 100})", true}};
  for (const auto& [name, sale, isSold] : sales) {
    const StoreManager::Item pack = store->getStoreObjectBySku(std::string("com.orvo.velloran.") + name);
    EXPECT_EQ(store->canSell(*pack, rt::parseJson(sale)), isSold) << name << ' ' << sale;
  }
  hasRoom = false;
  const StoreManager::Item pass = store->getStoreObjectBySku("com.orvo.velloran.glazepass");
  EXPECT_FALSE(store->canSell(*pass, rt::parseJson(R"({"coins": 100})"))) << "the player has it";

  // The same holds for the catalogue. What was paid is given all the same.
  const StoreManager::Item pack = store->getStoreObjectBySku("com.orvo.velloran.bundleTier1");
  for (const auto& [data, isSold] :
       {std::pair(R"({"coins": 80, "boosters": {"row_braker": 1}})", false),
        {R"({"coin": 80})", false},
        {R"({"boosters": {"rainbow": 1}, "pregame_boosters": {"rainbow": 1}})", true}}) {
    pack->data = rt::parseJson(data);
    EXPECT_EQ(static_cast<bool>(store->getStoreObjectByTypeSku("bundle", pack->sku)), isSold) << data;
  }
  pack->data = rt::parseJson(R"({"coins": 80, "boosters": {"row_braker": 1}})");
  pack->requestPayment();
  wait(2);
  EXPECT_EQ(user->lollipops(), 80);
  EXPECT_EQ(boosters->getBooster("booster", "row_braker"), 1) << "a later release may know it";
}

// It's worn, not counted.
TEST_F(CoinStoreTest, APackMayHoldTheMedal) {
  const Value medal = Value::object({{"pregame_booster:medal_of_everlasting_life", 1}});
  int awarded = 0;
  const bool isOn = std::exchange(GameConfig::MEDAL_OF_EVERLASTING_LIFE, true);
  EXPECT_FALSE(ledger->pay("purchase/1", medal));
  questions.awardMedal.answer(*bus, [&] { ++awarded; });
  EXPECT_TRUE(ledger->pay("purchase/2", medal));
  EXPECT_EQ(awarded, 1);
  EXPECT_EQ(boosters->getBooster("pregame_booster", "medal_of_everlasting_life"), 0);
  GameConfig::MEDAL_OF_EVERLASTING_LIFE = isOn;
}

TEST_F(CoinStoreTest, SomeThingsBringUnlimitedLivesBesides) {
  const StoreManager::Item whip = store->getStoreItem("booster", "whip_breaker");
  whip->includes_bonus = 1;
  whip->bonus_tier = 2;
  EXPECT_EQ(store->contentsOf(*whip).size(), 1U) << "not while the player can't get them";
  questions.bonusLivesTime.answer(*bus, [](int tier) { return tier * 3600; });
  EXPECT_EQ(store->contentsOf(*whip)["unlimited_lives:tier2"], 7200);
  // Those of the pack itself run on into them.
  const StoreManager::Item pack = store->getStoreObjectBySku("com.orvo.velloran.bundleTier3");
  pack->includes_bonus = pack->bonus_tier = 1;
  EXPECT_EQ(store->contentsOf(*pack)["unlimited_lives:tier1"], 3 * 3600);
  EXPECT_FALSE(store->contentsOf(*pack).has("unlimited_lives:bought"));
}

TEST_F(CoinStoreTest, PricesAreReadAsTheyArePaid) {
  const StoreManager::Item pack = store->getStoreObjectBySku("com.orvo.velloran.currencyTier2");
  const auto shown = [&] { return CurrencyUtil::getFormatCurrency(*pack, store->purchases()); };
  EXPECT_EQ(shown(), "$4.99");
  const struct {
    const char *currency, *symbol, *price, *text, *number;
  } formats[] = {{"USD", "$", "1,234.50", "$1,234.50", "1,234.50"},
                 {"EUR", "", "5,49 €", "5,49 €", "5,49"},
                 {"BRL", "R$", " 1.234,56", "R$ 1.234,56", "1.234,56"},
                 {"CHF", "Fr.", " 5.90", "Fr. 5.90", "5.90"},
                 {"JPY", "¥", "800", "¥800", "800"},
                 {"EGP", "E£", " ١٬٢٣٤٫٥٠", "E£ 1,234.50", "1,234.50"},
                 {"SEK", "", "59,00 kr", "59,00 kr", "59,00"}};
  for (const auto& format : formats) {
    service->products[pack->sku] = {pack->sku, format.currency, format.symbol, format.price};
    EXPECT_EQ(shown(), format.text);
    EXPECT_EQ(CurrencyUtil::stripCurrencySymbol(shown()), format.number);
    EXPECT_TRUE(CurrencyUtil::hasLocalizedPrice(format.currency));
  }
  EXPECT_EQ(CurrencyUtil::getCountryCurrencyCode("US"), "USD");
  EXPECT_EQ(CurrencyUtil::getCountryCurrencyCode("XX"), "");
  StoreObjectDef dear;
  dear.amount = 1;
  dear.price_per_unit = 1234567.899;
  EXPECT_EQ(CurrencyUtil::getFormatCurrency(dear, *service), "$1,234,567.90");
  // A price that a calculation has bent would show at once.
  for (const char* sku :
       {"currencyTier1", "currencyTier3", "currencyTier4", "currencyTier5", "currencyTier6",
        "currencyPassTier1", "currencyPassTier2", "currencyPassTier3", "currencyPassTier4"}) {
    const StoreManager::Item coins = store->getStoreObjectBySku(std::string("com.orvo.velloran.") + sku);
    ASSERT_TRUE(coins) << sku;
    EXPECT_TRUE(CurrencyUtil::getFormatCurrency(*coins, *service).ends_with("9.99") ||
                CurrencyUtil::getFormatCurrency(*coins, *service) == "$0.99")
        << CurrencyUtil::getFormatCurrency(*coins, *service);
  }
}

TEST_F(CoinStoreTest, TheStoreRisesWithItsPlayer) {
  const auto smallest = [this](const char* bought, int need) {
    const std::string sku = *bought ? std::string("com.orvo.velloran.") + bought : "";
    const StoreTierDef::Tier tier = store->storeTier().getConditionalTier(sku, need);
    return store->getStoreObjectByTypeSku("currency", tier.currencies.front())->amount;
  };
  const struct {
    const char* bought;
    int need, coins;
  } players[] = {{"", 0, 50},
                 {"", 51, 280},
                 {"", 300, 600},
                 {"", 9000, 1300},
                 {"currencyTier1", 0, 50},
                 {"currencyTier2", 0, 280},
                 {"currencyTier3", 0, 600},
                 {"currencyTier5", 0, 1300},
                 {"bundleTier3", 0, 600},
                 {"gone", 0, 50}};
  for (const auto& player : players)
    EXPECT_EQ(smallest(player.bought, player.need), player.coins) << player.bought << ' ' << player.need;

  // The dearest purchase counts, but only what a shelf lists.
  for (const char* bought : {"currencyTier3", "glazepass", "bundleCostume", "currencyTier1"}) {
    service->request(std::string("com.orvo.velloran.") + bought);
    wait(2);
    EXPECT_EQ(store->lastPurchasedSku(), "com.orvo.velloran.currencyTier3") << bought;
  }

  questions.isSeasonPassOffered.answer(*bus, [] { return true; });
  const StoreTierDef::Tier withPass = store->storeTier().getConditionalTier();
  EXPECT_EQ(withPass.currencies, std::vector<std::string>{"com.orvo.velloran.currencyPassTier1"});
  EXPECT_EQ(withPass.bundles.front(), "com.orvo.velloran.bundlePassTier1");

  // Everything that the tiers name is in the catalogue, and each of its products is known only once.
  const StoreTierDef& tiers = store->storeTier();
  std::vector<StoreTierDef::Tier> all = tiers.tiers();
  all.push_back(tiers.extend());
  for (const StoreTierDef::Tier& tier : all)
    for (const auto* skus : {&tier.bundles, &tier.currencies})
      for (const std::string& sku : *skus) EXPECT_TRUE(store->checkSKUExists(sku)) << sku;
}

TEST_F(CoinStoreTest, ABundleOfSomeWeeksTakesTheFirstPlace) {
  Value config = BootstrapConfig(system->content).getParsedObject("storeTierConfig").clone();
  const int now = static_cast<int>(clock.epochMilliseconds() / 1000);
  const Value special = Value::object({{"sku", "com.orvo.velloran.bundleTier6"},
                                       {"startTime", now},
                                       {"endTime", now + 10},
                                       {"minLevel", 0},
                                       {"maxLevel", 1},
                                       {"lastPurchasedSku", "com.orvo.velloran.bundleTier3"}});
  Value(config["data"]).set("specialBundleReplacement", Value::list({special}));
  JSONParser::store("storeTierConfig", config);
  bus->dispatchEventWith(NotificationType::GS_CONFIG_CHANGE);
  const auto first = [this] { return store->storeTier().extend().bundles.front(); };
  EXPECT_EQ(first(), "com.orvo.velloran.bundleTier1") << "it begins in a second";
  pass(1);
  EXPECT_EQ(first(), "com.orvo.velloran.bundleTier6");
  EXPECT_EQ(store->storeTier().getConditionalTier("com.orvo.velloran.bundleTier6").currencies.front(),
            "com.orvo.velloran.currencyTier3");
  EXPECT_EQ(store->storeTier().translateToSkuWithSameValue(""), "com.orvo.velloran.bundleTier3");
  pass(10);
  EXPECT_EQ(first(), "com.orvo.velloran.bundleTier1");
}

}  // namespace
}  // namespace match
