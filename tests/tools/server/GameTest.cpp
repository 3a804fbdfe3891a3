// The whole game with a server next door.

#include "features/dailyRewards/DailyRewardManager.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/promotions/CustomerRelationshipEvent.h"
#include "features/rewards/GrantLedger.h"
#include "features/screens/UIManager.h"
#include "features/settings/HowToPlayPopup.h"
#include "features/social/FriendsFile.h"
#include "features/store/StoreManager.h"
#include "features/store/TestPurchaseService.h"
#include "gs/GS.h"
#include "gs/services/PromotionServices.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Container.h"
#include "runtime/system/Links.h"
#include "server/door/HttpDoor.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// A picture of one colour, so many pixels wide and high.
std::string picture(int width, int height, uint8_t red) {
  rt::Bitmap bitmap(width, height);
  for (size_t i = 0; i < bitmap.pixels.size(); i += 4) bitmap.pixels[i] = red, bitmap.pixels[i + 3] = 255;
  return bitmap.png();
}

struct Neighbours : testing::Test {
  Neighbours() {
    clock.hold();
    door.open();
    url = door.url();
  }
  void start(std::string_view address, const char* level = "", const std::string& phone = {}) {
    run = nullptr;
    BuildConfig build = phone == "web" ? BuildConfig::createReleaseWebBuildConfig() : RunningGame::UNTAUGHT;
    build.TUTORIAL_ENABLED = build.CONSENT_ENABLED = false;
    build.SERVER = address;
    run = std::make_unique<RunningGame>(folder.path(), level, 7, "", build, phone);
    GameConfig::DAILY_REWARDS_ENABLED = true;
    run->play({"wait 1"});
  }
  // A player who is no beginner, and whom nothing but promotions meets there.
  void startOnMap() {
    start(url, "2_3");
    run->singleton().gsUser()->ftueComplete();
    GameConfig::DAILY_REWARDS_ENABLED = false;
    run->play({"send exitGame", "wait 4"});
  }
  void startInBrowser() {
    FriendsFile::open("tools/server/world/friends.json");
    server->write("friends.json", rt::writeJson(FriendsFile::current()->file));
    server->finish();
    start(url, "", "web");
    run->play({"wait 5", "tap _genericButton", "wait 4"});
  }
  // Each POPUP has "ok" on its left and "close" on its right.
  void offer(std::string offers) const {
    const std::string popup = R"({"width": 400, "height": 200, "assets": [
      {"type": "btn", "id": "ok", "url": "ok.png"}, {"type": "btn", "id": "close", "url": "ok.png", "x": 300}]})";
    for (size_t at; (at = offers.find("POPUP")) != std::string::npos;) offers.replace(at, 5, popup);
    server->write("promotions/ok.png", picture(60, 60, 90));
    server->write("promotions.json", offers);
    server->finish();
  }
  // Into the middle of what a promotion of that type has in a corner of its popup: true when it's there.
  bool press(const std::string& type, double x = 30) const {
    auto* layer = dynamic_cast<rt::Container*>(run->engine->stage->find("promotion_" + type));
    if (!layer || !layer->isVisible()) return false;
    const rt::Point place = layer->childAt(layer->childCount() - 1)->localToGlobal({x, 30});
    run->play({rt::join("tap ", place.x, ' ', place.y), "wait 1"});
    return true;
  }
  // What "It's yours!" says; empty when it isn't there.
  std::string gifts() const {
    std::string all;
    for (int count = 1; count <= 6; ++count) {
      auto* group = dynamic_cast<rt::Container*>(run->engine->stage->find(rt::join("container_", count)));
      for (int i = 0; group && group->isVisible() && i < group->childCount(); ++i)
        all += dynamic_cast<rt::TextField&>(*dynamic_cast<rt::Container&>(*group->childAt(i)).find("text"))
                   .text() +
               '|';
    }
    return all;
  }
  int coins() const { return run->singleton().user()->lollipops(); }
  DailyRewardManager& days() const { return *run->singleton().dailyRewardManager(); }

  rt::TestFolder folder, world;
  rt::Clock clock;
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  server::HttpDoor door{*server};
  std::string url;
  std::unique_ptr<RunningGame> run;
};

// Its clock is months ahead of the one that tests have.
TEST_F(Neighbours, TheCalendarGoesOnWhenAServerTellsTheTime) {
  start("", "2_3");
  run->singleton().gsUser()->ftueComplete();
  days().endTutorial();
  days().cheatReset(3);
  ASSERT_TRUE(days().sendRewardsToUser());
  for (const int hours : {1, 24}) {
    clock.advance(hours * 3600);
    start(url);
    run->play({"tap _genericButton", "wait 6"});
    EXPECT_EQ(days().collectedRewards(), 4) << hours;
    EXPECT_EQ(days().canCollectDailyReward(), hours == 24);
    EXPECT_FALSE(days().isDailyRewardMissed());
  }
}

TEST_F(Neighbours, WhatWasPaidIsToldOnceWithTheStoresProof) {
  const std::string phone = world / "phone.json";
  std::filesystem::copy_file("tests/drive/phone.json", phone);
  start(url, "2_3", phone);
  run->singleton().purchaseService().vendorName = "test";
  run->singleton().storeManager()->getStoreObjectBySku("com.orvo.velloran.bundleTier1")->requestPayment();
  run->play({"wait 5"});
  start(url, "", phone);
  run->play({"wait 5"});
  server->finish();
  const std::string told = server->folder().read("revenue.jsonl").value_or("");
  EXPECT_EQ(std::count(told.begin(), told.end(), '\n'), 1) << told;
  EXPECT_NE(told.find("store_transaction_id"), std::string::npos);
}

// Which keeps nothing on the device: what was won is there again in another browser.
TEST_F(Neighbours, ABrowsersGameLiesWithTheServer) {
  startInBrowser();
  run->singleton().user()->setLollipops(coins() + 7);
  run->play({"wait 5"});
  const int before = coins();
  run = nullptr;
  for (const auto& entry : std::filesystem::directory_iterator(folder.path()))
    std::filesystem::remove_all(entry.path());
  start(url, "", "web");
  run->play({"wait 5"});
  if (!run->singleton().inited()) run->play({"tap _genericButton", "wait 4"});
  EXPECT_EQ(coins(), before);
  run = nullptr;
  TestPage::close();
  FriendsFile::close();
}

// Only the server keeps what was promised. And only the newest window saves there.
TEST_F(Neighbours, NobodyPaysInABrowserForWhatTheServerDoesntKnow) {
  startInBrowser();
  const TestPurchaseService& service = run->singleton().purchaseService();
  const int before = coins();
  const auto buy = [&] {
    StoreManager& store = *run->singleton().storeManager();
    const StoreManager::Item pack = store.getStoreObjectBySku("com.orvo.velloran.bundleTier1");
    store.setupCustomStoreObjectFromCRMData(*pack, rt::Value::object({{"coins", 900}}));
    pack->requestPayment();
  };
  const int port = door.port();
  door.close();
  buy();
  run->play({"wait 10"});
  EXPECT_EQ(RunningGame::popup(), "RequestPurchasePopup");
  run->play({"wait 10"});
  EXPECT_EQ(RunningGame::popup(), "NetworkUnavailablePopup");
  door.open(port);
  run->play({"send closePopups", "wait 10"});
  EXPECT_EQ(service.paidCount(), 0);
  buy();
  run->play({"wait 5"});
  EXPECT_EQ(service.paidCount(), 1);
  EXPECT_EQ(coins(), before + 900);

  run->play({"send closePopups", "wait 1"});
  const std::string me = "fb" + FriendsFile::current()->me;
  server->answer(server->loginInPage(me, ""), "sbs",
                 rt::Value::object({{"p", rt::Value::object({{"k", me}, {"V", 1}})}}));
  run->singleton().user()->setLollipops(5);
  run->play({"wait 3"});
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp") << "this one is in vain";
  run = nullptr;
  TestPage::close();
  FriendsFile::close();
}

TEST_F(Neighbours, WhoPlaysInABrowserHearsOnceThatNothingIsSaved) {
  startInBrowser();
  run->play({"send closePopups", "wait 1"});
  const int port = door.port();
  const auto arrive = [&] {
    run->play({"send mapReady2", "wait 1"});
    return RunningGame::popup();
  };
  for (const char* when : {"first", "again"}) {
    door.close();
    run->singleton().user()->setLollipops(coins() + 1);
    run->play({"wait 10"});
    EXPECT_EQ(arrive(), "") << when << ", a hiccup";
    for (int i = 0; i < 60; ++i) run->play({"wait 1"});
    EXPECT_EQ(arrive(), "DynamicPopUp") << when;
    run->play({"key BACK", "wait 1"});
    EXPECT_EQ(arrive(), "") << when;
    door.open(port);
    for (int i = 0; i < 60 && RunningGame::popup().empty(); ++i) run->play({"wait 1"});
    EXPECT_EQ(RunningGame::popup(), "DynamicPopUp") << when << ", it's all right";
    run->play({"key BACK", "wait 1"});
  }
  run = nullptr;
  TestPage::close();
  FriendsFile::close();
}

// With its pictures, until it's closed; what has come lies in the cache for the next time.
TEST_F(Neighbours, APromotionIsDrawnAsTheServerDescribesIt) {
  server->write("promotions/back.png", picture(400, 300, 200));
  server->write("promotions/ok.png", picture(100, 50, 90));
  server->write("promotions/star.frames", "frames 4 2\n" + picture(40, 40, 255));
  server->write("promotions.json", R"({
    "events": {"sale": {"type": "sale", "popup": {"width": 400, "height": 300, "assets": [
        {"type": "img", "url": "back.png"},
        {"type": "img", "url": "star.frames", "x": 20, "y": 20,
         "movie": {"phases": {"intro": {"bounds": [1, 2], "frameRate": 10}, "outro": {"bounds": [3, 4], "frameRate": 10}}}},
        {"type": "text", "id": "title", "text": "Sale!", "x": 60, "y": 20, "width": 280, "height": 60,
         "format": {"size": 40, "color": 16777215, "align": "center"}, "outline": {"color": 0, "blur": 4}},
        {"type": "text", "id": "code", "input": true, "x": 60, "y": 120, "width": 280, "height": 40},
        {"type": "btn", "id": "ok", "url": "ok.png", "x": 150, "y": 220},
        {"type": "img", "id": "later", "url": "ok.png", "defaultAsset": false, "swapId": "title"}]}},
      "broken": {"popup": {"assets": [{"type": "img", "url": "gone.png"}]}}},
    "triggers": {"map": {"type": "seq", "events": ["broken", "sale"]}}})");
  server->finish();
  start(url);
  run->play({"wait 1"});
  auto& offers = *gs::GS::api().service<gs::CustomerRelationshipManager>();
  const rt::Value found = offers.checkForEvent("map");
  const auto* event = found.instance<promotions::CustomerRelationshipEvent>();
  ASSERT_TRUE(event);
  EXPECT_EQ(event->eventId(), "sale");
  const rt::Ref<promotions::Popup> popup = event->popup();
  ASSERT_TRUE(popup->isLoaded());
  rt::Ref<rt::Container> shown = dynamic_cast<rt::Container*>(popup->displayObject().get());
  std::string heard;
  popup->on(promotions::PopupEvent::BUTTON_CLICK, *popup,
            [&](rt::Event& got) { heard += got.data()["id"].text(); });
  run->engine->stage->addChild(shown);
  EXPECT_EQ(shown->childCount(), 5);
  EXPECT_EQ(popup->getText("title"), "Sale!");
  run->play({"wait 1", "tap 200 245"});
  EXPECT_EQ(heard, "") << "the star says goodbye";
  run->play({"wait 1", "tap 200 245", "wait 1"});
  EXPECT_EQ(heard, "ok");
  popup->swapAsset("later");
  EXPECT_EQ(shown->childCount(), 5);
  EXPECT_TRUE(popup->getText("title").isNull());
  shown->removeFromParent();
  EXPECT_TRUE(popup->isDisposed());
}

constexpr const char* OFFERS = R"({
  "events": {
    "sale": {"type": "sale", "runTime": 3600000, "completes": 1, "data": {"coins": 900,
      "package": "com.orvo.velloran.currencyTier3", "items": [{"type": "row_breaker", "amount": 3}, {"type": "coins", "amount": 100}]}, "popup": POPUP},
    "slow": {"type": "deep_link", "popup": {"width": 9, "height": 9, "assets": [{"type": "img", "url": "gone.png"}]}},
    "badge": {"type": "map_badge", "linkedTrigger": "map_badge_click_gift", "data": {"type": "gift"}, "popup": POPUP},
    "gift": {"type": "deep_link", "completes": 1, "popup": POPUP, "data": {"type": "gift_multiple_items",
      "items": [{"type": "row_breaker", "amount": 1}, {"type": "coins", "amount": 50}, {"type": "junk", "amount": 9},
                {"type": "unlimited_lives", "amount": 0.5}, {"type": "unlimited_bomb", "amount": 172800}]}}},
  "triggers": {
    "game_launch": {"type": "seq", "events": ["slow"]},
    "map_sale": {"type": "rand", "events": [{"id": "sale", "weight": 1}]},
    "map_badge_click_sale": {"type": "rand", "events": [{"id": "sale", "weight": 1}]},
    "map_badge_click_gift": {"type": "rand", "events": [{"id": "gift", "weight": 1}]},
    "map_ready": {"type": "seq", "events": ["badge"]}}})";

TEST_F(Neighbours, WhatIsOfferedPaysOnceAndGoes) {
  offer(OFFERS);
  startOnMap();
  ASSERT_TRUE(press("sale", 330)) << "by itself, once";
  run->play({"expect saleElement_instance_character", "tap saleElement_instance_character", "wait 1"});
  int before = coins();
  ASSERT_TRUE(press("sale")) << "from its badge";
  run->play({"wait 3"});
  EXPECT_EQ(coins(), before + 900);
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp");
  EXPECT_EQ(gifts(), "+3|") << "its own coins are another popup's";
  EXPECT_FALSE(run->engine->stage->find("saleElement_instance_character"));
  EXPECT_FALSE(run->singleton().questions().isPromotionOpen());

  // The server never hears that the gift was taken, and offers it again.
  for (const int given : {50, 0}) {
    startOnMap();
    EXPECT_FALSE(press("sale")) << "it was bought";
    before = coins();
    ASSERT_TRUE(press("map_badge"));
    EXPECT_TRUE(press("deep_link"));
    EXPECT_EQ(coins(), before + given);
    EXPECT_EQ(gifts(), given > 0 ? "+50|+1|30 min|48 h |" : "");
    server->finish();
    for (const std::string& file : server->folder().list("players")) {
      rt::Value player = server->player(file.substr(0, file.find('.')));
      if (rt::Value taken = player["promotions"]["completes"]; taken.isObject()) taken.remove("gift");
    }
  }
}

// Its box was closed before the server answered.
TEST_F(Neighbours, WhatACodeBringsLateIsToldOnTheMap) {
  server->write("codes.json", R"({"sugar": {"items": [{"subtype": "coins", "amount": 40},
                                                      {"subtype": "row_braker", "amount": 1}]}})");
  const rt::Complaints complaints;
  offer(R"({"events": {"code": {"type": "deep_link", "data": {"type": "promo_code"},
      "popup": {"width": 400, "height": 200, "assets": [{"type": "btn", "id": "ok", "url": "ok.png"},
        {"type": "text", "id": "code", "input": true, "text": "sugar", "x": 90, "width": 200, "height": 40}]}}},
    "triggers": {"out_of_currency": {"type": "seq", "events": ["code"]}}})");
  start(url, "2_3");
  ASSERT_TRUE(CRMManager::current()->showTrigger("out_of_currency"));
  run->play({"wait 1"});
  const auto& layer = dynamic_cast<rt::Container&>(*run->engine->stage->find("promotion_deep_link"));
  const rt::Point place = layer.childAt(layer.childCount() - 1)->localToGlobal({30, 30});
  const int before = coins();
  for (const rt::TouchPhase phase : {rt::TouchPhase::began, rt::TouchPhase::ended})
    run->engine->stage->touch(phase, place * run->engine->stage->contentScale());
  CRMManager::current()->forceClose();
  run->play({"wait 2"});
  EXPECT_EQ(coins(), before + 40);
  EXPECT_NE(complaints.find("row_braker"), complaints.npos) << "nobody gets it";
  EXPECT_EQ(RunningGame::popup(), "") << "nobody is disturbed in a level";
  run->play({"send exitGame", "wait 4"});
  EXPECT_EQ(gifts(), "+40|");
}

TEST_F(Neighbours, TheNextSaleComesWhileTheGameIsOpen) {
  for (const std::string id : {"first", "second"}) {
    std::string offers = R"({"events": {"ID": {"type": "sale", "runTime": 3600000, "popup": POPUP}},
      "triggers": {"map_sale": {"type": "seq", "events": ["ID"]},
                   "map_badge_click_sale": {"type": "seq", "events": ["ID"]}}})";
    for (size_t at; (at = offers.find("ID")) != std::string::npos;) offers.replace(at, 2, id);
    offer(offers);
    if (!run) {
      startOnMap();
    } else {
      run->engine->window->setActive(false);
      clock.advance(7200);
      run->engine->clock.hold(run->engine->clock.epochMilliseconds() + 7200000);
      run->engine->window->setActive(true);
      run->play({"wait 2"});
      run->singleton().uiManager()->rootScreen()->renewMapScreen();
      run->play({"wait 4"});
    }
    EXPECT_TRUE(press("sale", 330)) << id << " comes by itself";
    EXPECT_TRUE(run->engine->stage->find("saleElement_instance_character")) << id;
  }
}

// It stands open while the pass comes from elsewhere.
TEST_F(Neighbours, NobodyPaysInASaleForThePassThatTheyHave) {
  offer(R"({"events": {
      "pass": {"type": "sale", "runTime": 3600000, "popup": POPUP,
               "data": {"package": "com.orvo.velloran.glazepass", "coins": 100}},
      "coins": {"type": "deep_link", "popup": POPUP}},
    "triggers": {"map_sale": {"type": "wat", "events": ["pass", "coins"]},
                 "map_badge_click_sale": {"type": "seq", "events": ["pass"]}}})");
  startOnMap();
  run->play({"expect promotion_sale", "expect saleElement_instance_character"});
  ASSERT_TRUE(run->singleton().grantLedger()->pay("purchase/1", rt::Value::object({{"glazepass", 1}})));
  const int before = coins();
  ASSERT_TRUE(press("sale"));
  run->play({"wait 4"});
  EXPECT_EQ(run->singleton().purchaseService().paidCount(), 0);
  EXPECT_EQ(coins(), before);
  EXPECT_FALSE(run->engine->stage->find("saleElement_instance_character")) << "it would lead nowhere";
  run->play({"send closePopups", "wait 1"});
  EXPECT_TRUE(CRMManager::current()->showTrigger("map_sale")) << "the next one has its turn";
  EXPECT_FALSE(run->engine->stage->find("promotion_sale"));
}

TEST_F(Neighbours, WhoHasThePassIsOfferedTheOtherSale) {
  offer(R"({"events": {
      "pass": {"type": "sale", "runTime": 3600000, "popup": POPUP,
               "data": {"package": "com.orvo.velloran.glazepass", "coins": 100},
               "overrides": {"test": [["data.package", "com.orvo.velloran.currencyTier1"]]}},
      "coins": {"type": "sale", "runTime": 3600000, "popup": POPUP,
                "data": {"package": "com.orvo.velloran.currencyTier3", "coins": 900}}},
    "triggers": {"map_sale": {"type": "wat", "events": ["pass", "coins"]},
                 "test": {"type": "seq", "events": ["pass"]},
                 "map_badge_click_sale": {"type": "seq", "events": ["pass", "coins"]}}})");
  startOnMap();
  ASSERT_TRUE(run->singleton().grantLedger()->pay("purchase/1", rt::Value::object({{"glazepass", 1}})));
  const int before = coins();
  for (const char* sale : {"the pass", "what comes in its place"}) {
    ASSERT_TRUE(press("sale")) << sale;
    run->play({"wait 4", "send closePopups", "wait 1"});
  }
  EXPECT_EQ(coins(), before + 900);
  for (int i = 0; i < 2; ++i) {
    run->play({"tap saleElement_instance_character", "wait 1"});
    EXPECT_TRUE(press("sale", 330)) << "whosever turn it is";
  }
  EXPECT_TRUE(CRMManager::current()->showTrigger("test")) << "there it sells coins";
}

TEST_F(Neighbours, OfSeveralSalesTheOneThatWasPaidGoes) {
  using Outcome = TestPurchaseService::Outcome;
  offer(R"({"events": {
      "pass": {"type": "sale", "runTime": 3600000, "popup": POPUP, "data": {"package": "com.orvo.velloran.glazepass"}},
      "coins": {"type": "sale", "runTime": 3600000, "completes": 1, "popup": POPUP,
                "data": {"package": "com.orvo.velloran.currencyTier3", "coins": 900}},
      "endless": {"type": "sale", "completes": 1, "popup": POPUP,
                  "data": {"package": "com.orvo.velloran.currencyTier1", "coins": 100}}},
    "triggers": {"map_sale": {"type": "wat", "events": ["pass", "coins"]},
                 "test": {"type": "seq", "events": ["endless"]},
                 "map_badge_click_sale": {"type": "wat", "events": ["coins", "pass"]}}})");
  startOnMap();
  ASSERT_TRUE(run->singleton().grantLedger()->pay("purchase/1", rt::Value::object({{"glazepass", 1}})));
  ASSERT_TRUE(press("sale"));
  run->play({"wait 1", "tap dynamic_button_0", "wait 1"});
  ASSERT_TRUE(press("sale", 330)) << "the next one, below the news";
  run->play({"send mapReady2", "wait 2", "expect saleElement_instance_character"});
  EXPECT_FALSE(run->engine->stage->find("promotion_sale")) << "each comes once";

  ASSERT_TRUE(CRMManager::current()->showTrigger("test"));
  run->play({"wait 1"});
  ASSERT_TRUE(press("sale"));
  run->play({"wait 4", "send closePopups", "wait 1"});
  EXPECT_FALSE(CRMManager::current()->showTrigger("test"));
  run->singleton().purchaseService().outcome = Outcome::LATE;
  run->play({"tap saleElement_instance_character", "wait 1"});
  ASSERT_TRUE(press("sale"));
  run->play({"wait 20", "send closePopups", "wait 45"});
  EXPECT_EQ(coins(), 50 + 100 + 900);
  EXPECT_FALSE(CRMManager::current()->canShowMapSaleBadge()) << "both are theirs";
}

// The network is slow, so the player has asked for it twice.
TEST_F(Neighbours, ASaleThatWasPaidGoesWhateverBecameOfAnotherTry) {
  using Outcome = TestPurchaseService::Outcome;
  // The first try is answered after a minute: right before the second one, or after it.
  for (const auto& [id, first, second, between] :
       {std::tuple("one", Outcome::REFUSED_LATE, Outcome::PAID, "wait 38"),
        {"other", Outcome::LATE, Outcome::CANCELLED, "wait 30"}}) {
    const std::string trigger = rt::join(R"({"type": "seq", "events": [")", id, "\"]}");
    offer(rt::join(R"({"events": {")", id,
                   R"(": {"type": "sale", "runTime": 3600000, "completes": 1, "popup": POPUP,
      "data": {"package": "com.orvo.velloran.currencyTier3", "coins": 900}}},
      "triggers": {"map_sale": )",
                   trigger, R"(, "map_badge_click_sale": )", trigger, "}}"));
    startOnMap();
    const int before = coins();
    run->singleton().purchaseService().outcome = first;
    ASSERT_TRUE(press("sale"));
    run->play({"wait 20", "send closePopups", between, "tap saleElement_instance_character", "wait 0.5"});
    run->singleton().purchaseService().outcome = second;
    ASSERT_TRUE(press("sale")) << id;
    run->play({"wait 10"});
    EXPECT_EQ(coins(), before + 900) << id;
    EXPECT_FALSE(run->engine->stage->find("saleElement_instance_character")) << id;
  }
}

TEST_F(Neighbours, ASaleForWhoeverLacksCoinsGoesWhenTheyCome) {
  offer(R"({"events": {
      "sale": {"type": "sale", "runTime": 3600000, "popup": POPUP,
        "data": {"package": "com.orvo.velloran.currencyTier3", "coins": 900}},
      "misspelt": {"type": "sale", "popup": POPUP, "data": {"package": "com.orvo.velloran.currencyTier3",
        "coins": 900, "items": [{"type": "row_braker", "amount": 3}]}}},
    "triggers": {"out_of_currency": {"type": "seq", "events": ["misspelt", "sale"]},
                 "map_badge_click_sale": {"type": "seq", "events": ["sale"]}}})");
  start(url, "2_3");
  run->singleton().user()->setLollipops(3);
  run->singleton().purchaseService().outcome = TestPurchaseService::Outcome::LATE;
  run->singleton().storeManager()->getStoreObjectBySku("com.orvo.velloran.currencyTier1")->requestPayment();
  run->play({"wait 20", "send closePopups", "wait 1"});
  const rt::Complaints complaints;
  EXPECT_FALSE(run->singleton().questions().offerCoinPromotion({}));
  EXPECT_NE(complaints.find("misspelt"), std::string::npos) << complaints;
  const int before = run->singleton().questions().boosters()["row_breaker"].integer();
  run->bus().dispatchEventWith(NotificationType::PURCHASE_ITEM_CONFIRM, false,
                               rt::Value::object({{"type", "booster"}, {"name", "row_breaker"}}));
  run->play({"wait 1"});
  EXPECT_TRUE(run->engine->stage->find("promotion_sale")) << "also in a level";
  run->play({"wait 45"});
  EXPECT_EQ(run->singleton().questions().boosters()["row_breaker"].integer(), before + 1);
  EXPECT_FALSE(run->engine->stage->find("promotion_sale"));
}

// Without asking for it once more.
TEST_F(Neighbours, AGiftOfCoinsBuysWhatTheyWereLackingFor) {
  offer(R"({"events": {"gift": {"type": "deep_link", "popup": POPUP,
      "data": {"type": "gift_items", "subtype": "coins", "amount": 50}}},
    "triggers": {"out_of_currency": {"type": "seq", "events": ["gift"]}}})");
  start(url, "2_3");
  run->play({"send exitGame", "wait 4"});
  run->singleton().user()->setLollipops(3);
  const rt::Value order = rt::Value::object({{"type", "booster"}, {"name", "row_breaker"}});
  run->bus().dispatchEventWith(NotificationType::PURCHASE_ITEM_CONFIRM, false, order);
  run->play({"wait 1"});
  const int before = run->singleton().questions().boosters()["row_breaker"].integer();
  ASSERT_TRUE(press("deep_link"));
  EXPECT_EQ(run->singleton().questions().boosters()["row_breaker"].integer(), before + 1);
  EXPECT_LT(coins(), 53);
}

// On the title, at the end of the purse, offline, and with the back key.
TEST_F(Neighbours, PromotionsLeaveThePlayerAWay) {
  // As small as a badge.
  const std::string badge =
      R"({"width": 60, "height": 60, "assets": [{"type": "btn", "id": "ok", "url": "ok.png"}]})";
  const auto page = [&](const char* trigger, const char* type, const char* link) {
    return std::pair(
        rt::join('"', trigger, R"(": {"type": ")", type,
                 R"(", "data": {"type": "web_url", "appScheme": "file", "link": ")", link, R"("}, "popup": )",
                 std::string_view(type) == "map_badge" ? badge : "POPUP", "}"),
        rt::join('"', trigger, R"(": {"type": "seq", "events": [")", trigger, "\"]}"));
  };
  std::string events, triggers;
  for (const auto& [event, trigger] :
       {page("play_screen", "map_badge", ""), page("test", "deep_link", "file:///a"),
        page("map_badge_click_web_url", "deep_link", "https://a"),
        page("out_of_currency", "deep_link", "https://b"), page("must", "forced_upgrade", "https://c")}) {
    events += (events.empty() ? "" : ", ") + event;
    triggers += (triggers.empty() ? "" : ", ") + trigger;
  }
  offer(rt::join(R"({"events": {)", events, R"(}, "triggers": {)", triggers, "}}"));
  start(url);
  std::string opened;
  run->engine->system.links.setOpener([&](const std::string& address) {
    opened += address.substr(0, 9);
    return true;
  });
  run->singleton().gsUser()->ftueComplete();
  run->play({"wait 1"});
  ASSERT_TRUE(press("map_badge"));
  ASSERT_TRUE(press("deep_link"));
  EXPECT_EQ(opened, "https://a");
  run->play({"wait 1", "tap _genericButton", "wait 5"});
  EXPECT_FALSE(run->engine->stage->find("promotion_map_badge")) << "the title has gone";

  CRMManager& offers = *CRMManager::current();
  ASSERT_TRUE(offers.showTrigger("test"));
  run->play({"wait 1"});
  ASSERT_TRUE(press("deep_link"));
  EXPECT_EQ(opened, "https://a") << "files are the player's own";

  int stores = 0, left = 0;
  run->bus().on(NotificationType::PURCHASE_ITEM_EXIT_FLOW, *run->app, [&](rt::Event&) { ++left; });
  const struct {
    double x;
    int stores, left;
  } ways[] = {{330, 1, 0}, {30, 0, 1}};
  for (const auto& way : ways) {
    stores = left = 0;
    ASSERT_TRUE(run->singleton().questions().offerCoinPromotion([&] { ++stores; }));
    run->play({"wait 1"});
    ASSERT_TRUE(press("deep_link", way.x));
    EXPECT_EQ(stores, way.stores) << "whoever doesn't want it buys coins";
    EXPECT_EQ(left, way.left) << "whoever takes it doesn't buy later, unasked";
  }
  // The back key closes what lies on top, as its cross does.
  stores = 0;
  rt::make<HowToPlayPopup>()->displayPopUp();
  ASSERT_TRUE(run->singleton().questions().offerCoinPromotion([&] { ++stores; }));
  run->play({"wait 1", "key BACK", "wait 1"});
  EXPECT_FALSE(offers.hasPopup());
  EXPECT_EQ(RunningGame::popup(), "HowToPlayPopup");
  EXPECT_EQ(stores, 1);
  run->play({"key BACK", "wait 1"});

  ASSERT_TRUE(offers.showTrigger("test"));
  run->play({"wait 1", "key BACK", "wait 1"});
  EXPECT_FALSE(offers.hasPopup());
  EXPECT_EQ(RunningGame::popup(), "");
  run->singleton().setNetworkAvailable(false);
  EXPECT_FALSE(offers.showTrigger("test"));
  run->singleton().setNetworkAvailable(true);

  opened.clear();
  ASSERT_TRUE(offers.showTrigger("must"));
  run->play({"wait 1", "key BACK", "wait 1"});
  ASSERT_TRUE(press("forced_upgrade"));
  ASSERT_TRUE(press("forced_upgrade"));
  EXPECT_EQ(opened, "https://chttps://c") << "it stays, and answers each time";
}

}  // namespace
}  // namespace match
