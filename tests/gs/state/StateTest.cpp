/*
 * Follows a state that registered operations change, from a single call up to a server at the far
 * end of a line. The tests use ScoreOp as their operation, and Player runs the library and turns
 * the requests that went out into text. The other side is a scripted backend, Mobile with its
 * random losses, or WeakLine, which puts a GameServer behind broken answers. An operation that
 * succeeds raises the version by one, and however often a request is repeated it must count once
 * on the server.
 */
#include <gtest/gtest.h>

#include <mutex>
#include <random>
#include <thread>

#include "gs/Library.h"
#include "gs/backend/local/LocalBackend.h"
#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/ops/SyncOp.h"
#include "gs/persist/Store.h"
#include "gs/state/DefaultStateManager.h"
#include "runtime/system/Compression.h"
#include "support/LocalServer.h"

using namespace gs;
using rt::Value;

namespace {

// Adds to the score, or goes wrong half way.
struct ScoreOp : SyncOp {
  static const rt::Class& type() {
    static const rt::Class& type = rt::Class::define<ScoreOp>("test.ScoreOp", rt::Object::type());
    return type;
  }
  // The changes and the listener come first and the failures after them, so that a failure leaves
  // something to undo: with "by" 0 the score and "last" are already set when it throws. "again"
  // starts an operation inside an operation and "odd" puts an object into the state; both must be
  // refused.
  void execute(Value& state, const Value& parameters, SyncOpServices& services) override {
    state.set("score", state["score"].integer() + parameters["by"].integer());
    state.set("last", parameters["by"]);
    services.afterCommit([] { told += "committed "; });
    if (parameters["by"] == 3)
      services.afterCommit([] { throw std::runtime_error("a listener's own affair"); });
    if (parameters["odd"]) state.set("odd", static_cast<rt::Object*>(this));
    if (parameters["again"]) GS::api().syncOp("score", parameters);
    if (!parameters["by"]) throw std::runtime_error("by what?");
  }
  // Shared by every ScoreOp, so the test that looks at it clears it first.
  static inline std::string told;
};
RT_CLASS(ScoreOp)

constexpr const char* scripted = R"({
  "syncOps": {"score": {"class": "test.ScoreOp"}}, "state0": {"user": {}},
  "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend"}})";

struct Player : Library {
  explicit Player(const char* more = scripted) : Library(more) {}
  // The cast throws when the descriptor has led to another state manager.
  DefaultStateManager& state() { return dynamic_cast<DefaultStateManager&>(get<StateManager>()); }
  void score(int by) { GS::api().syncOp("score", Value::object({{"by", by}})); }
  // What has been sent since, without what rides along.
  std::string sent() {
    for (int i = 0; i < 5; ++i) pass();
    std::string all;
    for (; seen < backend().sent.size(); ++seen) {
      const BackendRequest& request = backend().sent[seen];
      Value params = request.params.clone();
      params.remove("_");
      all += request.name + rt::writeJson(params);
    }
    return all;
  }
  size_t seen = 0;
};

TEST(State, AnOperationHappensWhollyOrNotAtAll) {
  Player player;
  ScoreOp::told.clear();
  const Value before = player.state().state();
  EXPECT_THROW(player.score(0), std::runtime_error);
  EXPECT_THROW(GS::api().syncOp("unknown"), APIError);
  for (const char* wrong : {"again", "odd"})
    EXPECT_THROW(GS::api().syncOp("score", Value::object({{"by", 1}, {wrong, true}})), APIError) << wrong;
  EXPECT_TRUE(player.state().state().isSame(before));
  EXPECT_EQ(player.state().currentVersion(), 0);
  EXPECT_EQ(ScoreOp::told, "");
  player.score(3);
  EXPECT_EQ(rt::writeJson(GS::api().state()), R"({"user":{},"score":3,"last":3})");
  // The state taken before still reads as it did, so an operation puts a new state in place
  // instead of changing one that others may hold. The listener that throws for 3 runs after the
  // commit and undoes nothing.
  EXPECT_EQ(rt::writeJson(before), R"({"u":{"user":{}}})");
  EXPECT_EQ(ScoreOp::told, "committed ");
}

TEST(State, TheServerHearsOfEachChangeOnceAndInOrder) {
  Player player;
  EXPECT_EQ(player.sent(), "srcv{}");
  player.backend().answer(R"({"s": true, "_networkResult": 0})");
  EXPECT_EQ(player.sent(), "");
  player.score(1);
  player.score(2);
  // The server has no state yet, so the base goes along whole in "s". "sd" has one entry for each
  // changed field, not for each operation: the score is 1 + 2 = 3, reached in "sn" 2 steps.
  EXPECT_EQ(player.sent(), R"(stu{"v":0,"s":{"u":{"user":{}}},"sd":[["u.score",3],["u.last",2]],"sn":2})");
  // Made while the request was under way.
  player.score(4);
  EXPECT_EQ(player.sent(), "");
  player.backend().answer(R"({"s": true, "cmd": "get"})");
  // After "get" the whole state goes out, as version 2 plus 1 step, with the score at 1 + 2 + 4 =
  // 7.
  EXPECT_EQ(player.sent(), R"(stu{"v":2,"s":{"u":{"user":{},"score":7,"last":4}},"sn":1})");
  // Refused or lost, it waits before it is sent again, and is still whole.
  for (const char* answer : {R"({"s": false})", R"({"_error": "gone", "_networkResult": 2})"}) {
    player.backend().answer(answer);
    // The device's clock goes back a day, which must not upset the wait: nothing after 4.9
    // seconds, the same request after 26 more.
    player.clock.shiftDeviceTime(-86400);
    player.pass(4.9);
    EXPECT_EQ(player.sent(), "");
    player.pass(26);
    EXPECT_EQ(player.sent(), R"(stu{"v":2,"s":{"u":{"user":{},"score":7,"last":4}},"sn":1})");
  }
  player.backend().answer(R"({"s": true})");
  EXPECT_EQ(player.sent(), "");

  std::string heard;
  for (auto event : {GSStateEvent::CHANGE, GSEvent::SOCIAL_CONNECT}) {
    GS::api().on(event, *player.application, [&](rt::Event& event) {
      heard.append(event.type()) += ' ';
      throw std::runtime_error("a listener's own affair");
    });
  }
  auto hear = [&](bool success) { heard += success ? "yes " : "no "; };
  player.state().asyncOp("_sc", Value::object({{"n", "facebook"}, {"i", 42}}), hear);
  // While one such operation is under way a second one is refused.
  EXPECT_THROW(player.state().asyncOp("_ss"), APIError);
  EXPECT_EQ(player.sent(), R"(stu{"v":3,"an":"_sc","ap":{"n":"facebook","i":42}})");
  player.backend().answer(R"({"s": true, "ad": [["social.connected", true], ["social.network", "facebook"],
                                                ["social.networkId", 42]]})");
  EXPECT_EQ(heard, "gsStateChange gsSocialConnect yes ");
  // The id joins "fb" for facebook with the number 42. An operation done by the server counts as a
  // version too, so 3 becomes 4.
  EXPECT_EQ(player.state().socialId(), "fb42");
  EXPECT_EQ(player.state().currentVersion(), 4);
  // One that fails isn't sent again.
  player.state().asyncOp("_ss", nullptr, hear);
  EXPECT_EQ(player.sent(), R"(stu{"v":4,"an":"_ss"})");
  player.backend().answer(R"({"_error": "gone"})");
  player.pass(60);
  EXPECT_EQ(player.sent(), "");
  EXPECT_EQ(heard, "gsStateChange gsSocialConnect yes no ");
}

TEST(State, SavedRecordsAreReadAndRepaired) {
  struct Case {
    const char* record;
    const char* sent;  // after one more point
  };
  // "bv" and "oc" must add up to "v": 5 + 2 = 7 does, so a difference is sent, with 2 + 1 = 3
  // steps. The record with "v" 0 has a list in "oj" instead, whose two entries count the same.
  // Where the numbers don't fit or the base is null the whole state goes out, and without a state
  // the server is asked for its own.
  for (
      const Case& c : {
          Case{
              R"({"v": 1, "d": {"bv": 5, "bs": {"u": {"score": 1}}, "v": 7, "s": {"u": {"score": 3}}, "oc": 2, "srcv": true}})",
              R"(stu{"v":5,"sd":[["u.score",4],["u.last",1]],"sn":3})"},
          Case{
              R"({"v": 0, "d": {"bv": 5, "bs": {"u": {"score": 1}}, "v": 7, "s": {"u": {"score": 3}}, "oj": [1, 2], "srcv": true}})",
              R"(stu{"v":5,"sd":[["u.score",4],["u.last",1]],"sn":3})"},
          // These two contradict themselves: the server gets all of it.
          Case{
              R"({"v": 1, "d": {"bv": 7, "bs": {"u": {}}, "v": 5, "s": {"u": {"score": 3}}, "oc": 0, "srcv": true}})",
              R"(stu{"v":5,"s":{"u":{"score":4,"last":1}},"sn":1})"},
          Case{
              R"({"v": 1, "d": {"bv": 5, "bs": {"u": {}}, "v": 8, "s": {"u": {"score": 3}}, "oc": 2, "srcv": true}})",
              R"(stu{"v":8,"s":{"u":{"score":4,"last":1}},"sn":1})"},
          // Nothing to compare with, and nothing at all.
          Case{
              R"({"v": 1, "d": {"bv": 5, "bs": null, "v": 7, "s": {"u": {"score": 3}}, "oc": 2, "srcv": true}})",
              R"(stu{"v":7,"s":{"u":{"score":4,"last":1}},"sn":1})"},
          Case{R"({"v": 1, "d": {"bv": 5, "v": 5, "oc": 0, "srcv": true}})", "srcv{}"},
      }) {
    SCOPED_TRACE(c.record);
    Player player;
    GS::api().service<Store>()->setValue("com.orvo.gs.state.DefaultStateManager", rt::parseJson(c.record));
    // Ends without writing what it has in memory.
    GS::api().service<Store>()->commit();
    GS::reset();
    GS::init(Library::descriptor(scripted), [](bool) {});
    player.pass();
    player.score(1);
    EXPECT_EQ(player.sent(), c.sent);
  }
}

// Answers like the one that the game has without a server, but not reliably.
struct Mobile : LocalBackend {
  static const rt::Class& type() {
    static const rt::Class& type =
        service<Mobile, Environment, SystemServices, DeviceOnlyPersistence, Runtime>("test.Mobile");
    return type;
  }
  using LocalBackend::LocalBackend;
  Value answer(const std::string& name, const Value& params) override {
    if (name != "stu") return LocalBackend::answer(name, params);
    // Once isGood is set the remainder is 0 and the answer comes as usual. Cases 1 and 2 look the
    // same to the player, though in 2 the server has taken the request, so its repetition must not
    // count twice.
    switch (chance() % (isGood ? 1 : 5)) {
      case 1:  // never arrived
        return Value::object({{"_error", "lost"}, {"_networkResult", 2}});
      case 2:  // the answer got lost
        LocalBackend::answer(name, params);
        return Value::object({{"_error", "lost"}, {"_networkResult", 2}});
      case 3:
        return Value::object({{"s", false}});
      case 4:  // arrived twice
        LocalBackend::answer(name, params);
        [[fallthrough]];
      default:
        return LocalBackend::answer(name, params);
    }
  }
  // The fixed seed brings the same troubles in the same order on each run.
  std::mt19937 chance{1};
  bool isGood = false;
};
RT_CLASS(Mobile)

TEST(State, LostRepeatedAndRefusedAnswersEndInTheSameState) {
  Player player(R"({"syncOps": {"score": {"class": "test.ScoreOp"}}, "state0": null,
                    "di": {"com.orvo.gs.backend.Backend": "test.Mobile"}})");
  auto& backend = dynamic_cast<Mobile&>(player.get<Backend>());
  std::mt19937 chance(7);
  for (int i = 0; i < 300; ++i) {
    player.score(10 + i);
    // About two times in three hardly any time passes, so operations gather while a request waits;
    // the 40 seconds give repeats their chance.
    player.pass(chance() % 3 ? 0.01 : 40);
  }
  backend.isGood = true;
  for (int i = 0; i < 50; ++i) player.pass(20);
  const Value known = backend.server().player(backend.clientId())["state"];
  EXPECT_EQ(known["s"], player.state().state());
  EXPECT_EQ(known["v"], player.state().currentVersion());
  // One version for each of the 300 operations: none lost, none done twice.
  EXPECT_EQ(known["v"], 300);
}

// One at the far end of a real line, which breaks now and then in the middle of an answer.
struct WeakLine {
  std::string reply(const std::string& request) {
    const std::string start = "POST /gs/v/";
    if (!request.starts_with(start)) return rt::LocalServer::answer(200, "");
    const std::string name = request.substr(start.size(), request.find(' ', start.size()) - start.size());
    const size_t head = request.find("\r\n\r\n");
    std::string body = request.substr(head + 4);
    // The match must lie before the blank line that ends the headers; without one, find() gives
    // npos, which is larger than head.
    if (request.find("Content-Encoding: gzip") < head) body = rt::gzipUnpack(body).value();
    std::lock_guard lock(gate);
    const int luck = isGood ? 0 : static_cast<int>(chance() % 4);
    // Luck 1 breaks off before the game hears of the request, luck 2 after it has dealt with it.
    // Both announce more bytes than they send, so the player cannot tell them apart by that.
    if (luck == 1) return "HTTP/1.1 200 OK\r\nContent-Length: 12\r\n\r\n{\"s\":";
    const std::string answer = rt::writeJson(game->answer(id, name, rt::parseJson(body)));
    if (luck == 2) return "HTTP/1.1 200 OK\r\nContent-Length: 9999\r\n\r\n" + answer;
    return rt::LocalServer::answer(200, answer, "X-GS-ClientId: " + id + "\r\n");
  }
  // The test looks at the game and sets isGood while requests may be coming in, so both sides take
  // this lock.
  std::mutex gate;
  rt::TestFolder folder;
  rt::Clock clock;
  rt::Ref<GameServer> game = rt::make<GameServer>(clock, 1, folder.path());
  const std::string id = game->login({});
  std::mt19937 chance{3};
  bool isGood = false;
  // Last, because a request may arrive as soon as it exists and needs the members above; it is
  // also the first to be destroyed.
  rt::LocalServer line{[this](const std::string& request) { return reply(request); }};
};

TEST(State, AServerOverTheNetKnowsWhatThePlayerHasWon) {
  WeakLine server;
  const std::string descriptor =
      R"({"syncOps": {"score": {"class": "test.ScoreOp"}}, "state0": null, "di": {},
    "http": {"url": ")" +
      server.line.url("/gs/") + "\"}}";
  Player player(descriptor.c_str());
  const auto pass = [&](double seconds) {
    player.pass(seconds);
    // The game's clock is moved by hand but the line needs real time, hence the short sleep.
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  };
  constexpr int most = 60;
  for (int i = 1; i <= most; ++i) {
    player.score(i);
    if (i % 20 == 0) {  // the game ends in the middle of it all
      GS::reset();
      GS::init(Library::descriptor(descriptor.c_str()), [](bool) {});
    }
    for (int turn = 0; turn < 8; ++turn) pass(i % 3 ? 0.01 : 10);
  }
  // Asking also ends the breaking of answers, so the first call has to wait until the points are
  // made.
  const auto isKnown = [&] {
    std::lock_guard lock(server.gate);
    server.isGood = true;
    const Value known = server.game->player(server.id)["state"];
    return known["v"] == most && known["s"] == player.state().state();
  };
  // The limit turns a lost point into a failed test instead of an endless wait.
  for (int turn = 0; turn < 2000 && !isKnown(); ++turn) pass(10);
  EXPECT_TRUE(isKnown());
  // The sum of 1 to 60 is 60 * 61 / 2 = 1830, so a point lost or counted twice would show.
  EXPECT_EQ(GS::api().state()["score"], most * (most + 1) / 2);
  EXPECT_EQ(player.state().currentVersion(), most);
}

// A page may be closed when only one of both requests has got through.
TEST(State, InABrowserTheNewerOfStoreAndServersCopyHolds) {
  constexpr const char* inPage =
      R"({"platform": "web", "socialId": "fb1", "syncOps": {"score": {"class": "test.ScoreOp"}},
    "state0": null, "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend"}})";
  // Answers the page with both copies at once: the store's record in "p" and the server's state
  // with its version in "s1".
  const auto open = [](Player& page, const Value& store, int version, int score) {
    page.pass();
    page.backend().answer(rt::join(R"({"s": true, "p": {"v": 1, "d": )", rt::writeJson(store),
                                   R"(}, "s1": {"v": )", version, R"(, "d": {"u": {"score": )", score, "}}}}")
                              .c_str());
    page.pass();
  };
  Value store = Value::object();
  {
    Player page(inPage);
    open(page, store, 4, 5);
    EXPECT_EQ(GS::api().state()["score"], 5) << "the store knows nothing yet";
    page.score(2);
    page.pass(1);
    page.pass();
    // The store's content is put together from the differences in the rsc requests, applied in the
    // order they were sent. It ends with 5 + 2 = 7 as version 5.
    for (const BackendRequest& each : page.backend().sent)
      if (each.name == "rsc") store = DataUtils::applyDelta(store, each.params["d"]);
  }
  // The store holds version 5 with 7 points. It wins against versions 4 and 0 and also against an
  // equal 5; version 6 is newer, so its 9 holds.
  const struct { int version, score, holds; } copies[] = {{4, 5, 7}, {0, 0, 7}, {5, 9, 7}, {6, 9, 9}};
  for (const auto& copy : copies) {
    Player page(inPage);
    open(page, store, copy.version, copy.score);
    EXPECT_EQ(GS::api().state()["score"], copy.holds) << copy.version;
    if (copy.holds == copy.score) continue;
    // Passes over what has gone out so far, so that the next look finds the request made after the
    // new point, 7 + 1 = 8.
    page.sent();
    page.score(1);
    EXPECT_NE(page.sent().find(R"("s":{"u":{"score":8)"), std::string::npos) << "the server follows";
  }
}

TEST(State, AFirstServerHearsOfEverything) {
  Player player(R"({"syncOps": {"score": {"class": "test.ScoreOp"}}, "di": {}})");
  player.score(5);
  for (int i = 0; i < 20; ++i) player.pass();
  EXPECT_EQ(player.state().currentVersion(), 1);
  GS::reset();
  GS::init(Library::descriptor(R"({"syncOps": {"score": {"class": "test.ScoreOp"}},
                                   "http": {"url": "http://127.0.0.1/"},
                                   "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend"}})"),
           [](bool) {});
  // The version reached without a server means nothing to this one, so its state is asked for
  // first and counting starts at 0 again.
  EXPECT_EQ(player.sent(), "srcv{}");
  Value recovered;
  GS::api().on(GSStateEvent::RECOVERED, *player.application,
               [&](rt::Event& event) { recovered = event.data()["recoveredState"]; });
  player.backend().answer(R"({"s": true, "u": {"score": 9}})");
  // The 9 found on the server is reported to the game but not taken over: the player's own 5
  // stays, goes out as the base and becomes 6 with one step.
  EXPECT_EQ(recovered["score"], 9);
  player.score(1);
  EXPECT_EQ(player.sent(),
            R"(stu{"v":0,"s":{"u":{"score":5,"last":5}},"sd":[["u",{"score":6,"last":1}]],"sn":1})");
}

}  // namespace
