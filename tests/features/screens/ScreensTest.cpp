// What leads from one screen to the next, and how a screen gets its pictures.

#include <gtest/gtest.h>

#include "controller/GameController.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "features/screens/UIManager.h"
#include "features/title/LoadingGameScreen.h"
#include "model/level/UserUtil.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

// Plays the whole game through its driver, with messages and taps as a player would cause them,
// and looks at the screen, the level and the popups that follow.
struct ScreensTest : testing::Test {
  // Until the banner of the level has gone.
  void begin() {
    ASSERT_TRUE(run.goOn());
    // Waits for at most 100 * 0.1 = 10 seconds. If a popup is still there after that, the wait for
    // the first move decides.
    for (int i = 0; i < 100 && !UiKit::instance().popups->isEmpty(); ++i) run.driver->wait(0.1);
    ASSERT_TRUE(run.awaitMove());
  }
  // Answers the last level.
  std::string winEverything() const {
    User& user = *run.singleton().user();
    const int last = GameConfig::MAX_EPISODES;
    std::string level = LevelDef::id(last, UserUtil::getMaxLevelForEpisode(last));
    // Both have to be the last level before the next one is unlocked; only then does the user
    // count as having won it. The caller gets its id, to compare with what is played later.
    user.setUnlockedLevel(level);
    user.setCurrentLevel(level);
    user.unlockNextLevel();
    EXPECT_TRUE(user.hasWonLastLevel());
    return level;
  }
  std::string_view screen() const { return run.singleton().uiManager()->activeScreenID(); }

  // The order counts: the game lives in the folder, so it is made after it and goes before it.
  rt::TestFolder folder;
  RunningGame run{folder.path()};
  rt::Complaints complaints;
};

TEST_F(ScreensTest, TheMapIsWhereLevelsAreLeftFor) {
  int starts = 0;
  // Listens before the first begin(), so that start is counted too: 1 + 3 rounds = 4.
  run.bus().on(NotificationType::START_GAME, *run.app, [&](rt::Event&) { ++starts; });
  begin();
  for (int round = 0; round < 3; ++round) {
    // Some ways out say it twice.
    run.play({"send exitGame", "send exitGame", "wait 0.1"});
    EXPECT_EQ(screen(), ScreenID::MAP_TEST_SCREEN);
    // Turning the device and back on the map must not disturb the way into the next level.
    run.play({"wait 1", "resize 768 1024", "wait 0.1", "resize 390 844"});
    begin();
    EXPECT_EQ(screen(), ScreenID::GAME_MAIN_SCREEN);
    EXPECT_FALSE(run.engine->stage->find("title")) << "it stays behind";
  }
  EXPECT_EQ(starts, 4);
  // Leaving isn't winning, so it's still the first level after three rounds.
  EXPECT_EQ(run.level(), "1_1");
  EXPECT_EQ(complaints, "");
}

TEST_F(ScreensTest, AfterEverythingWasWonThereIsStillALevel) {
  begin();
  std::string flags;
  run.singleton().questions().raisePopupFlowFlag.answer(
      *run.app, [&](std::string_view flag) { flags += std::string(flag) + " "; });
  // Of the second answer.
  complaints.clear();
  // Won behind the back of the running level, so that the message below finds no next level to go
  // to.
  const std::string level = winEverything();
  run.play({"send nextLevel", "wait 1"});
  EXPECT_EQ(screen(), ScreenID::MAP_TEST_SCREEN);
  // The order matters as well: first the way back to the map, then the word that there is nothing
  // more.
  EXPECT_EQ(flags, "CrmBackToMap EndOfContent ");
  begin();
  // From the map the last level can be played again.
  EXPECT_EQ(run.level(), level);
  EXPECT_EQ(complaints, "");
}

// There the way goes on, whatever has been won on the main map.
TEST_F(ScreensTest, WhoHasWonEverythingGoesOnElsewhere) {
  User& user = *run.singleton().user();
  GameQuestions& questions = run.singleton().questions();
  begin();
  std::string heard;
  bool inFiesta = true;
  // Answers only as long as there is something to say.
  const rt::Ref<rt::Object> owner = rt::make<rt::Object>();
  // Flags and requests go into one string. "next " alone therefore shows that the next level was
  // asked for and no flag of the map was raised.
  questions.raisePopupFlowFlag.answer(*owner,
                                      [&](std::string_view flag) { heard += std::string(flag) + " "; });
  run.bus().on(NotificationType::REQUEST_START_GAME, *owner, [&](rt::Event&) { heard += "next "; });
  questions.skipsMapAfterWin.answer(*owner, [] { return true; });
  winEverything();
  questions.inEpicFiestaMap.answer(*owner, [&] { return inFiesta; });
  questions.isEpicFiestaRunning.answer(*owner, [] { return true; });
  run.play({"send nextLevel"});
  EXPECT_EQ(heard, "next ") << "the fiesta";
  // The fiesta is still running, but the player isn't on its map. Now the first tries name the
  // level, and their 4 becomes "1_4".
  inFiesta = false;
  questions.nextFirstTryWinLevel.answer(*owner, [] { return 4; });
  heard.clear();
  run.play({"send nextLevel"});
  EXPECT_EQ(heard, "next ") << "the first tries";
  EXPECT_EQ(user.currentLevel(), "1_4");
}

TEST_F(ScreensTest, TheLevelThatIsOfferedIsTheOneThatBegins) {
  User& user = *run.singleton().user();
  run.play({"wait 1", "tap _genericButton", "wait 2"});
  // Both levels below have to be open, or they couldn't be offered.
  user.setUnlockedLevel("1_8");
  // The second offer comes while the first is still shown. Title and goals have to follow it, not
  // stay with 1_7.
  for (const char* level : {"1_7", "1_4"}) {
    user.setCurrentLevel(level);
    run.play({"send requestStartGame", "wait 1"});
  }
  const auto& title = dynamic_cast<const rt::TextField&>(*run.engine->stage->find("_playLevelTitle"));
  EXPECT_NE(title.text().find('4'), std::string::npos) << title.text();
  const auto& goals = dynamic_cast<rt::Container&>(*run.engine->stage->find("_goals"));
  // Read before the button is tapped, to be compared with the first goal on the board: what was
  // promised is what is played.
  const int ordered = dynamic_cast<ObjectivesDisplay&>(*goals.childAt(0)).objectives().at(0)->value();
  run.play({"tap _playButton", "wait 1"});
  EXPECT_TRUE(run.awaitMove());
  EXPECT_EQ(run.level(), "1_4");
  EXPECT_EQ(run.singleton().gameController()->board().goals.at(0)->value, ordered);
}

TEST_F(ScreensTest, TheNextLevelIsOneThatIsOpen) {
  User& user = *run.singleton().user();
  begin();
  user.setUnlockedLevel("1_3");
  user.setCurrentLevel("1_3");
  // The server knows less.
  user.setUnlockedLevel("1_2");
  run.play({"send nextLevel", "wait 2", "tap _playButton", "wait 1"});
  EXPECT_EQ(run.level(), "1_2");
  EXPECT_EQ(user.currentLevelId(), 2);
}

TEST_F(ScreensTest, OneCallEndsAllPausesButNotThatOfAPopup) {
  begin();
  const rt::Tweens& pausable = run.engine->pausable;
  // Pauses don't add up: three of them end with a single resume.
  run.play({"send pauseGame", "send pauseGame", "send pauseGame", "send resumeGame"});
  EXPECT_FALSE(pausable.isPaused());
  const auto popup = rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = "One", .body = "moment"});
  popup->displayPopUp();
  // The popup holds a pause of its own, which resumeGame doesn't end. Only closing it does.
  run.play({"wait 1", "send pauseGame", "send resumeGame"});
  EXPECT_TRUE(pausable.isPaused());
  popup->closePopUp();
  run.play({"wait 1"});
  EXPECT_FALSE(pausable.isPaused());
}

// A screen as others write them.
struct Room : BaseUiScreen {
  using BaseUiScreen::addLoadingScreen;
  using BaseUiScreen::isLoading;
  using BaseUiScreen::loadAsset;
  using BaseUiScreen::loadAssets;
  Scenes getLoadingScenes() const override { return scenes; }
  Scenes scenes;
};

TEST_F(ScreensTest, AScreenIsCoveredUntilItsPicturesAreThere) {
  const auto room = rt::make<Room>();
  run.engine->stage->addChild(room);
  const FolderAssetLoader& loader = run.singleton().assetLoader();
  std::string heard;
  // Makes a callback that adds its word to heard, so the string shows which ones were called and
  // in what order.
  const auto says = [&](const char* word) { return [&heard, word] { heard += word; }; };
  room->loadAssets(says("nothing "));
  EXPECT_EQ(heard, "nothing ") << "with nothing to load it's there at once";
  room->addLoadingScreen();
  // Nothing is being loaded, so no cover is added. The one title is that of the game itself, and a
  // cover makes it two.
  EXPECT_FALSE(room->isLoading());
  EXPECT_EQ(run.engine->stage->findAll("title").size(), 1u);

  room->scenes = {"background_1"};
  room->loadAssets(says("one "));
  // A single picture asked for while the others are on their way: each request keeps its own
  // callback, and the cover stays until both are done.
  room->loadAsset("background_2", says("two "), true);
  room->addLoadingScreen();
  EXPECT_EQ(run.engine->stage->findAll("title").size(), 2u);
  run.play({"wait 2"});
  EXPECT_EQ(heard, "nothing one two ") << "each hears of its own";
  EXPECT_EQ(run.engine->stage->findAll("title").size(), 1u);
  EXPECT_TRUE(loader.sceneExists("background_1") && loader.sceneExists("background_2"));

  // A new list replaces the old one: background_1 is no longer in it and is let go. The empty
  // callback is allowed.
  room->scenes = {"background_2"};
  room->loadAssets({});
  EXPECT_FALSE(loader.sceneExists("background_1"));
  room->scenes = {"background_1"};
  room->loadAssets(says("never "));
  room->addLoadingScreen();
  // Leaves while background_1 is still loading. The cover must not stay behind on the stage, and
  // the callback must not reach a screen that has gone.
  room->removeFromParent(true);
  run.play({"wait 2"});
  EXPECT_EQ(run.engine->stage->findAll("title").size(), 1u) << "the cover goes with its screen";
  EXPECT_EQ(heard, "nothing one two ");
}

// The last season that is on holds; its pictures come with the next start.
TEST(Title, WearsItsSeason) {
  GameConfig::HALLOWEEN_MODE = GameConfig::SUMMER_MODE = true;
  rt::TestFolder folder;
  {
    const RunningGame run(folder.path());
    // Set once more after the start, so the test doesn't depend on what starting does to these
    // switches.
    GameConfig::HALLOWEEN_MODE = GameConfig::SUMMER_MODE = true;
    // The pictures of the season have to be loaded before the title is made, since it takes its
    // texture then.
    run.singleton().assetLoader().enqueuePermanentScenes({"title_season"});
    run.singleton().assetLoader().loadScenes(*run.app, [] {});
    run.driver->wait(1);
    const auto title = rt::make<LoadingGameScreen>();
    const auto* light = dynamic_cast<rt::Image*>(title->find("light"));
    ASSERT_TRUE(light);
    // Both seasons are on, and summer, the later one, wins over Halloween.
    EXPECT_EQ(light->texture(), run.singleton().assets().getTexture("title_light_summer"));
    // Whoever waits has something to read.
    run.engine->stage->addChild(title);
    run.play({"wait 0.5", "expect _tipBackground", "expect _tipText"});
    title->removeFromParent(true);
  }
  // The switches are global and would dress the titles of later tests as well.
  GameConfig::HALLOWEEN_MODE = GameConfig::SUMMER_MODE = false;
}

}  // namespace
}  // namespace match
