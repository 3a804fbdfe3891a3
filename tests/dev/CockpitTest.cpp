// What designers do in the running game, with a finger on the screen.

#include <gtest/gtest.h>

#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "dev/screens/GameScreenDevHUD.h"
#include "editor/EditorStatus.h"
#include "editor/MapEditorScreen.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/boss/GrulokV2Context.h"
#include "features/chest/PiggyBankManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/medal/MOELManager.h"
#include "features/rescue/DesperateBuyManager.h"
#include "features/screens/UIManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/tuning/VLRDynamicTuningServicesAPI.h"
#include "model/level/LevelDictionary.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/TextButton.h"
#include "runtime/controls/TextInput.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/workbench/StatsDisplay.h"

namespace match {
namespace {

// The game is started by the test and not by the constructor, because configs have to be
// overridden before it is built, and some tests add overrides of their own first.
struct Cockpit : testing::Test {
  void start(const std::string& level = {}) {
    // Must come before the game is made. The button that opens the developers' panel is looked for
    // in nearly every test below.
    JSONParser::setOverride(ModelManager::GAME_CONFIG,
                            rt::Value::object({{"devTool", true}, {"exceptionConsoleEnabled", true}}));
    run = std::make_unique<RunningGame>(folder.path(), level);
  }
  ~Cockpit() override {
    // The game goes first, while the configs and flags it ran with still stand. What follows is
    // static or belongs to a singleton, and would otherwise reach into the next test.
    run = nullptr;
    for (const ModelManager::Name config :
         {ModelManager::GAME_CONFIG, ModelManager::PID_CONTROLLER_CONFIG, ModelManager::DTS_CONFIG}) {
      JSONParser::setOverride(config, {});
      ModelManager::instance().getModel(config)->clear();
    }
    EditorStatus::reset();
    EditorStatus::isExported = true;
    GameScreenDevHUD::MENU_ON = false;
    GameConfig::languageOverride.clear();
    GameConfig::CHEAT_MODE = GameConfig::GOD_MODE_ENABLED = GameConfig::GRULOK_V2_EVENT_ENABLED = false;
    DeviceVitalsManager::DISABLE_CHANGE = false;
  }
  void play(std::initializer_list<std::string> steps) const { run->play(steps); }
  // In place of what stands there.
  void type(const std::string& field, const std::string& text) const {
    play({"tap " + field});
    // Selects what the field holds, so that the typed text replaces it instead of being added to
    // it.
    run->engine->window->press("A", true);
    play({"type " + text});
  }
  // One of several buttons of that name, from above.
  void press(const std::string& button, size_t row) const {
    // A name alone can't tell the buttons apart, so this one is tapped by its place. Rows count
    // from 0, and at() throws if there are too few. The centre has to be on the stage, since
    // nothing is scrolled here.
    const rt::Ref<rt::Stage>& stage = run->engine->stage;
    const rt::DisplayObject& wanted = *stage->findAll(button).at(row);
    const rt::Point centre = wanted.bounds(stage.get()).centre();
    play({rt::join("tap ", centre.x, ' ', centre.y)});
  }
  template <class Control>
  std::string textOf(const std::string& name) const {
    // The cast gives null for a control of another kind as well as for none, and both come back as
    // an empty text. A check for a certain text therefore also checks that the control is there.
    const auto* control = dynamic_cast<const Control*>(run->engine->stage->find(name));
    return control ? control->text() : "";
  }

  // Declared before the game that lives in it, so the folder is still there when the game is
  // destroyed.
  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
};

TEST_F(Cockpit, PutsThePlayerIntoAnyState) {
  start();
  // The stage gets its height before the panel is opened, and the coordinates of the swipes below
  // belong to this height.
  play({"wait 1", "tap _genericButton", "wait 3", "resize 640 1700", "wait 1", "tap dev_cfg_button",
        "wait 0.5"});
  User& user = *run->singleton().user();
  // The number counts through the episodes: 20 comes out as the fifth level of the second, which
  // leaves 15 for the first.
  type("Unlocked", "20");
  play({"tap Level_Data"});
  EXPECT_EQ(user.unlockedLevel(), "2_5");
  type("Current", "2_2");
  play({"tap User_Data", "wait 0.1"});
  EXPECT_EQ(user.currentLevel(), "2_2");

  // Letters after the digits are dropped, so 1234 is what arrives.
  type("Coins", "1234abc");
  play({"tap Set_Coins"});
  EXPECT_EQ(user.lollipops(), 1234);
  // Brings the lower rows of the list up by 250 points. The opposite swipe further down brings the
  // list back before the next tab is tapped.
  play({"swipe 600 700 600 450", "wait 1"});
  type("Boosters", "5");
  play({"tap Add"});
  EXPECT_EQ(run->singleton().userBoostersManager()->getBooster("booster", "single_block_breaker"), 5);
  play({"tap Wipe_Boosters"});
  EXPECT_EQ(run->singleton().userBoostersManager()->getBooster("booster", "single_block_breaker"), 0);
  play({"swipe 600 450 600 700", "wait 1", "tap Lives", "wait 0.1", "tap Reset_Infinite", "tap 0_Hearts"});
  EXPECT_EQ(run->singleton().lifeManager()->numLife(), 0);
  play({"tap Language", "wait 0.1", "tap German(Germany)"});
  EXPECT_EQ(GameConfig::language, "de_de");
  play({"tap Ads", "wait 0.1", "swipe 320 700 320 400", "wait 1"});
  // 99 is more than there can be. The field is read again after the tap, so it has to show the
  // corrected number and not what was typed.
  type("Replay_count:", "99");
  play({"tap Reset_time_limit"});
  EXPECT_EQ(textOf<rt::TextInput>("Replay_count:"), "4") << "as many as there are prizes";

  // What a run was started with holds however often the configs are loaded.
  JSONParser::store(ModelManager::GAME_CONFIG,
                    rt::Value::object({{"data", rt::Value::object({{"devTool", false}})}}));
  // The stored config has just switched devTool off. If it won over the override made at the
  // start, the button would be missing once the map is opened again.
  play({"tap Map", "wait 3", "expect dev_cfg_button"});
  EXPECT_EQ(run->singleton().uiManager()->activeScreenID(), ScreenID::MAP_TEST_SCREEN);
}

// The fiesta's row is the second one of the list.
TEST_F(Cockpit, StartsFillsAndEndsAnEvent) {
  constexpr size_t FIESTA = 1;
  start();
  // Nothing else has anything to say.
  for (const ModelManager::Name other :
       {ModelManager::SEASON_PASS_CONFIG, ModelManager::STREAK_REWARD_CONFIG,
        ModelManager::COLLECTION_EVENT_CONFIG, ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
        ModelManager::WANTED_BANDITOS_CONFIG})
    ModelManager::instance().getModel(other)->setObjects(rt::Value::object());
  play({"wait 1", "tap _genericButton", "wait 3", "resize 640 1700", "wait 1", "tap dev_cfg_button",
        "wait 0.5"});
  type("Unlocked", "60");
  play({"tap Events", "wait 0.1"});
  press("Start", FIESTA);
  play({"tap Map", "wait 3"});
  const EpicFiestaManager& fiesta = *EpicFiestaManager::current();
  // An assertion and not an expectation, because the rest of the test means nothing without a
  // running event.
  ASSERT_TRUE(fiesta.currentEventInstance());
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_START");
  // The popup is closed first. The panel was left for the map, so it has to be opened again along
  // with its tab.
  play({"key BACK", "wait 1", "tap dev_cfg_button", "wait 0.5", "tap Events", "wait 0.1"});
  // Both fields are filled before the tap on the tab, and the values are checked only after it.
  type("Fiesta_level", "3");
  type("Streak_Event_Progression", "4");
  play({"tap Events"});
  EXPECT_EQ(fiesta.currentLevel(), 3);
  EXPECT_EQ(run->singleton().user()->currentStreak(), 4);
  press("Complete", FIESTA);
  // The closing popup is looked for on the map, as the opening one was, and not over the panel.
  play({"tap Map", "wait 3"});
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_FINISHED");
}

TEST_F(Cockpit, LooksIntoTheMachine) {
  start();
  play({"wait 1", "tap _genericButton", "wait 3", "resize 640 1700", "wait 1", "tap dev_cfg_button",
        "wait 0.5", "tap Dev_Tools", "wait 0.1", "tap Stats_Size", "tap Stats_Show", "tap Stats_Size"});
  const StatsDisplay* stats = StatsDisplay::of(*run->engine);
  ASSERT_TRUE(stats);
  // Stats_Size was tapped once before the display was shown and once after.
  EXPECT_EQ(stats->size(), 2);
  std::string places;
  // Nine taps go once through the three by three places, row by row. The display starts at
  // left-top, so that one comes last, when the round is complete.
  for (int i = 0; i < 9; ++i) {
    play({"tap Stats_Pos"});
    places += stats->alignment() + " ";
  }
  EXPECT_EQ(places,
            "center-top right-top left-center center-center right-center left-bottom center-bottom "
            "right-bottom left-top ");
  // The second tap on Stats_Show takes the display away, so the pointer from above isn't used any
  // more.
  play({"tap Stats_Show", "tap med"});
  EXPECT_FALSE(StatsDisplay::of(*run->engine));
  EXPECT_EQ(GameConfig::CURRENT_GRAPHICAL_SETTING, GameConfig::GRAPHIC_SETTING_MED);
  // The button of the chosen setting is hidden but stays in the tree, so it can still be found.
  EXPECT_FALSE(run->engine->stage->find("med")->isVisible());
  type("Day", "3");
  play({"tap Reset_Daily_Reward"});
  // On the third day two rewards have already been collected.
  EXPECT_EQ(run->singleton().dailyRewardManager()->collectedRewards(), 2);
  play({"tap MOEL_Activate", "wait 0.1"});
  EXPECT_TRUE(MOELManager::current()->isAvailable());
  // The exception comes out through play and breaks off its steps, so this stands at the end of
  // the test.
  EXPECT_THROW(play({"tap Test_Exception"}), std::runtime_error) << "only the window's loop catches it";
}

TEST_F(Cockpit, DrivesChestRescueAndBoss) {
  start();
  // Rows down to number 7 are pressed below without scrolling, so the stage is twice as high here
  // as in the other tests.
  play({"wait 1", "tap _genericButton", "wait 3", "resize 640 3400", "wait 1", "tap dev_cfg_button",
        "wait 0.5"});
  type("Unlocked", "80");
  play({"tap Events", "wait 0.1"});
  PiggyBankManager& chest = *PiggyBankManager::current();
  press("Start", 6);
  EXPECT_TRUE(chest.piggyBankActive());
  // More than the chest holds: the amount stops at its maximum, and the chest counts as full.
  type("Coins_in_it", "9999");
  play({"tap Chest_coins_:"});
  EXPECT_TRUE(chest.isChestFull());
  EXPECT_EQ(chest.coinsAmount(), chest.maxValue());
  type("Cooldown", "90");
  play({"tap Set_Cooldown"});
  EXPECT_EQ(DesperateBuyManager::current()->cooldown(), 90);
  // The cooldown was set to 90 just before, so any other value shows that the reset did something.
  press("Reset", 5);
  EXPECT_NE(DesperateBuyManager::current()->cooldown(), 90);

  GrulokV2Context& boss = *GrulokV2Context::current();
  play({"tap Expire_Phase_1"});
  press("Start", 7);
  play({"wait 3"});
  ASSERT_TRUE(boss.enabled());
  type("Own_stars", "12");
  play({"tap Set_User_Stars"});
  EXPECT_EQ(boss.stateMachine().phaseOne.stars(), 12);
  // The test moves the boss on by itself, because the steps that follow act on the second phase.
  boss.stateMachine().transitionToNextPhase();
  play({"swipe 600 3000 600 1500", "wait 1"});
  type("Duel_level", "3");
  play({"tap Set_Level", "tap Consume_1_Grulok_Life"});
  EXPECT_EQ(boss.stateMachine().phaseTwo.grulokLives(), 4);
}

TEST_F(Cockpit, EndsALevelAsWanted) {
  start("1_1");
  // The name of the button carries its state, so this tap also demands that the mode was off until
  // now.
  play({"tap devMenu", "wait 0.1", "tap God_Mode:_Off"});
  EXPECT_TRUE(run->board().config().GOD_MODE_ENABLED);
  // The moves are noted and then changed to 3. Without that change, finding the old number after
  // the replay would prove nothing.
  const int moves = run->board().rules().moveLeft();
  run->board().rules().setMove(3);
  play({"tap replay", "wait 1", "tap _playButton", "wait 1"});
  ASSERT_TRUE(run->awaitMove());
  EXPECT_EQ(run->board().rules().moveLeft(), moves);
  // The menu is still open after the replay, which is why the next step can tap one of its buttons
  // straight away.
  EXPECT_EQ(textOf<rt::TextButton>("devMenu"), "Menu -") << "it stays as it was left";

  play({"tap set_0_move"});
  EXPECT_EQ(run->awaitEnd(), NotificationType::FAIL_GAME);
  // The level has ended with a failure, so a new round has to be started before it can be won.
  play({"wait 2", "send replayGame", "wait 1", "tap _playButton", "wait 1"});
  ASSERT_TRUE(run->awaitMove());
  play({"tap Win_2_Star"});
  EXPECT_EQ(run->awaitEnd(), NotificationType::COMPLETE_GAME);
  EXPECT_EQ(run->singleton().user()->getLevelStars(1, 1), 2);
}

TEST_F(Cockpit, ShowsHowTheColoursMove) {
  // Has to stand before start, which builds the game. The destructor takes it away again.
  JSONParser::setOverride(ModelManager::PID_CONTROLLER_CONFIG, rt::Value::object({{"enabled", true}}));
  start("1_1");
  play({"tap devMenu", "wait 0.1", "tap Show_PID", "tap Show_DTS", "wait 0.1"});
  const rt::DisplayObject* panel = run->engine->stage->find("pidPanel");
  ASSERT_TRUE(panel);
  // Puts the labels of the colours into one text. A missing label adds only a blank, so the search
  // for " : " at the end makes sure that there was something to compare.
  const auto weights = [&] {
    std::string all;
    for (const MatchColor color : MATCH_COLORS)
      all += textOf<rt::Label>(rt::join("weight_", toText(color))) + " ";
    return all;
  };
  const std::string before = weights();
  // Half of the moves are gone, and nothing is done.
  run->board().rules().silentMoveSet(run->board().level()->limit / 2);
  for (int i = 0; i < 3; ++i) run->board().vlrPIDController->calculate(run->board());
  EXPECT_NE(weights(), before);
  EXPECT_NE(weights().find(" : "), std::string::npos);
}

TEST_F(Cockpit, LeadsIntoTheEditorAndBack) {
  // Nobody is asked, so the service's answer is what the level says.
  JSONParser::setOverride(ModelManager::DTS_CONFIG,
                          rt::Value::object({{"dtsEnabled", true},
                                             {"dtsDomain", "http://127.0.0.1"},
                                             {"dtsPath", "/tune"},
                                             {"enabledFunctions", rt::Value::list()}}));
  start();
  // Looks the screen up anew at each call, because the test leaves the editor and comes back. The
  // cast to a reference throws if another kind of object has that name.
  const auto board = [this]() -> EditorBoard& {
    return dynamic_cast<MapEditorScreen&>(*run->engine->stage->find("mapEditorScreen")).board();
  };
  // Asks about a copy, so tuning can't change the level in the dictionary. An object as the answer
  // means that it was tuned.
  const auto isTuned = [this] {
    return run->singleton()
        .dynamicTuningServiceAPI()
        ->applyTuning(*LevelDictionary::find("1_1")->clone())
        .isObject();
  };
  // The tap on the board makes a change that isn't saved, then the way leads through another tab
  // and back.
  play({"wait 1", "tap _genericButton", "wait 3", "tap dev_cfg_button", "wait 0.5", "tap Editor", "wait 1",
        "tap editorBoard", "tap Setting", "wait 0.5", "tap Editor", "wait 1"});
  EXPECT_TRUE(board().isDirty()) << "another tab takes no work away";
  // Testing the saved level makes 1_1 count as tuned, and leaving the test doesn't end that. Only
  // the next Save does.
  play({"tap Save", "tap Test", "wait 1"});
  EXPECT_TRUE(isTuned());
  play({"tap generic_exit", "wait 1"});
  EXPECT_TRUE(isTuned());
  play({"tap Save"});
  EXPECT_FALSE(isTuned()) << "that was another level";
  play({"tap Map", "wait 3"});
  EXPECT_EQ(run->singleton().uiManager()->activeScreenID(), ScreenID::MAP_TEST_SCREEN);
}

TEST_F(Cockpit, ShowsErrorsWhileTheGameGoesOn) {
  start("1_1");
  rt::Container& front = run->engine->stage->front();
  const rt::DisplayObject* errors = front.find("uncaughtErrors");
  ASSERT_TRUE(errors);
  EXPECT_FALSE(errors->isVisible());
  const auto fail = [&](const char* why) {
    // Thrown from a timer, the error comes up inside a frame of the running game and not in the
    // test. The short wait lets that frame pass.
    run->engine->timers.after(0, *run->app, [why] { throw std::runtime_error(why); });
    play({"wait 0.1"});
    return dynamic_cast<rt::Label*>(front.find("uncaughtErrorLog"))->text();
  };
  // Position 0 means that the log begins with this entry, with the type of the exception before
  // its text.
  EXPECT_EQ(fail("the cake is burnt").find("uncaughtError: std::runtime_error: the cake is burnt\n"), 0u);
  EXPECT_NE(fail("no sugar").find("burnt"), std::string::npos) << "both are there";
  EXPECT_TRUE(errors->isVisible());
  play({"tap 515 847"});
  EXPECT_FALSE(errors->isVisible());
  // Closing the panel has emptied the log, so the new error stands without the old ones.
  EXPECT_EQ(fail("no flour").find("sugar"), std::string::npos);
  // The last failure has brought the panel up again, and the board must still take moves beneath
  // it.
  EXPECT_TRUE(run->board().interactable());
  play({"tap 515 847", "tap devMenu", "expect replay"});
}

}  // namespace
}  // namespace match
