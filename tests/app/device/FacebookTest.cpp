/*
 * Plays both ends of the Facebook layer: the game's calls, and the phone or the web client that
 * answers them. A test plugs the extension in or sets a scripted client, subscribes the listener,
 * makes calls, and lets the other end answer through callGame, sendStatus or Phone::callback. The
 * results are compared as two running texts, the events that reached the game and the calls that
 * reached the phone. Reading either text empties it, so each check covers just the time since the
 * last one and the order of the checks matters.
 */
#include "app/device/Facebook.h"

#include "app/device/EmulatedFacebook.h"
#include "app/device/ScriptedWebClient.h"
#include "config/ModelManager.h"
#include "runtime/system/Http.h"
#include "support/Device.h"

namespace match {
namespace {

// The kit of the friends' network, played by the phone.
struct Friends : Device {
  // The web site sits in a shared model and the client in a static, so both outlive the fixture.
  // Without this reset the next test would start with the address or client of this one.
  ~Friends() override {
    setWebSite("");
    EmulatedFacebook::webClient = nullptr;
  }
  static void setWebSite(const char* address) {
    ModelManager::instance()
        .getModel(ModelManager::GAME_CONFIG)
        ->setObjects(Value::object({{"fbWebSite", address}}));
  }
  void plugIn() { Device::plugIn(Facebook::EXTENSION_ID, Facebook::CONTEXT); }
  // One ear takes these seven types, so events come out in the order they were sent. An event of
  // another type leaves no trace in the text.
  void listen() {
    for (const std::string_view type :
         {Facebook::INITIALIZED, Facebook::ACTIVATED, SessionEvent::LOGIN, SessionEvent::LOGIN_FAILED,
          SessionEvent::LOGIN_CANCELED, SessionEvent::LOGIN_LOST, SessionEvent::LOGOUT})
      Facebook::addEventListener<&Friends::Ear::onEvent>(type, *ear);
  }
  // What has been heard, and what the phone was asked, since the last time.
  std::string heard() { return std::exchange(ear->heard, {}); }
  static std::string asked() { return std::exchange(Phone::asked, {}); }

  // Writes an event as its type, the text of its "error" field and a space: LOGIN_FAILED with the
  // error x reads "LOGIN_FAILEDx ", and without an error nothing stands in between.
  struct Ear : rt::Object {
    void onEvent(rt::Event& event) {
      heard += std::string(event.type()) + event.data()["error"].text() + ' ';
    }
    std::string heard;
  };
  rt::Ref<Ear> ear = rt::make<Ear>();
};

TEST_F(Friends, TheKitIsReadyWhenBothSidesAre) {
  // Readiness takes the phone's onFBInitialized and the game's init(), in either order, and is
  // announced by whichever comes second. The end() at the top lets the second round start from
  // nothing.
  for (const bool isKitFirst : {true, false}) {
    Facebook::end();
    plugIn();
    listen();
    // Too early to count: before the kit is ready this asks the phone nothing, so the text below
    // holds applicationId[] alone. The refresh goes out with the second activate().
    Facebook::activate();
    if (isKitFirst) Phone::current->callGame("onFBInitialized", {});
    Facebook::init("12");
    EXPECT_EQ(heard(), isKitFirst ? "fbAneInitialized " : "");
    if (!isKitFirst) Phone::current->callGame("onFBInitialized", {});
    EXPECT_EQ(heard(), isKitFirst ? "" : "fbAneInitialized ");
    EXPECT_EQ(asked(), "applicationId[] ");
    Facebook::activate();
    EXPECT_EQ(asked(), "refreshCurrentAccessToken[null] ");
    Phone::callback.call();
    pass();
    EXPECT_EQ(heard(), "fbAneActivated ");
  }
}

TEST_F(Friends, ALoginEndsAsTheKitSays) {
  plugIn();
  listen();
  Phone::current->callGame("onFBInitialized", {});
  Facebook::init("");
  // Drops what the set-up has said, so that the checks below see just the logins.
  heard(), asked();
  Facebook::limitedLoginWithPermissions("once", {"email"});
  // A login is still waiting for its answer, so activating must not refresh the token. The same
  // call at the end of the test, with no login open, does.
  Facebook::activate();
  EXPECT_EQ(asked(), R"(limitedLoginWithPermissions[["email"],"once",null] )") << "no refresh meanwhile";
  const struct {
    const char *answer, *heard;
  } cases[] = {{R"({"eventType": "LOGIN"})", "LOGIN "},
               {R"({"eventType": "LOGIN_CANCELED", "error": "x"})", "LOGIN_CANCELED "},
               {R"({"eventType": "LOGIN_FAILED", "error": "x"})", "LOGIN_FAILEDx "}};
  // The eventType in the phone's answer becomes the event the game hears. Error text is passed on
  // for LOGIN_FAILED but not for a cancelled login: that row carries "x" too and is heard without
  // it.
  for (const auto& each : cases) {
    Facebook::loginWithReadPermissions();
    Phone::callback.call({rt::parseJson(each.answer)});
    pass();
    EXPECT_EQ(heard(), each.heard);
  }
  // A status sent under SESSION turns into the event it names; the LOGOUT sent under OTHER isn't
  // heard.
  Phone::current->sendStatus("SESSION", "LOGIN_LOST");
  Phone::current->sendStatus("OTHER", "LOGOUT");
  pass();
  EXPECT_EQ(heard(), "LOGIN_LOST ");

  const Value error = Value::object({{"message", "broken"}});
  // A call that fails on the spot returns a status with an error instead of using the callback.
  // Its message becomes the text of LOGIN_FAILED, and it is heard without a pass().
  Phone::answers.set("loginWithReadPermissions", Value::object({{"status", -1}, {"error", error}}));
  Facebook::loginWithReadPermissions();
  EXPECT_EQ(heard(), "LOGIN_FAILEDbroken ");
  asked();
  // Nobody listens there.
  setWebSite("http://127.0.0.1:1");
  // With a web site set, the login goes to the network and the phone is asked nothing when that
  // fails. The failure comes some time later, so the loop waits up to 100 times and stops at the
  // first event.
  Facebook::loginWithPublishPermissions({"feed"});
  for (int i = 0; i < 100 && ear->heard.empty(); ++i) {
    system.http.wait(0.1);
    pass();
  }
  EXPECT_EQ(heard(), "LOGIN_FAILEDConnection unreachable ");
  EXPECT_EQ(asked(), "");
  Facebook::activate();
  EXPECT_EQ(asked(), "refreshCurrentAccessToken[null] ");
}

TEST_F(Friends, QuestionsAndDialogsAreCheckedBeforeTheyGoOut) {
  plugIn();
  const Value callback = nativeCallback({}), record = Value::object({{"method", "delete"}});
  // Returns the complaint of a refused call or else what reached the phone, so good and bad input
  // share one table. An exception of another type isn't caught and fails the test.
  const auto outcome = [](const auto& call) {
    try {
      call();
    } catch (const std::invalid_argument& error) {
      return std::string(error.what());
    }
    return asked();
  };
  const std::string wrong = "Invalid argument passed to Facebook.api(): ";
  // Details are told apart by kind, not by place: a callback, a record of parameters, a text for
  // the method. The method is written in capitals and is GET by default; in the third row "post"
  // stands behind an absent value and isn't used. A second text or a number is refused by its
  // value. One leading slash is dropped, so "/me/friends" becomes "me/friends" and "//x" becomes
  // "/x".
  const struct {
    const char* path;
    std::initializer_list<Value> details;
    std::string expected;
  } QUESTIONS[] = {
      {"/me/friends", {callback, record}, R"(graph["me/friends",{"method":"delete"},"GET",null] )"},
      {"//x", {callback, record, "post"}, R"(graph["/x",{"method":"delete"},"POST",null] )"},
      {"x", {{}, "post"}, R"(graph["x",{},"GET",null] )"},
      {"x", {"get", "post"}, wrong + "post"},
      {"x", {7}, wrong + "7"},
      {"", {}, "\"path\" is a requierd parameter"},
  };
  for (const auto& each : QUESTIONS)
    EXPECT_EQ(outcome([&] { Facebook::api(each.path, each.details); }), each.expected);
  const struct {
    Value params;
    const char* expected;
  } DIALOGS[] = {
      {nullptr, "\"params\" must not be null"},
      {Value::object(), "\"method\" is a required parameter"},
      {Value::object({{"method", "share_open_graph"}}), "share_open_graph method is no longer supported"},
      {Value::object({{"method", "feed"}}), R"(showDialog["feed",{"method":"feed"},null] )"}};
  for (const auto& each : DIALOGS) EXPECT_EQ(outcome([&] { Facebook::ui(each.params); }), each.expected);
  // An empty list of permissions and an empty first text are refused before the phone hears of
  // them, as the empty transcript shows.
  EXPECT_THROW(Facebook::loginWithPublishPermissions({}), std::invalid_argument);
  EXPECT_THROW(Facebook::limitedLoginWithPermissions(""), std::invalid_argument);
  EXPECT_EQ(asked(), "");
}

TEST_F(Friends, LinksAreTakenApart) {
  plugIn();
  Facebook::init("");
  // Query and fragment are read alike and a later value wins, so a=1 and then a=4 gives "4". A
  // pair needs exactly one "=": "a=1=2" and "b" are dropped, "c=" gives an empty text. Escapes are
  // undone twice, %2526 to %26 to &, and the broken %zz stays. A list index fills gaps with null,
  // and a key that is no number turns the list into an object: l[2] and then l[k] gives the keys
  // 0, 1, 2 and k. An index that is too large is skipped, but the rest of the link is still read.
  const struct {
    const char *link, *parameters;
  } cases[] = {{"app://x?a=1&b[0]=2#c=3&a=4", R"({"a":"4","b":["2"],"c":"3"})"},
               {"app://x", "{}"},
               {"app://x?a=1=2&b&c=", R"({"c":""})"},
               {"app://x#a%20b=%C3%A9%2526%zz", R"({"a b":"é&%zz"})"},
               {"?l=1&l[2]=x&l[k][3]=y", R"({"l":{"0":null,"1":null,"2":"x","k":"y"}})"},
               {"?b[400000000]=1&b[99999999999999999999]=2&a=1", R"({"b":[],"a":"1"})"}};
  for (const auto& each : cases)
    EXPECT_EQ(rt::writeJson(Phone::current->callGame("__responseFromUrl", {each.link})), each.parameters);
  // Many gaps are no better than a large one.
  const Value many = Phone::current->callGame("__responseFromUrl", {"?a[90000]=1&a[180000]=1&b[90000]=1"});
  // A list whose last index is 90000 has 90001 entries. That uses up so much of a limit shared by
  // the whole link that neither a[180000] nor b[90000] is filled any more.
  EXPECT_EQ(many["a"].size() + many["b"].size(), 90001);
}

TEST_F(Friends, WithoutAKitTheWebClientStandsIn) {
  EmulatedFacebook::webClient = rt::make<ScriptedWebClient>(rt::parseJson(
      R"({"login": {"accessToken": "t", "expirationDate": 1767268860000}, "answers": {"me": {"id": "7"}}})"));
  listen();
  // With no extension plugged in the web client does the work, but a login or a dialog before
  // init() is still refused with an exception.
  EXPECT_FALSE(Facebook::isNative());
  EXPECT_THROW(Facebook::loginWithReadPermissions(), std::runtime_error);
  EXPECT_THROW(Facebook::ui(Value::object({{"method", "feed"}})), std::runtime_error);
  Facebook::init("12");
  pass();
  EXPECT_FALSE(Facebook::isSessionValid());
  Facebook::loginWithReadPermissions();
  pass();
  EXPECT_TRUE(Facebook::isSessionValid());
  EXPECT_EQ(Facebook::accessToken(), "t");
  // This login named no permissions, and "email" is what it is recorded with.
  EXPECT_EQ(Facebook::permissions(), Facebook::Texts{"email"});
  std::string answers;
  // The leading slash is dropped here too, so "/me" finds the scripted "me". A path that the
  // script lacks is answered with an error and doesn't throw.
  for (const char* path : {"/me", "you"})
    Facebook::api(path, {nativeCallback([&](const Value& answer) { answers += rt::writeJson(answer); })});
  pass();
  EXPECT_EQ(answers, R"({"id":"7"}{"error":"Unknown path"})");
  // Time alone ends the session: the scripted expiration date is reached within these 60 seconds.
  // No event tells of it, since the text below goes from LOGIN straight to LOGOUT.
  clock.advance(60);
  EXPECT_FALSE(Facebook::isSessionValid());
  Facebook::logout();
  pass();
  EXPECT_EQ(Facebook::accessToken(), "");
  EXPECT_EQ(heard(), "fbAneInitialized LOGIN LOGOUT ");
}

TEST_F(Friends, RemindersOfCloudGamesHaveLimits) {
  const std::string ten(10, 'b'), title = "Invalid title length. Current: ";
  // The rows sit on the edges of the limits. The payload is measured as JSON: {"a":""} takes 8
  // characters, so 992 more make 1000, which passes, and 993 make 1001. A title is counted in
  // UTF-16 units: 28 digits and two sweets of 2 units each make 32, though a reader sees 30 signs.
  // An absent title is just missing, while an empty one also has a wrong length. All errors of a
  // notification are gathered, not just the first.
  const struct {
    LocalNotification notification;
    std::string errors;
  } cases[] = {
      {{"Hi", ten, "m", 864000, Value::object({{"a", std::string(992, 'x')}})}, "null"},
      {{"Hi", "123456789", "m", 60}, R"(["Invalid body length. Current: 9. Valid: [10, 180]"])"},
      {{{}, ten, "m", 1}, R"(["Missing title"])"},
      {{"", ten, "m", 1}, R"(["Missing title",")" + title + R"(0. Valid: [1, 30]"])"},
      {{"0123456789012345678901234567🍬🍬", ten, "m", 1}, R"([")" + title + R"(32. Valid: [1, 30]"])"},
      {{"Hi", ten, {}, 0}, R"(["Missing mediaUri","Wrong timeInterval value: 0"])"},
      {{"Hi", ten, "m", 864001, Value::object({{"a", std::string(993, 'x')}})},
       R"(["Wrong timeInterval value: 864001","Invalid payload length. Current: 1001. Valid: [0, 1000]"])"}};
  for (const auto& each : cases) {
    const Value errors = each.notification.validate()["errors"];
    EXPECT_EQ(errors.isAbsent() ? "null" : rt::writeJson(errors), each.errors);
  }
}

TEST_F(Friends, GamingServicesAnswerWithAndWithoutAKit) {
  const LocalNotification wrong("", "", "", 0), right("Hi", "Come back!", "m", 60, Value::object());
  for (const bool hasKit : {false, true}) {
    Facebook::end();
    if (hasKit) plugIn();
    const GamingServices services = Facebook::gamingServices();
    const CloudGames games = services.cloudGames();
    std::string answers;
    // Notes the error's type if the answer has one, and otherwise the whole answer as JSON.
    const auto listen = [&](const Value& answer) {
      answers += answer["error"]["type"].text(rt::writeJson(answer));
    };
    games.scheduleLocalNotification(wrong, listen);
    games.scheduleLocalNotification(right, listen);
    games.ads().showRewardedVideo("place", listen);
    // Without a kit each of the three calls is answered at once with an empty object, even the
    // wrong notification. With one, the wrong notification is refused on the spot, and the other
    // two wait for a phone that doesn't answer here.
    EXPECT_EQ(answers, hasKit ? "INVALID_LOCAL_NOTIFICATION" : "{}{}{}");
    EXPECT_FALSE(services.isConnected() || games.initialized());
    EXPECT_TRUE(games.openingNotificationPayload().isAbsent());
  }
  // The text spans both rounds, so it also shows that the round without a kit asked the phone
  // nothing, and that the wrong notification never went out. The payload travels as JSON text
  // inside the record.
  EXPECT_EQ(asked(), R"(gg_cg_scheduleLocalNotification[{"title":"Hi","body":"Come back!","mediaUri":"m",)"
                     R"("timeInterval":60,"payload":"{}"},null] gg_cg_ads_showRewardedVideo["place",null] )"
                     "gg_isConnected[] gg_cg_initialized[] gg_cg_getOpeningNotificationPayload[] ");
  // The payload comes back as JSON text and is parsed on the way: {"gift": 1} can be read by key,
  // and text that breaks off throws.
  Phone::answers.set("gg_cg_getOpeningNotificationPayload", result(R"({"gift": 1})"));
  EXPECT_EQ(Facebook::gamingServices().cloudGames().openingNotificationPayload()["gift"], 1);
  Phone::answers.set("gg_cg_getOpeningNotificationPayload", result("{"));
  EXPECT_THROW(Facebook::gamingServices().cloudGames().openingNotificationPayload(), std::invalid_argument);
}

}  // namespace
}  // namespace match
