/*
 * Checks the record of a player's levels, wins and consumables by running its operations and
 * reading the state they leave. The tests call GSUser directly or through syncOp(), then compare
 * the getters or the stored JSON. PlayerFixture gives them a clock that is held, a folder of their
 * own and the questions through which features answer. Levels are counted from 0 here. The order
 * of starts, losses and wins matters, as attempts and first-try wins are derived from it.
 */
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/profile/PlayerFixture.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"

namespace match {
namespace {

using rt::Value;

// Comparing a level as text also shows fields that shouldn't be there, which single getters
// wouldn't.
struct RecordTest : PlayerFixture {
  // One level's record without its times.
  static std::string level(int index) {
    // A clone, so that removing the times leaves the state itself as it was.
    Value found = state()["gsUser"]["levels"][index].clone();
    for (const char* time : {"firstAttemptAt", "lastAttemptAt", "firstWinAt", "lastLossAt"})
      found.remove(time);
    return rt::writeJson(found);
  }
};

TEST_F(RecordTest, CountsALevelFromTheFirstTryOn) {
  record->startLevel(0);
  record->quitLevel(0, 0, false);
  EXPECT_EQ(record->getTotalQuits(), 0) << "no move, no quit";
  record->loseLevel(0, 0, 0);
  EXPECT_EQ(record->getScoreForLevel(0), 0);
  record->startLevel(0);
  record->winLevel(0, 0, 500, 2, 3);
  record->startLevel(0);
  record->winLevel(0, 0, 400, 1, 3);
  // Three starts make three attempts. The first was lost and the second won, so it took two to
  // win. The later win with 400 points and one star counts as a win but doesn't lower the best
  // result.
  EXPECT_EQ(level(0), R"({"attempts":3,"attemptsToWin":2,"score":500,"stars":2,"losses":1,"wins":2})");
  // Winning a level creates an empty entry for the one after it.
  EXPECT_EQ(level(1), "{}");
  EXPECT_EQ(record->currentLevel(), 2);

  // The third level is played before the second, so that winning the second finds an entry already
  // there.
  record->startLevel(2);
  record->winLevel(2, 0, 900, 3);
  record->startLevel(1);
  record->winLevel(1, 0, 800, 3);
  EXPECT_TRUE(record->getFirstTryWinLevel(1));
  EXPECT_EQ(record->getStarsForLevel(2), 3) << "a win keeps what the next level has";
  // Two wins of the first level and one each of the other two.
  EXPECT_EQ(record->getTotalWins(), 4);
  // Without the third argument a quit counts as a loss, even on a level that was never started.
  record->quitLevel(5, 0);
  EXPECT_EQ(record->getLossesForLevel(5), 1);
  EXPECT_EQ(record->getStarsForLevel(4), 0);
  // Writing the sixth level leaves a gap at the fifth. It is null, and the getter for stars reads
  // it as 0.
  EXPECT_TRUE(record->getSpecificLevelData(4).isNull());
}

TEST_F(RecordTest, StarsCountOnceWhereTheyReplaceScores) {
  const bool was = std::exchange(GameConfig::SCORE_REMOVAL_ENABLED, true);
  int stars = 0;
  questions.addStars.answer(*bus, [&](int added) { stars += added; });
  // Fewer attempts bring more stars: the first gives 4 - 1 = 3.
  questions.starsForAttempts.answer(*bus, [](int attempts) { return 4 - attempts; });
  record->startLevel(0);
  record->winLevel(0, 0, 100, 1);
  record->startLevel(0);
  record->winLevel(0, 0, 100, 1);
  EXPECT_EQ(record->getAttemptsForLevel(0), 1) << "a start that follows a win";
  record->loseLevel(0, 0, 0);
  record->startLevel(0);
  // The loss in between makes the next start a new attempt.
  EXPECT_EQ(record->getAttemptsForLevel(0), 2);
  // All three come from the first win; the second win of the same level adds none.
  EXPECT_EQ(stars, 3);
  GameConfig::SCORE_REMOVAL_ENABLED = was;
}

// The events of a win come when the state is free again.
TEST_F(RecordTest, AListenerCantUndoAWin) {
  rt::Complaints complaints;
  std::string heard;
  // The listener does what is hardest on a win in progress: it runs another operation on the same
  // record and then throws.
  bus->on(NotificationType::SEASON_PASS_ADD_STARS, *bus, [&](rt::Event& event) {
    heard += rt::toText(event.data()) + " " + std::to_string(record->getTotalWins());
    record->earnConsumable("coins", 3);
    throw std::runtime_error("the pass is torn");
  });
  bus->on(NotificationType::GRULOK_V2_WIN_LEVEL, *bus, [&](rt::Event&) { heard += " boss"; });
  record->startLevel(0);
  record->winLevel(0, 0, 100, 2);
  // Two stars and already one win when the event arrives. The second event still comes, although a
  // listener of the first has thrown.
  EXPECT_EQ(heard, "2 1 boss");
  EXPECT_TRUE(record->hasBeatLevel(0));
  // What the listener did before it threw is kept.
  EXPECT_EQ(record->getConsumable("coins")["earnAmount"].integer(), 3);
  EXPECT_NE(complaints.find("the pass is torn"), std::string::npos);
  // A level below 0 is refused: the operation returns false and the attempts stay at one.
  EXPECT_FALSE(GSUser::syncOp("StartLevel", Value::object({{"levelNum", -1}})));
  EXPECT_EQ(record->getTotalAttempts(), 1) << "what fails changes nothing";
}

TEST_F(RecordTest, CountsWhatIsSpentWhere) {
  record->purchaseConsumable("hammer", 3);
  record->spendConsumable("hammer", 1, 4);
  // From here on an event is running, and its answers take the place of the level that the caller
  // passes.
  questions.epicFiestaMapEvent.answer(*bus, [] { return 3; });
  questions.epicFiestaLevel.answer(*bus, [] { return 4; });
  record->spendConsumable("hammer", 1, 9);
  const Value all = state()["gsUser"];
  EXPECT_EQ(all["consumables"]["hammer"]["spendAmount"].integer(), 2);
  // This counts purchases, not pieces: three hammers were bought at once.
  EXPECT_EQ(all["consumables"]["hammer"]["purchaseCount"].integer(), 1);
  // The first hammer went to index 4, the level as it was passed. The 9 of the second appears
  // nowhere, since that one belongs to the event.
  EXPECT_EQ(rt::writeJson(all["levels-p0"]),
            R"([null,null,null,null,{"consumables":{"hammer":{"spendAmount":1}}}])");
  // The event's id is part of the key. Its levels are counted from 1, so level 4 lies at index 3.
  EXPECT_EQ(rt::writeJson(all["events"]["levels-3"]),
            R"([null,null,null,{"consumables":{"hammer":{"spendAmount":1}}}])");
}

TEST_F(RecordTest, ANewInstallationTakesOverWhatTheServerHasKept) {
  const Value kept = rt::parseJson(R"({"user": {"user_game_data": {"unlocked_level_id": 9}},
                                       "gsUser": {"levels": [{"wins": 1}, {}], "stats": {"wins": 1}}})");
  record->appStart();
  // The first level began before the answer came.
  record->startLevel(0);
  // One started level isn't more than the server has, so the kept state replaces it.
  GSUser::syncOp("RecoverStateOp", Value::object({{"state", kept}}));
  EXPECT_EQ(state()["user"]["user_game_data"]["unlocked_level_id"].integer(), 9);
  record->purchaseConsumable("coins", 5);
  EXPECT_EQ(record->getPurchaseAmount("coins"), 5) << "what the server didn't have is there";
  // This start lies beyond the two levels that were kept. A second recovery would lose it, so it
  // has to leave the state alone.
  record->startLevel(2);
  GSUser::syncOp("RecoverStateOp", Value::object({{"state", kept}}));
  EXPECT_TRUE(record->hasAttempedLevel(2)) << "the player has come further";
}

TEST_F(RecordTest, ARunawayListIsCut) {
  // 100 entries more than may stay; the check before saving cuts them off.
  record->createLevelsDefaultData(5100);
  GSUser::syncOp("CheckSaveOp");
  EXPECT_EQ(state()["gsUser"]["levels"].size(), 5000u);
}

TEST_F(RecordTest, TheProfileGoesIntoTheStateWithItsOperations) {
  // The higher level comes first, so the 2 that follows mustn't lower it.
  GSUser::syncOp("TutorialLevelCompletedOp", Value::object({{"level", 3}}));
  GSUser::syncOp("TutorialLevelCompletedOp", Value::object({{"level", 2}}));
  EXPECT_EQ(state()["user"]["user_game_data"]["tutorial_level_completed"].integer(), 3);
  GSUser::syncOp("SocialChannelTimestampOp",
                 Value::object({{"type", "life"}, {"users", Value::list({"ann"})}, {"timestamp", 7}}));
  // Kept by type and then by user, so one time can be asked for each pair.
  EXPECT_EQ(rt::writeJson(state()["user"]["user_game_data"]["last_social_channel_timestamp"]),
            R"({"life":{"ann":7}})");
}

}  // namespace
}  // namespace match
