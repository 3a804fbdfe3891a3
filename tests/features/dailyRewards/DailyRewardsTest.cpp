// The calendar with a chest for each day, as somebody meets it who plays for a week, misses a day, or sets
// the clock.

#include <gtest/gtest.h>

#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "runtime/core/Json.h"
#include "support/BatteryDies.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "support/Times.h"

namespace match {
namespace {

// Runs the whole game on a temporary folder and plays through the daily chests by moving the clock
// and tapping. start() builds the game, cuts the popup flow down to the daily rewards and leaves
// the player on the map. From there leaveFor() plays an absence and open() takes a chest, and the
// tests compare the popup on screen and the coin balance with the configured rewards. What was
// saved lies in the folder given to start(), so starting on a copied folder carries on from the
// moment of the copy.
struct DailyRewards : testing::Test {
  DailyRewards() { start(folder.path(), "2_3"); }

  void start(const std::string& data, const std::string& level) {
    // The old game has to be gone before the next one is built; the assignment alone would build
    // the new one while the old one still runs.
    game = nullptr;
    game = std::make_unique<RunningGame>(data, level, 7, "", RunningGame::UNTAUGHT, "",
                                         [](rt::Engine&) { beAloneOnTheMap(); });
    GameConfig::DAILY_REWARDS_ENABLED = true;
    game->singleton().gsUser()->ftueComplete();
    // A game opened with a level begins inside it and has to leave it for the map, while one
    // without a level waits on its title for a tap.
    game->play({"wait 1", level.empty() ? "tap _genericButton" : "send exitGame", "wait 5"});
  }
  // With no other popup in the flow, an empty popup() on the map means that no chest is due. The
  // config is cloned so that the loaded one is not edited in place, and the own entry is read
  // before "popups" is replaced.
  static void beAloneOnTheMap() {
    ObjectDefDictionary& flow = *ModelManager::instance().getModel(ModelManager::POPUPFLOW_CONFIG);
    rt::Value config = flow.objects().clone();
    const rt::Value own = config["popups"]["DailyRewards"];
    config.set("popups", rt::Value::object({{"DailyRewards", own}}));
    flow.setObjects(config);
  }
  DailyRewardManager& days() const { return *game->singleton().dailyRewardManager(); }
  int coins() const { return game->singleton().user()->lollipops(); }
  // Also false when no such text is on the stage, so a missing tutorial fails like a wrong line.
  bool says(const char* key) const {
    const auto* text = dynamic_cast<rt::TextField*>(game->engine->stage->find("_tutorialText"));
    return text && text->text() == TextManager().getText(key);
  }
  // The game lies in the background for so long. Where nothing has come up then, the player wins a level.
  void leaveFor(int seconds) const {
    game->singleton().setAppInBackground(true);
    // A negative number brings its own sign and a positive one needs the plus: 60 becomes "clock
    // +60", -60 becomes "clock -60".
    game->driver->step(rt::join("clock ", seconds < 0 ? "" : "+", seconds));
    game->singleton().setAppInBackground(false);
    game->play({"wait 4"});
    // A popup that came up is left open for the test to look at.
    if (!RunningGame::popup().empty()) return;
    game->singleton().user()->unlockAfterWin();
    game->play({"send nextLevel", "wait 7", "send mapReady2", "wait 1"});
  }
  void tapChest(int day) const { game->driver->step(rt::join("tap day", day, "Container")); }
  void open(int day) const {
    tapChest(day);
    game->play({"wait 3", "tap _collectBtn", "wait 1"});
  }
  // Adds up only the coin entries, so a chest with other things in it counts 0 and two coin
  // entries both count.
  int coinsIn(int day) const {
    int sum = 0;
    for (const rt::Value& reward : days().rewardsOf(day).items())
      if (reward["bonusType"].text() == "coins") sum += reward["quantity"].integer();
    return sum;
  }

  // Declared before the game, and so destroyed after it: both folders still exist while the game
  // shuts down. The second one takes the copy for the test that kills the game.
  rt::TestFolder folder, killed;
  std::unique_ptr<RunningGame> game;
};

TEST_F(DailyRewards, AreExplainedOnce) {
  const char* dark = "tap 320 40";
  ASSERT_EQ(RunningGame::popup(), "DailyRewardPopUp");
  EXPECT_TRUE(says("daily_rewards_tutorial_line1"));
  game->play({dark, "wait 0.2"});
  EXPECT_TRUE(says("daily_rewards_tutorial_line2"));
  game->play({dark, "wait 0.2"});
  EXPECT_TRUE(says("daily_rewards_tutorial_line2")) << "the chest is to be opened";
  // Who leaves before that hears it again from the beginning.
  game->play({"key BACK", "wait 1"});
  // An hour is not a new day, but chest 1 was not opened, so it still waits and its tutorial
  // starts over.
  leaveFor(HOUR);
  ASSERT_EQ(RunningGame::popup(), "DailyRewardPopUp");
  EXPECT_TRUE(says("daily_rewards_tutorial_line1"));
  game->play({dark, "wait 0.2"});
  tapChest(1);
  // This tap falls into the opening of the chest, 0.3 seconds after it was touched.
  game->play({"wait 0.3", dark});
  EXPECT_TRUE(says("daily_rewards_tutorial_line3")) << "the chest still opens";
  game->play({"wait 3", dark, "wait 0.2"});
  EXPECT_TRUE(says("daily_rewards_tutorial_line4"));
  game->play({dark, "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
  leaveFor(DAY);
  ASSERT_EQ(RunningGame::popup(), "DailyRewardPopUp");
  EXPECT_FALSE(game->engine->stage->find("_tutorialText"));
}

TEST_F(DailyRewards, GoOnDayByDay) {
  // Without the tutorial the visits below can tap chests at once. The calendar from the start is
  // closed with chest 1 untouched, so the first visit finds it again.
  days().endTutorial();
  game->play({"key BACK", "wait 1"});
  // Each absence counts from the visit before, not from the last chest: 10 and 14 hours add up to
  // the day after which chest 2 waits. After the clock went back 30 days, one day from there is
  // enough for chest 3. A minute less than two days still goes on to chest 4, while two full days
  // begin again at chest 1.
  const struct {
    const char* what;
    int away, day;  // whose chest waits then; 0 for none
  } visits[] = {{"the first time", 60, 1},      {"again in the evening", 10 * HOUR, 0},
                {"the next day", 14 * HOUR, 2}, {"after the clock was set back", -30 * DAY, 0},
                {"a day later", DAY, 3},        {"nearly two days later", 2 * DAY - 60, 4},
                {"the fifth day", DAY, 5},      {"the sixth day", DAY, 6},
                {"the last day", DAY, 7},       {"after the last chest", DAY, 1},
                {"the second day", DAY, 2},     {"after a missed day", 2 * DAY, 1}};
  for (const auto& visit : visits) {
    SCOPED_TRACE(visit.what);
    leaveFor(visit.away);
    ASSERT_EQ(RunningGame::popup(), visit.day ? "DailyRewardPopUp" : "");
    if (!visit.day) continue;
    const int before = coins();
    open(visit.day);
    EXPECT_EQ(RunningGame::popup(), "");
    EXPECT_EQ(coins(), before + coinsIn(visit.day));
  }
}

TEST_F(DailyRewards, AreGivenOnceEvenIfTheGameIsKilled) {
  const int before = coins();
  days().endTutorial();
  game->play({"key BACK", "wait 1"});
  leaveFor(60);
  tapChest(1);
  // The copy is taken between the tap on the chest and the collect button, so the coins must have
  // been saved by the tap already.
  batteryDies(folder.path(), killed.path());
  const int after = before + coinsIn(1);
  start(killed.path(), "");
  EXPECT_EQ(coins(), after);
  EXPECT_EQ(RunningGame::popup(), "");
  // The counter reads 2 after a single chest, so it is not the number of chests taken.
  EXPECT_EQ(days().collectedRewards(), 2);
  EXPECT_FALSE(days().canCollectDailyReward());
  // In milliseconds: 12 * 3600 * 1000 = 43200000.
  EXPECT_EQ(days().getReminderDelay(), 12 * HOUR * 1000.0);
}

TEST_F(DailyRewards, HoldThePartOfACostumeThatTheyShow) {
  const auto config = ModelManager::instance().getModel(ModelManager::DAILY_REWARDS_CONFIG);
  const rt::Value before = config->objects();
  // The clone is what gets edited, so that "before" can be put back at the end; the models outlive
  // a single game. Index 2 is the third day, whose rewards stand under "day3".
  rt::Value changed = before.clone(), third = changed["days"][2];
  third.set("day3", rt::parseJson(R"([{"bonusType": "costume", "type": "any", "quantity": 5}])"));
  config->setObjects(changed);
  days().cheatReset(3);
  game->play({"key BACK", "wait 1"});
  // Read before the chest is opened: "any" must already be settled as one part by then. A type
  // such as "torero_1" splits into the costume "torero" and part 1.
  const rt::Value shown = days().rewardsOf(3)[0];
  const std::string part = shown["type"].text(), id = part.substr(0, part.find('_'));
  open(3);
  const rt::Value owned = game->singleton().questions().costumes()["owned"][id]["parts"];
  // The quantity of 5 must not give five parts.
  ASSERT_EQ(owned.size(), 1u) << part;
  EXPECT_EQ(rt::join(id, '_', owned[0].integer()), part);
  EXPECT_TRUE(shown["rewardAsset"].text().ends_with(rt::join("_part", owned[0].integer())));
  config->setObjects(before);
}

TEST_F(DailyRewards, WaitInACalendarThatWasLeftOpen) {
  days().cheatReset(3);
  game->play({"key BACK", "wait 1"});
  open(3);
  days().openCalendar();
  game->play({"wait 1", "expect _exitBtn"});
  const auto* words = dynamic_cast<rt::TextField*>(game->engine->stage->find("_timerLabel"));
  ASSERT_TRUE(words);
  EXPECT_EQ(words->text(), TextManager().getText("daily_rewards_next"));
  // The day passes while the calendar is on the screen, and its label has to change without being
  // opened anew.
  game->play({"clock +86400", "wait 1"});
  // Looked up again, so that the test does not rely on the calendar keeping the same text field.
  words = dynamic_cast<rt::TextField*>(game->engine->stage->find("_timerLabel"));
  EXPECT_EQ(words->text(), TextManager().getText("daily_rewards_open_within"));
  open(4);
  EXPECT_EQ(RunningGame::popup(), "");
}

}  // namespace
}  // namespace match
