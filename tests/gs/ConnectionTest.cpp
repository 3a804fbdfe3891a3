#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/backend/HttpBackend.h"
#include "gs/connection/Connection.h"
#include "gs/connection/ExponentialBackOff.h"
#include "gs/connection/OOBManager.h"
#include "gs/core/GSEvent.h"
#include "gs/di/Bootstrap.h"
#include "gs/services/ClientInformation.h"
#include "runtime/system/Compression.h"
#include "support/Complaints.h"
#include "support/LocalServer.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;
using rt::writeJson;

TEST(Connection, AnswersOnceWithWhatBecameOfARequest) {
  struct Case {
    const char* record;
    const char* outcome;
  };
  Library library;
  Connection& connection = library.get<Connection>();
  for (const Case& each :
       {Case{R"({"s": 1, "_networkResult": 0, "_statusCode": 200})",
             R"({"success": true, "networkResult": 0, "statusCode": 200,
                 "params": {"s": 1, "_networkResult": 0, "_statusCode": 200}})"},
        Case{R"({"_error": "500 - boom", "_networkResult": 0, "_statusCode": 500})",
             R"({"success": false, "networkResult": 0, "statusCode": 500, "error": "500 - boom"})"},
        Case{R"({"_error": "gone"})",
             R"({"success": false, "networkResult": 3, "statusCode": 0, "error": "gone"})"}}) {
    Value outcome;
    connection.post("x", Value::object(), [&](const Value& got) { outcome = got; });
    EXPECT_TRUE(library.backend().sent.empty());
    library.pass();
    library.backend().answer(each.record);
    EXPECT_EQ(outcome, parseJson(each.outcome)) << writeJson(outcome);
    outcome = {};
    library.backend().answer(each.record);
    EXPECT_TRUE(outcome.isAbsent());
    library.backend().sent.clear();
  }
}

TEST(Connection, GivesUpSendsAgainAndWaitsForTheNet) {
  Library library;
  Connection& connection = library.get<Connection>();
  ScriptedBackend& backend = library.backend();
  std::string heard;
  const auto post = [&](const char* name, int timeout = 0) {
    return connection.post(
        name, Value::object(),
        [&heard, name](const Value& outcome) {
          heard += name + std::string(outcome["timeout"] ? " too late, " : " answered, ");
        },
        timeout);
  };
  backend.connected = false;
  post("a", 3000);
  connection.cancel(post("b"));
  library.pass();
  library.pass(4);
  EXPECT_EQ(backend.connects, 1);
  EXPECT_EQ(heard, "");
  backend.connected = true;
  library.pass(1);
  ASSERT_EQ(backend.sent.size(), 1u);
  library.pass(3);
  backend.answer("{}");
  EXPECT_EQ(heard, "a too late, ");

  post("c");
  post("d");
  library.pass();
  backend.sent.clear();
  backend.delegate()->onDisconnect();
  library.pass();
  ASSERT_EQ(backend.sent.size(), 2u);
  backend.answer("{}");
  EXPECT_EQ(heard, "a too late, d answered, ");
}

TEST(Connection, WaitsLongerAfterEachFailure) {
  Library library;
  ExponentialBackOff backOff(&library.get<SystemServices>(), 1000, 3000);
  for (const auto& [least, most] : {std::pair{500, 1500}, std::pair{1000, 3000}, std::pair{1500, 3000}}) {
    const int delay = backOff.nextBackOff();
    EXPECT_TRUE(delay >= least && delay < most) << delay;
  }
}

TEST(WatchDog, SpeaksUpUnlessTheGameDoes) {
  for (const bool kicked : {false, true}) {
    Library library(R"({"watchdog": {"enabled": true}})");
    WatchDog& dog = GS::api().watchdog();
    library.pass(4);
    if (kicked) dog.kick();
    library.pass(1);
    library.pass();
    EXPECT_EQ(library.backend().sent.size(), kicked ? 0u : 1u);
  }
}

struct Shelf : rt::Object, Bootstrappable {
  static constexpr std::string_view KEY = "test.Shelf";
  std::string_view bootstrapKey() const override { return "shelf"; }
  Value bootstrapRequest() override { return 1; }
  void bootstrap(const Value& answer) override { books = answer; }
  Value books;
};
const rt::Class& SHELF = service<Shelf>("test.Shelf");

TEST(ServerBootstrap, StartsWithWhatTheServerHas) {
  struct Case {
    std::vector<const char*> answers;
    const char* outcome;
  };
  for (const Case& each : {Case{{R"({"_error": "no net"})", R"({"s": true, "shelf": 3})"}, "started"},
                           Case{{R"({"error": {"t": "full", "m": "later"}})"}, "failed"},
                           Case{std::vector<const char*>(4, R"({"_error": "no net"})"), "failed"}}) {
    Machine machine;
    std::string outcome;
    Value descriptor = Library::descriptor();
    Value services = descriptor["di"];
    services.set("com.orvo.gs.bootstrap.Bootstrap", "com.orvo.gs.bootstrap.ServerBootstrap");
    services.set("test.Shelf", Value::object({{"class", "test.Shelf"}}));
    GS::init(descriptor, [&](bool success) { outcome = success ? "started" : "failed"; });
    const rt::Ref<Shelf> shelf = GS::api().service<Shelf>();
    const rt::Ref<Backend> backend = GS::api().service<Backend>();
    for (const char* answer : each.answers) {
      EXPECT_EQ(outcome, "");
      for (int i = 0; i < 3; ++i) machine.pass(50);
      ScriptedBackend& server = dynamic_cast<ScriptedBackend&>(*backend);
      ASSERT_EQ(server.sent.size(), 1u);
      EXPECT_EQ(server.sent[0].params["shelf"], 1);
      const uint32_t id = server.sent[0].id;
      server.sent.clear();
      server.delegate()->onResponse(id, parseJson(answer));
    }
    EXPECT_EQ(outcome, each.outcome);
    EXPECT_EQ(GS::isInitialized(), outcome == "started");
    EXPECT_EQ(shelf->books.number(), outcome == "started" ? 3 : 0);
  }
}

// What the next request says under a key, and what the server answers to it.
struct Turn {
  const char* request;
  const char* answer;
};

void play(Library& library, const char* key, const std::vector<Turn>& turns) {
  for (const Turn& each : turns) {
    library.get<Connection>().post("nop", Value::object(), {});
    library.pass();
    const Value said = library.backend().sent.back().params["_"][key];
    EXPECT_EQ(said.isAbsent() ? "" : writeJson(said), each.request);
    library.backend().answer((std::string(R"({"_": {")") + key + "\": " + each.answer + "}}").c_str());
  }
}

TEST(Configuration, FollowsTheServer) {
  Library library(R"({"config0": {"a": 0}})");
  // An update of the game brings newer settings.
  GS::reset();
  GS::init(Library::descriptor(R"({"config0": {"a": 1}})"), [](bool) {});
  library.pass();
  EXPECT_EQ(GS::api().config()["a"], 1);
  int changes = 0;
  GS::api().on(GSEvent::CONFIG_CHANGE, GS::api(), [&](rt::Event&) { ++changes; });
  library.get<Connection>().post("nop", Value::object(), {});
  library.pass();
  library.backend().answer(R"({"_error": "lost"})");
  play(library, "c",
       {{R"({"cmd":"bsp"})", R"({"v": 7, "c": {"a": 2, "b": 3}, "l": ["x", null]})"},
        {R"({"a":7})", R"({"b": 7, "v": 8, "d": [["a", 5]]})"},
        {R"({"a":8})", R"({"b": 8, "v": 9, "d": [["a[99999999]", 5]]})"},
        {"", R"({"v": 10, "c": [1]})"},
        {"", R"({"b": 6, "v": 10, "d": []})"},
        {R"({"cmd":"sfc"})", R"({"a": 8})"},
        {"", "null"}});
  EXPECT_EQ(GS::api().config(), parseJson(R"({"a": 5, "b": 3})"));
  EXPECT_EQ(GS::api().configLabels(), parseJson(R"(["x"])"));
  EXPECT_EQ(changes, 2);

  Configuration& configuration = library.get<Configuration>();
  configuration.setOverlay(parseJson(R"({"a": 6})"));
  EXPECT_EQ(GS::api().config()["a"], 6);
  configuration.setOverlay(nullptr);
  EXPECT_EQ(GS::api().config()["a"], 5);
  EXPECT_EQ(changes, 4);
  // The next one lies over what the server has said since.
  play(library, "c", {{"", R"({"b": 8, "v": 9, "d": [["a", 7]]})"}});
  configuration.setOverlay(parseJson(R"({"b": 4})"));
  EXPECT_EQ(GS::api().config(), parseJson(R"({"a": 7, "b": 4})"));

  // The next run goes on from there.
  GS::api().persistence().saveNow();
  GS::reset();
  GS::init(Library::descriptor(), [](bool) {});
  EXPECT_EQ(GS::api().config(), parseJson(R"({"a": 7, "b": 3})"));
}

TEST(ClientInformation, IsToldUntilTheServerHasHeardIt) {
  Library library;
  GS::api().setIdentifier("level", "7");
  GS::api().setIdentifier("fbAccessToken", "secret");
  const std::string record =
      R"({"version":{"api":2,"state":1,"app":"1.0","os":"x","store":"shop"},"device":{"model":"","id":"d1",)"
      R"("mac":"","platform":"desktop"},"locale":{"gameLocale":"en","tz":"CET","country":""},)"
      R"("arbitrary":{"level":"7","fbAccessToken":"secret"}})";
  play(library, "h", {{record.c_str(), "null"}, {record.c_str(), "1"}, {"", "1"}});
  GS::api().persistence().saveNow();
  GS::reset();
  GS::init(Library::descriptor(), [](bool) {});
  EXPECT_EQ(GS::api().getIdentifier("level"), "7");
  EXPECT_TRUE(GS::api().getIdentifier("fbAccessToken").isNone());
}

TEST(ServerInformation, IsAskedForOnceAndConfirmed) {
  Library library;
  EXPECT_FALSE(GS::api().clientId());
  play(library, "i",
       {{R"({"force":true})", R"({"d": {"clientId": "c1", "cohort": {"k": 1}, "installTs": 0}, "v": 5})"},
        {R"({"a":5})", "null"},
        {R"({"a":5})", "false"},
        {"", "null"}});
  EXPECT_EQ(GS::api().clientId(), "c1");
  EXPECT_EQ(library.get<ServerInformation>().getMap(), parseJson(R"({"clientId": "c1", "k": 1})"));
}

TEST(HttpBackend, SpeaksTheServersLanguage) {
  std::string request;
  std::string reply;
  rt::LocalServer server([&](const std::string& got) {
    if (got.find("/crossdomain.xml") != std::string::npos) return rt::LocalServer::answer(200, "");
    request = got;
    return reply;
  });
  const std::string http = R"({"di": {"com.orvo.gs.state.StateManager": "test.ScriptedState"},
                              "http": {"user": "u", "password": "p", "url": ")" +
                           server.url("/gs/") + "\"}}";
  Library library(http.c_str());
  const auto ask = [&](const Value& params, const std::string& answer) {
    reply = answer;
    Value outcome;
    library.get<Connection>().post("stu", params, [&](const Value& got) { outcome = got; });
    for (int i = 0; i < 300 && outcome.isAbsent(); ++i) {
      library.pass();
      library.system.http.wait(0.1);
    }
    return outcome;
  };
  const auto says = [&](const char* header) { return request.find(header) != std::string::npos; };

  EXPECT_TRUE(
      ask(Value::object(), rt::LocalServer::answer(200, R"({"s": 1})", "X-GS-ClientId: c7\r\n"))["success"]);
  EXPECT_TRUE(request.starts_with("POST /gs/v/stu "));
  EXPECT_TRUE(says("X-GS-User: u") && says("X-GS-DeviceId: d1") && !says("X-GS-ClientId"));
  EXPECT_TRUE(says("Content-Encoding: gzip"));  // the services' records make it long
  EXPECT_EQ(library.get<Connection>().clientId(), "c7");
  ask(Value::object(), rt::LocalServer::answer(200, R"({"_": {"h": 1}})"));
  EXPECT_TRUE(says("X-GS-ClientId: c7") && !says("X-GS-User"));

  for (const auto& [answer, error] :
       {std::pair{rt::LocalServer::answer(500, R"({"_error": "boom"})"), "500 - boom"},
        std::pair{rt::LocalServer::answer(500, ""), "500 - Unknown"},
        std::pair{rt::LocalServer::answer(200, R"({"_": {"clientId": "c7)"), "Bad response from server"},
        std::pair{rt::LocalServer::answer(502, R"({"_": {"clientId": "c7)"), "502 - Unknown"},
        std::pair{rt::LocalServer::answer(403, ""), "403 - Unknown"}}) {
    const rt::Complaints log;
    EXPECT_EQ(ask(Value::object(), answer)["error"], error);
    EXPECT_EQ(log.find("c7"), log.npos) << "it opens the account";
  }
  // It had been refused under its id before, so the login went out again.
  EXPECT_TRUE(says("X-GS-User: u"));
}

// What is asked at once at the first start, and after the server has forgotten the player.
TEST(HttpBackend, OpensOneAccountHoweverMuchIsAskedAtOnce) {
  std::mutex gate;
  std::string known;
  int accounts = 0;
  rt::LocalServer server([&](const std::string& got) {
    const std::lock_guard lock(gate);
    if (got.find("/crossdomain.xml") != got.npos) return rt::LocalServer::answer(200, "");
    const size_t id = got.find("X-GS-ClientId: ");
    if (id == got.npos) known = "c" + std::to_string(++accounts);
    if (id != got.npos && got.substr(id + 15, 2) != known) return rt::LocalServer::answer(403, "");
    return rt::LocalServer::answer(200, "{}", "X-GS-ClientId: " + known + "\r\n");
  });
  Library library((R"({"di": {"com.orvo.gs.state.StateManager": "test.ScriptedState"}, "http": {"url": ")" +
                   server.url("/gs/") + "\"}}")
                      .c_str());
  for (const int expected : {1, 2}) {
    std::string heard;
    for (const char* name : {"a", "b", "c"})
      library.get<Connection>().post(name, Value::object(), [&heard, name](const Value& outcome) {
        heard += outcome["success"] ? name : "-";
      });
    for (int i = 0; i < 300 && heard.size() < 3; ++i) {
      library.pass();
      library.system.http.wait(0.1);
    }
    std::ranges::sort(heard);
    const std::lock_guard lock(gate);
    EXPECT_EQ(heard, "abc");
    EXPECT_EQ(accounts, expected);
    EXPECT_EQ(library.get<Connection>().clientId(), known);
    known = "forgotten";
  }
}

}  // namespace
}  // namespace gs
