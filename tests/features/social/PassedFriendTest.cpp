// After a win the level's end waits for a word about friends: it must come, and only once.

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "features/profile/PlayerFixture.h"
#include "features/social/PassedFriendManager.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::Value;

// The tests drive a PassedFriendManager through the bus: win() sends START_GAME, records a won
// level and sends COMPLETE_GAME. `passes` counts the COMPLETE_FRIEND_PASS events with which the
// manager ends the waiting. Until askServer() is called, nobody answers the question for the
// friends' scores. Afterwards the manager's callback lies in `answerScores`, and the test decides
// when, how often or whether to call it.
struct PassedFriendTest : PlayerFixture {
  PassedFriendTest() {
    user->setUserAge(30);
    for (const auto event : {NotificationType::COMPLETE_FRIEND_PASS})
      bus->on(event, *bus, [this](rt::Event&) { ++passes; });
    manager = rt::make<PassedFriendManager>(PassedFriendManager::Services{
        *bus, timers, questions, *user, [this] { return isConnected; }, [] { return true; }});
  }
  void win(int score) {
    bus->dispatchEventWith(NotificationType::START_GAME);
    record->startLevel(0);
    record->winLevel(0, 0, score, 1);
    // Set back just before COMPLETE_GAME, so that only what this win brings is counted.
    passes = 0;
    bus->dispatchEventWith(NotificationType::COMPLETE_GAME);
  }
  // The server answers when the test says so.
  void askServer() {
    // Each question replaces the callback of the one before.
    questions.friendsScoresByLevel.answer(
        *bus, [this](std::string_view, GameQuestions::Friends answer) { answerScores = std::move(answer); });
  }

  bool isConnected = true;
  int passes = 0;
  GameQuestions::Friends answerScores;
  rt::Ref<PassedFriendManager> manager;
};

TEST_F(PassedFriendTest, EachWinEndsTheWaitingOnce) {
  win(100);
  EXPECT_EQ(passes, 1) << "nobody knows the friends' scores";
  askServer();
  isConnected = false;
  win(200);
  EXPECT_EQ(passes, 1) << "not connected";
  isConnected = true;
  // The best is 200 by now, though that win came without a connection. 150 doesn't beat it, so the
  // waiting ends at once and the server isn't asked.
  win(150);
  EXPECT_EQ(passes, 1) << "no new best";
  EXPECT_FALSE(answerScores);
  win(300);
  EXPECT_EQ(passes, 0) << "the server is asked";
  // Neither the second answer nor the time that passes afterwards may end the same waiting again.
  answerScores(Value::list());
  answerScores(Value::list());
  pass(10);
  EXPECT_EQ(passes, 1);
  win(400);
  pass(10);
  EXPECT_EQ(passes, 1) << "the server never answers";
  // A copy, because the next win overwrites `answerScores`. The waiting it belongs to has already
  // ended by itself, and it must not end the one for 500.
  const GameQuestions::Friends late = answerScores;
  win(500);
  late(Value::list());
  EXPECT_EQ(passes, 0) << "an answer for another win";
}

TEST_F(PassedFriendTest, TheBestOfThePassedIsShown) {
  askServer();
  int shown = 0;
  // Counts the call and returns true, as if the popup had been shown.
  questions.showPassedFriend.answer(*bus, [&] { return ++shown > 0; });
  questions.friendById.answer(*bus, [](std::string_view id) {
    return Value::object({{"name", std::string(id) + "!"}});
  });
  struct Case {
    const char *scores, *id;
    int rank;
    PassedFriendManager::Mode mode;
  };
  // One that runs elsewhere.
  questions.epicFiestaEvent.answer(*bus, [] { return 45; });
  int best = 100;
  win(best);
  for (const Case& each : {
           // In the first case the old best is 100 and the new score 200, so the friends have 100,
           // 150 and 150: "b" is the first of the two best and comes second behind the player. In
           // the second, 300 passes "a" with 210 but not "b" with 1100, so "a" is third. In the
           // third, the friend's 400 equals the new score, and that isn't passed.
           Case{R"([{"id":"a","score":0},{"id":"b","score":50},{"id":"c","score":50}])", "b", 2, "topScore"},
           Case{R"([{"id":"a","score":10},{"id":"b","score":900}])", "a", 3, "passedList"},
           Case{R"([{"id":"level","score":100}])", "", 0, ""},
       }) {
    SCOPED_TRACE(each.scores);
    shown = 0;
    win(best += 100);
    // Scores are told from the old best on.
    Value scores = rt::parseJson(each.scores);
    for (const Value& one : scores.items()) {
      // `own` has to share its object with the element of `scores`, since `scores` is what the
      // manager gets.
      Value own = one;
      own.set("score", one["score"].integer() + best - 100);
    }
    answerScores(scores);
    const Value passed = manager->passedFriend();
    EXPECT_EQ(passed["id"].text(), each.id);
    EXPECT_EQ(passed["name"].text(), *each.id ? std::string(each.id) + "!" : "Unknown Unknown");
    EXPECT_EQ(passed["rank"].integer(), each.rank);
    EXPECT_EQ(manager->currentMode(), each.mode);
    EXPECT_EQ(manager->friendWasPassed(), *each.id != 0);
    EXPECT_EQ(shown, *each.id != 0);
    EXPECT_EQ(passes, *each.id == 0) << "the popup says it when it closes";
  }

  // This friend is answered for at once, so the mode can be checked right after UNLOCK_LEVEL. A
  // failed game then forgets whoever was passed.
  questions.friendWithPreviousLevel.answer(*bus, [](std::string_view, const GameQuestions::Friends& answer) {
    answer(Value::object({{"id", "behind"}, {"unlockedLevel", 1}}));
  });
  bus->dispatchEventWith(NotificationType::UNLOCK_LEVEL);
  EXPECT_EQ(manager->currentMode(), PassedFriendManager::PASSED_MAP);
  bus->dispatchEventWith(NotificationType::FAIL_GAME);
  EXPECT_FALSE(manager->friendWasPassed());
}

}  // namespace
}  // namespace match
