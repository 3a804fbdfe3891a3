/*
 * Plays a game whose descriptor says version 2, where the state is changed in place and update()
 * makes the library look for what differs. The scripted backend records the requests and answers
 * when a test tells it to, so the tests go back and forth between a change, the text of what has
 * gone out and an answer written by hand. An object under "u" is the whole state, a list of pairs
 * the difference from the version in "v".
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/core/GSEvent.h"
#include "gs/persist/Store.h"
#include "gs/state/WebStateManager.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

constexpr const char* MODERN = R"({"version": 2, "state0": {"coins": 1}, "syncOps": null,
  "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend"}})";

// The game changes its state in place.
struct Modern : Library {
  explicit Modern(const char* descriptor = MODERN) : Library(descriptor) {}
  void restart(const char* changes = MODERN) {
    GS::reset();
    // The backend after init() is a new one with an empty record, so counting has to begin at 0
    // again.
    seen = 0;
    GS::init(descriptor(changes), [](bool) {});
    pass();
  }
  void set(const char* key, const Value& value) {
    // This is the library's own state and not a copy, so set() already changes it; update() then
    // lets the library notice.
    Value state = GS::api().state();
    state.set(key, value);
    GS::api().update();
  }
  // What has been sent within that time, without what rides along.
  std::string sent(double seconds = 0.6) {
    pass(seconds);
    for (int i = 0; i < 5; ++i) pass();
    std::string all;
    for (; seen < backend().sent.size(); ++seen) {
      // A copy, because remove() would otherwise take "_" out of the recorded request itself.
      Value params = backend().sent[seen].params.clone();
      params.remove("_");
      all += backend().sent[seen].name + rt::writeJson(params);
    }
    return all;
  }
  size_t seen = 0;
};

TEST(ModernState, WhatHasChangedGoesOutUntilItIsAccepted) {
  Modern player;
  EXPECT_EQ(player.sent(), "");
  player.set("coins", 2);
  // The wait counts from the first change: 0.4 seconds are too short, 0.1 more are enough, and the
  // value sent is the 3 set in between.
  EXPECT_EQ(player.sent(0.4), "");
  player.set("coins", 3);
  EXPECT_EQ(player.sent(0.1), R"(dsu{"u":{"coins":3}})") << "later changes don't put it off";
  player.backend().answer(R"({"s": true, "v": "a"})");
  EXPECT_EQ(player.sent(), R"(dsu{"v":"a"})");
  std::string heard;
  for (const auto event : {GSStateEvent::CHANGE, GSStateEvent::SYNCED, GSEvent::SOCIAL_CONNECT})
    GS::api().on(event, *player.application, [&](rt::Event& told) { heard += told.type(), heard += ' '; });
  player.backend().answer(R"({"s": true, "v": "a"})");
  EXPECT_EQ(heard, "gsStateSynced-internal ");
  heard.clear();

  player.set("coins", 4);
  EXPECT_EQ(player.sent(), R"(dsu{"v":"a","u":[["coins",4]]})");
  // Refused, and then on its way when the app is killed.
  player.backend().answer(R"({"s": false})");
  // The refused request is repeated with the same change, even after the restart. The gems came
  // later and stay due until it has been accepted.
  player.set("gems", 1);
  EXPECT_EQ(player.sent(4), "");
  player.pass(16);
  EXPECT_EQ(player.sent(), R"(dsu{"v":"a","u":[["coins",4]]})");
  player.restart();
  EXPECT_EQ(player.sent(), R"(dsu{"v":"a","u":[["coins",4]],"m":1})");
  EXPECT_EQ(GS::api().state()["gems"], 1);

  for (const auto event : {GSStateEvent::CHANGE, GSEvent::SOCIAL_CONNECT})
    GS::api().on(event, *player.application, [&](rt::Event& told) { heard += told.type(), heard += ' '; });
  player.backend().answer(R"({"s": true, "v": "b", "sc": true, "u": [["gift", 5]]})");
  EXPECT_EQ(heard, "gsSocialConnect gsStateChange ");
  EXPECT_EQ(GS::api().state()["gift"], 5);
  EXPECT_EQ(player.sent(), R"(dsu{"v":"b","u":[["gems",1]]})") << "that was still due";
  // Without a "v" in the answer a difference has nothing to rest on, so the whole state follows.
  player.backend().answer(R"({"s": true})");
  EXPECT_EQ(player.sent(), R"(dsu{"v":"b","u":{"coins":4,"gems":1,"gift":5}})") << "it has forgotten us";
  EXPECT_THROW(GS::api().syncOp("score"), std::runtime_error);
}

TEST(ModernState, TakesOverWhatTheFirstWayHasKept) {
  Modern player(R"({"version": 1, "state0": {"coins": 7}, "syncOps": null,
    "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend"}})");
  player.restart();
  // The 7 comes from the store, as MODERN would start with 1.
  EXPECT_EQ(GS::api().state(), parseJson(R"({"coins": 7})"));
  player.set("coins", 8);
  EXPECT_EQ(player.sent(), R"(dsu{"u":{"coins":8},"m":1})");
}

TEST(ModernState, KnowsOneAccountAtATime) {
  Modern player;
  GS::api().setSocialId("fb1");
  EXPECT_EQ(player.sent(), R"(dsu{"s":"fb1","u":{"coins":1}})");
  EXPECT_THROW(GS::api().setSocialId("fb2"), APIError);
  player.backend().answer(R"({"s": true, "v": "a", "sc": true})");
  // Leaving the account counts once the server has answered with "sc" false; until then another id
  // is refused.
  GS::api().setSocialId({});
  EXPECT_THROW(GS::api().setSocialId("fb2"), APIError) << "the server doesn't know yet";
  EXPECT_EQ(player.sent(), R"(dsu{"v":"a"})");
  player.backend().answer(R"({"s": true, "v": "a", "sc": false})");
  EXPECT_THROW(GS::api().setSocialId("?"), APIError);
  GS::api().setSocialId("fb2");
}

TEST(ModernState, APageGetsItFromTheServer) {
  Modern player(R"({"version": 2, "syncOps": null, "socialId": "fb1", "di": {
    "com.orvo.gs.backend.Backend": "test.ScriptedBackend",
    "com.orvo.gs.stateV2.StateManagerV2": "com.orvo.gs.state.WebStateManager"}})");
  auto& state = dynamic_cast<WebStateManager&>(player.get<StateManager>());
  EXPECT_EQ(state.bootstrapRequest(), parseJson(R"({"s": "fb1", "0": {}})"));
  // The next difference is taken from these 5 coins, and the agent named here travels back in "a".
  state.bootstrap(parseJson(R"({"a": "agent", "v": "t", "u": {"coins": 5}})"));
  player.set("coins", 6);
  EXPECT_EQ(player.sent(), R"(wsu{"s":"fb1","v":"t","u":[["coins",6]],"a":"agent"})");
}

}  // namespace
}  // namespace gs
