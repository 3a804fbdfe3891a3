/*
 * Plays the chat server by hand: requests of the chat manager pile up in a scripted HTTP service,
 * and each test takes them out and answers or fails them. What the manager tells its listeners is
 * gathered as text in heard, what it sends is read back as text by sent(), and the tests compare
 * both. A conversation starts with connect(), after which a poll is open. Time moves when the
 * machine is passed on, and begin() restarts the library in the middle of a test.
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/chat/ChatManager.h"
#include "gs/core/GSEvent.h"
#include "gs/http/HttpManager.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

// The net in the test's hands.
struct ScriptedHttp : HttpManager {
  // The di table below refers to the class by this name, so the two must match.
  static const rt::Class& type() {
    static const rt::Class& type = service<ScriptedHttp>("test.ScriptedHttp");
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }
  // Nothing is loaded and no callback runs until a test takes the request and calls onSuccess or
  // onError itself.
  void load(rt::Ref<HttpRequest> request) override { sent.push_back(request); }

  std::vector<rt::Ref<HttpRequest>> sent;
};
RT_CLASS(ScriptedHttp)

constexpr const char* DI = R"("di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend",
  "com.orvo.gs.http.HttpManager": "test.ScriptedHttp", "com.orvo.gs.state.StateManager": "test.ScriptedState"})";

struct Chat : testing::Test {
  Chat() { begin(); }
  // The address brings its own trailing comma, so that an empty one still leaves valid JSON. The
  // listeners are added on every call because the reset does away with the manager they were added
  // to.
  void begin(const char* address = R"("chat": {"url": "https://chat.example"}, )") {
    GS::reset();
    GS::init(Library::descriptor(rt::join('{', address, DI, '}').c_str()), [](bool) {});
    for (const auto type : {ChatEvent::RECEIVED, ChatEvent::DISCONNECTED, ChatEvent::ERROR}) {
      chat().on(type, chat(), [this](rt::Event& event) {
        const auto& told = dynamic_cast<const ChatEvent&>(event);
        heard += event.type() == ChatEvent::DISCONNECTED ? "bye " : "";
        for (const ChatMessage& message : told.messages) heard += message.body + ' ';
        // Code 0 stands for no error and adds nothing.
        if (told.errorCode) heard += rt::join('#', told.errorCode, ' ', told.error, ' ');
      });
    }
  }
  static ChatManager& chat() { return *GS::api().service<ChatManager>(); }
  static ScriptedHttp& http() { return dynamic_cast<ScriptedHttp&>(*GS::api().service<HttpManager>()); }
  static void say(const char* text) { chat().send(chat().createMessage(ChatMessage::TEXT, text)); }
  // What has been sent since: "connect poll send:Hello".
  static std::string sent() {
    std::string all;
    for (const auto& request : http().sent) {
      all += (all.empty() ? "" : " ") + request->url.substr(request->url.rfind('/') + 1);
      const Value body = parseJson(request->body.text());
      for (const Value& message : body["m"].items()) all += ':' + message["b"].text();
    }
    return all;
  }
  rt::Ref<HttpRequest> take(const char* path) {
    auto& all = http().sent;
    for (size_t i = 0; i < all.size(); ++i) {
      // Finds the oldest request whose URL ends with the path and removes it, so two open sends
      // are answered in the order they went out.
      if (!all[i]->url.ends_with(path)) continue;
      // Holds its own reference, since erasing the entry drops the one in the list.
      const rt::Ref<HttpRequest> found = all[i];
      all.erase(all.begin() + static_cast<std::ptrdiff_t>(i));
      return found;
    }
    ADD_FAILURE() << "nobody has sent " << path << ", only " << sent();
    // The test has failed already; an empty request lets the caller go on without a null
    // reference.
    return rt::make<SimpleHttpRequest>("");
  }
  void answer(const char* path, const char* body, int status = 200) {
    take(path)->onSuccess({status, body, Value::object()});
  }
  void connect() {
    EXPECT_TRUE(chat().connect("c1"));
    // The session id comes inside the body here, under _h; the first test below sends it as a real
    // header in lower case. The r of "c" makes the manager poll.
    answer("connect", R"({"m": [], "l": 4, "r": "c", "_h": {"X-Gs-SessionId": "s1"}})");
  }

  Machine machine;
  std::string heard;
};

TEST_F(Chat, PollsForAsLongAsTheServerWants) {
  EXPECT_TRUE(chat().connect("c1"));
  const rt::Ref<HttpRequest> request = take("connect");
  EXPECT_EQ(request->url, "https://chat.example/connect");
  EXPECT_EQ(request->headers, parseJson(R"({"X-GS-GameId": "v", "X-GS-UserId": "me"})"));
  request->onSuccess({200, R"({"r": "c", "l": 9})", parseJson(R"({"x-gs-sessionid": "s1"})")});
  // A second connect is refused and sends nothing: the poll is the one request out.
  EXPECT_FALSE(chat().connect("c2"));
  EXPECT_EQ(sent(), "poll");
  EXPECT_EQ(http().sent[0]->headers["X-GS-SessionId"], "s1");
  answer("poll", R"({"m": [], "r": "c"})");
  EXPECT_EQ(chat().getLastMessage(), -1) << "there is none yet";
  answer("poll", R"({"m": [{"b": "Hi"}, {"b": "you"}], "l": 11, "r": "x"})");
  EXPECT_EQ(heard, "Hi you ");
  EXPECT_EQ(chat().getLastMessage(), 11);
  // Nobody has said anything for a while.
  take("poll")->onError(TimeoutHttpError("Request timeout", 0));
  // This answer has no r, so no poll follows. Its 3 doesn't move the last message back from 11,
  // just as the 9 from connect didn't count without messages.
  answer("poll", R"({"m": [], "l": 3})");
  EXPECT_EQ(chat().getLastMessage(), 11);
  EXPECT_EQ(sent(), "") << "that was the last";
  chat().disconnect();
  EXPECT_EQ(sent(), "disconnect");
  EXPECT_EQ(heard, "Hi you bye ");
}

TEST_F(Chat, WhatWasSaidArrivesOnce) {
  connect();
  say("One");
  IOHttpError error("I/O Error", 0);
  error.eventText = "no net";
  error.errorId = 2032;
  take("send")->onError(error);
  EXPECT_EQ(heard, "#3 Server unreachable (no net) ");
  // Something else goes out before the next try, which comes all the same.
  say("Two");
  answer("send", "{}");
  take("poll");
  // One failed and comes again within 16 seconds; Two was confirmed in the meantime and must not
  // be repeated.
  machine.pass(16);
  EXPECT_EQ(sent(), "poll send:One");
  answer("send", "{}");
  say("Three");

  // Nobody has confirmed that.
  begin();
  connect();
  // One and Two were confirmed before the restart, so Three is the message still owed.
  EXPECT_EQ(sent(), "poll send:Three");
}

TEST_F(Chat, WhatTheServerNeverTakesIsGivenUp) {
  connect();
  for (const char* text : {"Long", "Good"}) {
    say(text);
    take("send")->onError(IOHttpError("I/O Error", 0));
  }
  take("poll");
  machine.pass(31);
  // Both failed messages go out again together in one request.
  EXPECT_EQ(sent(), "poll send:Long:Good");
  answer("send", R"({"c": 7})", 201);
  // The server refuses the pair without saying which message is at fault, so each is sent alone.
  // Long is refused again and dropped, Good gets through, and neither comes back later or after a
  // restart.
  EXPECT_EQ(sent(), "poll send:Long send:Good");
  answer("send", R"({"c": 7})", 201);
  answer("send", "{}");
  take("poll");
  machine.pass(600);
  EXPECT_EQ(sent(), "");
  begin();
  connect();
  EXPECT_EQ(sent(), "poll");
}

TEST_F(Chat, SomeFaultsEndIt) {
  // The last row must stay last: its fault is told but doesn't end the connection, so another
  // connect() would be refused. It also leaves the chat connected for the change of player below.
  const struct {
    int status;
    const char *answer, *heard, *sent;
  } cases[] = {
      {201, R"({"c": 9, "e": "who?"})", "bye #9 201 - who? ", ""},
      {201, R"({"c": 10})", "bye #10 201 - Unknown ", "disconnect"},
      {200, "<html>", "bye #5 Bad response JSON from chat server ", "disconnect"},
      {201, R"({"e": "later"})", "#2 201 - later ", ""},
  };
  for (const auto& each : cases) {
    heard.clear();
    connect();
    answer("poll", each.answer, each.status);
    EXPECT_EQ(heard, each.heard);
    EXPECT_EQ(sent(), each.sent);
    http().sent.clear();
  }
  // Somebody else plays now.
  auto& state = dynamic_cast<ScriptedState&>(*GS::api().service<StateManager>());
  // The account is swapped before the event goes out, so whoever hears CHANGE already finds the
  // new player.
  state.account = "fb7";
  GSStateEvent event(GSStateEvent::CHANGE, parseJson(R"({"isSocialConnected": true})"));
  state.dispatchEvent(event);
  EXPECT_FALSE(chat().isConnected());
}

TEST_F(Chat, NeedsAnAddressThatNobodyListensTo) {
  for (const auto& [address, outcome] : {std::pair{"", "#1 The chat server has no address "},
                                         {R"("chat": {"url": "http://chat.example/"}, )",
                                          "#4 The chat server's address is open to listeners "}}) {
    heard.clear();
    begin(address);
    machine.pass();
    chat().connect("c1");
    machine.pass();
    EXPECT_EQ(heard, outcome);
    EXPECT_EQ(sent(), "");
  }
}

}  // namespace
}  // namespace gs
