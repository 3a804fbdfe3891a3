// Questions to servers: operations, pages elsewhere, news and the log's way there.

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "gs/Library.h"
#include "gs/connection/Connection.h"
#include "gs/http/HttpManager.h"
#include "gs/id/IdentityManager.h"
#include "gs/services/PromotionServices.h"
#include "support/LocalServer.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;
using rt::writeJson;

TEST(Operations, AskNoMoreThanNeeded) {
  Library library(R"({"asyncOps": {"Friends": {"timeout": 3000, "maxAge": 60, "maxStale": 3600}}})");
  const auto ask = [&](const char* name, const char* params, const char* reply) {
    Value answer;
    library.backend().sent.clear();
    GS::api().asyncOp(name, parseJson(params), [&](const Value& got) { answer = got; });
    library.pass();
    const bool isSent = !library.backend().sent.empty();
    if (isSent && reply) library.backend().answer(reply);
    if (isSent && !reply) library.pass(4);
    library.pass();
    const std::string text =
        answer["_error"] ? "error " + answer["_error"]["message"].text() : writeJson(answer);
    // Callers may do with it what they like.
    if (answer.isObject()) answer.set("r", 0);
    return (isSent ? "sent " : "known ") + text;
  };
  EXPECT_EQ(ask("Friends", R"({"a": 1, "b": 2})", R"({"s": true, "r": {"r": 1}})"), R"(sent {"r":1})");
  EXPECT_EQ(ask("Friends", R"({"b": 2, "a": 1})", nullptr), R"(known {"r":1})");
  EXPECT_EQ(ask("Friends", R"({"b": 3})", R"({"s": false, "m": "full"})"), "sent error full");
  library.pass(61);
  EXPECT_EQ(ask("Friends", R"({"a": 1, "b": 2})", nullptr), R"(sent {"r":1})") << "better than nothing";
  EXPECT_EQ(ask("Friends", R"({"b": 3})", nullptr), "sent error Timeout");
  library.pass(3600);
  EXPECT_EQ(ask("Friends", R"({"a": 1, "b": 2})", nullptr), "sent error Timeout");

  library.pass(60);
  for (int i = 0; i < 10; ++i) EXPECT_EQ(ask("Poke", "{}", R"({"s": true, "r": 2})"), "sent 2");
  EXPECT_EQ(ask("Poke", "{}", nullptr), "known error DDoS Filtered");
  library.pass(41);
  EXPECT_EQ(ask("Poke", "{}", R"({"s": true, "r": 2})"), "sent 2");
}

// The device keeps what the server has said, so that a slip there would stay.
TEST(Operations, AreAllowedWhateverTheirTiersSay) {
  for (const char* tiers :
       {"null", "[]", R"({"maxCount": 20})", R"([{"maxCount": 20, "period": 0, "penalty": 9}])", "[7]"}) {
    SCOPED_TRACE(tiers);
    Library library((R"({"config0": {"__gs": {"ddos": )" + std::string(tiers) + "}}}").c_str());
    ASSERT_TRUE(GS::isInitialized());
    int sent = 0;
    for (int i = 0; i < 12; ++i) {
      library.backend().sent.clear();
      GS::api().asyncOp("Poke", Value::object());
      library.pass(0.01);
      sent += !library.backend().sent.empty();
    }
    EXPECT_EQ(sent, 10);
  }
}

struct Net : Library {
  using Library::Library;
  void await(const std::function<bool()>& isDone) {
    for (int i = 0; i < 5000 && !isDone(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      pass();
    }
  }
};

TEST(Pages, EndInOneWay) {
  const rt::LocalServer server([](const std::string& request) {
    const auto isFor = [&](const char* path) { return request.find(path) < request.find("HTTP"); };
    return isFor("/ok")       ? rt::LocalServer::answer(201, request.substr(request.find("\r\n\r\n") + 4))
           : isFor("/gone")   ? rt::LocalServer::answer(404, "no")
           : isFor("/broken") ? "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\nhalf"
                              : std::string();
  });
  Net net;
  const auto load = [&](const std::string& url) {
    std::string outcome;
    const auto request = rt::make<SimpleHttpRequest>(url, Value::object({{"a", "b c"}}));
    request->timeout = 60000;
    request->successCallback = [&](const HttpResponse& got) { outcome += got.body; };
    request->errorCallback = [&](const HttpError& error) { outcome += error.what(); };
    net.get<HttpManager>().load(request);
    EXPECT_EQ(outcome, "");
    if (url.ends_with("/silent")) net.pass(60);
    net.await([&] { return !outcome.empty(); });
    net.pass(60);
    return outcome;
  };
  for (const auto& [path, outcome] :
       {std::pair{"/ok", "a=b+c"}, std::pair{"/gone", "General HTTP Error"},
        std::pair{"/broken", "I/O Error"}, std::pair{"/silent", "Request timeout"}})
    EXPECT_EQ(load(server.url(path)), outcome) << path;
  EXPECT_EQ(load("file:///etc/passwd"), "Security Error");
}

TEST(Accounts, AreProvedByMailAndKnownByAddress) {
  Library library;
  auto& accounts = library.get<IdentityManager>();
  std::string outcome;
  const auto done = [&](const Value&) { outcome = "done"; };
  const auto failed = [&](const APIError& error) { outcome = error.what(); };
  const auto code = [&](const char* email) { accounts.sendAuthCode(email, done, failed); };
  const auto prove = [&](const char* email) {
    accounts.authorize(email, "1", true, false, false, done, failed);
  };
  const auto login = [&](const char* email) { accounts.login(email, false, done, failed); };
  const struct {
    std::function<void()> call;
    // "" for what isn't asked.
    const char *operation, *answer, *outcome;
  } steps[] = {
      {[&] { prove("Ann@x.org"); }, "", "", "Account is not pending"},
      {[&] { code("Ann@x.org"); }, "id.sendAuthCode", R"({"pa": {"7": {}}, "id": "7", "eid": "ann@x.org"})",
       "done"},
      {[&] { prove("ANN@x.org"); }, "id.authorize", R"({"error": 7})", "Invalid auth code specified"},
      {[&] { prove("ann@x.org"); }, "id.authorize", R"({"error": "FULL", "cls": "Mail", "message": "later"})",
       "Unexpected Error #FULL - Mail - later"},
      {[&] { login("ann@x.org"); }, "", "", "Account not authorized"},
      {[&] { prove("ann@x.org"); }, "id.authorize", R"({"aa": {"7": {}}})", "done"},
      {[&] { code("ann@x.org"); }, "", "", "Account has already been authorized"},
      {[&] { accounts.logout(false, done, failed); }, "", "", "done"},
      {[&] { login("ann@x.org"); }, "id.login", R"({"aa": {"7": {}}, "a": "7"})", "done"},
      {[&] { login("ann@x.org"); }, "id.updateLogout", R"({"aa": {"7": {}}, "a": "7"})", "done"},
      {[&] { accounts.forget("ann@x.org", done, failed); }, "", "", "Account is active"},
  };
  for (const auto& each : steps) {
    outcome.clear();
    library.backend().sent.clear();
    each.call();
    library.pass();
    const bool isAsked = !library.backend().sent.empty();
    const Value asked = isAsked ? library.backend().sent.back().params : Value();
    EXPECT_EQ(asked["n"].text(), each.operation);
    if (isAsked)
      library.backend().answer((std::string(R"({"s": true, "r": {"r": )") + each.answer + "}}").c_str());
    library.pass();
    EXPECT_EQ(outcome, each.outcome) << each.operation;
  }
  EXPECT_EQ(accounts.activeId(), "ann@x.org");
}

TEST(Privacy, ShowsNoAdsUntilTheServerSaysSo) {
  int asked = 0;
  const rt::LocalServer server([&](const std::string& request) {
    EXPECT_TRUE(request.starts_with("GET /v1/honeypot?id=me&id=a%2Fb ")) << request;
    return rt::LocalServer::answer(200, ++asked == 1 ? "<html>" : R"({"showAds": true})");
  });
  for (const std::string& url : {server.url(""), std::string("http://localhost@elsewhere")}) {
    const bool isGood = url == server.url("");
    Net net((R"({"privacy": {"url": ")" + url + "\"}}").c_str());
    auto& privacy = net.get<CCPAService>();
    privacy.setIds({"me", "a/b"});
    EXPECT_FALSE(privacy.showAds());
    for (int i = 0; i < (isGood ? 2000 : 100) && !privacy.showAds(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      net.pass(0.02);
    }
    EXPECT_EQ(privacy.showAds(), isGood);
  }
  EXPECT_EQ(asked, 2);
}

// What the next request says under a key; the server's answer to it, or none.
std::string hear(Library& library, const char* key, const std::string& answer) {
  library.get<Connection>().post("nop", Value::object(), {});
  library.pass();
  const Value said = library.backend().sent.back().params["_"][key];
  library.backend().answer(answer.empty()
                               ? R"({"_error": "lost"})"
                               : (std::string(R"({"_": {")") + key + "\": " + answer + "}}").c_str());
  library.pass();
  return said.isAbsent() ? "" : writeJson(said);
}

TEST(News, AreToldOnceAndConfirmed) {
  Library library;
  std::string told;
  const auto listen = [&] {
    auto& news = library.get<ServerEvents>();
    news.on("gift", news, [&](rt::Event& event) { told += writeJson(event.data()); });
    news.on("bad", news, [](rt::Event&) { throw std::runtime_error("a broken listener"); });
  };
  listen();
  EXPECT_EQ(hear(library, "e", R"({"q": [{"s": 3, "t": "bad"}, {"s": 4, "t": "gift", "d": 4}]})"), "");
  EXPECT_EQ(told, "4") << "whatever the first listener does";
  EXPECT_EQ(hear(library, "e", ""), R"({"a":4})");
  EXPECT_EQ(hear(library, "e", R"({"q": [{"s": 4, "t": "gift", "d": 4}, {"s": 5, "t": "gift", "d": 5}]})"),
            R"({"a":4})");
  EXPECT_EQ(told, "45");
  GS::api().persistence().persist();
  GS::api().persistence().saveNow();
  GS::reset();
  GS::init(Library::descriptor(), [](bool) {});
  listen();
  EXPECT_EQ(hear(library, "e", R"({"q": [{"s": 5, "t": "gift", "d": 5}]})"), R"({"a":5})");
  EXPECT_EQ(told, "45");
}

TEST(Log, BringsTheServerItsErrors) {
  Library library;
  const auto lines = [&](const char* answer) {
    std::string all;
    const Value said = parseJson(hear(library, "l", answer));
    for (const Value& line : said["e"].items()) all += line["f"].text() + ' ';
    return said ? rt::toText(said["s"]) + ": " + all : "";
  };
  Logger logger("shop");
  logger.info("unheard");
  logger.error("fell: %s", "nail");
  EXPECT_EQ(lines(""), "0: fell: nail ");
  logger.error("again");
  EXPECT_EQ(lines(R"({"s": 1})"), "0: fell: nail again ");
  GS::api().persistence().saveNow();
  GS::reset();
  GS::init(Library::descriptor(), [](bool) {});
  library.pass();
  EXPECT_EQ(lines(R"({"s": 2})"), "1: again ") << "the server had only the first";
  EXPECT_EQ(lines("null"), "");
}

}  // namespace
}  // namespace gs
