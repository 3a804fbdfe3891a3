// The settings fan of a level and what it opens, with a finger on the screen.

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/ModelManager.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

struct LevelScreen : testing::Test {
  // The dark behind the banner has lifted by then.
  LevelScreen() {
    run.driver->wait(0.5);
    below = run.engine->stage->childCount();
  }
  void play(std::initializer_list<std::string> steps) const { run.play(steps); }
  // Nothing lies over the level, and it goes on.
  void expectLevel(const char* after) const {
    EXPECT_TRUE(run.awaitMove()) << after;
    run.driver->wait(1);
    EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr) << after;
    EXPECT_EQ(run.engine->stage->childCount(), below) << after;
    EXPECT_FALSE(run.engine->pausable.isPaused()) << after;
    EXPECT_TRUE(run.board().interactable()) << after;
  }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
  int below = 0;
};

TEST_F(LevelScreen, UnfoldsTheFanAndGoesOn) {
  play({"tap _settingsButton", "wait 0.6", "expect settingsmenu_exit"});
  EXPECT_TRUE(run.engine->pausable.isPaused());
  const bool music = Sounds::isMusicOn();
  play({music ? "tap settingsmenu_music_on" : "tap settingsmenu_music_off", "wait 0.1"});
  EXPECT_NE(Sounds::isMusicOn(), music);
  play({music ? "tap settingsmenu_music_off" : "tap settingsmenu_music_on", "tap settingsmenu_sounds_on",
        "tap settingsmenu_sounds_off"});
  EXPECT_EQ(Sounds::isMusicOn(), music);

  // The fan keeps to the corner.
  play({"resize 768 1024", "wait 0.1", "tap settingsmenu_music_on", "tap settingsmenu_music_off",
        "resize 640 960"});
  play({"tap 620 940"});
  expectLevel("a tap on the settings button");
  play({"tap _settingsButton", "wait 0.2", "key BACK", "key BACK"});
  expectLevel("the back key while it unfolds");
  play({"tap _settingsButton", "wait 0.6", "send closePopups", "tap 30 30", "send startGame"});
  expectLevel("the next screen");
  play({"tap _settingsButton", "wait 0.6"});
  run.singleton().user()->setUnlockedLevel("1_2");
  run.singleton().user()->setCurrentLevel("1_2");
  play({"send startGame"});
  expectLevel("another level below it");
}

TEST_F(LevelScreen, UnfoldsOnAMapWhoseSettingsAreNoTab) {
  ModelManager::instance().getModel(ModelManager::SETTINGS_CONFIG)->clear();
  run.singleton().user()->setUserAge(30);
  play({"send exitGame", "wait 2"});
  const rt::DisplayObject& button = *run.engine->stage->find("generic_settings");
  const rt::Point middle = button.bounds(run.engine->stage.get()).centre();
  play({"tap generic_settings"});
  // A hasty finger.
  run.driver->step(rt::join("tap ", middle.x, " ", middle.y));
  play({"wait 1"});
  ASSERT_NE(VSPopUpManager::getCurrentPopUp(), nullptr);
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp()->getPopupName(), "SettingsMenu");
  play({"tap settingsmenu_music_on", "tap settingsmenu_music_off", "tap settingsmenu_sounds_on",
        "tap settingsmenu_sounds_off", "tap settingsmenu_settings", "wait 1.5",
        "tap generic_box_white_dark"});
  EXPECT_TRUE(run.singleton().questions().areNotificationsDisabled());
  play({"tap generic_exit", "wait 1"});
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr);
}

TEST_F(LevelScreen, TellsHowToPlayOnSixPages) {
  play({"tap _settingsButton", "wait 0.6", "tap settingsmenu_help", "wait 1.5"});
  for (int page = 1; page <= 6; ++page) {
    run.driver->step("expect " + ("howtoplay_image_" + std::to_string(page)));
    play({"tap howtoplay_next", "wait 1.5"});
  }
  expectLevel("the last page");
  play({"tap _settingsButton", "wait 0.6", "tap settingsmenu_help", "wait 1.5", "tap howtoplay_next",
        "wait 1.5", "tap generic_exit"});
  expectLevel("the cross");
}

TEST_F(LevelScreen, AsksBeforeTheLevelIsLeft) {
  play({"tap _settingsButton", "wait 0.6", "tap settingsmenu_exit", "wait 1.2", "tap dynamic_button_1"});
  expectLevel("staying");
  play({"key BACK", "wait 0.6", "expect dynamic_body", "key BACK"});
  expectLevel("the back key");
  std::string type;
  run.bus().on(NotificationType::FAIL_GAME, *run.app,
               [&](rt::Event& event) { type = event.data()["type"].text(); });
  play({"key BACK", "wait 0.6", "tap dynamic_button_0", "wait 2"});
  EXPECT_EQ(type, "quitButton") << "leaving";
}

TEST_F(LevelScreen, GoesOnWhenAMessageIsLeftByTheBackKey) {
  bool isRead = false;
  rt::make<NetworkUnavailablePopup>([&] { isRead = true; })->displayPopUp();
  play({"wait 1", "key BACK"});
  expectLevel("no network");
  EXPECT_TRUE(isRead);
}

}  // namespace
}  // namespace match
