// What players see of their lives, with a finger on the screen.

#include <gtest/gtest.h>

#include "config/ConfigDefs.h"
#include "config/ModelManager.h"
#include "features/lives/LifeManager.h"
#include "features/lives/popups/UnlimitedLivesPopUp.h"
#include "features/map/popups/ConfigPopupManager.h"
#include "features/map/popups/FlowPersistence.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {
namespace {

using namespace std::chrono_literals;

struct LivesOnScreen : testing::Test {
  LivesOnScreen() {
    lives().infiniteWipe();
    run.play({"send exitGame", "wait 2"});
  }
  LifeManager& lives() const { return *run.singleton().lifeManager(); }
  std::string text(const char* name) const {
    const auto* field = dynamic_cast<rt::TextField*>(run.engine->stage->find(name));
    return field ? field->text() : "(none)";
  }
  bool has(const char* name) const { return run.engine->stage->find(name); }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

TEST_F(LivesOnScreen, WithoutOneALevelWaitsForTheNext) {
  run.singleton().questions().coinPrice.answer(*rt::make<rt::EventDispatcher>(), {});
  lives().setNumLife(0);
  run.play({"send requestStartGame", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "OutOfLivesPopUp");
  EXPECT_EQ(text("num_lives"), "0");
  EXPECT_FALSE(has("outoflives_buy")) << "nobody sells any";
  run.play({"tap outoflives_ok", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");

  run.play({"send requestStartGame", "wait 1", "clock +1201", "wait 1.1"});
  EXPECT_EQ(RunningGame::popup(), "OutOfLivesPopUp") << "a life that comes doesn't throw the player out";
  EXPECT_EQ(text("num_lives"), "1");
  run.play({"tap outoflives_ok", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
}

TEST_F(LivesOnScreen, AreFilledUpForCoins) {
  User& user = *run.singleton().user();
  user.setLollipops(100);
  lives().setNumLife(0);
  const int price = run.singleton().questions().coinPrice("life", "life", 5);
  EXPECT_GT(price, 0);
  run.play({"send requestStartGame", "wait 1", "tap outoflives_buy", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  EXPECT_EQ(lives().numLife(), 5);
  EXPECT_EQ(user.lollipops(), 100 - price);
}

// Neither do coins that come later buy anything.
TEST_F(LivesOnScreen, WaitUntilThereIsANetwork) {
  User& user = *run.singleton().user();
  user.setLollipops(0);
  lives().setNumLife(0);
  run.play({"send requestStartGame", "wait 1"});
  run.singleton().setNetworkAvailable(false);
  std::string ended;
  run.bus().on(NotificationType::PURCHASE_COMPLETE, *run.app,
               [&](rt::Event& event) { ended += event.data().boolean() ? "bought " : "left "; });
  for (int tap = 0; tap < 2; ++tap) {
    run.play({"tap outoflives_buy", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "NetworkUnavailablePopup") << tap;
    run.play({"tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "OutOfLivesPopUp") << tap;
  }
  const std::string before = text("outoflives_countdown");
  user.setLollipops(500);
  run.play({"wait 2"});
  EXPECT_EQ(ended, "");
  EXPECT_EQ(lives().numLife(), 0);
  EXPECT_NE(text("outoflives_countdown"), before) << "time goes on";
  run.play({"tap outoflives_buy", "wait 1"});
  EXPECT_EQ(ended, "bought ");
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
}

TEST_F(LivesOnScreen, AreCountedOnTheMap) {
  EXPECT_EQ(text("_amountText"), "5");
  run.play({"tap _buttonMain", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "OutOfLivesPopUp");
  run.play({"key BACK", "wait 1"});
  lives().setNumLife(3);
  run.play({"wait 1"});
  EXPECT_EQ(text("_amountText"), "3");
  EXPECT_EQ(text("_timerText"), "19:59");
  lives().setNumLife(0);
  run.play({"tap _buttonMain", "wait 1"});
  EXPECT_TRUE(has("outoflives_buy"));
  run.play({"tap outoflives_ok", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");

  lives().infiniteCustomStart(LifeManager::InfiniteType::EVENT, 2h);
  EXPECT_EQ(text("_amountText"), "∞");
  run.play({"tap _buttonMain", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
  run.singleton().gsUser()->ftueComplete();
  for (const char* expected : {"UnlimitedLivesPopUp", "", "UnlimitedLivesPopUp"}) {
    run.play({"send mapReady2", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), expected) << "once for each time";
    if (*expected)
      run.play({"key BACK", "wait 1"});
    else
      lives().infiniteCustomStart(LifeManager::InfiniteType::EVENT, 2h);
  }
}

TEST_F(LivesOnScreen, AreAnnouncedForAsLongAsTheyLast) {
  run.singleton().user()->setUnlockedLevel("2_1");
  const auto announced = [this] {
    rt::make<UnlimitedLivesPopUp>()->displayPopUp();
    run.driver->wait(1);
    const std::string said = text("unlimited_body_lower") + " " + text("outoflives_timer");
    run.play({"key BACK", "wait 1"});
    return said;
  };
  const auto buy = [this](const char* what, int hours) {
    run.singleton().grantLedger()->exchange(rt::Value::object({{what, hours * 3600}}), "purchase");
  };
  buy("unlimited_lives:tier1", 4);
  EXPECT_EQ(announced(), "Your lives won’t run out for 4 h. Play as much as you like! 3:59:59");
  lives().infiniteWipe();
  lives().startUnlimitedLivesEvent();
  buy("unlimited_lives", 6);
  EXPECT_EQ(announced(), "Happy hour, and 6 h of free lives on top! 5:59:59");
}

TEST_F(LivesOnScreen, TheGameMayEndWhileTheyAreShown) {
  run.play({"tap _buttonMain", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "OutOfLivesPopUp");
}

TEST_F(LivesOnScreen, PopupsOfTheConfigComeWhenTheirTimeHasCome) {
  const auto entry = [](const char* condition, const char* className, int once) {
    const auto popup = rt::make<PopupDef>();
    popup->class_name = className;
    popup->one_time_show = once;
    if (*condition)
      popup->start_condition =
          rt::Value::object({{"type", "current_episode"}, {"condition", condition}, {"value", 1}});
    return rt::Value(popup);
  };
  ObjectDefDictionary& config = *ModelManager::instance().getModel(ModelManager::POPUPS_DICTIONARY);
  const rt::Value before = config.objects();
  config.setObjects(rt::Value::object(
      {{"never",
        rt::Value::object({{"0", entry("", "SettingsPopUp", 0)}, {"1", entry("l", "SettingsPopUp", 0)}})},
       {"second", rt::Value::object({{"0", entry("g", "SettingsPopUp", 0)},
                                     {"1", entry("e", "Nobody", 0)},
                                     {"2", entry("e", "HowToPlayPopup", 1)}})}}));
  ConfigPopupManager& popups = *run.singleton().configPopupManager();
  EXPECT_FALSE(popups.showPopup("unknown"));
  EXPECT_FALSE(popups.showPopup("never"));
  EXPECT_TRUE(popups.showPopup("second"));
  EXPECT_EQ(RunningGame::popup(), "HowToPlayPopup");
  EXPECT_FALSE(popups.showPopup("second")) << "once for each player";
  config.setObjects(before);

  FlowPersistence& flow = *run.singleton().flowPersistence();
  flow.saveData("streakAlreadyShown", false);
  EXPECT_FALSE(flow.hasData("streakAlreadyShown"));
  flow.saveData("streakAlreadyShown", true);
  EXPECT_TRUE(flow.hasData("streakAlreadyShown"));
}

}  // namespace
}  // namespace match
