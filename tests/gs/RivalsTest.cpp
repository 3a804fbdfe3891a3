// Competitions in groups, and boards for everybody.

#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/leaderboard/LeaderboardManager.h"
#include "gs/pvp/PVPEventManager.h"
#include "runtime/core/Json.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;
using rt::writeJson;

struct Rivals : Library {
  // The 12 pieces are what the tests' expressions turn into scores: 12 for user.pieces.w1, 24 for
  // twice that.
  Rivals() { state().user = parseJson(R"({"user": {"pieces": {"w1": 12}}})"); }
  ScriptedState& state() { return dynamic_cast<ScriptedState&>(get<StateManager>()); }
  PVPEventManager& groups() { return get<PVPEventManager>(); }
  // What is asked, if anything, and what the caller hears.
  template <class Call>
  std::string ask(const Call& call, const std::string& reply = "{}") {
    std::string outcome = "nothing";
    backend().sent.clear();
    call([&](const Value& data) { outcome = writeJson(data); },
         [&](const APIError& error) { outcome = error.what(); });
    // Callbacks wait for a later pass, even when the answer is already kept, so the caller's own
    // lines run first.
    EXPECT_EQ(outcome, "nothing") << "before its turn";
    pass();
    std::string asked;
    // A kept answer sends nothing, and the result then lacks the request's name and parameters.
    // That is how the tests tell "{...}" from the cache from a fresh "pvp.getEvents{} {...}".
    if (!backend().sent.empty()) {
      const Value& request = backend().sent.back().params;
      asked = request["n"].text() + writeJson(request["p"]) + " ";
      // The reply sits two levels deep: s says that the request got through, the inner r is what
      // the service answered. An error in the reply is therefore a refusal by the service.
      backend().answer((R"({"s": true, "r": {"r": )" + reply + "}}").c_str());
    }
    pass();
    pass();
    return asked + outcome;
  }
  std::string events(
      const char* reply = R"({"events": {"w1": {"clientExpr": "user.pieces.w1", "endTime": 9e12}}})") {
    return ask([&](auto yes, auto no) { groups().getEvents(yes, no); }, reply);
  }
  std::string of(Value (PVPEventManager::*call)(std::string_view, PVPEventManager::Success,
                                                PVPEventManager::Failure),
                 const char* reply) {
    return ask([&](auto yes, auto no) { (groups().*call)("w1", yes, no); }, reply);
  }
  // Saves at once, throws the services away and builds them from the same descriptor. Managers
  // fetched before belong to the old run, so get them again afterwards.
  void again() {
    GS::api().persistence().saveNow();
    GS::reset();
    GS::init(descriptor(), [](bool) {});
    pass();
  }
};

constexpr const char* GROUP = R"({"eventId": "w1", "group": {"users": {"me": {"currentVal": 3}}}})";

TEST(Groups, AreAskedForAndKept) {
  Rivals rivals;
  using Service = PVPEventManager;
  const std::string definitions =
      R"({"events":{"w1":{"clientExpr":"user.pieces.w1","endTime":9000000000000}}})";
  EXPECT_EQ(rivals.events(), "pvp.getEvents{} " + definitions);
  // Nine minutes on, the list is still the kept one; further down, 601 seconds after a fresh
  // answer, it is asked for again.
  rivals.pass(540);
  EXPECT_EQ(rivals.events(), definitions);
  rivals.get<Configuration>().dispatchEventWith(Configuration::CHANGE);
  EXPECT_EQ(rivals.events(), "pvp.getEvents{} " + definitions);
  rivals.pass(601);
  // Code 15 gets the general text with class and message, while 10 and 14 in the table below have
  // texts of their own.
  EXPECT_EQ(rivals.events(R"({"error": 15, "cls": "Pvp", "message": "full"})"),
            "pvp.getEvents{} Unexpected Error #15 - Pvp - full");

  // The rows build on each other and can't be reordered. Before getGroup has brought a group with
  // the player in it, updateScore sends no clientScore; afterwards it sends 12. That 12 replaces
  // the server's 3 and must survive the later answer with an empty group.
  const struct {
    Value (Service::*call)(std::string_view, Service::Success, Service::Failure);
    const char *reply, *outcome;
  } steps[] = {
      {&Service::updateScore, R"({"error": 10})", R"(pvp.updateScore{"eventId":"w1"} User not in group)"},
      {&Service::getGroup, GROUP,
       R"(pvp.getGroup{"eventId":"w1"} {"eventId":"w1","group":{"users":{"me":{"currentVal":3}}}})"},
      {&Service::updateScore, R"({"eventId": "w1"})",
       R"(pvp.updateScore{"eventId":"w1","clientScore":12} {"eventId":"w1"})"},
      {&Service::fetchGroupInfo, R"({"group": {}})",
       R"(pvp.getGroup{"eventId":"w1","join":false} {"group":{}})"},
      // What was reported stays, whoever answers without a group.
      {&Service::getGroup, R"({"group": {}})",
       R"(pvp.getGroup{"eventId":"w1"} {"group":{"users":{"me":{"currentVal":12}}},"eventId":"w1"})"},
      {&Service::calculateReward, R"({"reward": {"position": 0}})",
       R"(pvp.claimReward{"eventId":"w1","clientScore":12,"ack":false} {"reward":{"position":0}})"},
      {&Service::claimReward, R"({"error": 14})",
       R"(pvp.claimReward{"eventId":"w1","clientScore":12} Event not started)"},
      {&Service::ackReward, "{}", R"(pvp.ackReward{"eventId":"w1"} {})"},
  };
  for (const auto& each : steps) EXPECT_EQ(rivals.of(each.call, each.reply), each.outcome);
}

TEST(Groups, OutliveARestartButNeitherTheirEventNorAnotherPlayer) {
  Rivals rivals;
  // Reads the cache without asking the server, so it shows what was kept.
  const auto known = [&] { return rivals.groups().getCachedInfo("w1")["group"].size() > 0; };
  rivals.events();
  rivals.of(&PVPEventManager::getGroup, GROUP);
  rivals.again();
  EXPECT_TRUE(known());
  EXPECT_TRUE(rivals.events().starts_with("pvp.getEvents"));

  int changes = 0;
  rivals.groups().on(PvpEvent::USER_ID_CHANGED, rivals.groups(), [&](rt::Event&) { ++changes; });
  // The answer to the one comes to the other.
  rivals.groups().getGroup(
      "w1", [](const Value&) {}, [](const APIError&) {});
  rivals.pass();
  // The account changes while getGroup is still open. The group that arrives next was asked for by
  // the player before and must not land in the cache of fb7.
  rivals.state().account = "fb7";
  rivals.backend().answer((std::string(R"({"s": true, "r": {"r": )") + GROUP + "}}").c_str());
  rivals.pass();
  EXPECT_FALSE(known());
  EXPECT_EQ(rivals.groups().userId(), "fb7");
  EXPECT_EQ(changes, 1);

  const Value now = rivals.clock.epochMilliseconds();
  // The days add up, since now is taken once before the loop: the first round looks 13 days after
  // the event's end, the second 15. The group is still there in the first and gone in the second.
  for (const auto& [days, isKept] : {std::pair(13, true), std::pair(2, false)}) {
    rivals.events((R"({"events": {"w1": {"endTime": )" + writeJson(now) + "}}}").c_str());
    if (isKept) rivals.of(&PVPEventManager::getGroup, GROUP);
    rivals.pass(days * 86400);
    rivals.again();
    // The restart brings a new state manager, so the account has to be set again before the cache
    // is read.
    rivals.state().account = "fb7";
    EXPECT_EQ(known(), isKept) << days;
  }
}

TEST(Boards, AreReadAndGetTheScore) {
  Rivals rivals;
  auto& boards = rivals.get<LeaderboardManager>();
  const auto list = [&](const char* reply) {
    return rivals.ask([&](auto yes, auto no) { boards.getLeaderboards(yes, no); }, reply);
  };
  const auto update = [&](const char* id, const char* reply = "{}") {
    return rivals.ask([&](auto yes, auto no) { boards.updateUser(id, yes, no); }, reply);
  };
  // Without a list there is no expression to work out; the update still goes out, with null as its
  // score.
  EXPECT_EQ(update("a"), R"(ldrbd.update{"leaderboardId":"a","score":null} {})");
  EXPECT_EQ(list("{}"), "ldrbd.getBoards{} {}");
  const char* table =
      R"({"leaderboards":{"a":{"clientExpr":"user.pieces.w1 * 2"},"b":{"clientExpr":"1 +"}}})";
  EXPECT_EQ(list(table), std::string("ldrbd.getBoards{} ") + table) << "none are no answer to keep";
  EXPECT_EQ(list(table), table);
  EXPECT_EQ(update("a"), R"(ldrbd.update{"leaderboardId":"a","score":24} {})");
  // An expression that can't be parsed gives null too and doesn't hold back the update. In the
  // call for both boards below, it leaves the 24 of a alone.
  EXPECT_EQ(update("b", R"({"error": 3})"),
            R"(ldrbd.update{"leaderboardId":"b","score":null} Leaderboard has not reached reward time)");
  EXPECT_EQ(rivals.ask([&](auto yes, auto no) {
    boards.updateUserLeaderboards({"a", "b"}, yes, no);
  }),
            R"(ldrbd.update{"leaderboardsIds":["a","b"],"scores":{"a":24,"b":null}} {})");
  EXPECT_EQ(rivals.ask([&](auto yes, auto no) { boards.fetchUsers("a", {boards.userId()}, yes, no); }),
            R"(ldrbd.fetch{"leaderboardId":"a","ids":["me"]} {})");
  rivals.pass(600);
  EXPECT_TRUE(list(table).starts_with("ldrbd.getBoards"));
}

}  // namespace
}  // namespace gs
