/*
 * Checks who may do what in a clan, and how the clan manager keeps its copy in step with the
 * server. The rules are tried directly on a record and give back a reason code without any
 * request. The manager is driven through the fixture: asked() shows its last request, answer()
 * replies to it, and push() plays a change the server sends unasked. The manager first asks for
 * the user's clan; until that is answered there is none to follow and none can be founded.
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/clan/ClanError.h"
#include "gs/clan/ClanManager.h"
#include "gs/core/GSEvent.h"
#include "gs/services/PromotionServices.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

TEST(ClanRules, SayWhoMayDoWhat) {
  // A lower rank number stands higher, and a player without a rank counts as a plain member.
  // Pending entries differ by their field: requestedAt is the player's own request, invitedAt an
  // invitation by the clan.
  const char* record = R"({"joinPermission": 1,
    "players": {"lead": {"rank": 0}, "master": {"rank": 1}, "admin": {"rank": 2}, "member": {"rank": 3}, "new": {}},
    "pending": {"asks": {"requestedAt": 1}, "guest": {"invitedAt": 1}},
    "banned": {"out": {"bannedTo": 2000}, "now": {"bannedTo": 1000}, "ever": {}}})";
  using Code = ClanReason::Code;
  // Parses the record anew for each case, so no case sees another's changes. With permission 0
  // anyone may join and there is nothing to accept, with 1 a second request is refused, with 2 an
  // invitation is needed.
  const auto rules = [&](const char* me, int permission = 1) {
    Value clan = parseJson(record);
    clan.set("joinPermission", permission);
    return ClanRules(clan, me, 1000);
  };
  // The time is 1000. A ban until 2000 still holds, one until 1000 is over, so "now" may join
  // although the entry can still be lifted. An admin of rank 2 can kick a member but not the
  // master of rank 1.
  const std::pair<Code, Code> cases[] = {
      {rules("x").join(), Code::NONE},
      {rules("asks").join(), Code::ALREADY_REQUESTED},
      {rules("asks", 0).join(), Code::NONE},
      {rules("guest", 2).join(), Code::NONE},
      {rules("x", 2).join(), Code::NOT_INVITED},
      {rules("out").join(), Code::ALREADY_BANNED},
      {rules("now").join(), Code::NONE},
      {rules("lead").leave(), Code::NOT_ALLOWED},
      {rules("new").leave(), Code::NONE},
      {rules("admin").accept("asks"), Code::NONE},
      {rules("admin").accept("guest"), Code::NOT_REQUESTED},
      {rules("admin", 0).accept("asks"), Code::INVALID_JOIN_PERMISSION},
      {rules("member").accept("asks"), Code::NOT_AUTHORIZED},
      {rules("admin").invite("guest"), Code::ALREADY_INVITED},
      {rules("admin").invite("ever"), Code::NONE},
      {rules("admin").uninvite("asks"), Code::NOT_INVITED},
      {rules("admin").decline("asks"), Code::NONE},
      {rules("lead").promote("member", 4), Code::NOT_ALLOWED},
      {rules("lead").promote("member", 0), Code::NONE},
      {rules("admin").promote("new", 1), Code::NOT_AUTHORIZED},
      {rules("admin").promote("admin", 1), Code::NOT_ALLOWED},
      {rules("lead").demote("lead", 1), Code::NOT_ALLOWED},
      {rules("master").demote("admin", 3), Code::NONE},
      {rules("admin").kick("master"), Code::NOT_ALLOWED},
      {rules("admin").kick("new"), Code::NONE},
      {rules("x").kick("new"), Code::NOT_CONNECTED},
      {rules("admin").ban("new"), Code::NOT_AUTHORIZED},
      {rules("master").ban("out"), Code::ALREADY_BANNED},
      {rules("master").unban("now"), Code::NONE},
      {rules("master").unban("new"), Code::NOT_BANNED},
      {rules("new").update("new"), Code::NONE},
      {rules("new").update("member"), Code::NOT_AUTHORIZED},
      {rules("x").change(parseJson(R"({"data": 1})")), Code::NOT_ALLOWED},
      {rules("admin").change(parseJson(R"({"name": "y"})")), Code::NONE},
  };
  for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(cases[i].first, cases[i].second) << "case " << i;
}

struct Clans : testing::Test {
  // The listeners are added before the first pass, so that no event of the start is missed.
  Clans() {
    for (const auto type : {ClanManagerEvent::CONNECT, ClanManagerEvent::DISCONNECT,
                            ClanManagerEvent::SYNC_FAIL, ClanManagerEvent::SYNC_SUCCESS})
      clans().on(type, clans(), [this](rt::Event& event) { heard += std::string(event.type()) + ' '; });
    library.pass();
  }
  ClanManager& clans() { return library.get<ClanManager>(); }
  // The last question, "clan.user{}".
  std::string asked() {
    library.pass();
    if (library.backend().sent.empty()) return "";
    // Takes the last request, so clear the list first where an older one could pass for the answer
    // to a new step.
    const Value params = library.backend().sent.back().params;
    return params["n"].text() + rt::writeJson(params["p"]);
  }
  void answer(const std::string& result) {
    library.pass();
    // The text goes between the braces of the outer r, so callers write either "r": {...} or
    // "error": 15 themselves, and an empty text gives an answer with nothing in it.
    library.backend().answer((R"({"s": true, "r": {)" + result + "}}").c_str());
    library.pass();
  }
  void push(std::string_view type, const char* data) {
    // Listeners have run by the time this returns, so tests look at the clan right after a push.
    library.get<ServerEvents>().dispatchEventWith(type, false, parseJson(data));
  }

  Library library;
  std::string heard;
};

TEST_F(Clans, FollowWhatTheServerTells) {
  EXPECT_EQ(asked(), "clan.user{}");
  EXPECT_FALSE(clans().currentClan());
  answer(
      R"("r": {"userId": "u1", "clanId": "c1", "clan": {"v": 5, "d": {"name": "A", "players": {"u1": {}}}}})");
  EXPECT_EQ(heard, "connect sync_success ");
  // Held across the changes on purpose: updates reach this same object rather than a new one.
  rt::Ref<Clan> clan = clans().currentClan();
  ASSERT_TRUE(clan && clan->connected());
  // The clan is at 5, so 6 fits and is applied. The second 6 is old news and is skipped.
  push(GSServerEvent::CLAN_CHANGE, R"({"id": "c1", "v": 6, "d": [["name", "B"]]})");
  push(GSServerEvent::CLAN_CHANGE, R"({"id": "c1", "v": 6, "d": [["name", "old"]]})");
  EXPECT_EQ(clan->displayName(), "B");
  // One got lost.
  push(GSServerEvent::CLAN_CHANGE, R"({"id": "c1", "v": 8, "d": [["name", "D"]]})");
  // From 6 to 8 a change is missing, so 8 isn't applied and the manager asks from version 6 on.
  EXPECT_EQ(asked(), R"(clan.fetch{"v":6,"id":"c1"})");
  answer("");
  // The clan is still at 6, because neither the early 8 nor the empty answer moved it, and 7 is
  // next.
  push(GSServerEvent::CLAN_CHANGE, R"({"id": "c1", "v": 7, "d": [["name", "C"]]})");
  EXPECT_EQ(clan->displayName(), "C") << "it still listens after an empty answer";
  // What doesn't fit is fetched whole.
  int version = 8;
  // Each change has the right next number but content that can't be applied. The version of -1
  // asks for the whole clan, not for the changes since. The answers bring it to 8 and then 9,
  // which makes the second change fit as well.
  for (const char* wrong : {R"([["name.x[", 1]])", "null"}) {
    library.backend().sent.clear();
    push(GSServerEvent::CLAN_CHANGE,
         rt::join(R"({"id": "c1", "v": )", version, R"(, "d": )", wrong, '}').c_str());
    EXPECT_EQ(asked(), R"(clan.fetch{"v":-1,"id":"c1"})");
    answer(rt::join(R"("r": {"v": )", version++, R"(, "d": {"name": "E", "players": {"u1": {}}}})"));
    EXPECT_EQ(clan->displayName(), "E");
  }

  // It's kept for the next run, where the server has the last word.
  GS::reset();
  GS::init(Library::descriptor(), [](bool) {});
  // Shown from what was kept, before the server has been asked.
  EXPECT_EQ(clans().currentClan()->displayName(), "E");
  for (int i = 0; i < 3; ++i) library.pass();
  EXPECT_EQ(asked(), R"(clan.user{"id":"c1"})");
  // The disconnect arrives while clan.user is still open; the answer then names no clan either.
  push(GSServerEvent::CLAN_DISCONNECT, R"({"id": "c1"})");
  answer(R"("r": {"userId": "u1"})");
  EXPECT_FALSE(clans().currentClan());
}

TEST_F(Clans, AreFoundedOnce) {
  std::string outcome;
  const auto create = [&](const char* name) {
    clans().create(
        name, [&](const Value& made) { outcome = made["clan"].instance<Clan>()->displayName(); },
        [&](const APIError& error) { outcome = ErrorUtils::typeName(error); });
  };
  // The first clan.user is unanswered, so nobody knows yet whether there is a clan already.
  create("A");
  EXPECT_EQ(outcome, "gs.clan.CurrentlySyncingError");
  answer(R"("r": {"userId": "u1"})");
  create("");
  EXPECT_EQ(outcome, "gs.clan.InvalidIdError");
  create("A");
  EXPECT_EQ(asked(), R"(clan.create{"data":{"name":"A"}})");
  answer(R"("error": 15, "message": "no")");
  EXPECT_EQ(outcome, "gs.clan.AlreadyInClanError");
  // The refusal means that the server knows of a clan the manager doesn't, so it asks again.
  EXPECT_EQ(asked(), "clan.user{}") << "there must be one";
  answer(R"("r": {"userId": "u1"})");
  create("A");
  answer(R"("r": {"id": "c2", "v": 1, "d": {"name": "A"}})");
  EXPECT_EQ(outcome, "A");
  // Refused on the spot, without a request, now that the clan is known.
  create("B");
  EXPECT_EQ(outcome, "gs.clan.AlreadyInClanError");

  heard.clear();
  clans().syncUser();
  // Ten failed answers a minute apart are told as one sync_fail, not one for each try.
  for (int i = 0; i < 10; ++i) {
    library.pass();
    library.backend().answer(R"({"s": false, "m": "full"})");
    library.pass(60);
  }
  EXPECT_EQ(heard, "sync_fail ");
  EXPECT_FALSE(clans().currentClan());
}

}  // namespace
}  // namespace gs
