// The friends' network by the kit of a phone.

#include "features/social/FacebookOverlayLibrary.h"

#include <fstream>

#include "app/NotificationType.h"
#include "features/profile/GSUser.h"
#include "features/social/SocialManager.h"
#include "gs/GS.h"
#include "support/Device.h"
#include "support/RunningGame.h"

namespace match {
namespace {

// Each callback appends one word and a space to `heard`, so a test checks which callbacks ran, in
// what order and how often, by comparing a single string.
struct Session final : SocialSession {
  void onLogin() override { heard += "login "; }
  void onLoginFailed() override { heard += "failed "; }
  void onLoginCanceled() override { heard += "canceled "; }
  void onLoginLost() override { heard += "lost "; }
  // The three ways a permission request can go wrong record the same word, so an expected "without
  // " doesn't tell them apart.
  void onPermFailed() override { heard += "without "; }
  void onPermCanceled() override { heard += "without "; }
  void onPermLost() override { heard += "without "; }
  void onLogout() override { heard += "logout "; }
  // Kept silent because the fixture learns of readiness from the callback it passes to `init`, not
  // from the session.
  void onInitSuccess() override {}
  void onInitFailed() override {}
  std::string heard;
};

// Builds the library on a simulated phone and brings it through initialisation, so a test starts
// with a ready library and empty records. The library is declared last and therefore let go first,
// while the session and the bus it was given still exist.
struct Overlay : Device {
  Overlay() {
    plugIn(Facebook::EXTENSION_ID, Facebook::CONTEXT);
    library = rt::make<FacebookOverlayLibrary>(session, bus, timers);
    library->init([this](bool isBack) { session.heard += isBack ? "back " : "ready "; });
    // The kit reports that it is ready, which is what makes the `init` callback run with false.
    // The check below also empties `heard`, and clearing `asked` keeps the questions of the start
    // out of what the tests compare.
    Phone::current->callGame("onFBInitialized", {});
    EXPECT_EQ(heard(), "ready ");
    Phone::asked.clear();
  }
  // Reads and empties in one step, so each check covers just what has come since the check before.
  std::string heard() { return std::exchange(session.heard, {}); }
  // The answer to what was asked last.
  void answer(const char* json) {
    // The callback takes a list of arguments, here a list of one. A later question replaces
    // `Phone::callback`, so a test that wants to answer an older one has to copy it first.
    Phone::callback.call({rt::parseJson(json)});
    pass();
  }
  // Sends a session event of the kit's own accord, apart from the callback that `answer` uses.
  void tell(std::string_view event) {
    Phone::current->sendStatus("SESSION", std::string(event));
    pass();
  }
  // Makes a listener that writes its name and then the value as JSON: "yes" with {"id":"7"} gives
  // `yes{"id":"7"} `, and an absent value gives just "yes ". The name is held as a pointer, so
  // pass a literal.
  ISocialLibrary::Answer listener(const char* name) {
    return [this, name](const Value& value) {
      session.heard += name + (value.isAbsent() ? "" : rt::writeJson(value)) + ' ';
    };
  }

  rt::EventDispatcher bus;
  Session session;
  rt::Ref<FacebookOverlayLibrary> library;
};

// A login takes two answers: how the login went and, after LOGIN, the permissions. An answer with
// data ends it at once. After an error it stays open until a session event or a timeout settles
// it. A login that was canceled or failed never gets to the permissions, hence the null in those
// rows.
TEST_F(Overlay, ALoginReadsThePermissionsFirst) {
  const struct {
    const char *login, *permissions, *event, *heard;
  } cases[] = {
      {R"({"eventType": "LOGIN"})", R"({"data": []})", "LOGIN_LOST", "login "},
      {R"({"eventType": "LOGIN"})", R"({"error": {}})", "LOGIN_CANCELED", "without "},
      {R"({"eventType": "LOGIN"})", "false", "LOGIN", "login "},
      {R"({"eventType": "LOGIN_CANCELED"})", nullptr, "OTHER", "canceled "},
      {R"({"eventType": "LOGIN_FAILED"})", nullptr, "OTHER", "failed "},
  };
  for (const auto& each : cases) {
    library->login();
    EXPECT_EQ(heard(), "");
    answer(each.login);
    if (each.permissions) answer(each.permissions);
    // The event comes after the answers on purpose. In the first row the login is already over, so
    // LOGIN_LOST must add nothing; in the second the login is still waiting, and LOGIN_CANCELED
    // ends it as "without ".
    tell(each.event);
    EXPECT_EQ(heard(), each.heard) << each.permissions;
  }
  library->login();
  library->removeEventListeners();
  // The answer still reaches the library, but with its listeners removed no callback of the
  // session may run.
  answer(R"({"eventType": "LOGIN_FAILED"})");
  EXPECT_EQ(heard(), "") << "nobody waits any more";
  // The permissions of a login that was given up come while the player tries again.
  for (const char* permissions : {R"({"data": []})", R"({"error": {}})"}) {
    library->login();
    answer(R"({"eventType": "LOGIN"})");
    // Copied now because the second `login` puts its own callback in `Phone::callback`. The old
    // answer, whether good or bad, must neither end the second login nor take its place: the
    // LOGIN_FAILED that follows is the one thing heard.
    const Value late = Phone::callback;
    library->login();
    late.call({rt::parseJson(permissions)});
    pass();
    answer(R"({"eventType": "LOGIN_FAILED"})");
    EXPECT_EQ(heard(), "failed ") << permissions;
  }
  // After this notification and an answer from the kit, the callback given to `init` runs once
  // more, this time with `isBack` true.
  bus.dispatchEventWith(NotificationType::APP_BACKGROUND_STATUS);
  answer("null");
  EXPECT_EQ(heard(), "back ");
  // Mostly nothing more comes.
  library->login();
  answer(R"({"eventType": "LOGIN"})");
  answer(R"({"error": {}})");
  // With the permissions refused and no event coming, the library gives up by itself: still silent
  // after nine seconds, "without " at ten. Moving the clock isn't enough, `pass` has to follow for
  // the library to notice.
  clock.advance(9);
  pass();
  EXPECT_EQ(heard(), "");
  clock.advance(1);
  pass();
  EXPECT_EQ(heard(), "without ");
  // The game has started offline, so nothing began before the login.
  library = rt::make<FacebookOverlayLibrary>(session, bus, timers);
  library->login();
  answer(R"({"eventType": "LOGIN_FAILED"})");
  EXPECT_EQ(heard(), "failed ");
}

// One session event settles a request for permissions, and of the four tried here just LOGIN
// counts as a yes.
TEST_F(Overlay, ARequestForPermissionsEndsWithTheNextEvent) {
  library->removeEventListeners();
  for (const auto& [event, expected] : {std::pair("LOGIN", "yes "),
                                        {"LOGIN_FAILED", "no "},
                                        {"LOGIN_CANCELED", "no "},
                                        {"LOGIN_LOST", "no "}}) {
    library->requestNewReadPermissions({"user_friends"}, listener("yes"), listener("no"));
    tell(event);
    // A second event must find nobody waiting. If the listeners stayed on after the first, the
    // first row would hear "yes yes " and the others "no yes ".
    tell("LOGIN");
    EXPECT_EQ(heard(), expected) << event;
  }
  Phone::asked.clear();
  // An empty list of permissions is refused with an exception right at the call, before any
  // listener could be used.
  EXPECT_THROW(library->requestNewPublishPermissions({}, listener("yes"), {}), std::invalid_argument);
  // The flag is static and would outlast this test, so it is put back straight after the call it
  // is meant for.
  GameConfig::DISABLE_PERMISSION_PROMPT = true;
  library->requestNewReadPermissions({"user_friends"}, listener("yes"), listener("no"));
  GameConfig::DISABLE_PERMISSION_PROMPT = false;
  tell("LOGIN");
  // Both records are joined to check them together: neither listener has run, although LOGIN came,
  // and the kit was asked for the access token and not for permissions.
  EXPECT_EQ(heard() + Phone::asked, "accessToken[] ");
}

// Each row makes one call, compares the exact question the kit gets, answers it and checks which
// listener hears what. An error arrives at the failure listener unwrapped, {"error": "x"} as
// `no"x"`, and the friends arrive without the "data" around them.
TEST_F(Overlay, QuestionsAndDialogs) {
  using Answer = ISocialLibrary::Answer;
  // Comes back as the "limit" in the question for friends below.
  GameConfig::MAX_FRIENDS_PULLED = 500;
  const auto record = [](const char* json) { return rt::parseJson(json); };
  const struct {
    std::function<void(const Answer& yes, const Answer& no)> call;
    const char *asked, *answer, *heard;
  } cases[] = {
      {[&](auto& yes, auto& no) {
         library->getUser({"id", "picture"}, yes, no);
       },
       R"(graph["me",{"fields":"id,picture"},"GET",null] )", R"({"id": "7"})", R"(yes{"id":"7"} )"},
      {[&](auto& yes, auto& no) { library->getUser({}, yes, no); },
       R"(graph["me",{"fields":""},"GET",null] )", R"({"error": "x"})", R"(no"x" )"},
      {[&](auto& yes, auto& no) { library->getFriends(yes, no); },
       R"-(graph["me/friends",{"fields":"name,installed,picture.type(small)","limit":500},"GET",null] )-",
       R"({"data": [1]})", "yes[1] "},
      {[&](auto& yes, auto& no) { library->deleteRequest("12", yes, no); },
       R"(graph["12",{"method":"delete"},"POST",null] )", "false", "nofalse "},
      {[&](auto& yes, auto& no) { library->sendRequest(record(R"({"action_type": "askfor"})"), yes, no); },
       R"(showDialog["game_request",{"action_type":2,"frictionless":false,"method":"game_request"},null] )",
       R"({"to": ["1"]})", R"(yes{"to":["1"]} )"},
      {[&](auto& yes, auto& no) { library->publishFeed(record("{}"), yes, no); },
       R"(showDialog["feed",{"method":"feed"},null] )", "{}", "yes{} "},
      {[&](auto& yes, auto& no) { library->shareAction("a", record(R"({"link": "l", "b": 1})"), yes, no); },
       R"(showDialog["feed",{"method":"feed","link":"l"},null] )", "{}", "no{} "},
      {[&](auto& yes, auto& no) { library->shareAction("a", record("{}"), yes, no); },
       R"(showDialog["feed",{"method":"feed"},null] )", R"({"error": "x"})", R"(no"x" )"},
  };
  for (const auto& each : cases) {
    each.call(listener("yes"), listener("no"));
    EXPECT_EQ(std::exchange(Phone::asked, {}), each.asked);
    // A dialog's callback takes the name of an event before the value, a graph question's takes
    // the value alone. Each dialog here is told DIALOG_CANCELED, yet requests and feeds still end
    // with yes, while `shareAction` takes the same empty object as a no.
    const bool isDialog = std::string_view(each.asked).starts_with("showDialog");
    const Value value = rt::parseJson(each.answer);
    Phone::callback.call(isDialog ? Value::List{Facebook::DIALOG_CANCELED, value} : Value::List{value});
    pass();
    EXPECT_EQ(heard(), each.heard);
  }
}

// A failure callback may start the next login from inside itself. The library must have finished
// with the old login by then, or the new one would be lost or ended along with it.
TEST(SocialOnPhone, WhoTriesAgainAtOnceHearsHowThatEnds) {
  const rt::TestFolder folder, desk;
  // The record sets how the simulated phone behaves, here that a login is canceled. It lies in a
  // folder apart from the game's own data.
  std::ofstream(desk / "record.json") << R"({"maker": "Android", "device": {"androidId": "a"},
      "friends": {"login": "LOGIN_CANCELED"}})";
  RunningGame run(folder.path(), "", 7, "", RunningGame::UNTAUGHT, desk / "record.json");
  run.singleton().user()->setUserAge(30);
  run.play({"wait 1"});
  int ends = 0;
  // Spelled out as a `Callback` because a lambda declared with auto couldn't name itself. The
  // first login and two repeats make three ends; the third starts nothing more, so a count above
  // or below three means an end was repeated or swallowed.
  SocialManager::Callback tryAgain = [&](const Value&) {
    if (++ends < 3) SocialManager::current()->login({.useDefaultFail = false, .fail = tryAgain});
  };
  SocialManager::current()->login({.useDefaultFail = false, .fail = tryAgain});
  run.play({"wait 3"});
  EXPECT_EQ(ends, 3);
}

// Goes the whole way from a start without network through login, a refused permission and logout,
// with the phone's kit and the game's server both simulated.
TEST(SocialOnPhone, ThePlayerConnectsByTheKitOfTheirPhone) {
  const rt::TestFolder folder, desk;
  std::ofstream(desk / "record.json") << R"({"maker": "Android", "device": {"androidId": "a"}, "friends":
      {"accessToken": "secret of Ana", "answers": {"me": {"id": "1004210011", "first_name": "Ana"},
       "me/permissions": {"data": []}, "me/friends": {"data": []}}}})";
  // Whom the game's own server lets in.
  rt::AppFolder(folder.path()).write("server/friends.json", R"({"friends": [{"id": "1004210011"}]})");
  // Goes through the singleton rather than `run`, because the first call happens while `run` is
  // still being constructed.
  const auto setOnline = [](bool is) { Singleton::instance().setNetworkAvailable(is); };
  RunningGame run(folder.path(), "", 7, "", RunningGame::UNTAUGHT, desk / "record.json",
                  [&](rt::Engine&) { setOnline(false); });
  run.singleton().user()->setUserAge(30);
  run.play({"wait 1"});
  setOnline(true);
  SocialManager& social = *SocialManager::current();
  std::string token;
  // Reads the token during the event itself, so it has to be stored before LOGIN is sent out;
  // storing it afterwards would leave `token` empty.
  social.on(SocialEventType::LOGIN, *run.app,
            [&](rt::Event&) { token = GSUser::getIdentifier("fbAccessToken"); });
  social.login({.source = "test"});
  run.play({"wait 3"});
  EXPECT_EQ(token, "secret of Ana");
  EXPECT_TRUE(social.connected());
  const std::string asked = run.engine->system.data.read("phone.json").value_or("");
  // The first and the last place being the same means the word occurs exactly once in the record.
  // A missing file becomes an empty string and fails the check for `npos`.
  const size_t request = asked.find("user_friends");
  EXPECT_TRUE(request != asked.npos && request == asked.rfind("user_friends"))
      << "friends are asked for once";
  // Starts as true, so it turns false just when the failure callback has run. The record answers
  // "me/permissions" with an empty list, which counts as not granted.
  bool isAllowed = true;
  social.requestFriendsPermission([] {}, [&] { isAllowed = false; });
  run.play({"wait 1"});
  EXPECT_TRUE(!isAllowed && !social.isLogging()) << "the network has granted nothing";
  social.logout();
  run.play({"wait 3"});
  // Logging out has to remove the stored token as well, not just end the session.
  EXPECT_EQ(GSUser::getIdentifier("fbAccessToken"), "");
}

}  // namespace
}  // namespace match
