// Pieces of one colour, from the announcement to the prize.

#include <map>

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/collection/CollectionEventManager.h"
#include "features/collection/CollectionEventPopup.h"
#include "features/costumes/CostumeManager.h"
#include "features/settings/HowToPlayPopup.h"
#include "runtime/system/Files.h"
#include "support/BatteryDies.h"
#include "support/LastLevel.h"

namespace match {
namespace {

// Plays colour collections in the whole game, from pieces won in levels to a prize that is paid
// once, through restarts, wins that were cut off and clocks that jump. The fixture opens a saved
// game in a folder, and each LiveGame on it gets the calendar's plans and the hours by which its
// clock is ahead. A later LiveGame on the same folder goes on with what the earlier one saved, so
// the earlier one has to be destroyed first. The last test needs no running game and reads the
// level files instead.
constexpr int COLLECTION_PRIZE = 30;

struct Collection : testing::Test {
  Collection() { LiveGame::open(data, "2_5"); }

  rt::TestFolder folder;
  // Built from the folder, so it has to be declared after it.
  const std::string data = folder.path();
};

TEST_F(Collection, GrowsWithWonLevelsAndPaysOnceWheneverItIsClaimed) {
  int coins = 0;
  {
    const LiveGame game(data, {LiveGame::collection(20)});
    const CollectionEventInstance& event = *game.find<CollectionEventManager>().currentEventInstance();
    coins = game.user().lollipops();
    EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_event_on");
    game.run.play({"tap _greenButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "") << "the map waits for the player";
    game.run.play({"send requestStartGame", "wait 2"});
    game.win(8);
    // Something else has to be read first.
    game.run.bus().once(NotificationType::MAP_READY, *game.run.app,
                        [](rt::Event&) { rt::make<HowToPlayPopup>()->displayPopUp(); });
    game.run.play({"tap _nextButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "HowToPlayPopup") << "nothing flies over it";
    game.run.play({"key BACK", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "CollectionEventCollectSuccessPopup");
    game.run.play({"tap 320 600", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "") << "a touch ends the flight";
    EXPECT_EQ(event.amountCollected, 8);
    EXPECT_EQ(dynamic_cast<rt::TextField*>(game.run.engine->stage->find("_progressText"))->text(), "8/20");
    game.run.play({"send requestStartGame", "wait 2"});
    // 8 and 50 would make 58, but the collection stops at its goal of 20.
    game.win(50);
    EXPECT_EQ(event.amountCollected, 20);
  }
  // The event is over and no calendar knows it any more. Whoever goes away before the prize still finds it.
  for (const char* step : {"key BACK", "tap _greenButton"}) {
    const LiveGame game(data, {}, 100);
    EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards") << step;
    game.run.play({step, "wait 1"});
  }
  const LiveGame game(data, {LiveGame::collection(20)});
  EXPECT_EQ(RunningGame::popup(), "") << "the clock is back, and the event was had";
  // The balance was read before the first level, so this proves a single payment over all the
  // starts.
  EXPECT_EQ(game.user().lollipops(), coins + COLLECTION_PRIZE);
  EXPECT_EQ(CostumeManager::current()->getCostume("torero")->currentParts(), std::set<int>{1})
      << "it lies there until the player comes to costumes";
}

// Whoever leaves it and comes back another day.
TEST_F(Collection, DrawsItsPrizeOnce) {
  // "any" leaves the part to chance, so it has to be drawn once and then remembered.
  const LiveGame::Plan plan{ModelManager::COLLECTION_EVENT_CONFIG,
                            R"({"eventType": "collectionEvent", "eventStartServerTime": -24,
                                "eventExpireServerTime": 24, "gameObjectType": "blue",
                                "rewards": {"costume": "any"}, "amountToCollect": 20})"};
  LiveGame::open(data, "4_6");
  // Five looks in each of two starts make ten draws; a single element in the set means that all
  // were the same.
  std::set<std::string> drawn;
  for (int start = 0; start < 2; ++start) {
    const LiveGame game(data, {plan});
    for (int look = 0; look < 5; ++look)
      drawn.insert(game.find<CollectionEventManager>().currentEventInstance()->drawRewards().at(0).content);
    game.run.play({"wait 2"});
  }
  EXPECT_EQ(drawn.size(), 1U);
}

// It becomes energy.
TEST_F(Collection, TellsOfACostumesPartThatWasThereAlready) {
  LiveGame::open(data, "4_6");
  const LiveGame game(data, {LiveGame::collection(20)});
  CollectionEventInstance& event = *game.find<CollectionEventManager>().currentEventInstance();
  game.run.play({"tap _greenButton", "wait 1"});
  // The order matters: the part given in the second round stays with the player, so the round
  // without it has to come first.
  for (const bool isKnown : {false, true}) {
    if (isKnown) CostumeManager::current()->give("torero_1");
    const auto popup = rt::make<CollectionEventPopup>(CollectionEventPopup::CLAIM_REWARDS, event, [] {});
    popup->displayPopUp();
    game.run.play({"wait 1"});
    EXPECT_EQ(popup->find("partAgain")->isVisible(), isKnown);
    popup->closePopUp();
    game.run.play({"wait 1"});
  }
}

TEST_F(Collection, EndsOnlyAfterTheLevelInPlay) {
  const LiveGame game(data, {LiveGame::collection(20)});
  game.run.play({"tap _greenButton", "wait 2", "send requestStartGame", "wait 2"});
  game.win(20, 30);
  game.run.play({"tap _nextButton", "wait 8"});
  // The level was begun while the event ran, so its 20 pieces still count and the map offers the
  // prize.
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards");
}

// The battery dies in the bonus of the level that completes it.
TEST_F(Collection, IsCompletedByAWinThatWasCutOffHoweverLateThePlayerComesBack) {
  const rt::TestFolder later;
  // Two copies of the same moment, because a start on one writes to it and the other case needs
  // the state as it was.
  const std::string soon = later / "soon", late = later / "late";
  {
    const LiveGame game(data, {LiveGame::collection(20)});
    // The folder is copied when the bonus starts, so nothing that is saved after that moment
    // reaches the copies.
    game.run.bus().on(NotificationType::END_GAME_BONUS_START, *game.run.app, [&](rt::Event&) {
      batteryDies(data, soon);
      batteryDies(data, late);
    });
    game.run.play(
        {"tap _greenButton", "wait 2", "send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    Board& board = game.run.board();
    // With every goal already met and the pieces filled in by hand, any valid move ends the level
    // as a win.
    for (const rt::Ref<LevelRequirementDef>& goal : board.goals) goal->current = goal->value;
    board.rules().collectionEventObjectiveCollectAmount = 20;
    const BoardMoveMaker::Move move = board.moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    game.run.swipe(*move.first, *move.second);
    // The original game plays on to its end, and only the copies know a win that was cut off.
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
  }
  {
    // The calendar still lists the one before it.
    const LiveGame::Plan past{ModelManager::COLLECTION_EVENT_CONFIG,
                              R"({"eventType": "collectionEvent", "eventStartServerTime": -96,
                                  "eventExpireServerTime": -48, "gameObjectType": "blue",
                                  "rewards": {"coins": 1}, "amountToCollect": 20})"};
    // The 20 pieces must go to the event that was running during the level and not to the older
    // one of the same type.
    const LiveGame next(soon, {LiveGame::collection(20), past});
    EXPECT_EQ(next.find<CollectionEventManager>().currentEventInstance()->amountCollected, 20);
  }
  // Its time is over, and another one runs by now.
  const LiveGame::Plan now{ModelManager::COLLECTION_EVENT_CONFIG,
                           R"({"eventType": "collectionEvent", "eventStartServerTime": 90,
                               "eventExpireServerTime": 120, "gameObjectType": "blue",
                               "rewards": {"coins": 1}, "amountToCollect": 20})"};
  // At hour 100 the new event, from 90 to 120, is running. It is announced first, and closing it
  // brings up the prize of the old one.
  const LiveGame next(late, {now}, 100);
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_event_on");
  next.run.play({"key BACK", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards");
}

// By 30 days, for a single start: neither the event that runs nor one that comes later is lost.
TEST_F(Collection, OutlastsAClockThatWasAhead) {
  // The first event is running when the clock is right again, at hour 0. The second, from 48 to
  // 96, is looked for at hour 72, in the middle of its time.
  for (const auto& [times, hoursLater] :
       {std::pair(R"("eventStartServerTime": -24, "eventExpireServerTime": 24)", 0),
        std::pair(R"("eventStartServerTime": 48, "eventExpireServerTime": 96)", 72)}) {
    const LiveGame::Plan plan{ModelManager::COLLECTION_EVENT_CONFIG,
                              rt::join(R"({"eventType": "collectionEvent", "gameObjectType": "red",
                                           "rewards": {"coins": 30}, "amountToCollect": 9, )",
                                       times, "}")};
    // This game is a temporary and gone at the end of the statement, so the next one finds the 4
    // pieces in the folder.
    if (hoursLater == 0)
      LiveGame(data, {plan}).find<CollectionEventManager>().currentEventInstance()->addItemCount(4);
    { const LiveGame ahead(data, {plan}, 720); }
    // The start before this one stood at hour 720, where the plan was long past. It must not have
    // written the event off for good.
    const LiveGame game(data, {plan}, hoursLater);
    const CollectionEventInstance* event = game.find<CollectionEventManager>().currentEventInstance();
    ASSERT_TRUE(event) << hoursLater;
    if (hoursLater == 0) {
      EXPECT_EQ(event->amountCollected, 4) << "and what was collected";
    }
  }
}

// The game is open all the while, and maps may be built meanwhile.
TEST_F(Collection, GoesOnWhenTheClockWasAheadForAMoment) {
  const LiveGame game(data, {LiveGame::collection(20)});
  game.run.play({"tap _greenButton", "wait 2"});
  game.find<CollectionEventManager>().currentEventInstance()->addItemCount(4);
  // How often the map is built while the clock is ahead. The rounds share one game, so the 4
  // pieces have to survive all three jumps.
  for (const int maps : {0, 1, 2}) {
    game.later(100);
    for (int map = 0; map < maps; ++map)
      game.run.play({map == 0 ? "resize 640 1100" : "resize 640 1000", "wait 1"});
    game.later(-100);
    // With the clock right again the map is built anew, which would show an event that had been
    // dropped.
    game.run.play({"resize 800 1100", "wait 1", "resize 640 960", "wait 1"});
    const CollectionEventInstance* event = game.find<CollectionEventManager>().currentEventInstance();
    ASSERT_TRUE(event) << maps;
    EXPECT_EQ(event->amountCollected, 4) << maps;
    EXPECT_GT(event->timeLeft(), 0) << maps;
  }
}

// Or nobody could fill a collection of that colour.
TEST(CollectedColours, StandInHalfOfTheLevelsOfEveryLandAndAreNeverGoneForLong) {
  const rt::Folder content(rt::Folder::findContent("", "VELLORAN_CONTENT"));
  // In how many levels of a land a colour occurs, by land and colour.
  std::map<std::pair<int, std::string>, int> found;
  std::map<int, int> levels;
  std::map<std::string, int> last;
  for (int number = 1, end = lastLevel(); number <= end; ++number) {
    char name[80];
    // Four digits with leading zeros: level 7 is LevelsConfigLev0007.json.
    std::snprintf(name, sizeof name, "data/configs/LevelsConfig/LevelsConfig/LevelsConfigLev%04d.json",
                  number);
    const rt::Value level = content.readJson(name)["data"];
    const int land = level["episode"].integer();
    ++levels[land];
    for (const auto& [colour, weight] : level["color_table"][0].members()) {
      // Only members with a number are weights of a colour; others in the table are passed over.
      if (!weight.isNumber()) continue;
      ++found[{land, colour}];
      // exchange() stores this level and returns the one where the colour stood last. Found in 12
      // and again in 16, it was gone for 3 levels, which is still allowed; a return in 17 would
      // make 4. For the first find the last level is 0, so the levels before it count too.
      const int without = number - std::exchange(last[colour], number) - 1;
      EXPECT_TRUE(land == 1 || without <= 3) << colour << " is gone before " << name;
    }
  }
  EXPECT_GE(levels.size(), 7u);
  // Doubling avoids rounding: of 15 levels a colour needs 8. A colour that a land lacks altogether
  // is read as 0 and fails.
  for (const auto& [land, count] : levels)
    for (const char* colour : {"red", "blue", "green", "yellow", "purple", "orange"})
      EXPECT_GE((2 * found[{land, colour}]), count) << colour << " in land " << land;
}

}  // namespace
}  // namespace match
