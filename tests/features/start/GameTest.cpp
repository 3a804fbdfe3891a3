// The road from the icon to a level, and what may happen to an app on the way.

#include <gtest/gtest.h>

#include <fstream>
#include <memory>

#include "app/NotificationType.h"
#include "app/device/NativeLibrary.h"
#include "app/device/OrvoMobile.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "assets/Sounds.h"
#include "config/ModelManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/screens/UIManager.h"
#include "features/settings/HowToPlayPopup.h"
#include "features/start/PersistenceWatcher.h"
#include "features/tracking/CrashUploader.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "logic/BoardMoveMaker.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// These tests start the whole game on a fresh folder and go through it as a player would, with
// taps, keys and time, while listeners on the bus write down what happens. Here the way leads from
// the title to the first level, and the string shows that the events came once and in this order.
// Others start with broken data, leave the game, press the back key or fill the disk. Where a
// folder is used for several runs, the later ones find what the earlier ones saved.
TEST(Game, LeadsFromTheIconToTheLevel) {
  rt::TestFolder folder;
  const RunningGame run(folder.path());
  std::string heard;
  for (const auto event : {NotificationType::APP_INIT_PLAY, NotificationType::START_GAME})
    run.bus().on(event, *run.app, [&](rt::Event& sent) { heard += std::string(sent.type()) + " "; });
  EXPECT_FALSE(run.singleton().inited()) << "the title waits";
  EXPECT_TRUE(run.goOn());
  EXPECT_EQ(run.level(), "1_1");
  EXPECT_EQ(heard, "appInitPlay startGame ");
  EXPECT_EQ(run.singleton().uiManager()->activeScreenID(), ScreenID::GAME_MAIN_SCREEN);
}

// Throws when asked to cancel the notifications and answers every other call with an empty value.
struct BrokenPhone : rt::NativeModule {
  rt::Value call(std::string_view function, const rt::Value::List&) override {
    if (function == "cancelAllLocalNotifications") throw std::runtime_error("there are none");
    return {};
  }
};

TEST(Game, BeginsWhateverAPhoneSaysAndAFileHolds) {
  {
    rt::TestFolder folder;
    const RunningGame run(folder.path());
    // What the game already holds of the phone is ended before the broken module is added in its
    // place.
    OrvoMobile::end();
    run.engine->system.modules.add("com.orvo.mobile", "com.orvo.mobile.Notifications",
                                   [] { return std::make_unique<BrokenPhone>(); });
    EXPECT_TRUE(run.goOn());
  }
  for (const char* books :
       {R"({"planned": [5]})", R"({"planned": ["x", null], "channels": 7})", "[1]", "7"}) {
    rt::TestFolder folder;
    // The stream is a temporary, so the file is written and closed at the end of this line, before
    // the game starts.
    std::ofstream(folder / "notifications.json") << books;
    const RunningGame run(folder.path());
    EXPECT_TRUE(run.goOn()) << books;
  }
}

// What comes after the day's chest, and notes that it was there.
struct Next final : rt::Object {
  static const rt::Class& type() {
    // Defined once, at the first call. `++asked` is at least 1, so the operation returns false: it
    // counts the question and shows nothing.
    static const rt::Class& type =
        rt::Class::define<Next>("match.test.Next", rt::Object::type())
            .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return ++asked == 0; });
    return type;
  }
  static inline int asked = 0;
};

TEST(Game, MayEndWhileThingsComeUpByThemselves) {
  // The configuration names the class only by its text, so it must be defined before the flow
  // looks for it.
  Next::type();
  const auto flow = ModelManager::instance().getModel(ModelManager::POPUPFLOW_CONFIG);
  rt::TestFolder folder;
  {
    // The last argument is a function that adds Next to the flow's configuration for this run.
    const RunningGame run(folder.path(), "1_1", 7, "", RunningGame::UNTAUGHT, "", [&](rt::Engine&) {
      rt::Value(flow->objects()["popups"])
          .set("Next", rt::parseJson(R"({"class_name": "match.test.Next", "priority": 5.5,
                                                              "screenState": ["map"]})"));
    });
    GameConfig::DAILY_REWARDS_ENABLED = true;
    run.singleton().user()->setUserAge(30);
    run.singleton().user()->setUnlockedLevel("3_1");
    run.singleton().gsUser()->ftueComplete();
    run.play({"send exitGame", "wait 3"});
    // Now both this popup and Next wait behind the chest. The run ends with the chest still open,
    // and ending must not go on to either.
    run.singleton().popupFlowManager()->addPopup(rt::make<HowToPlayPopup>(), {}, 6);
    EXPECT_EQ(run.popup(), "DailyRewardPopUp");
  }
  EXPECT_EQ(Next::asked, 0) << "nobody can have seen it";
  // The model is shared by all tests of the program, so the entry has to go again.
  rt::Value(flow->objects()["popups"]).remove("Next");
}

TEST(Game, WhoKnowsTheTitleIsLedToTheMap) {
  rt::TestFolder folder;
  std::string waits;
  for (int start = 0; start < 4; ++start) {
    const RunningGame run(folder.path());
    run.driver->wait(1);
    // 'y' means that the title still waits for a tap after a second. The first three starts do,
    // the fourth goes on by itself.
    waits += run.singleton().inited() ? 'n' : 'y';
    if (start == 3) {
      EXPECT_TRUE(run.goOn());
    }
  }
  EXPECT_EQ(waits, "yyyn");
  BuildConfig asks = RunningGame::UNTAUGHT;
  asks.CONSENT_ENABLED = true;
  // The same folder, so the title is known by now. But with consent asked for, the game must not
  // begin before an age is given.
  const RunningGame run(folder.path(), {}, 7, {}, asks);
  run.driver->wait(1);
  EXPECT_FALSE(run.singleton().inited()) << "nobody has told their age";
}

TEST(Game, SecondsPassWhileThePlayerIsThere) {
  rt::TestFolder folder;
  const RunningGame run(folder.path());
  int seconds = 0;
  std::string status;
  run.bus().on(NotificationType::SECOND_PASSED, *run.app, [&](rt::Event&) { ++seconds; });
  run.bus().on(NotificationType::APP_BACKGROUND_STATUS, *run.app, [&](rt::Event&) { status += "back "; });
  run.driver->wait(5.1);
  EXPECT_EQ(seconds, 5);
  // One frame of 3.5 seconds. The missed seconds aren't made up for: the count goes from 5 to 6,
  // not to 8 or 9.
  run.engine->frame(3.5);
  EXPECT_EQ(seconds, 6) << "a long frame is one second";

  // As the tower's music, which belongs to no group.
  const rt::Ref<rt::SoundChannel> tune = run.engine->sounds->play(
      DynamicEmbeddedAssets(run.engine->system.content).sound(Sounds::GAME_MUSIC_MYSTERY_TOWER_INTENSITY_1));
  run.driver->wait(1);
  const double heard = tune->position();
  EXPECT_GT(heard, 500);
  // While the window is inactive the seconds stay at 7 and the tune stays where it is, though five
  // seconds are played. Nothing is sent about the status until the player is back.
  run.engine->window->setActive(false);
  EXPECT_TRUE(run.singleton().appInBackground());
  EXPECT_EQ(Sounds::musicManager().volume(), 0);
  run.driver->wait(5);
  EXPECT_EQ(seconds, 7);
  EXPECT_EQ(status, "");
  EXPECT_EQ(tune->position(), heard);
  run.engine->window->setActive(true);
  // The music doesn't return with the window but within the next second or so, when the eighth
  // second is counted as well.
  EXPECT_EQ(Sounds::musicManager().volume(), 0);
  run.driver->wait(1.1);
  EXPECT_EQ(Sounds::musicManager().volume(), 1);
  EXPECT_GT(tune->position(), heard);
  EXPECT_EQ(seconds, 8);
  EXPECT_EQ(status, "back ");
}

TEST(Game, TheBackKeyGoesOneStepBack) {
  rt::TestFolder folder;
  const RunningGame run(folder.path());
  run.play({"wait 1", "key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "") << "on the title";
  run.play({"tap _genericButton", "wait 3", "key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "ConfirmQuitGamePopUp");
  // The second BACK closes the question that the first one opened, so the way to the level is
  // free.
  run.play({"key BACK", "wait 1", "send requestStartGame", "wait 1", "tap _playButton"});
  int quits = 0;
  run.bus().on(NotificationType::CONFIRM_QUIT, *run.app, [&](rt::Event&) { ++quits; });
  run.play({"key BACK"});
  EXPECT_EQ(quits, 0) << "the level hasn't begun";
  ASSERT_TRUE(run.awaitMove());
  run.play({"key BACK"});
  EXPECT_EQ(quits, 1);
  // With the popup open, BACK closes it and doesn't ask again: `quits` is still 1 below.
  run.play({"wait 1", "key BACK", "wait 1"});
  EXPECT_FALSE(VSPopUpManager::getCurrentPopUp());
  // A valid move makes the board busy. A key pressed meanwhile is dropped and not kept for later,
  // so only the next one after awaitMove() counts.
  const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
  ASSERT_TRUE(move);
  run.swipe(*move.first, *move.second);
  run.play({"wait 0.2"});
  EXPECT_FALSE(run.board().interactable());
  run.play({"key BACK"});
  EXPECT_TRUE(run.awaitMove());
  EXPECT_EQ(quits, 1) << "while pieces fall";
  run.play({"key BACK"});
  EXPECT_EQ(quits, 2);
}

// Two faults of one place aren't one.
TEST(Game, ReportsItsOwnFaults) {
  rt::TestFolder folder;
  const RunningGame run(folder.path());
  // Read anew at each call, and empty if there is no report yet.
  const auto report = [&] { return run.engine->system.data.read(CrashUploader::FILE_NAME).value_or(""); };
  for (const char* fault : {"no layout A", "no layout B"}) {
    // guard() catches the error and reports it. Both faults have the same place, "a popup", and
    // differ only in their text, so the second must not be taken for a repetition.
    rt::Failure::guard("a popup", [&] { throw std::runtime_error(fault); });
    EXPECT_NE(report().find(fault), std::string::npos);
  }
  // Those of the phone are only written down.
  std::string log;
  const rt::LogListener listener([&](rt::LogLevel, std::string_view line) { log += line; });
  const NativeError error(rt::Value::object({{"message", "no battery"}}));
  ANEUncaughtErrorEvent event(error);
  // Sent as the phone's library would send it. The text has to reach the log but not the report.
  NativeLibrary::all().dispatchEvent(event);
  EXPECT_NE(log.find("no battery"), std::string::npos);
  EXPECT_EQ(report().find("no battery"), std::string::npos);
}

TEST(Game, TellsOnceThatTheDiskIsFull) {
  rt::TestFolder folder;
  const RunningGame run(folder.path());
  // Does one step, tells whether a popup came, and closes it with BACK so that the next question
  // begins with none open.
  const auto isTold = [&](const std::string& when) {
    run.play({when, "wait 1"});
    const bool is = VSPopUpManager::getCurrentPopUp();
    if (is) run.play({"key BACK", "wait 1"});
    return is;
  };
  gs::Client& services = gs::GS::api();
  run.play({"wait 1", "tap _genericButton", "wait 2"});
  EXPECT_FALSE(isTold("send mapReady2"));
  services.dispatchEventWith(gs::GSEvent::STORAGE_FAILURE);
  // The failure is remembered but not told at once; the next mapReady2 brings the popup, and the
  // one after it doesn't.
  EXPECT_FALSE(isTold("wait 1")) << "on arrival on the map";
  EXPECT_TRUE(isTold("send mapReady2"));
  EXPECT_FALSE(isTold("send mapReady2"));
  // When storage works again the player hears of it without waiting for the map, and the watcher
  // forgets the failure.
  services.dispatchEventWith(gs::GSEvent::STORE_REACTIVATED);
  EXPECT_TRUE(isTold("wait 1"));
  EXPECT_FALSE(run.singleton().persistenceWatcher()->isOutOfStorage());
}

}  // namespace
}  // namespace match
