// What a player has won is there the next time, whatever happens right after the win.

#include <gtest/gtest.h>

#include <filesystem>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "features/level/PlayScene.h"
#include "model/MatchManager.h"
#include "model/level/UserUtil.h"
#include "runtime/engine/Driver.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// One start of the game, on the screen that it opens by itself.
struct Sitting {
  explicit Sitting(const std::string& data) {
    rt::Engine::Settings settings;
    settings.places.data = data;
    settings.isSimulated = true;
    engine = std::make_unique<rt::Engine>(settings);
    singleton = std::make_unique<Singleton>(*engine);
    driver = std::make_unique<rt::Driver>(*engine, singleton->bus());
    singleton->load(PlayScene::SCENES, *engine->stage, [this] {
      scene = rt::make<PlayScene>(*singleton, 7);
      engine->stage->addChild(scene);
      scene->goOn();
    });
    for (int i = 0; i < 100 && level().empty(); ++i) driver->wait(0.1);
  }
  ~Sitting() {
    engine->end();
    if (scene) scene->removeFromParent(true);
    scene = nullptr;
  }
  std::string level() const {
    return scene && scene->board().level() ? scene->board().level()->id() : std::string();
  }
  void win(int stars) {
    bool isWon = false;
    singleton->bus().on(NotificationType::COMPLETE_GAME, *scene, [&](rt::Event&) { isWon = true; });
    for (int i = 0; i < 100 && !scene->board().interactable(); ++i) driver->wait(0.1);
    scene->board().rules().forceGameCompleteWithStars(stars, false);
    for (int i = 0; i < 600 && !isWon; ++i) driver->wait(0.1);
    ASSERT_TRUE(isWon);
  }

  std::unique_ptr<rt::Engine> engine;
  std::unique_ptr<Singleton> singleton;
  std::unique_ptr<rt::Driver> driver;
  rt::Ref<PlayScene> scene;
};

TEST(Progress, AWinIsSavedBeforeAnybodyHearsOfIt) {
  rt::TestFolder folder;
  const std::string data = folder / "data", copy = folder / "copy";
  rt::Complaints complaints;
  {
    Sitting run(data);
    ASSERT_EQ(run.level(), "1_1");
    EXPECT_EQ(run.scene->board().level()->scores.size(), 3u) << "no win would bring a star";
    run.singleton->bus().on(NotificationType::USER_LEVEL_UP, *run.scene,
                            [](rt::Event&) { throw std::runtime_error("a broken balloon"); });
    // The battery dies in that very moment.
    run.singleton->bus().on(NotificationType::COMPLETE_GAME, *run.scene, [&](rt::Event&) {
      std::filesystem::copy(data, copy, std::filesystem::copy_options::recursive);
    });
    Sounds::toggleMusic(false);
    run.win(2);
    EXPECT_NE(complaints.find("a broken balloon"), std::string::npos);
    for (int i = 0; i < 50 && run.level() == "1_1"; ++i) run.driver->wait(0.1);
    EXPECT_EQ(run.level(), "1_2");
  }
  Sitting next(copy);
  EXPECT_EQ(next.level(), "1_2");
  EXPECT_EQ(next.singleton->user()->getLevelStars(1, 1), 2);
  EXPECT_EQ(next.singleton->user()->lollipops(), GameConfig::LOLLIPOPS);
  EXPECT_FALSE(Sounds::isMusicOn());
  EXPECT_TRUE(Sounds::isSoundOn());
}

TEST(Progress, AfterTheLastLevelItAllBeginsAgain) {
  rt::TestFolder folder;
  Sitting run(folder / "data");
  run.singleton->user()->unlockAllLevels();
  run.scene->goOn();
  run.driver->wait(1);
  ASSERT_EQ(run.level(), "1_15");
  run.win(1);
  for (int i = 0; i < 50 && run.level() == "1_15"; ++i) run.driver->wait(0.1);
  EXPECT_EQ(run.level(), "1_1");
}

}  // namespace
}  // namespace match
