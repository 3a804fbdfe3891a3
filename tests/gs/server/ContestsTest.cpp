// Competitions, the boss's groups and boards, played by moving the clock.

#include <gtest/gtest.h>

#include <set>

#include "gs/server/GameServer.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "support/TestFolder.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

constexpr int64_t DAY = 86400000;
// Monday, 12 January 2026: the last week of a round begins.
constexpr int64_t MONDAY = 20465 * DAY;

constexpr const char* CONNECTED = R"({"v": 1, "sn": 0, "s": {"u": {},
    "social": {"connected": true, "network": "facebook", "networkId": "77"}}})";

struct Contests : testing::Test {
  Contests() { clock.hold(MONDAY + DAY / 24); }
  void restart() {
    server->finish();
    server = rt::make<GameServer>(clock, 2, folder.path());
  }
  void goTo(double days) { clock.hold(MONDAY + static_cast<int64_t>(days * DAY)); }
  Value ask(const std::string& who, const char* name, const std::string& params = "{}") {
    const Value body = Value::object({{"n", name}, {"p", parseJson(params)}});
    return server->answer(who, "aOp", body)["r"]["r"];
  }
  Value report(const std::string& who, const std::string& event, int score) {
    return ask(who, "pvp.updateScore",
               rt::join(R"({"eventId": ")", event, R"(", "clientScore": )", score, "}"));
  }
  static std::string event(const std::string& id) { return R"({"eventId": ")" + id + "\"}"; }
  static int total(const Value& users) {
    int total = 0;
    for (const auto& [id, user] : users.members()) total += user["currentVal"].integer();
    return total;
  }

  rt::TestFolder folder;
  rt::Clock clock;
  rt::Ref<GameServer> server = rt::make<GameServer>(clock, 1, folder.path());
  const std::string ana = server->login(""), ben = server->login("");
};

TEST_F(Contests, ARaceIsPlayedPaidAndPromotedOnce) {
  const std::string race = event("race_365");
  const Value events = ask(ana, "pvp.getEvents")["events"];
  ASSERT_EQ(events.size(), 1u) << rt::writeJson(events);
  EXPECT_EQ(events["race_365"]["clientExpr"], "user.user_pvp.race_levels_won.race_365");
  EXPECT_EQ(events["race_365"]["startTime"].number(), MONDAY);
  const Value first = ask(ana, "pvp.getGroup", race)["group"];
  EXPECT_EQ(first["bandId"], "rank_1");
  EXPECT_EQ(first["users"].size(), 8u);
  const rt::Folder content(rt::Folder::findContent("", "VELLORAN_CONTENT"));
  for (const auto& [id, user] : first["users"].members())
    EXPECT_TRUE(id == ana || content.exists(user["display"]["image"].text())) << "nobody sees " << id;

  // Rivals climb, and do the same after a restart.
  int last = total(first["users"]);
  for (const double day : {1.0, 2.0, 2.9}) {
    goTo(day);
    const Value now = ask(ana, "pvp.getGroup", race)["group"]["users"];
    EXPECT_GT(total(now), last) << day;
    last = total(now);
    restart();
    EXPECT_EQ(ask(ana, "pvp.getGroup", race)["group"]["users"], now);
  }
  EXPECT_FALSE(ask(ana, "pvp.getGroup", race).has("rewards"));
  EXPECT_EQ(report(ana, "race_365", 99)["rewards"],
            parseJson(R"([{"type": "rainbow", "amount": 1, "place": 0}])"));
  EXPECT_EQ(report(ana, "race_365", 3)["group"]["users"][ana]["currentVal"], 99) << "an old report, late";
  EXPECT_EQ(ask(ana, "pvp.claimReward", race)["error"], 1);

  goTo(9);
  EXPECT_TRUE(ask(ana, "pvp.getEvents")["events"].has("race_365"));
  EXPECT_FALSE(ask(ben, "pvp.getEvents")["events"].has("race_365")) << "he took no part";
  const std::string ask3 = R"({"eventId": "race_365", "clientScore": 100, "ack": false})";
  const Value reward = ask(ana, "pvp.claimReward", ask3)["reward"];
  EXPECT_EQ(reward["position"], 0);
  EXPECT_EQ(reward["rewards"][0], parseJson(R"({"type": "coins", "amount": 60})"));
  restart();
  EXPECT_EQ(ask(ana, "pvp.claimReward", ask3)["reward"], reward) << "the answer got lost";
  EXPECT_TRUE(ask(ana, "pvp.ackReward", race)["ackedAt"]);
  restart();
  EXPECT_EQ(ask(ana, "pvp.ackReward", race)["error"], 12);
  EXPECT_EQ(ask(ana, "pvp.claimReward", ask3)["error"], 12);
  goTo(56);
  EXPECT_EQ(ask(ana, "pvp.getGroup", event("race_366"))["group"]["bandId"], "rank_2");
  EXPECT_EQ(ask(ben, "pvp.getGroup", event("race_366"))["group"]["bandId"], "rank_1");
}

// They take turns, and what one has won counts on the other. The prize comes once.
TEST_F(Contests, APhoneAndATabletAreOnePlayer) {
  rt::AppFolder(folder.path()).write("friends.json", R"({"friends": [{"id": "77"}]})");
  const std::string tablet = server->login("");
  const auto connect = [&](const std::string& who) {
    Value update = parseJson(CONNECTED);
    update.set("an", "_sc");
    update.set("ap", parseJson(R"({"n": "facebook", "i": "77"})"));
    server->answer(who, "stu", update);
  };
  const char* race = "race_365";
  connect(ana);
  ask(ana, "pvp.getGroup", event(race));
  // Before it has logged in it's somebody else.
  ask(tablet, "pvp.getGroup", event(race));
  EXPECT_EQ(report(tablet, race, 5)["group"]["users"].size(), 9u);
  report(ana, race, 3);
  connect(tablet);
  for (const auto& [who, score, shown] : {std::tuple(tablet, 2, 5), {ana, 99, 99}, {tablet, 6, 99}}) {
    const Value users = report(who, race, score)["group"]["users"];
    EXPECT_EQ(users.size(), 8u);
    EXPECT_EQ(users["fb77"]["currentVal"], shown);
  }
  goTo(9);
  EXPECT_EQ(ask(tablet, "pvp.claimReward", event(race))["reward"]["position"], 0);
  EXPECT_EQ(ask(ana, "pvp.claimReward", event(race))["error"], 12);
  // On boards, too, whichever id they are asked for by.
  const std::string board = R"("leaderboardId": "Forgotten_Levels_731")";
  goTo(20);
  ask(ana, "ldrbd.update", "{" + board + R"(, "score": 900})");
  EXPECT_EQ(ask(tablet, "ldrbd.update", "{" + board + R"(, "score": 7})")["user"]["score"], 900);
  const Value top = ask(ben, "ldrbd.fetchTop", "{" + board + R"(, "size": 2})")["users"];
  EXPECT_EQ(top[0]["id"], "fb77");
  EXPECT_NE(top[1]["id"], "fb77");
}

TEST_F(Contests, TwoPlayersMeetAndOneOvertakesTheOther) {
  goTo(3);
  const char* id = "collection_365";
  ask(ana, "pvp.getGroup", event(id));
  report(ana, id, 5000);
  Value seen = ask(ben, "pvp.getGroup", event(id))["group"]["users"];
  EXPECT_EQ(seen.size(), 17u);
  EXPECT_EQ(seen[ana]["currentVal"], 5000);
  report(ben, id, 5001);
  ask(ben, "id.name", R"({"n": "Ben"})");
  // Who connects to their network has another id from then on, in the same place.
  server->answer(ben, "stu", parseJson(CONNECTED));
  seen = ask(ana, "pvp.getGroup", event(id))["group"]["users"];
  EXPECT_EQ(seen["fb77"]["currentVal"], 5001);
  EXPECT_EQ(seen["fb77"]["display"]["name"], "Ben");
  EXPECT_FALSE(seen.has(ben));
  goTo(8);
  EXPECT_EQ(ask(ben, "pvp.claimReward", event(id))["reward"]["position"], 0);
  // She was offline on the last day.
  const std::string late = R"({"eventId": "collection_365", "clientScore": 5002})";
  EXPECT_EQ(ask(ana, "pvp.claimReward", late)["reward"]["position"], 0);
  EXPECT_EQ(report(ana, id, 6000)["error"], 7);
}

// The games' own config has the goal for each rank: 110 for the first.
TEST_F(Contests, ABossIsDrivenOutWithAPlayersHelpOnly) {
  int drivenOut = 0, alone = 0;
  for (int i = 0; i < 30; ++i) {
    // It's no harder for a group that begins in the middle.
    goTo(i % 2 ? 28 : 30);
    const std::string player = server->login("");
    // So each has a group of their own.
    for (int friends = 0; friends < 2; ++friends) ask(server->login(""), "pvp.getGroup", event("boss_365"));
    ask(player, "pvp.getGroup", event("boss_365"));
    goTo(31);
    report(player, "boss_365", 35);
    goTo(33);
    const int stars = total(ask(player, "pvp.getGroup", event("boss_365"))["group"]["users"]);
    drivenOut += stars >= 110;
    alone += stars - 35 >= 110;
  }
  EXPECT_GT(drivenOut, 20);
  EXPECT_LT(drivenOut, 30);
  EXPECT_EQ(alone, 0);
}

TEST_F(Contests, ABoardRanksAllAndPaysByRank) {
  goTo(7);
  const std::string board = R"("leaderboardId": "Forgotten_Levels_731")";
  const Value known = ask(ana, "ldrbd.getBoards")["leaderboards"]["Forgotten_Levels_731"];
  EXPECT_EQ(known["clientExpr"], "user.user_leaderboards.Forgotten_Levels_731.score");
  goTo(20);
  EXPECT_FALSE(ask(ana, "ldrbd.fetch", "{" + board + R"(, "ids": [")" + ana + "\"]}").has("user"));
  const Value own = ask(ana, "ldrbd.update", "{" + board + R"(, "score": 20})")["user"];
  const int rank = own["rank"].integer();
  EXPECT_GT(rank, 2);
  const Value page =
      ask(ben, "ldrbd.fetchTop", rt::join("{", board, R"(, "size": 3, "offset": )", rank - 1, "}"))["users"];
  ASSERT_EQ(page.size(), 3u);
  EXPECT_EQ(page[1], own);
  EXPECT_GE(page[0]["score"].number(), 20);
  EXPECT_LE(page[2]["score"].number(), 20);
  EXPECT_EQ(ask(ana, "ldrbd.getReward", "{" + board + "}")["error"], 8);

  goTo(36);
  ask(ana, "ldrbd.update", "{" + board + R"(, "score": 900})");
  const Value reward = ask(ana, "ldrbd.getReward", "{" + board + "}")["reward"];
  EXPECT_EQ(reward["rank"], 0);
  EXPECT_EQ(reward["rewards"], known["rewards"][0]["rewards"]);
  restart();
  EXPECT_EQ(ask(ana, "ldrbd.getReward", "{" + board + "}")["reward"], reward);
  EXPECT_EQ(ask(ana, "ldrbd.update", "{" + board + R"(, "score": 901})")["error"], 2);
  EXPECT_FALSE(ask(ana, "ldrbd.ackReward", "{" + board + "}").has("error"));
  EXPECT_EQ(ask(ana, "ldrbd.ackReward", "{" + board + "}")["error"], 5);
}

TEST_F(Contests, SayByNumberWhatIsWrong) {
  const struct {
    const char *name, *params;
    int error;
  } cases[] = {
      {"pvp.getGroup", R"({"eventId": "../players"})", 5},
      {"pvp.getGroup", R"({"eventId": "race_366"})", 14},
      {"pvp.updateScore", R"({"eventId": "race_365", "clientScore": 1})", 10},
      {"pvp.claimReward", R"({"eventId": "race_365"})", 10},
      {"pvp.getGroup", R"({"eventId": "boss_364"})", 5},
      {"pvp.begin", R"({"name": "race"})", 5},
      {"ldrbd.fetchTop", R"({"leaderboardId": "race_365"})", 0},
      {"ldrbd.update", R"({"leaderboardId": "Forgotten_Levels_731", "score": 1})", 1},
      {"ldrbd.update", R"({"leaderboardId": "Forgotten_Levels_730", "score": null})", 6},
      {"ldrbd.ackReward", R"({"leaderboardId": "Forgotten_Levels_730"})", 4},
  };
  for (const auto& [name, params, error] : cases) {
    const Value answer = ask(ana, name, params);
    EXPECT_EQ(answer["error"], error) << name << ' ' << params << rt::writeJson(answer);
  }
  ask(ana, "pvp.getGroup", event("race_365"));
  EXPECT_EQ(ask(ana, "pvp.ackReward", event("race_365"))["error"], 11);
  goTo(4);
  EXPECT_EQ(report(ana, "race_365", 1)["error"], 2);
  EXPECT_EQ(ask(ben, "pvp.getGroup", event("race_365"))["error"], 4);
  EXPECT_EQ(ask(ben, "pvp.getGroup", R"({"eventId": "race_365", "join": false})")["group"].size(), 0u);
}

TEST_F(Contests, TakeTurnsUnlessTheWorldSaysOtherwise) {
  std::set<std::string> met;
  for (int day = -21; day < 35; ++day) {
    goTo(day + 0.5);
    const Value events = ask(ana, "pvp.getEvents")["events"];
    const bool isLastWeek = (day + 56) % 28 < 7;
    EXPECT_LE(events.size(), isLastWeek ? 1u : 0u) << day;
    for (const auto& [id, event] : events.members()) met.insert(id);
  }
  EXPECT_EQ(met, (std::set<std::string>{"boss_365", "collection_365", "race_365"}));

  rt::AppFolder world(folder.path());
  world.write("competitions.json",
              R"({"race": {"every": 0.01, "days": 0.01}, "boss": null, "a-b": {"every": 1}})");
  std::string before;
  for (int i = 0; i < 3; ++i) {
    const Value events = ask(ana, "pvp.getEvents")["events"];
    ASSERT_EQ(events.size(), 1u);
    const std::string id = events.members()[0].first;
    EXPECT_NE(id, before) << "the next begins when one has ended";
    EXPECT_EQ(events[id]["minLevel"], 58);
    clock.advance(864);
    before = id;
  }
  // A game with a server of its own begins one itself.
  const rt::TestFolder own;
  server = rt::make<GameServer>(clock, 1, own.path(), GameServer::For::onePlayer);
  const std::string me = server->login("");
  const std::string begun = ask(me, "pvp.begin", R"({"name": "boss", "minutes": 5})")["id"].text();
  EXPECT_EQ(ask(me, "pvp.getEvents")["events"][begun]["type"], "grulok");
  server->answer(me, "stu", parseJson(CONNECTED));
  const Value users = ask(me, "pvp.getGroup", event(begun))["group"]["users"];
  EXPECT_EQ(users.size(), 8u);
  EXPECT_TRUE(users.has("fb77"));
  server->finish();
  server = rt::make<GameServer>(clock, 2, own.path(), GameServer::For::onePlayer);
  EXPECT_EQ(ask(me, "pvp.getGroup", event(begun))["group"]["users"], users);
}

}  // namespace
}  // namespace gs
