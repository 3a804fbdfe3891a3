/*
 * Sends real requests to small servers on the same machine and checks the outcome of each: its
 * status, error, body and headers. Answers are handed over when http.update() runs, so the tests
 * turn it themselves through runUntil, and ask() wraps this into one call that returns the answer.
 * The server picks its reply by the path, and for an unknown path it echoes the request, which
 * shows what was really sent. Later tests cover redirects, cancelling, many requests at once and
 * probing an address.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <thread>

#include "runtime/system/Compression.h"
#include "runtime/system/Http.h"
#include "runtime/system/Network.h"
#include "support/LocalServer.h"

using namespace rt;

namespace {

std::string respond(const std::string& request) {
  auto asks = [&](const char* path) {
    // The space after the path ends it, so "/file" doesn't match a longer path that begins the
    // same way.
    return request.find(std::string(" /") + path + ' ') != std::string::npos;
  };
  if (asks("missing")) return LocalServer::answer(404, "nothing here", "X-Two: a\r\nX-TWO: b\r\n");
  if (asks("packed")) return LocalServer::answer(200, gzipPack("unpacked"), "Content-Encoding: gzip\r\n");
  // Promises 100 bytes and sends 9, then closes.
  if (asks("cut")) return "HTTP/1.1 503 Busy\r\nContent-Length: 100\r\nConnection: close\r\n\r\nonly this";
  if (asks("silent")) return "";
  if (asks("large")) return LocalServer::answer(200, std::string(5000, 'x'));
  if (asks("file")) return LocalServer::answer(302, "", "Location: file:///etc/hostname\r\n");
  // Names a length of 7 but sends no body, as is right for HEAD. A client that waited for those
  // bytes would report an error.
  if (asks("head")) return "HTTP/1.1 200 OK\r\nContent-Length: 7\r\nConnection: close\r\n\r\n";
  return LocalServer::answer(200, request);
}

// Turns the game's crank until something has come, or too much time has passed.
void runUntil(Http& http, const std::function<bool()>& isDone) {
  // Gives up after 5000 turns of at least a millisecond each and doesn't say so; the caller has to
  // check what it was waiting for.
  for (int i = 0; i < 5000 && !isDone(); ++i) {
    http.update();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

// Members are destroyed in reverse, so http goes first, while the owner of its requests and the
// server are still there.
struct HttpTest : testing::Test {
  // The machine's own proxy doesn't know this one's servers.
  HttpTest() { setenv("no_proxy", "127.0.0.1", 1); }

  HttpAnswer ask(HttpRequest request) {
    HttpAnswer got;
    int outcomes = 0;
    http.send(std::move(request), owner, [&](const HttpAnswer& answer) {
      got = answer;
      ++outcomes;
    });
    // Even a request that is refused at once must wait for update(), so callers never get their
    // answer in the middle of send().
    EXPECT_EQ(outcomes, 0) << "answered inside the call";
    runUntil(http, [&] { return outcomes > 0; });
    EXPECT_EQ(outcomes, 1);
    return got;
  }

  LocalServer server{respond};
  Object owner;
  Http http;
};

TEST_F(HttpTest, EveryRequestHasItsOutcome) {
  // This server ends within the block, which leaves an address where nobody listens any more.
  std::string deadEnd;
  { deadEnd = LocalServer(respond).url("/"); }
  struct Case {
    const char* name;
    HttpRequest request;
    int status, error;
    std::string body;
  };
  // The line break in the value would turn one header into two, so the request must be refused,
  // with status 0.
  HttpRequest::Headers twoLines{{"X-Name", "a\r\nX-Admin: 1"}};
  for (const Case& test : std::vector<Case>{
           {"any status is an answer", {server.url("/missing")}, 404, HttpAnswer::none, "nothing here"},
           {"encoding is undone", {server.url("/packed")}, 200, HttpAnswer::none, "unpacked"},
           {"head", {server.url("/head"), HttpRequest::Method::head}, 200, HttpAnswer::none, ""},
           {"broken off", {server.url("/cut")}, 503, HttpAnswer::brokenOff, "only this"},
           {"idle", {server.url("/silent"), {}, {}, "", 0.2}, 0, HttpAnswer::unreachable, ""},
           {"too large", {server.url("/large"), {}, {}, "", 0, 4999}, 200, HttpAnswer::brokenOff, ""},
           {"nobody there", {deadEnd}, 0, HttpAnswer::unreachable, ""},
           {"a file", {"file:///etc/hostname"}, 0, HttpAnswer::refused, ""},
           {"led to a file", {server.url("/file")}, 302, HttpAnswer::none, ""},
           {"a smuggled header", {server.url("/"), {}, twoLines}, 0, HttpAnswer::refused, ""},
       }) {
    // Of two answers that break off, the one cut short by the server keeps its 9 bytes, while the
    // one of 5000 bytes with a limit of 4999 gives no body. The redirect to a file isn't followed
    // but comes back as a plain 302.
    SCOPED_TRACE(test.name);
    HttpAnswer answer = ask(test.request);
    EXPECT_EQ(answer.status, test.status);
    EXPECT_EQ(answer.error, test.error);
    EXPECT_EQ(answer.body, test.body);
    EXPECT_EQ(answer.message.empty(), test.error == HttpAnswer::none) << answer.message;
  }
  // Found whatever the case of its letters, with both lines joined in the order they came.
  EXPECT_EQ(ask({server.url("/missing")}).header("x-two"), "a, b");
}

TEST_F(HttpTest, AServerThatTricklesHoldsNobodyUp) {
  LocalServer slow([](const std::string&) { return LocalServer::answer(200, std::string(100000, 'x')); },
                   true);
  HttpRequest request{slow.url("/")};
  // Which error it is stays open; what matters is that the request ends as a failure.
  request.idleSeconds = 0.1;
  EXPECT_NE(ask(request).error, HttpAnswer::none);
}

TEST_F(HttpTest, PostsBytesWithItsHeaders) {
  // The length is given because the body starts with a zero byte, where a C string would end.
  std::string body("\0\xFF bytes", 8);
  std::string heard =
      ask({server.url("/echo"), HttpRequest::Method::post, {{"X-Empty", ""}, {"Content-Type", "a/b"}}, body})
          .body;
  EXPECT_EQ(heard.substr(0, 11), "POST /echo ");
  // A header without a value must still be sent and not left out.
  for (const char* header : {"\r\nContent-Type: a/b\r\n", "\r\nX-Empty:"}) {
    EXPECT_NE(heard.find(header), std::string::npos) << header << " in " << heard;
  }
  // The echoed body starts after the blank line, whose two line breaks are 4 characters.
  EXPECT_EQ(heard.substr(heard.find("\r\n\r\n") + 4), body);
  EXPECT_EQ(formBody(Value::object({{"a b", "x&y=ü"}, {"n", 1.5}})), "a+b=x%26y%3D%C3%BC&n=1.5");
}

TEST_F(HttpTest, ARedirectTakesNoLoginToAnotherServer) {
  LocalServer gate([&](const std::string& request) {
    // "/near" leads to a path on the same server, any other to the second server. The header with
    // the secret must arrive in the first case and be missing in the second, while the request
    // itself still gets through.
    std::string target = request.find(" /near ") != std::string::npos ? "/echo" : server.url("/echo");
    return request.find(" /echo ") != std::string::npos
               ? LocalServer::answer(200, request)
               : LocalServer::answer(302, "", "Location: " + target + "\r\n");
  });
  HttpRequest::Headers login{{"X-Password", "secret"}};
  EXPECT_NE(ask({gate.url("/near"), {}, login}).body.find("secret"), std::string::npos);
  std::string far = ask({gate.url("/far"), {}, login}).body;
  EXPECT_EQ(far.substr(0, 10), "GET /echo ");
  EXPECT_EQ(far.find("secret"), std::string::npos);
}

TEST_F(HttpTest, ManyAtOnceAndNoneAfterCancel) {
  int answers = 0;
  Object leaving;
  auto count = [&](const HttpAnswer&) { ++answers; };
  auto fail = [](const HttpAnswer&) { ADD_FAILURE() << "nobody waits for this"; };
  // Three ways to hear nothing: cancelled right after sending, cancelled when the answer is
  // already there, and an owner that is disposed.
  Http::Id cancelled = http.send({server.url("/missing")}, owner, fail);
  Http::Id late = http.send({server.url("/missing")}, owner, fail);
  http.send({server.url("/silent"), {}, {}, "", 0.05}, leaving, fail);
  for (int i = 0; i < 40; ++i) http.send({server.url("/missing")}, owner, count);
  http.cancel(cancelled);
  leaving.dispose();
  // By now its answer lies ready.
  std::this_thread::sleep_for(std::chrono::milliseconds(200));
  // No update() has run since the answer came, so cancelling must still hold it back.
  http.cancel(late);
  runUntil(http, [&] { return answers == 40; });
  // One more turn, to catch an answer that comes after the forty.
  http.update();
  EXPECT_EQ(answers, 40);
}

// Each takes a few of the files that a program may open.
TEST_F(HttpTest, HundredsOfRequestsTakeTheirTurnsAndLeaveRoomForOthers) {
  // Atomic because the server's handlers count while others are running.
  std::atomic<int> atOnce = 0, most = 0;
  LocalServer busy([&](const std::string&) {
    most = std::max<int>(most, ++atOnce);
    std::this_thread::sleep_for(std::chrono::milliseconds(60));
    --atOnce;
    return LocalServer::answer(200, "");
  });
  int arrived = 0, outcomes = 0;
  for (int i = 0; i < 200; ++i) {
    // With 20 at a time and 60 milliseconds each, 200 requests take about 600, longer than the
    // limit of half a second. Were the wait in the queue counted, the last ones would fail.
    http.send({busy.url("/"), {}, {}, "", 0.5}, owner, [&](const HttpAnswer& answer) {
      arrived += answer.status == 200;
      ++outcomes;
    });
  }
  EXPECT_EQ(ask({server.url("/missing")}).status, 404);
  // Fewer than half may be done when the other server answers: its request must not queue behind
  // all 200.
  EXPECT_LT(outcomes, 100) << "the other server was held up";
  runUntil(http, [&] { return outcomes == 200; });
  EXPECT_EQ(arrived, 200) << "waiting for their turn counted as idle";
  EXPECT_LE(most, 20);
}

TEST_F(HttpTest, AProbeTellsWhetherAnAddressAnswers) {
  Ref<Network> network = make<Network>(http);
  std::string heard;
  network->on(Network::STATUS, owner, [&](Event& event) { heard += event.data() ? '+' : '-'; });
  network->probe(server.url("/missing"));
  // Two probes of the same address in a row give a single "+". A 404 counts as well, since any
  // answer shows that the address can be reached.
  network->probe(server.url("/missing"));
  runUntil(http, [&] { return !heard.empty(); });
  // Nothing is expected to listen on this port, so the status turns and a "-" follows.
  network->probe("http://127.0.0.1:1/");
  runUntil(http, [&] { return heard.size() > 1; });
  EXPECT_EQ(heard, "+-");
}

}  // namespace
