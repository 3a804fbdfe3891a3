// What the analysts are told, event by event, and as a whole played session leaves it in the log.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/store/StoreFixture.h"
#include "features/tracking/AnalyticsLog.h"
#include "features/tracking/OrvoAnalyticsManager.h"
#include "features/tracking/StoreTracking.h"
#include "features/tracking/TrackingRecords.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::Value;

// Writes down what it gets, one after the other, without what is the same in all of them.
struct Analysts : AnalyticsClient {
  void init(std::string_view, std::string_view, const Value&) override { heard += "init "; }
  void setTime(int64_t epochMilliseconds) override { time = epochMilliseconds; }
  // Keeps the time last handed to setTime(), or 0 if there was none. The session's start can
  // therefore be checked only if setTime() is called first.
  void startSession() override {
    heard += "start ";
    started = time;
  }
  void endSession() override { heard += "end "; }
  void flush() override {}
  // Each entry ends in a space, which is why the expected strings in the tests end in one too.
  void trackEvent(std::string_view id, const Value& values) override {
    heard += rt::join(id, ' ', rt::writeJson(values), ' ');
  }
  void trackMTX(std::string_view productId, const Value& values) override {
    heard += rt::join("MTX ", productId, ' ', rt::writeJson(values), ' ');
  }
  std::string heard;
  int64_t time = 0, started = 0;
};

// Joins the real tracking classes to a client that only writes down. Events given to tracking or
// sent over the bus pass through OrvoAnalyticsManager to analysts, and a test reads them with
// told(). The static settings are changed for the time of one test.
struct Records : StoreFixture {
  Records() {
    // These three values come back in the DEVICE group of shortened(), so the two places have to
    // change together.
    system->device.set("maker", "Phones Inc.");
    system->device.set("system", "Linux 6");
    system->device.set("memoryUsed", 1000);
    GameConfig::VERSION = "1.2.0";
    GameConfig::language = "fr_fr";
    GameConfig::DESPERATION_TIERS_UNLOCK_LEVEL = 0;
    JSONParser::store("desperationTierConfig",
                      BootstrapConfig(system->content).getParsedObject("desperationTierConfig"));
    // At 12 the player is told as underage_id true, and age_id stays 0 instead of giving the age.
    user->setUserAge(12);
    user->firstBuild = "1.0";
    // Needs VERSION to be set already, as last_build_id is expected to be 1.2.0.
    user->lastBuild = GameConfig::VERSION;
    user->buildsPlayed = 2;
    user->buildsAsUnderage = 1;
    user->setLollipops(50);
    tracking->init();
    open();
    // Made here and not beside its declaration, because it takes *store and so has to wait until
    // open() is done.
    store_ = rt::make<StoreTracking>(
        StoreTracking::Services{*bus, questions, *tracking, *store, [this] { return screen; }});
    bus->dispatchEventWith(NotificationType::APP_INIT_PLAY);
    // Throws away what starting up has told, so that each test begins with an empty record.
    told();
  }
  // Puts back the static values. The members that hold them were initialised before the
  // constructor's body changed anything.
  ~Records() override {
    GameConfig::VERSION = versionBefore;
    GameConfig::language = languageBefore;
    GameConfig::DESPERATION_TIERS_UNLOCK_LEVEL = tiersBefore;
  }
  // Hands over the text and empties it in one step, so each call returns just what was told since
  // the last one.
  std::string told() { return std::exchange(analysts->heard, {}); }

  const std::string versionBefore = GameConfig::VERSION, languageBefore = GameConfig::language;
  const int tiersBefore = GameConfig::DESPERATION_TIERS_UNLOCK_LEVEL;
  // The manager gets a function that reads this member and no copy of it, so a test can change the
  // answer after everything is built. The same goes for screen.
  bool hasAgreed = true;
  std::string_view screen = "mapTestScreen";
  rt::Ref<Analysts> analysts = rt::make<Analysts>();
  // Members are initialised in the order of their declaration: analysts has to stand above this
  // one, and tracking and crashes above records, which takes references to both.
  rt::Ref<TrackingManager> tracking = rt::make<TrackingManager>(
      *bus, clock, questions,
      rt::make<OrvoAnalyticsManager>(analysts, clock, system->device, [this] { return hasAgreed; }));
  rt::Ref<CrashUploader> crashes = rt::make<CrashUploader>(*system);
  rt::Ref<TrackingRecords> records = rt::make<TrackingRecords>(
      TrackingRecords::Services{*bus, system->device, questions, *tracking, *crashes, [] { return nullptr; },
                                [] { return nullptr; }, [this] { return screen; }});
  rt::Ref<StoreTracking> store_;
};

// The facts that many events share, by the name of their group.
std::string shortened(std::string told) {
  // PLACE has to come before ROOM, because it contains the whole of ROOM's text. The other way
  // round, the inner part would be replaced first and PLACE would never match.
  const std::pair<std::string_view, std::string_view> groups[] = {
      {R"("deviceFamily/deviceModel":"Phones Inc.","os":"Linux 6","totalMemory":1000,"appVersion":"1.2.0")",
       "DEVICE"},
      {R"("prestige_id":0,"level_cd":0,"room_id":"1_1","room_ver":"000000000000")", "PLACE"},
      {R"("level_cd":0,"room_id":"1_1","room_ver":"000000000000")", "ROOM"},
      {R"("age_id":0,"underage_id":true,"first_build_id":"1.0","last_build_id":"1.2.0","build_count":2,)"
       R"("ua_build_count":1)",
       "PLAYER"},
  };
  // It changes with the level.
  constexpr std::string_view VERSION = R"("room_ver":")";
  // Sets the twelve characters after the key to zeros, before the groups are compared, since those
  // contain the zeros. A bare "room_ver":0 has no opening quote and is left alone. Moving on by
  // the key's length keeps the search from finding the same place again.
  for (size_t at = 0; (at = told.find(VERSION, at)) != std::string::npos; at += VERSION.size())
    told.replace(at + VERSION.size(), 12, 12, '0');
  for (const auto& [facts, name] : groups)
    for (size_t at = 0; (at = told.find(facts, at)) != std::string::npos;)
      told.replace(at, facts.size(), name);
  return told;
}

// It follows each purchase.
std::string withoutBalance(std::string told) {
  // Cuts from the event's name through the next "}} ", and the 3 covers the two braces and the
  // space. This relies on the balance ending in a nested object. The search stays where it is, as
  // the text behind moves up.
  for (size_t at = 0; (at = told.find("GAME_BALANCE", at)) != std::string::npos;)
    told.erase(at, told.find("}} ", at) + 3 - at);
  return told;
}

TEST_F(Records, EachEventTellsItsFields) {
  // These facts return in SOCIAL_CONNECT: female is told as F, and the name as "Ann " with a space
  // behind it, as no last name is given. The id serves as request_id for gifts.
  questions.socialUser.answer(*bus, [] {
    return Value::object({{"id", "me"}, {"firstName", "Ann"}, {"gender", "female"}});
  });
  // Only ann has the game. A request for a life to ann and bob is therefore told as two
  // SOCIAL_ASKGIFT and one SOCIAL_INVITE, the latter for bob alone.
  questions.hasFriendInstalled.answer(*bus, [](std::string_view id) { return id == "ann"; });
  // Using a booster that is unlimited isn't told, so the rainbow row expects an empty string while
  // the row_breaker one is reported.
  questions.isBoosterUnlimited.answer(*bus, [](std::string_view id) { return id == "rainbow"; });
  // An empty expectation means that the event is dropped. Some rows carry a field "more" that has
  // to vanish, or a wrong value that has to give way: hc_bal 1 becomes the user's 50, and level_cd
  // 9 becomes 0.
  const struct {
    const char *id, *record, *told;
  } cases[] = {
      {"ROUND_START", R"({"fps":60,"hc_bal":1})",
       R"(ROUND_START {"fps":60,"hc_bal":50,DEVICE,PLACE,"round_id":0} )"},
      {"GAME_POWERUP", R"({"type_cd":"ingame","item_id":"row_breaker","item_qty":1,"item_bal":2,"more":1})",
       R"(GAME_POWERUP {PLACE,"round_id":0,"hc_bal":"50","item_id":"row_breaker","item_bal":2,)"
       R"("item_qty":1,"type_cd":"ingame"} )"},
      {"GAME_POWERUP", R"({"type_cd":"ingame","item_id":"rainbow"})", ""},
      {"LEVEL_UP", "", R"(LEVEL_UP {PLACE,"round_id":0,"hc_bal":50} )"},
      {"GAME_BONUS", R"({"item_id":"stars","level_cd":9})",
       R"(GAME_BONUS {"item_id":"stars",ROOM,"round_id":0,PLAYER,"hc_bal":"50"} )"},
      {"GAME_TUTORIALSTEP", R"({"step_num":101,"more":1})", R"(GAME_TUTORIALSTEP {"step_num":101} )"},
      {"GAME_TUTORIALSKIP", "{}", ""},
      {"GAME_ITEMUNLOCK", "", R"(GAME_ITEMUNLOCK {"prestige_id":0,"level_cd":0,"item_id":"1_1"} )"},
      {"APP_INIT_START", R"({"disk":5})", R"(APP_INIT_START {"disk":5,DEVICE} )"},
      {"APP_MISC_EVENT", R"({"more":1})", R"(APP_MISC_EVENT {PLAYER} )"},
      {"APP_ITEM_CLICKED", R"({"item_id":"badge","level_cd":9})",
       R"(APP_ITEM_CLICKED {"item_id":"badge",ROOM,PLAYER} )"},
      {"APP_ERROR", R"({"error_desc":"late"})", ""},
      {"APP_ERROR", R"({"error_cd":"fb_connection_timeout","more":1})",
       R"(APP_ERROR {"error_cd":"fb_connection_timeout"} )"},
      {"APP_POPUP_SHOWED", R"({"popup_cd":"StorePopupAlt"})",
       R"(APP_POPUP_SHOWED {"popup_cd":"StorePopupAlt","prestige_id":0,"level_cd":0} )"},
      {"APP_POPUP_SHOWED", R"({"popup_cd":"SettingsPopUp"})", ""},
      {"APP_POPUP_CLICKED", R"({"popup_cd":"StorePopUp"})", ""},
      {"APP_POPUP_CLICKED", R"({"popup_cd":"StorePopUp","click_cd":"buy","product_sku":"coins"})",
       R"(APP_POPUP_CLICKED {"popup_cd":"StorePopUp","click_cd":"buy","product_sku":"coins",)"
       R"("prestige_id":0,"level_cd":0} )"},
      {"SESSION_DATA", R"({"backend_id":"client","token_id":"","ziru":"x"})",
       R"(SESSION_DATA {"session_type":"NONE","backend_id":"client","loc":"fr_fr"} )"},
      {"SOCIAL_CONNECT", R"({"social_ref":"settings"})",
       R"(SOCIAL_CONNECT {"social_ref":"automatic",DEVICE,"prestige_id":0,"level_cd":0,)"
       R"("network_id":"FB","facebook_id":"me","user_name":"Ann ","user_gender":"F","room_id":0} )"},
      {"SOCIAL_SENDGIFT", R"({"gift_id":"request_life","to":["ann","bob"]})",
       R"(SOCIAL_ASKGIFT {"gift_id":"request_life","to":["ann","bob"],DEVICE,PLACE,)"
       R"("recipient_id":"ann","request_id":"me"} )"
       R"(SOCIAL_ASKGIFT {"gift_id":"request_life","to":["ann","bob"],DEVICE,PLACE,)"
       R"("recipient_id":"bob","request_id":"me"} )"
       R"(SOCIAL_INVITE {"gift_id":"request_life","to":["ann","bob"],DEVICE,PLACE,)"
       R"("recipient_id":"bob","request_id":"me"} )"},
      {"SOCIAL_SENDGIFT", R"({"gift_id":"coins","to":"ann"})",
       R"(SOCIAL_SENDGIFT {PLACE,"gift_id":"coins","recipient_id":"ann","request_id":"me"} )"},
      {"SOCIAL_SHARE", R"({"fps":60})", ""},
  };
  for (const auto& [id, record, expected] : cases) {
    // An empty record stands for no values at all and can't go through the parser. That is
    // different from "{}", which is parsed as an object without fields.
    tracking->trackEvent(id, *record ? rt::parseJson(record) : Value());
    EXPECT_EQ(shortened(told()), expected) << id << ' ' << record;
  }

  // The events above have left their trace in the report. Its lines are expected directly one
  // after the other, so the dropped SettingsPopUp and the click without click_cd may leave none.
  // The tab in the message comes out as a space.
  crashes->uploadErrorException("std::logic_error: no such cell\n\tat Board");
  // A report that was never written reads as empty, so the next check fails instead of using a
  // missing value.
  const std::string report = system->data.read(CrashUploader::FILE_NAME).value_or("");
  EXPECT_NE(report.find("\nPopup: StorePopupAlt, lvl: 1\n"
                        "Click: popup: StorePopUp, click_cd: buy, lvl: 1, sku: coins\n"
                        "std::logic_error: no such cell\n at Board\n"),
            std::string::npos)
      << report;
}

TEST_F(Records, PurchasesTellWhatWasBoughtAndPaid) {
  const struct {
    // The screen decides how the place is told: purchases in the level carry a round_id, and those
    // on the map don't.
    std::string_view screen;
    // With this set, the same row_breaker purchase is told as inv_row_breaker, and room_ver
    // becomes a plain 0.
    bool fromInventory;
    // Coins bought are told by what is received: the pack with amount 1 holds 500 coins and tells
    // 500. Things paid for in coins tell the cost, so five lives tell 12 and not 5 times 3. The 90
    // coins of keep_playing_2 are split into 1 for each of its two boosters and the remaining 88
    // for the moves.
    const char *record, *told;
  } cases[] = {
      {"mapTestScreen", false,
       R"({"type":"bundle","name":"b","currency_type":"dollars","sku":"pack","amount":1,"data":{"coins":500},)"
       R"("cost":5,"store_transaction_id":"t1"})",
       R"(GAME_STOREBUY {"level_cd":0,"room_id":"0","room_ver":"000000000000",)"
       R"("currency_cd":"coins","hc_bal":"50","item_sku":"pack","amount":500,)"
       R"("store_transaction_id":"t1"} )"},
      {"gameMainScreen", false,
       R"({"type":"currency","name":"c","currency_type":"dollars","sku":"coins","amount":50,"cost":1})",
       R"(GAME_STOREBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"50","item_sku":"coins",)"
       R"("amount":50} )"},
      {"gameMainScreen", false,
       R"({"type":"bundle","name":"p","currency_type":"dollars","sku":"com.orvo.velloran.glazepass",)"
       R"("data":{"glazepass":1},"cost":8})",
       R"(GAME_STOREBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"",)"
       R"("item_sku":"com.orvo.velloran.glazepass","glaze_level_final":4} )"},
      {"gameMainScreen", false,
       R"({"type":"bundle","name":"p","currency_type":"dollars","sku":"bundlePassTier1","amount":1,)"
       R"("data":{"glazepass":1,"coins":100},"cost":10})",
       R"(GAME_STOREBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"50",)"
       R"("item_sku":"bundlePassTier1","amount":100} )"},
      {"mapTestScreen", false, R"({"type":"life","name":"life","amount":5,"price_per_unit":3,"cost":12})",
       R"(GAME_ITEMBUY {"level_cd":0,"room_id":0,"room_ver":"000000000000","currency_cd":"coins",)"
       R"("hc_bal":"50","item_id":"life","item_qty":5,"amount":12} )"},
      {"gameMainScreen", true, R"({"type":"booster","name":"row_breaker","amount":3,"cost":36})",
       R"(GAME_ITEMBUY {"level_cd":0,"room_id":"1_1","room_ver":0,"round_id":0,)"
       R"("currency_cd":"coins","hc_bal":"50","item_id":"inv_row_breaker","item_qty":3,)"
       R"("amount":36,"item_bal":0} )"},
      {"gameMainScreen", false, R"({"type":"booster","name":"row_breaker","amount":3,"cost":36})",
       R"(GAME_ITEMBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"50",)"
       R"("item_id":"row_breaker","item_qty":3,"amount":36,"item_bal":0} )"},
      {"gameMainScreen", false, R"({"type":"postgame_booster","name":"keep_playing_2","amount":1,"cost":90})",
       R"(GAME_ITEMBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"50",)"
       R"("bundle_id":"keep_playing_2","amount":88,"item_id":"moves","item_qty":5} )"
       R"(GAME_ITEMBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"50",)"
       R"("bundle_id":"keep_playing_2","amount":1,"item_id":"kp_row_breaker","item_qty":1,)"
       R"("item_bal":0} )"
       R"(GAME_ITEMBUY {ROOM,"round_id":0,"currency_cd":"coins","hc_bal":"50",)"
       R"("bundle_id":"keep_playing_2","amount":1,"item_id":"kp_column_breaker","item_qty":1,)"
       R"("item_bal":0} )"},
  };
  questions.seasonPassId.answer(*bus, [] { return std::string("s1"); });
  // This 4 returns as glaze_level_final for the pass sold alone. The bundle that also holds 100
  // coins is told as a purchase of coins, without a level.
  questions.seasonPassLevel.answer(*bus, [] { return 4; });
  for (const auto& each : cases) {
    // Both settings outlast a row, so each row sets them anew, and before the purchase is sent,
    // since they are read while it is handled.
    screen = each.screen;
    tracking->fromInventory = each.fromInventory;
    bus->dispatchEventWith(NotificationType::STORE_BUY, false, rt::parseJson(each.record));
    EXPECT_EQ(withoutBalance(shortened(told())), each.told) << each.record;
  }
}

TEST_F(Records, NothingIsToldBeforeThePlayerHasAgreed) {
  // The fixture has started up with consent given. It is withdrawn here, before the session and
  // the event that have to be held back.
  hasAgreed = false;
  const int64_t start = clock.epochMilliseconds();
  tracking->startSession();
  // Moves the clock between the start and the agreement. Otherwise a session dated at the moment
  // of consent would pass the last check as well.
  clock.advance(60);
  tracking->trackEvent("APP_CONFIG", Value::object({{"config_id", "game_music"}}));
  // Even an explicit flush mustn't let anything out.
  tracking->flush();
  EXPECT_EQ(told(), "");
  hasAgreed = true;
  // What was held comes out in the order in which it was made, and the consent itself is told
  // last.
  tracking->privacyAccept();
  EXPECT_EQ(withoutBalance(told()),
            R"(start APP_CONFIG {"config_id":"game_music"} COMPLIANCE {"PrivacyPolicy":"OptIn"} )");
  EXPECT_EQ(analysts->started, start) << "it's told as of then";
}

TEST(AnalyticsLog, KeepsSecretsAndItsSize) {
  const rt::TestFolder folder;
  rt::AppFolder files(folder.path());
  rt::Clock clock;
  // With the clock standing still, the time in the expected line can be compared to the second.
  clock.hold();
  const auto log = rt::make<AnalyticsLog>(files, clock, false);
  // Personal fields are masked, but an empty token_id stays visible as empty. The line break
  // inside place has to come out as a backslash and an n, so that a value can't begin a line that
  // looks like an entry of its own.
  log->trackEvent("SOCIAL_CONNECT",
                  rt::parseJson(R"({"user_name":"Ann Lee","user_email":"ann@home","age_id":12,
      "user_age":12,"client_id":"a7","token_id":"","place":"here\n2026 FAKE"})"));
  log->flush();
  EXPECT_EQ(files.read(AnalyticsLog::FILE_NAME),
            "2026-01-01 12:00:00  SOCIAL_CONNECT         user_name=*** user_email=*** age_id=*** "
            "user_age=*** client_id=*** token_id=\"\" "
            "place=\"here\\n2026 FAKE\"\n");
  const Value much = Value::object({{"item_id", std::string(1000, 'x')}});
  // Enough text to fill the log beyond its limit, so that part of it has to move to the older
  // file.
  for (int i = 0; i < 200; ++i) log->trackEvent("APP_ITEM_SHOWED", much);
  log->flush();
  for (const std::string_view file : {AnalyticsLog::FILE_NAME, AnalyticsLog::OLDER_FILE_NAME}) {
    EXPECT_GT(files.size(file), 1000);
    // The limit may be passed by 100 bytes at most, far less than one of these entries with its
    // 1000 characters. The size therefore has to be looked at before an entry is added, not after.
    EXPECT_LE(files.size(file), AnalyticsLog::LARGEST + 100);
  }
  // The next run goes on behind it.
  const int64_t size = files.size(AnalyticsLog::FILE_NAME);
  // A second log on the same files stands for the next start. Nothing calls flush() here, so
  // ending the session or letting the log go has to bring the text to the file, and the greater
  // size shows that the old content was kept.
  rt::make<AnalyticsLog>(files, clock, false)->endSession();
  EXPECT_GT(files.size(AnalyticsLog::FILE_NAME), size);
}

}  // namespace
}  // namespace match
