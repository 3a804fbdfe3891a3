// What the game knows of the player's friends: who they are, how far they have come, what they have scored.

#include <gtest/gtest.h>

#include "features/social/Friends.h"
#include "features/social/Me.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::Value;

// The network answers when the test says so.
struct FriendsInTest : Friends {
  using Friends::Friends;
  // Keeps the success callback instead of calling it, so a test can answer late, twice or not at
  // all.
  void ask(Answer onSuccess, Answer /*failure*/) override { success = std::move(onSuccess); }
  Answer success;
};

// Counts how often a fill ends and how often the map changes, and collects the questions for the
// server in `asked`. `friends` is declared last because its services refer to the members above
// it.
struct FriendsTest : testing::Test {
  FriendsTest() {
    clock.hold();
    friends->on(Friends::COMPLETE, *friends, [this](rt::Event&) { ++fills; });
    friends->on(Friends::LEVELS_CHANGED, *friends, [this](rt::Event&) { ++moves; });
  }
  // Runs a whole fill with made-up friends: "[1, 2]" gives "Friend 1" and "Friend 2", both with
  // the game installed.
  void fill(const char* ids) {
    Value list = Value::list();
    for (const Value& id : rt::parseJson(ids).items())
      list.push(Value::object({{"id", id}, {"name", rt::join("Friend ", id)}, {"installed", true}}));
    friends->populate();
    friends->success(list);
  }
  // The next one that waits.
  void answer(const char* list) {
    ASSERT_FALSE(asked.empty());
    // Copied out and erased before `done` runs, since the answer may lead to a new question that
    // changes the vector.
    const auto [question, done] = asked.front();
    asked.erase(asked.begin());
    done(Value::object({{"r", Value::object({{"friends", rt::parseJson(list)}})}}));
  }
  // Writes who stands where: "1_4:12 " means that friends 1 and 2 are both on level 1_4.
  std::string levels() const {
    std::string all;
    for (const auto& [level, there] : friends->GetFriendsUnlockedByLevels().members()) {
      all += level + ":";
      for (const Value& each : there.items()) all += each["id"].text();
      all += ' ';
    }
    return all;
  }

  rt::Clock clock;
  rt::Timers timers{clock};
  GameQuestions questions;
  rt::Ref<Me> me = rt::make<Me>(timers);
  bool isOnline = true;
  int fills = 0, moves = 0;
  std::vector<std::pair<Value, GameQuestions::Friends>> asked;
  rt::Ref<FriendsInTest> friends = rt::make<FriendsInTest>(
      Friends::Services{timers, questions, *me, [this] { return isOnline; },
                        [this](std::string_view, const Value& question, GameQuestions::Friends done) {
                          asked.emplace_back(question, std::move(done));
                        }});
};

// Each fill reports COMPLETE once, whether it ends by an answer, by the timeout or by `forget`. An
// answer that comes after the end changes nothing.
TEST_F(FriendsTest, EveryFillEndsOnce) {
  friends->populate();
  const auto late = friends->success;
  clock.advance(60);
  timers.update();
  EXPECT_EQ(fills, 1) << "nobody has answered";
  late(rt::parseJson(R"([{"id": 7, "installed": true}])"));
  EXPECT_EQ(fills, 1);
  EXPECT_TRUE(friends->empty());
  fill("[1, 2]");
  EXPECT_EQ(fills, 2);
  EXPECT_EQ(friends->GetFriend("2")["name"].text(), "Friend 2");
  EXPECT_EQ(friends->GetFriend("9")["name"].text(), "Facebook User");
  // The fill still ends, which makes three, but an empty list doesn't wipe the friends known
  // already.
  fill("[]");
  EXPECT_TRUE(friends->isInstalled("1")) << "an empty answer says nothing";
  // Forgetting in the middle of a fill ends that fill as the fourth, and the answer to it is
  // dropped afterwards.
  friends->populate();
  friends->forget();
  EXPECT_EQ(fills, 4) << "whoever waits for it goes on";
  friends->success(rt::parseJson(R"([{"id": 1, "installed": true}])"));
  EXPECT_TRUE(friends->empty()) << "those were the friends of somebody else";
}

TEST_F(FriendsTest, FriendsMoveForwardOnTheMap) {
  friends->FetchFriendsOnLevel();
  EXPECT_TRUE(asked.empty()) << "there is nobody to ask about";
  fill("[1, 2, 3]");
  friends->FetchFriendsOnLevel();
  ASSERT_EQ(asked.size(), 1);
  // Ids match as numbers and as text alike. Friend 3 has no level in the answer and so appears
  // nowhere on the map.
  answer(R"([{"id": 1, "unlock_level_id": "1_4"}, {"id": "2", "unlock_level_id": "1_4"}, {"id": 3}])");
  EXPECT_EQ(levels(), "1_4:12 ");
  fill("[1, 2, 3]");
  EXPECT_TRUE(asked.empty()) << "they are the same";

  Value passed;
  const auto hear = [&](const Value& who) { passed = who; };
  // Friends 1 and 2 are known to be on 1_4, the level before, so the callback gets its answer
  // without a question to the server.
  friends->GetFriendsWithPreviousLevel("1_5", hear);
  EXPECT_EQ(passed["unlockedLevel"], 4);
  // The level before 2_1 is 1_15, where nobody is known to be, so the server is asked. Friend 1
  // has got there. Friend 2 is reported on 1_2 but stays on 1_4, since a friend never moves back.
  friends->GetFriendsWithPreviousLevel("2_1", hear);
  answer(R"([{"id": 1, "unlock_level_id": "1_15"}, {"id": 2, "unlock_level_id": "1_2"}])");
  EXPECT_EQ(passed["id"].text(), "1");
  EXPECT_EQ(levels(), "1_15:1 1_4:2 ");

  const int before = moves;
  friends->forget();
  EXPECT_EQ(levels(), "");
  EXPECT_EQ(moves, before + 1) << "the map takes their faces away";
  fill("[2]");
  ASSERT_EQ(asked.size(), 1) << "after a login it's asked again";
  // The question is still open when the friends are forgotten, so its answer must not put anyone
  // on the map.
  friends->forget();
  answer(R"([{"id": 2, "unlock_level_id": "1_4"}])");
  EXPECT_EQ(levels(), "") << "that answer was for somebody else";
}

TEST_F(FriendsTest, ScoresAreAskedForOnce) {
  std::vector<std::string> heard;
  // Writes each score as "name=score", with a star for prestiged ones, or "nobody" if no scores
  // come at all.
  const auto ask = [&] {
    friends->GetFriendsScoresByLevel("1_4", [&](const Value& scores) {
      std::string line = scores.isAbsent() ? "nobody" : "";
      for (const Value& each : scores.items())
        line += rt::join(each["name"], "=", each["score"], each["prestiged"] ? "* " : " ");
      heard.push_back(line);
    });
  };
  fill("[1, 2, 3, 4]");
  // Drops what the fill may have asked, so that the counts below are about scores alone.
  asked.clear();
  // The player has the id of friend 4, so that score appears under the player's own name, with
  // "Zoë" written as "Zoe".
  me->fbUid = "4";
  me->firstName = "Zoë";
  isOnline = false;
  ask();
  isOnline = true;
  // The offline call before was answered at once with "nobody" and asked nothing. These two share
  // one question, and its answer serves both.
  ask();
  ask();
  ASSERT_EQ(asked.size(), 1);
  // In a pair the higher number is shown, and a second number above zero gives the star: [1200,
  // 1500] becomes "1500*", [1200, 300] "1200*", [1200, 0] plain "1200". A single number has no
  // star. The next call is served from memory.
  answer(R"([{"id": 1, "score": [1200, 1500]}, {"id": 2, "score": [1200, 300]}, {"id": 3, "score": [1200, 0]},
             {"id": 4, "score": 900}])");
  ask();
  EXPECT_TRUE(asked.empty());
  const std::string all = "Friend 1=1500* Friend 2=1200* Friend 3=1200 Zoe=900 ";
  EXPECT_EQ(heard, (std::vector<std::string>{"nobody", all, all, all}));

  // The fiesta's levels have the same names.
  questions.inEpicFiestaMap.answer(*me, [] { return true; });
  questions.epicFiestaMapEvent.answer(*me, [] { return 3; });
  // The remembered scores of 1_4 must not be used for the fiesta's 1_4, so a new question goes out
  // that names event 3 as "ev3".
  ask();
  ASSERT_EQ(asked.size(), 1);
  EXPECT_EQ(asked.front().first["eventModes"], rt::parseJson(R"(["ev3"])"));
  answer(R"([{"id": 1, "score": [0, 70]}])");
  EXPECT_EQ(heard.back(), "Friend 1=70* ");
}

}  // namespace
}  // namespace match
