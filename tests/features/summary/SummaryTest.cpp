// After a win where stars count: what it has moved, an offer, and prizes that are due.

#include "../events/LiveGame.h"
#include "config/ModelManager.h"
#include "features/collection/CollectionEventManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/Perk.h"

namespace match {
namespace {

// Plays two wins at level 2_5 in a running game and reads the popup that follows: first with a
// collection goal, an offer and a prize to claim, then with four running events and a costume
// perk. The plans pair a config name with its JSON, and each test passes the ones it needs to
// LiveGame, which is built on the folder that the fixture has opened. Loading them can overwrite
// the static score removal flag, so each test sets it again before it plays. From there the tests
// steer by taps and waits and read texts from the stage.
const LiveGame::Plan COLLECTION{ModelManager::COLLECTION_EVENT_CONFIG,
                                R"({"eventType": "collectionEvent", "eventStartServerTime": -24,
                                    "eventExpireServerTime": 24, "gameObjectType": "red",
                                    "rewards": {"coins": 30}, "amountToCollect": 20})"};
const LiveGame::Plan SUMMARY{ModelManager::SUMMARY_REVAMP_CONFIG,
                             R"({"enabled": true, "eventsModuleEnabled": true,
                                 "offerModuleConditions": {"enabled": true},
                                 "offerModuleSku": {"all": ["com.orvo.velloran.currencyTier2"]}})"};
const LiveGame::Plan PRIZES{ModelManager::SUMMARY_REVAMP_POPUP_CONFIG,
                            R"({"popups": {"collection": {
                                "class_name": "com.vessoria.match.controller.CollectionEventManager"}}})"};

struct Summary : testing::Test {
  Summary() {
    // The folder is a member and so exists before this body runs. The player's progress has to be
    // in it before a test builds a LiveGame on the same path.
    LiveGame::open(folder.path(), "2_5");
    GameConfig::SCORE_REMOVAL_ENABLED = true;
  }
  // The flag is static and outlives the fixture, so it is switched off here for the tests that run
  // afterwards.
  ~Summary() override { GameConfig::SCORE_REMOVAL_ENABLED = false; }
  rt::TestFolder folder;
};

TEST_F(Summary, ShowsWhatTheWinHasMovedAndPaysBeforeTheNextLevel) {
  const LiveGame game(folder.path(), {COLLECTION, SUMMARY, PRIZES});
  // The configs have their own mind.
  GameConfig::SCORE_REMOVAL_ENABLED = true;
  // Taken before the win, so that the purchase and the prize can each be checked as a difference.
  const int coins = game.user().lollipops();
  game.run.play({"tap _greenButton", "wait 2", "send requestStartGame", "wait 2"});
  // The 20 matches amountToCollect, so one win fills the goal and the popup reads 20/20.
  game.win(20);
  ASSERT_EQ(RunningGame::popup(), "LevelCompletedPopup");
  const auto* amount = dynamic_cast<const rt::TextField*>(game.run.engine->stage->find("_amount"));
  // The cast gives null both when nothing is found and when the object isn't a text field. Either
  // way the test has to stop before the next line uses the pointer.
  ASSERT_TRUE(amount);
  EXPECT_EQ(amount->text(), "20/20");
  game.run.play({"tap _buyButton", "wait 4"});
  // Only the 280 coins of the offer have arrived. The event's 30 are still out although its goal
  // is full, as they have to be claimed first.
  EXPECT_EQ(game.user().lollipops(), coins + 280);
  EXPECT_FALSE(game.run.engine->stage->find("_storeRow")) << "it was taken";
  game.run.play({"key BACK", "wait 1", "tap _nextButton", "wait 2"});
  // The next button leads to the claim and not straight to level 2_6. Claiming then brings the
  // total gain to 280 + 30 = 310 coins.
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_claim_rewards");
  game.run.play({"tap _greenButton", "wait 6"});
  EXPECT_EQ(game.user().lollipops(), coins + 280 + 30);
  EXPECT_EQ(game.user().currentLevel(), "2_6") << "and then on";
}

// Each event that the win has brought nearer to a prize, by turns.
TEST_F(Summary, ShowsTheWayToEachPrize) {
  const LiveGame::Plan chests{ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
                              R"({"eventType": "levelProgressionEvent", "eventStartServerTime": -24,
                                  "eventExpireServerTime": 24,
                                  "tiers": [{"DistanceFromUser": 3, "rewards": {"coins": 5}}]})"},
      streak{ModelManager::STREAK_REWARD_CONFIG,
             R"({"eventType": "sombreroBonusEvent", "eventStartServerTime": -24, "eventExpireServerTime": 24,
                 "rewards": [{"streak_threshold": 4, "bonus": [{"type": "rainbow"}]}]})"},
      hunt{ModelManager::WANTED_BANDITOS_CONFIG,
           R"({"eventType": "wantedBanditosEvent", "eventId": 4, "eventStartServerTime": -24,
               "eventExpireServerTime": 24, "levelDistance": 6, "rewards": {
                 "chato": {"normal": {"coins": 2}, "hard": {"coins": 2}},
                 "cuchillo": {"normal": {"coins": 2}, "hard": {"coins": 2}},
                 "plomo": {"normal": {"coins": 2}, "hard": {"coins": 2}}}})"};
  // The first milestone lies at 10 stars and the win brings 3, so none of these rewards is reached
  // in this test.
  const LiveGame::Plan season{ModelManager::SEASON_PASS_CONFIG,
                              R"({"enabled": true, "seasonId": "s1", "levelMin": 2, "endTime": 100,
                                  "starsPerMilestone": [10, 20], "hoursLeftToShowActivatePopUp": 10,
                                  "objectFailName": "season_carousel_broken",
                                  "objectFreeName": "season_carousel_mended",
                                  "objectCompletedName": "season_carousel_golden", "rewards": [
                                    {"rewardName": "coins", "amount": 5, "requiredStars": 10},
                                    {"rewardName": "coins", "amount": 5, "requiredStars": 10, "payer": true},
                                    {"rewardName": "coins", "amount": 5, "requiredStars": 20, "payer": true}
                                  ]})"};
  const LiveGame game(folder.path(), {chests, streak, hunt, SUMMARY, season});
  GameConfig::SCORE_REMOVAL_ENABLED = true;
  // The season's introduction hears no key. Wins count for the chests once the player was told of them.
  for (int i = 0; i < 6; ++i) game.run.play({"send closePopups", "wait 1.5"});
  CostumeManager& costumes = *CostumeManager::current();
  // The costume is given before it is put on, and both happen before the level starts, so that the
  // win is played in it.
  costumes.give("torero_all");
  costumes.equipCostume("torero");
  game.run.play({"send requestStartGame", "wait 2"});
  game.win();
  ASSERT_EQ(RunningGame::popup(), "LevelCompletedPopup");
  // Collects the texts in a fixed order of names, each closed by a bar, so that a missing or
  // surplus one changes the string. The casts are to references: an object of another type throws
  // instead of giving null.
  std::string told;
  for (const rt::DisplayObject* text : game.run.engine->stage->findAll("_levelsLeft"))
    told += dynamic_cast<const rt::TextField&>(*text).text() + '|';
  for (const rt::DisplayObject* text : game.run.engine->stage->findAll("_amount"))
    told += dynamic_cast<const rt::TextField&>(*text).text() + '|';
  for (const rt::DisplayObject* text : game.run.engine->stage->findAll("_amountToReach"))
    told += dynamic_cast<const rt::TextField&>(*text).text() + '|';
  // The chests were 3 levels away and one win leaves 2. The 6 equals the hunt's levelDistance, 1/4
  // is one win towards the streak's threshold of 4, and 3/10 counts stars towards the first
  // milestone.
  EXPECT_EQ(told, "Levels to go: 2|Levels to go: 6|1/4|3/10|");
  // This has to be asked before the wait below, because showing the perk clears it.
  EXPECT_TRUE(costumes.hasPerkToShow());
  game.run.play({"wait 9"});
  const auto* given = dynamic_cast<const rt::TextField*>(game.run.engine->stage->find("_gift"));
  ASSERT_TRUE(given);
  EXPECT_EQ(given->text(), costumes.wornPerk()->count());
  EXPECT_FALSE(costumes.hasPerkToShow()) << "it was on show";
  EXPECT_FALSE(costumes.persist({})["costume_data"].has("unseenGift"))
      << "the next start would tell it again";
  // No expectation follows: leaving the summary with all these events running just has to go
  // through.
  game.run.play({"tap _nextButton", "wait 4"});
}

}  // namespace
}  // namespace match
