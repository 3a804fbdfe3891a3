/*
 * Checks what a player's profile does with progress, coins, streaks and helpers, and what of it
 * survives a restart. User holds the profile, the record beside it counts wins and currency, and
 * both write to the same state; features are asked through `questions` and told through the bus. A
 * level has a name such as "2_1" and an id counted from 1 over all episodes. Many tests change
 * static configuration, which has to be put back because the whole program shares it.
 */
#include "features/profile/PlayerFixture.h"

#include "app/NotificationType.h"
#include "app/SimpleRequirement.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "model/level/LevelDef.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

// Puts an empty level dictionary in place for each test and gathers the types of events in the
// order they come, so a test can compare both their number and their order.
struct UserTest : PlayerFixture {
  // Without the levels that others have played before.
  UserTest() { _models.setModel(ModelManager::LEVEL_DICTIONARY, rt::make<ObjectDefDictionary>()); }
  // Episodes and levels are global, so a test may change MAX_EPISODES freely and leave the rest to
  // this.
  ~UserTest() override {
    GameConfig::MAX_EPISODES = _episodes;
    _models.setModel(ModelManager::LEVEL_DICTIONARY, _levels);
  }

  // "unlockLevel " and the like, since the last call.
  std::string heard() { return std::exchange(_heard, ""); }
  void listen(std::initializer_list<std::string_view> events) {
    for (std::string_view event : events)
      bus->on(event, *bus, [this](rt::Event& each) { _heard += std::string(each.type()) + " "; });
  }
  // Writes the id directly, so no events are sent. The index counts from 0 and the id from 1:
  // "1_15" has index 14 and id 15.
  void openTo(std::string_view level) {
    user->user_game_data.unlocked_level_id = UserUtil::levelStrToLevelIndex(level) + 1;
  }

 private:
  ModelManager& _models = ModelManager::instance();
  // Members are initialised before the constructor's body, so this is still the dictionary from
  // before the empty one was set.
  const rt::Ref<ObjectDefDictionary> _levels{_models.getModel(ModelManager::LEVEL_DICTIONARY)};
  std::string _heard;
  int _episodes = GameConfig::MAX_EPISODES;
};

TEST_F(UserTest, AWinOpensTheNextLevel) {
  listen({NotificationType::EPISODE_UNLOCKED, NotificationType::UNLOCK_LEVEL});
  struct Case {
    int episodes;
    const char *unlocked, *played, *then, *events;
  };
  // Episodes differ in length: the 12th ends with level 15, the 22nd with 30 and the 159th with
  // 20. Passing such an end sends episodeUnlocked before unlockLevel. Replaying 4_2 while 4_7 is
  // open changes nothing.
  for (const Case& each : {
           Case{200, "1_1", "1_1", "1_2", "unlockLevel "},
           Case{200, "12_15", "12_15", "13_1", "episodeUnlocked unlockLevel "},
           Case{200, "22_30", "22_30", "23_1", "episodeUnlocked unlockLevel "},
           Case{200, "159_20", "159_20", "160_1", "episodeUnlocked unlockLevel "},
           Case{200, "4_7", "4_2", "4_7", ""},
           // Everything is won: one step into what doesn't exist yet.
           Case{1, "1_15", "1_15", "2_1", "unlockLevel "},
       }) {
    SCOPED_TRACE(each.unlocked);
    GameConfig::MAX_EPISODES = each.episodes;
    openTo(each.unlocked);
    user->setCurrentLevel(each.played);
    ASSERT_EQ(user->currentLevel(), each.played);
    EXPECT_EQ(user->unlockNextLevel(), *each.events != 0);
    EXPECT_EQ(user->unlockedLevel(), each.then);
    EXPECT_EQ(heard(), each.events);
    EXPECT_EQ(user->hasWonLastLevel(), each.episodes == 1);
  }
  // With one episode, 1_15 is the last level there is to play, although the unlocked one already
  // stands at 2_1.
  user->setCurrentLevel("1_15");
  EXPECT_FALSE(user->nextLevel());
  user->setCurrentLevel("9_9");
  EXPECT_EQ(user->currentLevel(), "1_15") << "closed levels can't be chosen";
  GameConfig::MAX_EPISODES = 121;
  user->unlockAllLevels();
  EXPECT_EQ(user->unlockedLevelIdPure(), 2440);
  // The first episode has 15 levels, so id 16 opens the second. Ids start at 1, and 0 has no name.
  EXPECT_EQ(user->getLevelId(16), "2_1");
  EXPECT_EQ(user->getLevelId(0), "");
}

TEST_F(UserTest, IsTheSameTheNextDay) {
  user->init();
  EXPECT_EQ(user->lollipops(), GameConfig::LOLLIPOPS);
  user->addCurrency("earn", 10);
  user->setCurrentStreak(3);
  user->setUserAge(20);
  user->addMessage({.id = "m1", .body = "Hello", .data = Value::object({{"amount", 5}})});
  user->unlockAfterWin();
  // Saves the state and ends the services; start() then builds a new player on the same folder, so
  // what is found below came from the disk.
  stop();
  start();
  // The profile is loaded before init(), which would otherwise see a player without any history.
  user->fromJSONObjectAtStart(state()["user"]);
  user->init();
  EXPECT_EQ(user->lollipops(), GameConfig::LOLLIPOPS + 10) << "the first coins come once";
  EXPECT_EQ(user->currentStreak(), 3);
  EXPECT_TRUE(user->isAdult());
  EXPECT_EQ(user->getMessages().at("m1").data["amount"].integer(), 5);
  // The win before the restart has opened this level.
  EXPECT_EQ(user->currentLevel(), "1_2");
}

// The two places can differ when one was saved and the other not.
TEST_F(UserTest, TheFurtherProgressHoldsAtTheStart) {
  GameConfig::MAX_EPISODES = 200;
  struct Case {
    int kept;
    const char* state;
    int atStart, later;
  };
  // At the start the highest of three wins: the id kept here, the id in the state, and the one
  // from the older pair of episode and game. Episode 13, game 2 is 12 * 15 + 2 = 182, which beats
  // 100 but not 300.
  for (const Case& each :
       {Case{7, R"({"unlocked_level_id": 5})", 7, 5}, Case{3, R"({"unlocked_level_id": 5})", 5, 5},
        Case{1, R"({"unlocked_episode": 13, "unlocked_game": 2, "unlocked_level_id": 100})", 182, 182},
        Case{1, R"({"unlocked_episode": 13, "unlocked_game": 2, "unlocked_level_id": 300})", 300, 300}}) {
    SCOPED_TRACE(each.state);
    const Value data = Value::object({{"user_game_data", parseJson(each.state)}});
    user->user_game_data.unlocked_level_id = each.kept;
    user->fromJSONObjectAtStart(data);
    EXPECT_EQ(user->unlockedLevelId(), each.atStart);
    // They differ where the kept id was ahead, as with 7 against 5. The state then has to learn of
    // it.
    if (each.atStart != each.later) {
      EXPECT_EQ(state()["user"]["user_game_data"]["unlocked_level_id"].integer(), each.atStart)
          << "told at once";
    }
    // What the server says while the game runs holds.
    user->fromJSONObject(data);
    EXPECT_EQ(user->unlockedLevelId(), each.later);
  }
  EXPECT_TRUE(user->toJSONObject()["user_game_data"].has("current_level_id"));
  // The level being played is kept with the profile but left out of what is synced.
  EXPECT_FALSE(user->syncedForm()["user_game_data"].has("current_level_id"));
}

TEST_F(UserTest, GoesOnWhenThereAreNewLevels) {
  GameConfig::MAX_EPISODES = 2;
  openTo("1_15");
  // The win goes to the record alone and the unlocked level stays at 1_15, as for a player who had
  // won everything before the second episode came. init() has to notice it.
  record->startLevel(14);
  record->winLevel(14, 0, 100, 1);
  user->init();
  EXPECT_EQ(user->currentLevel(), "2_1");
}

TEST_F(UserTest, CoinsNeverFallBelowNothing) {
  rt::Complaints complaints;
  listen({NotificationType::LOLLIPOPS_CHANGE, NotificationType::LOLLIPOPS_UPDATE_HUD});
  user->addCurrency("purchase", 10);
  // A new player has LOLLIPOPS coins even before init(). With 10 more and LOLLIPOPS + 4 less, 6
  // are left.
  user->removeCurrency(GameConfig::LOLLIPOPS + 4);
  EXPECT_EQ(user->lollipops(), 6);
  EXPECT_EQ(heard(), "lollipopsChange lollipopsUpdateHUD lollipopsChange lollipopsUpdateHUD ");
  EXPECT_EQ(complaints, "");
  // Six coins can't pay 20: the balance stops at 0 and the shortfall is reported.
  user->removeCurrency(20);
  EXPECT_EQ(user->lollipops(), 0);
  EXPECT_NE(complaints.find("was to pay 20"), std::string::npos);
  user->setLollipops(0);
  // One pair of events for the fall from 6 to 0; setting 0 once more changes nothing and tells
  // nobody.
  EXPECT_EQ(heard(), "lollipopsChange lollipopsUpdateHUD ") << "once";
  // A negative amount doesn't take coins away, nor does it count as a purchase.
  user->addCurrency("spend", -3);
  EXPECT_EQ(user->lollipops(), 0);
  EXPECT_EQ(record->getPurchaseAmount("coins"), 10);
  EXPECT_FALSE(user->isPayer()) << "until the next start";
  user->init();
  EXPECT_TRUE(user->isPayer());
  EXPECT_TRUE(user->isActivePayer());
}

// An event's episode is the time of its start, far beyond any level of the main map.
TEST_F(UserTest, CoinsAreSpentOnTheBossesMapToo) {
  constexpr int event = 1'750'000'000;
  const bool wasEnabled = std::exchange(GameConfig::GRULOK_V2_EVENT_ENABLED, true);
  const auto was = std::exchange(LevelDef::inGrulokMap, [] { return true; });
  questions.grulokEvent.answer(*bus, [] { return event; });
  user->addCurrency("purchase", 10);
  user->setCurrentEpisode(event);
  user->removeCurrency(4);
  EXPECT_EQ(record->getSpendAmount("coins"), 4);
  // Were the event's number used as a level index, this list would need more than a billion
  // entries.
  EXPECT_LT(state()["gsUser"]["levels-p0"].size(), 100u);
  EXPECT_EQ(user->getLevelFails(event, 1, event), 0);
  LevelDef::inGrulokMap = was;
  GameConfig::GRULOK_V2_EVENT_ENABLED = wasEnabled;
}

TEST_F(UserTest, StreaksReportWhatTheyReach) {
  const bool enabled = std::exchange(GameConfig::STREAKS_ENABLED, true);
  std::string told;
  questions.streakRewards.answer(
      *bus, [] { return parseJson(R"([{"streak_threshold": 3}, {"streak_threshold": 6}])"); });
  questions.trackStreakStart.answer(*bus, [&] { told += "start "; });
  questions.trackStreakUpdate.answer(*bus,
                                     [&](std::string_view what, bool) { told += std::string(what) + " "; });
  // The first win starts the way to 3. The third reaches it and starts the way to 6, with the
  // start told first. At 6 no threshold is left, so there is no further start, and the seventh win
  // is silent.
  for (const char* expected : {"start ", "", "start complete ", "", "", "complete ", ""}) {
    told.clear();
    user->incrementStreak();
    EXPECT_EQ(told, expected) << user->currentStreak();
  }
  told.clear();
  user->resetStreak(true);
  user->resetStreak(true);
  // The first reset reports the loss and a new start. The second finds no streak to lose and says
  // nothing.
  EXPECT_EQ(told, "LOSE start ");
  GameConfig::STREAKS_ENABLED = enabled;
}

TEST_F(UserTest, ThreeFriendsOpenALockedEpisode) {
  user->setEpisodeLock(true);
  auto help = [&](const char* from, int episode) {
    user->addUnlockEpisodeHelper(
        Value::object({{"fromId", from}, {"data", Value::object({{"episode", episode}})}}));
    return user->episodeLockHelpers().size();
  };
  // The player stands in the first episode, so help for the second doesn't count.
  EXPECT_EQ(help("ann", 2), 0u);
  EXPECT_EQ(help("ann", 1), 1u);
  EXPECT_EQ(help("ann", 1), 1u);
  EXPECT_EQ(help("admin", 1), 2u);
  // A friend counts once, however often the message comes, but "admin" counts each time. Three are
  // enough, and bob's help is no longer taken.
  EXPECT_EQ(help("admin", 1), 3u);
  EXPECT_EQ(help("bob", 1), 3u);
}

TEST_F(UserTest, ConditionsAskThePlayer) {
  openTo("1_5");
  user->setCurrentLevel("1_4");
  for (const auto& [type, value] : {std::pair("current_level", "4"),
                                    {"current_game", "4"},
                                    {"unlocked_game", "5"},
                                    {"unlocked_episode", "1"},
                                    {"unlocked_level", "0"},
                                    {"play_days", "0"}})
    EXPECT_TRUE(RequirementChecker::canStart({type, "e", value})) << type;
  // Any balance would be at least 0, yet the answer is no: coins aren't among the conditions that
  // can be met here.
  EXPECT_FALSE(RequirementChecker::canStart({"coins", "ge", "0"}));
}

}  // namespace
}  // namespace match
