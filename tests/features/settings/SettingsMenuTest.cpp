// The settings fan of a level and what it opens, with a finger on the screen.

#include <gtest/gtest.h>

#include "assets/Sounds.h"
#include "features/level/PlayScene.h"
#include "runtime/engine/Driver.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct LevelScreen : testing::Test {
  LevelScreen() {
    singleton.load(PlayScene::SCENES, *engine.stage, [] {});
    driver.wait(0.5);
    scene = rt::make<PlayScene>(singleton, 5);
    engine.stage->addChild(scene);
    scene->playLevel(1, 1);
    driver.wait(2);
    below = engine.stage->childCount();
  }
  ~LevelScreen() override { engine.stage->removeChildren(0, -1, true); }
  static rt::Engine::Settings settings(const rt::TestFolder& folder) {
    rt::Engine::Settings settings;
    settings.places.data = folder.path();
    settings.isSimulated = true;
    return settings;
  }
  void play(std::initializer_list<const char*> steps) {
    for (const char* step : steps) driver.step(step);
  }
  // Nothing lies over the level, and it goes on.
  void expectLevel(const char* after) {
    driver.wait(1);
    EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr) << after;
    EXPECT_EQ(engine.stage->childCount(), below) << after;
    EXPECT_FALSE(engine.pausable.isPaused()) << after;
    EXPECT_TRUE(scene->board().interactable()) << after;
  }

  rt::TestFolder folder;
  rt::Engine engine{settings(folder)};
  Singleton singleton{engine};
  rt::Driver driver{engine, singleton.bus()};
  rt::Ref<PlayScene> scene;
  int below = 0;
};

TEST_F(LevelScreen, UnfoldsTheFanAndGoesOn) {
  play({"tap settings", "wait 0.6", "expect settingsmenu_exit"});
  EXPECT_TRUE(engine.pausable.isPaused());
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
  play({"tap settings", "wait 0.2", "key BACK", "key BACK"});
  expectLevel("the back key while it unfolds");
  play({"tap settings", "wait 0.6", "send closePopups", "tap 30 30", "send startGame"});
  expectLevel("the next screen");
  play({"tap settings", "wait 0.6"});
  scene->playLevel(1, 2);
  play({"wait 2", "tap 30 30", "wait 2"});
  expectLevel("another level below it");
}

TEST_F(LevelScreen, TellsHowToPlayOnSixPages) {
  play({"tap settings", "wait 0.6", "tap settingsmenu_help", "wait 1"});
  for (int page = 1; page <= 6; ++page) {
    driver.step("expect " + ("howtoplay_image_" + std::to_string(page)));
    play({"tap howtoplay_next", "wait 1"});
  }
  expectLevel("the last page");
  play({"tap settings", "wait 0.6", "tap settingsmenu_help", "wait 1", "tap howtoplay_next", "wait 1",
        "tap generic_exit"});
  expectLevel("the cross");
}

TEST_F(LevelScreen, AsksBeforeTheLevelIsLeft) {
  play({"tap settings", "wait 0.6", "tap settingsmenu_exit", "wait 1.2", "tap dynamic_button_1"});
  expectLevel("staying");
  play({"key BACK", "wait 0.6", "expect dynamic_body", "key BACK"});
  expectLevel("the back key");
  const GameObject* piece = scene->board().getObject(0, 0);
  play({"key BACK", "wait 0.6", "tap dynamic_button_0", "wait 2"});
  expectLevel("leaving");
  EXPECT_NE(scene->board().getObject(0, 0), piece) << "the level has begun anew";
}

}  // namespace
}  // namespace match
