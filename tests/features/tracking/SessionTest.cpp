// A played session, as it is read in the log.

#include <gtest/gtest.h>

#include <set>
#include <sstream>

#include "features/ads/IAd.h"
#include "features/store/StoreManager.h"
#include "features/store/TestPurchaseService.h"
#include "features/tracking/AnalyticsLog.h"
#include "features/tracking/TrackingManager.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Of each line of a level or a purchase its event, and of what it says the words that tell the story.
std::string story(const std::string& log) {
  const std::set<std::string> events = {"SESSION_START", "SESSION_END",  "ROUND_START",
                                        "GAME_POWERUP",  "LEVEL_UP",     "ROUND_END",
                                        "GAME_STOREBUY", "GAME_ITEMBUY", "REVENUE"};
  const std::set<std::string> keys = {"room_id", "round_id",     "result_type", "g1",
                                      "ingame",  "pregame",      "item_id",     "item_sku",
                                      "hc_bal",  "OOMAdsActive", "productId"};
  std::string told;
  std::istringstream lines(log);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string date, time, event;
    words >> date >> time >> event;
    if (!events.contains(event)) continue;
    told += event;
    for (std::string word; words >> word;) {
      const std::string key = word.substr(0, word.find('='));
      if (keys.contains(key)) told += ' ' + word;
      // Which pieces are left differs.
      if (key == "ri" && word != "ri=[]") told += " ri";
    }
    told += '\n';
  }
  return told;
}

TEST(SessionLog, TellsWhatWasPlayedAndBought) {
  const rt::TestFolder folder;
  {
    const RunningGame run(folder.path(), "1_9");
    run.board().game().trackBooster("row_breaker");
    // Moves for a video are told of in the level that they were for.
    run.board().rules().setMove(run.board().limit->value - 1);
    run.bus().dispatchEventWith("keepPlaying1", false, rt::Value::object({{"fromAd", true}}));
    for (int win = 0; win < 2; ++win) {
      run.board().rules().forceGameComplete();
      run.awaitEnd();
      run.play({"wait 4", "tap _nextButton", "wait 2"});
      // The second one is for a video, which is told of elsewhere.
      rt::Value booster = rt::Value::object({{"type", "rainbow"}, {"reward", true}});
      if (win == 1) booster.set("rewardOrigin", run.singleton().adVideoManager()->videoServiceName());
      run.board().pregameBoosters.push_back(booster);
      run.goOn();
    }
    run.board().rules().forceGameFail();
    run.awaitEnd();
    run.play({"wait 4", "key BACK", "wait 2"});
    run.goOn();
    run.play({"key BACK", "wait 1", "tap dynamic_button_0", "wait 2"});
    run.singleton().purchaseService().vendorName = "shop";
    run.singleton().storeManager()->getStoreItem(StoreManager::CURRENCY, "currencyTier1")->requestPayment();
    run.play({"wait 2"});
    // Left in the bag, and then bought elsewhere.
    const auto item = run.singleton().storeManager()->getStoreItem(StoreManager::BOOSTER, "row_breaker");
    run.singleton().tracking().fromInventory = true;
    run.bus().dispatchEventWith("purchase_item", false, item);
    run.play({"wait 1", "key BACK", "wait 1"});
    run.bus().dispatchEventWith("purchase_item_confirm", false, item);
    run.engine->window->dispatchEventWith("deactivate");
  }
  EXPECT_EQ(story(rt::AppFolder(folder.path()).read(AnalyticsLog::FILE_NAME).value_or("")),
            R"(SESSION_START
ROUND_START room_id=1_9 round_id=1 hc_bal=50
GAME_POWERUP room_id=1_9 round_id=1 hc_bal=50 item_id=row_breaker
LEVEL_UP room_id=1_9 round_id=1 hc_bal=50
ROUND_END OOMAdsActive=true room_id=1_9 round_id=1 hc_bal=50 result_type=win g1=0 ingame=1 pregame=0
GAME_POWERUP room_id=1_10 round_id=1 hc_bal=50 item_id=rainbow
ROUND_START room_id=1_10 round_id=1 hc_bal=50
LEVEL_UP room_id=1_10 round_id=1 hc_bal=50
ROUND_END room_id=1_10 round_id=1 hc_bal=50 result_type=win g1=0 ingame=0 pregame=1
ROUND_START room_id=1_11 round_id=1 hc_bal=50
ROUND_END room_id=1_11 round_id=1 hc_bal=50 result_type=lose g1=0 ingame=0 pregame=0 ri
ROUND_START room_id=1_11 round_id=2 hc_bal=50
ROUND_END room_id=1_11 round_id=2 hc_bal=50 result_type=quit g1=0 ingame=0 pregame=0 ri
GAME_STOREBUY room_id=1_11 round_id=2 hc_bal=100 item_sku=com.orvo.velloran.currencyTier1
REVENUE productId=com.orvo.velloran.currencyTier1
GAME_ITEMBUY room_id=1_11 round_id=2 hc_bal=88 item_id=row_breaker
SESSION_END
)");
}

// The steps by which a funnel is counted, from the icon to the map.
std::string beginning(const std::string& log) {
  std::string told;
  std::istringstream lines(log);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string date, time, event;
    words >> date >> time >> event;
    const bool isStep =
        event == "GAME_TUTORIALSTEP" || event == "APP_ITEMLOAD_END" || event == "APP_TIMESPAN";
    if (event == "SESSION_START") told += '\n';
    if (event == "APP_INIT_END") told += "begun ";
    for (std::string word; isStep && words >> word;)
      if (word.starts_with("step_num=") || word.starts_with("item_id="))
        told += word.substr(word.find('=') + 1) + ' ';
  }
  return told;
}

TEST(SessionLog, TellsHowEachRunBegins) {
  const rt::TestFolder folder;
  // From the fourth on the title lets them through.
  for (int start = 0; start < 4; ++start) {
    const RunningGame run(folder.path());
    // A new player's time isn't compared with the others'.
    run.singleton().user()->setUnlockedLevel("1_3");
    run.play({"wait 1"});
    if (!run.singleton().inited()) run.play({"tap _genericButton"});
    run.play({"wait 2"});
  }
  const std::string waits =
      "\nbegun 1 2 3 4 5 LoadConfigCommand InitGameConfig LoadAssetCommand InitTutorialManager "
      "InitConfigUpdateManager InitConfigPopupManager InitVersionChangeNotifier "
      "InitialScreen GameStart_PlayEnabled 7 6 InitStoreManager InitPopupFlowManager HitPlay_FirstScene ";
  const std::string goesOn =
      "\nbegun 1 2 3 4 5 LoadConfigCommand InitGameConfig LoadAssetCommand InitTutorialManager "
      "InitConfigUpdateManager InitConfigPopupManager InitVersionChangeNotifier "
      "6 InitStoreManager InitPopupFlowManager 7 HitPlay_FirstScene ";
  EXPECT_EQ(beginning(rt::AppFolder(folder.path()).read(AnalyticsLog::FILE_NAME).value_or("")),
            waits + waits + waits + goesOn);
}

}  // namespace
}  // namespace match
