/*
 * Checks that progress saved by an older release survives the first start with the new store. The
 * first test calls OlderSave::recover on a folder made by hand and looks at which files are left.
 * The other two let the game save, have makeOlder fold that save into the single file of older
 * releases, and start the game on it again. Order matters there: a run has to be over before its
 * folder is rewritten, and later runs read what earlier ones left. Both end with one more start,
 * which shows that the old file is taken over once and nothing is paid twice.
 */
#include "features/start/OlderSave.h"

#include <gtest/gtest.h>

#include "../events/LiveGame.h"
#include "features/boss/GrulokV2Context.h"
#include "features/chest/PiggyBankManager.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "features/hunt/WantedBanditosEventManager.h"
#include "features/season/SeasonPassVisualManager.h"
#include "features/tower/MysteryTowerManager.h"
#include "features/trial/FirstTryWinEventManager.h"
#include "gs/persist/FileStore.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Compression.h"
#include "runtime/system/PackedValue.h"
#include "runtime/system/SavedFiles.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

constexpr const char* PLAYER = "com.orvo.gs.state.DefaultStateManager";

// The player's entry as the store keeps it, with the version in `v` and the data in `d`. Six
// objects are opened, and the six braces at the end close exactly those, so a further level of
// nesting needs a further brace.
std::string playerAt(int level) {
  return rt::join(R"({"v": 1, "d": {"s": {"u": {"user": {"user_game_data": {"unlocked_level_id": )", level,
                  "}}}}}}");
}

// The unlocked level decides which save wins. At 120 against 95 the older one does, and the store
// is set aside as `store.old` rather than deleted. At 95 against 120 the store stays. In the third
// case the older level is higher again, but the store already holds the migration status, so it
// stays as well.
TEST(OlderSave, GoesOnWhenItIsFurtherThanTheNewOne) {
  const struct {
    int older, now;
    // Both in one save.
    bool isTakenOver, goesOn;
  } cases[] = {{120, 95, false, true}, {95, 120, false, false}, {120, 95, true, false}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.older);
    rt::Complaints complaints;
    // A folder for each case, so that the files one case leaves behind can't decide the next.
    const rt::TestFolder folder;
    rt::AppFolder data(folder.path());
    const auto owner = rt::make<rt::Object>();
    {
      // The store lives in a scope of its own, so it is gone before `recover` looks at its folder
      // and perhaps renames it.
      rt::SavedFiles store(folder / "store");
      std::vector<rt::SavedFiles::Change> changes{
          {PLAYER, rt::packValue(rt::parseJson(playerAt(each.now))), {}}};
      if (each.isTakenOver)
        changes.push_back({std::string(gs::FileStore::MIGRATION_STATUS), rt::packValue(true), {}});
      store.save(std::move(changes), *owner, [](const rt::SavedFiles::Save&) {});
      store.handOver();
    }
    // The backup is one gzipped object with the entry's name as its key, where the store has a
    // file for each entry.
    data.write("gs-persist.bak", rt::gzipPack(rt::join("{\"", PLAYER, "\": ", playerAt(each.older), '}')));
    OlderSave::recover(data);
    EXPECT_EQ(data.exists("store"), !each.goesOn);
    EXPECT_EQ(data.exists("store.old"), each.goesOn);
    // The marker is left whichever side won, as it only tells that the two were compared. Where
    // the migration status is in the store there is no comparison and so no marker.
    EXPECT_EQ(data.exists(OlderSave::COMPARED), !each.isTakenOver) << "once";
  }
}

// All that the store keeps, in the one file of older releases, where `inOldForm` replaces its entries.
void makeOlder(const std::string& path, const rt::Value& inOldForm = {}) {
  rt::AppFolder data(path);
  rt::Value all = rt::Value::object();
  for (const std::string& file : data.list(gs::FileStore::FOLDER)) {
    if (!file.ends_with(".dat")) continue;
    // The file's name without the four characters of ".dat" is the key. Other files in the folder
    // are no entries and were skipped above.
    const std::string key = file.substr(0, file.size() - 4);
    all.set(key, gs::FileStore::readSaved(data, key));
  }
  // This comes after the loop, so that an entry given here replaces the one the store had under
  // the same key. It is wrapped as version 0, while the other entries keep the version they were
  // saved with.
  for (const auto& [key, blob] : inOldForm.members())
    all.set(key, rt::Value::object({{"v", 0}, {"d", blob}}));
  // Everything has been read by now. The folder has to go, or the next start would find the new
  // store next to the old file.
  data.remove(gs::FileStore::FOLDER);
  data.write("gs-persist.dat", rt::gzipPack(rt::writeJson(all)));
}

TEST(OlderSave, IsWhereThePlayerGoesOn) {
  const rt::TestFolder folder;
  // Each call is a whole run: `game` ends with the lambda, and the next call starts from the
  // files. The second run adds 5 to what it found in the old file. The third adds nothing and must
  // still see those 5; had it read the old file again, it would be back at `coins`.
  const auto coinsAfter = [&](int more) {
    const RunningGame game(folder.path());
    User& user = *game.singleton().user();
    user.setLollipops(user.lollipops() + more);
    return user.lollipops();
  };
  const int coins = coinsAfter(70);
  makeOlder(folder.path());
  EXPECT_EQ(coinsAfter(5), coins + 5);
  EXPECT_EQ(coinsAfter(0), coins + 5) << "once";
}

// ---- Whatever ran there goes on

// Two days, with the tests' noon in their middle.
constexpr const char* DAYS = R"("eventStartServerTime": 1767182400, "eventExpireServerTime": 1767355200)";

// A bandit is caught and not yet paid for; the trial's first chest is open, its second one shut; the boss's
// group has some stars; a climb is on its third floor; one reward of the season is taken, the next one waits;
// and three competitions still have something to tell.
rt::Value inMidCourse() {
  // The event's id 4 and the bandit "plomo" come back in the manager's entry below, which ties the
  // won hunt to its 20 coins.
  const std::string hunt =
      rt::join(R"({"eventType": "wantedBanditosEvent", "eventId": 4, )", DAYS,
               R"(, "rewards": {"plomo": {"normal": {"coins": 20}, "hard": {"coins": 20}}},
                                        "instanceState": "stateRunning"})");
  // Levels 7 and 3 were won at the first try, level 5 was not. The tiers ask for 1 and 2 such
  // levels, so both are reached; the first is claimed already, which leaves the 35 coins of the
  // second.
  const std::string trial = rt::join(R"({"eventType": "firstTryWinEvent", "eventId": 2, )", DAYS,
                                     R"(, "tiers": [{"amountOfLevels": 1, "rewards": {"coins": 15}},
                                                    {"amountOfLevels": 2, "rewards": {"coins": 35}}],
                                         "instanceState": "stateRunning"})");
  return rt::parseJson(rt::join(R"({
    "com.vessoria.match.events.GeneralEventManager": {"_localEventsData": [)",
                                hunt, ", ", trial, R"(]},
    "com.vessoria.match.controller.WantedBanditosEventManager": {
      "_currentEventID": 4, "_currentLevelToWin": 21, "_currentEventState": "won", "_currentBandito": "plomo"},
    "com.vessoria.match.controller.FirstTryWinEventManager": {
      "_shownFTUE": true, "_currentEventID": 2, "_eventLevelsArr": [7, 3, 5],
      "_eventLevelsDic": {"3": {"id": 3, "ftw": true, "attempts": 1}, "5": {"id": 5, "ftw": false, "attempts": 0},
                          "7": {"id": 7, "ftw": true, "attempts": 1}},
      "_currentEventClaimedTiers": ["claimed", "unclaimed"]},
    "com.vessoria.match.grulok.GrulokV2Persistence": {
      "contextData": {"lastEventId": 1, "gsRewardReceived": false},
      "stateMachineData": {"currentStateIndex": 0},
      "statesData": {"1": {"phase": 1, "status": "in_progress", "stars": 12, "selfStars": 12, "adsWatched": 1}},
      "viewData": {}},
    "com.vessoria.match.controller.mysteryTower.MysteryTowerPersistence": {
      "managerData": {"currentFloor": 3, "currentKeys": 0, "currentRewardPool": {"coins": 30}, "gameStarted": true,
                      "hasImmunity": false, "keepPlayingCurrentTier": 1, "tutorialSteps": {"step11": true},
                      "tutorialCompleted": true},
      "currentStateData": {"doorChosen": {"badDoor": false}, "advanceFloor": {}}},
    "com.vessoria.match.seasonPass.SeasonPassPersistence": {"s1": {
      "amountStars": 4, "currentMilestone": 2, "purchased": false, "isIntroAlreadyShown": true,
      "statesRewards": {"0": {"index": 0, "claimed": true}}}},
    "com.vessoria.match.seasonPass.SeasonPassVisualManager": {
      "_tutorialCompleted": true, "_tutorialSteps": {"step11": {"shown": true}, "step142": {"shown": true}}},
    "com.vessoria.match.controller.PiggyBankManager": {
      "coinsAmount": 300, "hasPurchasedChest": true, "lastPayerType": "nonPayer"},
    "com.vessoria.match.controller.PVPCollectionEventManager": {
      "_eventsIntermediateRewards": {"c3": {"a17": [{"type": "coins", "amount": 4}]}},
      "_eventsFinalReward": {"c2": {"a17": {"position": 0, "rewards": [], "bonus": [{"type": "coins", "amount": 6}]}}},
      "_eventsRankChanged": {"c1": {"a17": {"type": "rankUp", "rank": 2, "hasPopupShown": true}},
                             "c2": {"a17": {"type": "rankUp", "rank": 3}}},
      "expiredEvents": ["c1", "c2"]}})"));
}

// The configs have to fit the saved states: the boss's event 1 is the saved `lastEventId`, and
// "s1" is the key of the saved season. The season's free rewards need 2, 4 and 6 stars, so the 4
// saved ones reach two of them. The rewards of 90 coins are marked for payers, and this player
// hasn't purchased the pass.
const std::vector<LiveGame::Plan> RUNNING{
    {ModelManager::PIGGY_BANK_CONFIG,
     R"({"startDate": "2025-12-31", "endDate": "2026-02-04", "minUnlockedLevel": 15,
       "nonPayer": {"sku": "com.orvo.velloran.piggy_bank", "startValue": 40, "minValue": 45, "maxValue": 50}})"},
    {ModelManager::GRULOK_V2_CONFIG, R"({"enabled": true, "eventList": [{
       "eventType": "grulokEvent", "eventId": 1, "eventIdGS": "boss_2045", "eventStartServerTime": 1767182400,
       "phaseOneTimeLimit": 1767355200, "eventExpireServerTime": 1767441600, "eventStyle": "grulok01",
       "levels": [7, 8, 9, 10, 11], "amountOfStarsByRankPhase1": {"rank_1": 40}, "rewards": {}}]})"},
    {ModelManager::SEASON_PASS_CONFIG, R"({"enabled": true, "seasonId": "s1", "endTime": 100, "levelMin": 1,
       "starsPerMilestone": [2, 4, 6], "objectFailName": "season_carousel_broken",
       "objectFreeName": "season_carousel_mended", "objectCompletedName": "season_carousel_golden", "rewards": [
         {"rewardName": "coins", "amount": 10, "requiredStars": 2},
         {"rewardName": "coins", "amount": 10, "requiredStars": 4},
         {"rewardName": "coins", "amount": 10, "requiredStars": 6},
         {"rewardName": "coins", "amount": 90, "requiredStars": 2, "payer": true},
         {"rewardName": "coins", "amount": 90, "requiredStars": 4, "payer": true},
         {"rewardName": "coins", "amount": 90, "requiredStars": 6, "payer": true}]})"}};

TEST(OlderSave, BringsEveryEventInMidCourse) {
  const rt::TestFolder folder;
  LiveGame::open(folder.path(), "7_5");
  makeOlder(folder.path(), inMidCourse());
  int coins = 0;
  // The first run collects what was owed. The second starts from what the first one saved and
  // makes the same calls, which must pay nothing more.
  for (const bool isFirst : {true, false}) {
    SCOPED_TRACE(isFirst);
    const LiveGame game(folder.path(), RUNNING);
    const User& user = game.user();
    // Tells the coins gained since its last call, because `before` moves along each time: from 100
    // to 120 it returns 20, and asked again 0. Each claim below therefore needs its own call, or
    // its coins would be counted with the next one's.
    auto gained = [&, before = user.lollipops()]() mutable {
      return user.lollipops() - std::exchange(before, user.lollipops());
    };
    if (!isFirst) {
      EXPECT_EQ(user.lollipops(), coins);
    }

    // The cast is unchecked and relies on the event type that was asked for.
    for (const auto& hunt : game.find<GeneralEventManager>().getEventInstances("wantedBanditosEvent"))
      if (static_cast<WantedBanditosEventInstance&>(*hunt).currentState() == "won") hunt->claimRewards();
    EXPECT_EQ(gained(), isFirst ? 20 : 0);

    // Without a trial in the first run these checks are skipped, but the 35 coins are then missing
    // below, so the test fails all the same.
    if (auto* trial = game.find<FirstTryWinEventManager>().currentEventInstance(); isFirst && trial) {
      EXPECT_EQ(trial->getNextLevelToPlay(), 5);
      EXPECT_EQ(trial->getUnclaimedTier(), 1);
      trial->claimRewards(1);
    }
    EXPECT_EQ(gained(), isFirst ? 35 : 0);

    const auto& boss = game.find<GrulokV2Context>();
    EXPECT_EQ(boss.eventIdGS(), "boss_2045");
    EXPECT_EQ(boss.stateMachine().phaseOne.stars(), 12);

    auto& tower = game.find<MysteryTowerManager>();
    // Claiming ends the climb, so the second run finds it no longer started, though the floor it
    // ended on is still 3.
    EXPECT_EQ(tower.gameStarted(), isFirst);
    EXPECT_EQ(tower.currentFloor(), 3);
    tower.claimRewards();
    EXPECT_EQ(gained(), isFirst ? 30 : 0);

    auto& season = game.find<SeasonPassManager>();
    EXPECT_EQ(season.state().amountStars, 4);
    season.claimRewards();
    EXPECT_EQ(gained(), isFirst ? 10 : 0) << "one of two was taken before";
    EXPECT_TRUE(game.find<SeasonPassVisualManager>().tutorialCompleted());

    EXPECT_TRUE(game.find<PiggyBankManager>().piggyBankActive()) << "the bought one was another event's";

    auto& competition = game.find<PVPCollectionEventManager>();
    // The notices are taken until none is left. The coins are the 4 of c3 and the bonus of 6 from
    // c2. Of the two changes of rank only the 3 of c2 is still to be told; with the 2 of c1 the
    // sum would be 5.
    int ranks = 0;
    while (const auto notice = competition.takeNotice()) ranks += notice->rank;
    EXPECT_EQ(gained(), isFirst ? 4 + 6 : 0);
    EXPECT_EQ(ranks, isFirst ? 3 : 0) << "the other one was shown";
    coins = user.lollipops();
  }
}

}  // namespace
}  // namespace match
