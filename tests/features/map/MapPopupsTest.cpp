// The popups of the map: which comes when, and that the game goes on however each is left.

#include <gtest/gtest.h>

#include "assets/FolderAssetLoader.h"
#include "features/map/popups/EndOfContentPopUp.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/settings/SettingsPopUp.h"
#include "model/level/UserUtil.h"
#include "runtime/system/Links.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

struct MapPopups : testing::Test {
  PopupFlowManagerV2& flow() const { return *run.singleton().popupFlowManager(); }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

TEST_F(MapPopups, ALevelIsOfferedBeforeItBegins) {
  std::string heard;
  // The event is captured by value, since the loop's variable is gone by the time the listener is
  // called. The names are joined in the order they are heard, so the order is tested too.
  for (const NotificationType::Name event :
       {NotificationType::START_GAME, NotificationType::EXIT_GAME, NotificationType::CLOSE_PLAY_POPUP})
    run.bus().on(event, *run.app, [&heard, event](rt::Event&) { heard += std::string(event) + " "; });
  const struct {
    const char *step, *heard;
  } roads[] = {{"tap _playButton", "startGame closePlayPopup "},
               {"tap generic_exit", "exitGame closePlayPopup "},
               {"key BACK", "exitGame closePlayPopup "},
               {"send closePopups", "exitGame closePlayPopup "}};
  for (const auto& road : roads) {
    run.play({"send requestStartGame", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup") << road.step;
    // Cleared after the popup has opened, so that what is compared comes from the player's step
    // alone.
    heard.clear();
    run.play({road.step, "wait 1"});
    EXPECT_EQ(heard, road.heard) << road.step;
    EXPECT_FALSE(run.engine->stage->find("_playButton")) << road.step;
  }
}

TEST_F(MapPopups, TheEndComesOnceAndOnlyAfterTheLastWin) {
  // There is nothing behind it.
  GameConfig::NEW_EOC = false;
  User& user = *run.singleton().user();
  run.play({"send exitGame", "wait 1", "send mapReady2", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "") << "there is more to win";
  // The last level is worked out from the settings, so the test holds when episodes are added.
  const int episode = GameConfig::MAX_EPISODES;
  const std::string last = LevelDef::id(episode, UserUtil::getMaxLevelForEpisode(episode));
  user.setUnlockedLevel(last);
  user.setCurrentLevel(last);
  run.play({"send mapReady2", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "") << "the last level is still to be won";
  // Having the last level unlocked isn't enough. The step beyond it is what marks it as won.
  user.unlockNextLevel();
  run.play({"send mapReady2", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "EndOfContentPopUp");
  // The same event comes again with nothing changed, and the popup must not return.
  run.play({"tap generic_button_green", "wait 1", "send mapReady2", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(MapPopups, BringPicturesAndLeaveTheMapItsOwn) {
  // A popup that needs a scene of its own, whatever list it is handed.
  struct DoorPopup : DynamicPopUp {
    using DynamicPopUp::DynamicPopUp;
    std::vector<std::string> getLoadingAssets(std::vector<std::string>) const override {
      return {"event_tower"};
    }
  };
  run.play({"send exitGame", "wait 1"});
  rt::make<DoorPopup>(DynamicPopUp::Message{.title = "A door", .body = "opens"})->displayPopUp();
  run.play({"wait 1", "expect dynamic_body"});
  // The popup's scene must be loaded beside the map's. If it replaced the map's, the map would be
  // without its pictures once the popup closes.
  for (const char* scene : {"event_tower", "map_elements"})
    EXPECT_TRUE(UiKit::instance().loader->sceneExists(scene)) << scene;
}

TEST_F(MapPopups, ComeOneAfterTheOther) {
  run.play({"send exitGame", "wait 1", "send mapReady2"});
  const auto first = rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = "One", .body = "first"});
  // With this flag set the queue holds back, so neither of the popups added next may appear yet.
  flow().setFlag(PopupFlowManagerV2::SHOWING_POPUP, true);
  // The 5 puts the settings behind a popup added without a number: the other one is added later
  // and still comes first.
  flow().addPopup(rt::make<SettingsPopUp>(), {}, 5);
  flow().addPopup(first);
  EXPECT_EQ(RunningGame::popup(), "") << "something else is shown";
  // This ends whatever was said to be showing, and the queue brings its first popup. Closing that
  // one brings the next.
  run.play({"send closePopup", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp");
  run.play({"key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "SettingsPopUp");
  run.play({"tap generic_exit", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
}

// What somebody meets who comes back from a won level: first the road opens, then there's little to close.
TEST(PopupsByThemselves, AreFewAndWaitForTheCompanion) {
  const struct {
    const char *won, *seen;
    // After New Year. One Monday is quiet; where something is collected, it tells of itself first.
    int days = 0;
  } players[] = {
      {"1_5", ""},
      {"1_12", "DailyRewardPopUp "},
      {"2_10", "DailyRewardPopUp PushNoteOptinPopup ", 11},
      {"2_10", "CollectionEventPopup_event_on DailyRewardPopUp PushNoteOptinPopup PlayLevelPopup ", 5}};
  // Each player gets a folder and a game of their own, so nothing that one has seen or saved
  // reaches the next.
  for (const auto& player : players) {
    rt::TestFolder folder;
    const RunningGame run{folder.path(),
                          player.won,
                          7,
                          "",
                          BuildConfig{.TUTORIAL_ENABLED = false},
                          {},
                          [&](rt::Engine& engine) {
                            // Moves the clock on by whole days and holds it there: 5 days are
                            // 432000000 milliseconds. The LL makes the product 64 bits wide, since
                            // as an int it would overflow from 25 days on.
                            engine.clock.hold(engine.clock.epochMilliseconds() + player.days * 86400000LL);
                          }};
    GameConfig::DAILY_REWARDS_ENABLED = true;
    User& user = *run.singleton().user();
    user.setSeenPrivacyPolicy(true);
    user.setUserAge(30);
    run.singleton().gsUser()->ftueComplete();
    // Brings the user to where a won level leaves them, before the events below take the game to
    // the map.
    user.unlockAfterWin();
    user.nextLevel();
    run.play({"send completeGame", "send closePopups", "send exitGame"});
    std::string seen;
    // Looks for a popup every 0.1 seconds, for 12 seconds in total besides the 2 spent on each one
    // found. A popup that BACK didn't close would be named twice and fail the comparison.
    for (int i = 0; i < 120; ++i) {
      run.play({"wait 0.1"});
      const BaseGamePopup* popup = VSPopUpManager::getCurrentPopUp();
      if (!popup) continue;
      EXPECT_FALSE(run.engine->stage->find("mapOverlay")) << "nothing can be touched";
      seen += popup->getPopupName() + " ";
      run.play({"wait 1", "key BACK", "wait 1"});
    }
    EXPECT_EQ(seen, player.seen) << player.won;
  }
}

TEST_F(MapPopups, TheSettingsLeadToThePrivacyPageAndToSupport) {
  std::string opened;
  bool isAsked = false;
  // The comma notes the address and then returns true, so the game takes the page as opened and no
  // browser is needed.
  run.engine->system.links.setOpener([&](const std::string& address) { return opened = address, true; });
  GameConfig::PRIVACY_URL = "https://fair.example/privacy";
  rt::make<SettingsPopUp>()->displayPopUp();
  run.play({"wait 1", "tap privacy"});
  EXPECT_EQ(opened, GameConfig::PRIVACY_URL);
  // The settings stay after the privacy page has opened and have to be closed by hand. Asking for
  // support, below, closes them by itself.
  run.play({"key BACK", "wait 1"});
  run.singleton().questions().requestSupport.answer(*run.app, [&] { isAsked = true; });
  rt::make<SettingsPopUp>()->displayPopUp();
  run.play({"wait 1", "tap settings_red", "wait 1"});
  EXPECT_TRUE(isAsked);
  EXPECT_EQ(RunningGame::popup(), "");
  // The address is global and must not stay for other tests.
  GameConfig::PRIVACY_URL.clear();
}

}  // namespace
}  // namespace match
