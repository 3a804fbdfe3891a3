/*
 * Takes quests through their states, from locked over available and in progress to completed and
 * rewarded, or to expired, and then does the same for achievements. Conditions are expressions
 * over the player's state: a test changes that state with set(), and runChecks() moves the quests
 * on. Activating a quest and fetching its reward are separate steps that are refused in the wrong
 * state. The quest tests run once for each of the two ways of keeping the state, and must come out
 * alike.
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/achievements/Achievements.h"
#include "gs/core/GSEvent.h"
#include "gs/quests/DefaultQuestManager.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

// Both ways of keeping a state: by operations, and in place.
struct Quests : testing::TestWithParam<int> {
  Quests() {
    // The quests differ in what they need. walk remembers the steps at its activation and has
    // rewards in three notations; hunt ends by hand, expires, and names a subquest that doesn't
    // exist; track has no conditions; fair opens weekly for two days; farm depends on another
    // game's state.
    configure(R"({
      "walk": {"unlock": {"eval": "level", "target": 2}, "vars": {"from": {"value": "steps"}},
               "completion": {"far": {"eval": "steps - from", "target": 10}},
               "rewards": {"purse": {"type": "coins", "amount": 50}, "old": {"type": "wool", "value": 2},
                           "own": {"source": "prizes[0]"}}, "rewardsVersion": 1},
      "hunt": {"unlock": {"eval": "installed"}, "manualcomplete": "true", "subquests": ["track", "nobody"],
               "completion": {"deer": {"eval": "deer > 0"}}, "vars": {"expiresAt": {"value": "ts + 5000"}},
               "expiration": {"eval": "ts > expiresAt"}},
      "track": {},
      "fair": {"recurrence": {"start": "2026/01/03 00:00:00", "freq": "WEEKLY", "count": 9, "duration": "2:0:0:0"},
               "completion": [{"eval": "rides", "target": 2}]},
      "farm": {"unlock": {"contains": {"prizes2": "cow"}}, "xPromoGameId": "farm",
               "completion": {"there": {"eval": "installed"}, "cows": {"eval": "cows", "target": 3}}}})");
  }
  void configure(const char* quests) const {
    const Value settings = Value::object({{"__gs", Value::object({{"quests", parseJson(quests)}})}});
    library.get<Configuration>().setOverlay(Value::object({{"=__gs", settings["__gs"]}}));
  }
  void set(const char* state) const {
    const Value changes = parseJson(state);
    for (const auto& [key, value] : changes.members()) {
      // A local Value, yet the quests see the change, because it shares its members with the
      // manager's state. Keys that aren't named in the text keep their values.
      Value user = library.get<StateManager>().userState();
      user.set(key, value);
    }
  }
  // -1 stands for a quest without a state, so it can't be mistaken for a real one.
  int stateOf(const char* id) { return quests().getQuestState(id)["state"].integer(-1); }
  DefaultQuestManager& quests() { return dynamic_cast<DefaultQuestManager&>(library.get<QuestManager>()); }
  // The first pass lets the request go out, as there would be nothing to answer otherwise; the
  // second lets the reply take effect.
  void answer(const char* reply) const {
    library.pass();
    library.backend().answer(reply);
    library.pass();
  }

  // The test's parameter picks the way of keeping the state. The member is mutable because the
  // const helpers above work through it.
  mutable Library library{GetParam() == 1 ? R"({"version": 1})" : R"({"version": 2})"};
};

TEST_P(Quests, GoFromLockedToRewardedOnce) {
  int changes = 0;
  quests().on(QuestEvent::QUEST_STATE_CHANGED, quests(), [&](rt::Event&) { ++changes; });
  set(R"({"level": 1, "steps": 100, "prizes": [{"type": "bell", "amount": 1}]})");
  quests().runChecks();
  EXPECT_EQ(stateOf("walk"), QuestState::LOCKED);
  EXPECT_FALSE(quests().activateQuest("walk"));
  set(R"({"level": 2})");
  quests().runChecks();
  ASSERT_TRUE(quests().activateQuest("walk"));
  set(R"({"steps": 103})");
  quests().runChecks();
  // walk was activated at 100 steps, so "from" is 100 and 103 steps make 3 of 10, or 30 percent.
  EXPECT_EQ(quests().getProgress("walk"), parseJson(R"({"far": {"progress": 30, "label": "30% done."}})"));
  EXPECT_TRUE(quests().getReward("walk").isNull());
  set(R"({"steps": 110})");
  quests().runChecks();
  EXPECT_TRUE(quests().isCompleted("walk"));
  // "value" is read as another word for "amount", and "own" is copied from the first of the
  // player's prizes as it stands, without the added "data".
  EXPECT_EQ(quests().getReward("walk"), parseJson(R"({"purse": {"type": "coins", "amount": 50, "data": null},
    "old": {"type": "wool", "amount": 2, "data": null}, "own": {"type": "bell", "amount": 1}})"));
  EXPECT_TRUE(quests().getReward("walk").isNull());
  EXPECT_EQ(stateOf("walk"), QuestState::REWARDS_GRANTED);
  EXPECT_FALSE(quests().isDirty);
  // Four belong to walk: available, in progress, completed and rewards granted.
  EXPECT_EQ(changes, 5) << "and one for the hunt";
}

TEST_P(Quests, WaitForTheirEndByHandOrExpireWithTheirOwn) {
  quests().runChecks();
  ASSERT_TRUE(quests().activateQuest("hunt"));
  // Refused while the deer is missing: ending by hand replaces the last step, not the condition.
  EXPECT_FALSE(quests().completeManualQuest("hunt"));
  set(R"({"deer": 1})");
  quests().runChecks();
  EXPECT_EQ(stateOf("hunt"), QuestState::ABLE_TO_COMPLETE);
  set(R"({"deer": 0})");
  quests().runChecks();
  // A quest that waits for its end by hand falls back when its condition no longer holds.
  EXPECT_EQ(stateOf("hunt"), QuestState::IN_PROGRESS);
  // expiresAt was fixed at activation as ts + 5000 milliseconds, so 6 s later the quest is a
  // second overdue.
  library.pass(6);
  EXPECT_LT(quests().getTimeToExpiration("hunt"), 0);
  quests().runChecks();
  EXPECT_EQ(stateOf("hunt"), QuestState::EXPIRED);
  // The subquest goes with its parent in both directions, when it expires and when it is reset,
  // and the unknown "nobody" doesn't get in the way.
  EXPECT_EQ(stateOf("track"), QuestState::EXPIRED);
  quests().resetQuest("hunt");
  EXPECT_EQ(stateOf("track"), QuestState::LOCKED);
  EXPECT_TRUE(quests().forceComplete("track"));
  EXPECT_FALSE(quests().forceComplete("nobody"));
}

TEST_P(Quests, CanBeHadAtCertainTimesOnly) {
  // It's Thursday, the 1st of January 2026.
  quests().runChecks();
  EXPECT_EQ(stateOf("fair"), QuestState::LOCKED);
  // Three days on it is the 4th, inside the window that opens on the 3rd and lasts two days.
  library.pass(3 * 86400);
  quests().runChecks();
  EXPECT_EQ(stateOf("fair"), QuestState::AVAILABLE);
  quests().activateQuest("fair");
  set(R"({"rides": 1})");
  // The completion is a list here, so its entries are named by their index. One ride of two makes
  // 50.
  EXPECT_EQ(quests().getProgress("fair")["0"]["progress"], 50);
}

TEST_P(Quests, MayMoveEachOther) {
  set(R"({"level": 2, "steps": 0})");
  quests().runChecks();
  for (const char* each : {"walk", "hunt"}) ASSERT_TRUE(quests().activateQuest(each));
  set(R"({"steps": 10, "deer": 1})");
  // The listener completes the hunt in the middle of runChecks(). The check must not go on with
  // the state it saw before, or the hunt would end up as merely able to complete.
  quests().once(QuestEvent::QUEST_STATE_CHANGED, quests(),
                [&](rt::Event&) { quests().forceComplete("hunt"); });
  quests().runChecks();
  EXPECT_EQ(stateOf("hunt"), QuestState::COMPLETED) << "it doesn't fall back";
}

TEST_P(Quests, OfAnotherGameAskTheServer) {
  set(R"({"prizes2": {"cow": null}})");
  quests().runChecks();
  ASSERT_TRUE(quests().activateQuest("farm"));
  // Activation is accepted but takes effect with the server's reply, since the starting values
  // come from the other game.
  EXPECT_EQ(stateOf("farm"), QuestState::AVAILABLE);
  answer(R"({"s": true, "r": {"r": {"userState": {"cows": 2}}}})");
  EXPECT_EQ(stateOf("farm"), QuestState::IN_PROGRESS);
  quests().runChecks();
  EXPECT_EQ(stateOf("farm"), QuestState::IN_PROGRESS);
  EXPECT_EQ(quests().getProgress("farm")["there"]["progress"], 100);
  // The quest doesn't follow the other game by itself; this event makes it ask again, and the
  // third cow completes it.
  GS::api().fireGameEvent(GSEvent::MAP_READY);
  answer(R"({"s": true, "r": {"r": {"userState": {"cows": 3}}}})");
  quests().runChecks();
  EXPECT_EQ(stateOf("farm"), QuestState::COMPLETED);
}

TEST_P(Quests, FollowTheSettings) {
  set(R"({"level": 2, "steps": 0})");
  quests().runChecks();
  quests().forceComplete("walk");
  quests().getReward("walk");
  quests().activateQuest("hunt");
  std::string heard;
  quests().on(QuestEvent::QUEST_REMOVED, quests(),
              [&](rt::Event& event) { heard += event.data()["id"].text(); });
  quests().on(QuestEvent::REWARDS_CONFIG_CHANGE, quests(),
              [&](rt::Event& event) { heard += " again " + event.data()[0].text(); });
  // track is gone and hunt has an expression that can't be parsed. The rewardsVersion of walk
  // rises from 1 to 2, which takes it back from rewarded to completed, so its reward can be
  // fetched again.
  configure(
      R"({"walk": {"rewardsVersion": 2}, "hunt": {"vars": {"a": {"value": "1 +"}}}, "new": {}, "fair": {},
                "farm": {}})");
  EXPECT_EQ(heard, "track again walk");
  EXPECT_EQ(stateOf("walk"), QuestState::COMPLETED);
  EXPECT_EQ(stateOf("new"), QuestState::LOCKED) << "whatever is wrong with the one before it";
  configure("null");
  EXPECT_TRUE(quests().getQuestStates(QuestState::LOCKED).members().empty());
}

INSTANTIATE_TEST_SUITE_P(Ways, Quests, testing::Values(1, 2));

TEST(Achievements, AreUnlockedThenCollectedAndFillAChest) {
  Library library;
  library.get<Configuration>().setOverlay(
      parseJson(R"({"=achievements": {"rewards": [{"a": 1}, {"b": 2}], "tasks": {
    "1": {"id": "1", "parentId": "none", "sortingId": 10}, "2": {"id": "2", "parentId": "1", "sortingId": 1},
    "3": {"id": "3", "parentId": "none", "sortingId": 9, "type": "xpromo"}}}})"));
  auto& achievements = library.get<Achievements>();
  auto& state = dynamic_cast<ScriptedState&>(library.get<StateManager>());
  const auto have = [&](const char* record) { state.user.set("achievements", parseJson(record)); };
  // Joins the ids in the order of the list, so one comparison checks both choice and order: "31"
  // means sortingId 9 before 10, and no "2" because its parent isn't collected yet.
  const auto locked = [&] {
    std::string ids;
    for (const Value& task : achievements.fetchAchievements()["locked"].items()) ids += task["id"].text();
    return ids;
  };
  EXPECT_EQ(locked(), "31");
  EXPECT_TRUE(achievements.unlockAchievement("2").isNull());
  EXPECT_TRUE(achievements.collectAchievement("1").isNull());
  EXPECT_FALSE(achievements.unlockAchievement("1").isNull());
  // The achievements don't write their progress here; the test sets the state that would follow.
  // "gone" is an id without a task and comes back as null in its place.
  have(R"({"unlocked": ["1", "gone"], "keysEarned": 4, "chestIndex": 7})");
  EXPECT_EQ(locked(), "3");
  EXPECT_TRUE(achievements.fetchAchievements()["unlocked"][1].isNull());
  EXPECT_FALSE(achievements.collectAchievement("1").isNull());
  EXPECT_TRUE(achievements.openChest(true).isNull());
  // chestIndex 7 lies beyond the two rewards and still has to give one, here the second.
  EXPECT_EQ(achievements.openChest(false), parseJson(R"({"b": 2})"));
  have(R"({"unlocked": ["1"], "collected": ["1"], "keysEarned": 7, "keysUsed": 2})");
  EXPECT_EQ(locked(), "23");
  // 7 keys earned less 2 used leaves 5, enough for this kind of opening, where 4 were too few.
  // Without a chestIndex it gives the first reward.
  EXPECT_EQ(achievements.openChest(true), parseJson(R"({"a": 1})"));
  // One "_ua" for each call that succeeded: unlock, collect and two chests. Refused calls leave no
  // trace.
  EXPECT_EQ(state.heard, "_ua_ua_ua_ua");
  Value told;
  achievements.checkCrossPromoAchievements([&](const Value& tasks) { told = tasks; });
  library.pass();
  library.backend().answer(
      R"({"s": true, "r": {"r": {"achievements": [{"id": "3", "completed": true}, {"id": "9"}]}}})");
  EXPECT_EQ(told.size(), 2u);
  // The callback gets both tasks, but a single action follows, as "9" isn't among the known ones.
  EXPECT_EQ(state.heard, "_ua_ua_ua_ua_ua");
}

}  // namespace
}  // namespace gs
