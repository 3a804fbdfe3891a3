// The friends' network by the kit of the page that the game is in.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "features/tracking/TrackingConfig.h"
#include "features/web/WebFacebookOverlayLibrary.h"
#include "runtime/core/Json.h"
#include "runtime/page/ScriptedPage.h"
#include "support/Complaints.h"

namespace match {
namespace {

using rt::Value;

// Tests what the game asks of the web page around it, with pages written as small scripts in place
// of a browser. The Facebook library calls the page's FB object, which notes the call and keeps
// the callback. The test then answers through the page, and the outcome arrives here in the
// session or in the yes and no callbacks. Two further tests read the browser and the link's source
// from a page, and check that errors on either side of the script don't spread.
struct Session final : SocialSession {
  void onLogin() override { heard += "login "; }
  void onLoginFailed() override { heard += "failed "; }
  void onLoginCanceled() override {}
  void onLoginLost() override {}
  void onPermFailed() override {}
  void onPermCanceled() override {}
  void onPermLost() override {}
  void onLogout() override { heard += "logout "; }
  void onInitSuccess() override { heard += "ready "; }
  void onInitFailed() override {}
  std::string heard;
};

// A page that says what its kit is asked, and answers what the test says, as often as that wants.
constexpr const char* PAGE = R"js(
  var asked, answer, calls = [];
  function testFunction(text) { asked = text; }
  function note(name) {
    return function () {
      var given = [].slice.call(arguments).filter(function (each) {
        if (typeof each === "function") answer = each;
        return typeof each !== "function";
      });
      asked = name + JSON.stringify(given);
    };
  }
  var FB = {login: note("login"), logout: note("logout"), api: note("api"), ui: note("ui")};
  function say(response) { answer(response); }
  function whatWasAsked() { return asked; }
)js";

TEST(WebPage, SaysWhoShowsItAndWhoHasSentThePlayer) {
  rt::Clock clock;
  rt::Timers timers(clock);
  // The settings are global, so the old values are kept and put back at the end, or later tests
  // would run with these.
  const rt::Value before = std::exchange(GameConfig::PAGE_PARAMETERS, rt::parseJson(R"({"fb_user_id": 7})"));
  const std::string vendor = std::exchange(GameConfig::VENDOR, "");
  // The agent string also names Mozilla and Safari, and Chrome has to win. The source is what lies
  // between the first and the second question mark of the address: from=news&x=1. The empty page
  // has no navigator or location, and gives a fixed text for the browser and its version and an
  // empty source.
  for (const auto& [page, told] :
       {std::pair(R"(window.navigator = {userAgent: "Mozilla Chrome/120.0 Safari/5.3"};
                     window.location = "https://fair/game?from=news&x=1?y";)",
                  "Chrome 120. from=news&x=1"),
        {"", "No external interface No external interface "}}) {
    rt::Page::current = rt::make<rt::ScriptedPage>(timers, page);
    const Value data = TrackingConfig::initData("Linux");
    EXPECT_EQ(rt::join(data["browserName"], ' ', data["browserVersion"], ' ', data["source"]), told);
  }
  // The page was made with this test's own timers, so it must not stay current once they are gone.
  rt::Page::current = nullptr;
  GameConfig::PAGE_PARAMETERS = before;
  GameConfig::VENDOR = vendor;
}

TEST(WebFacebook, AsksTheKitOfThePageAndSortsItsAnswers) {
  rt::Clock clock;
  rt::Timers timers(clock);
  const auto page = rt::make<rt::ScriptedPage>(timers, PAGE);
  Session session;
  const auto library = rt::make<WebFacebookOverlayLibrary>(*page, clock, session);
  library->init({});
  // init reports success at once, without an answer from the page. The exchange empties the string
  // for the cases below.
  EXPECT_EQ(std::exchange(session.heard, {}), "ready ");
  // Makes a callback that writes its name and the value it got, so one string shows which of the
  // two was called and with what.
  const auto heard = [&](const char* name) {
    return [&session, name](const Value& value) { session.heard += name + rt::writeJson(value) + ' '; };
  };
  const auto yes = heard("yes"), no = heard("no");
  const bool isPromptDisabled = std::exchange(GameConfig::DISABLE_PERMISSION_PROMPT, false);
  using Library = WebFacebookOverlayLibrary;
  // Each row holds a request, the call it must become and the page's answer. Lists are taken out
  // of their 'data'. An answer of false, or one with an error, goes to 'no', and in the latter
  // case just the error's text is passed on. A login counts as done when it brings an
  // authResponse.
  const struct {
    std::function<void(Library&)> ask;
    const char *asked, *answer, *heard;
  } cases[] = {
      {[](Library& it) { it.login(); }, R"(login[{"scope":"","auth_type":"rerequest"}])",
       R"({"authResponse": {"userID": 1}})", "login "},
      {[](Library& it) { it.login(); }, R"(login[{"scope":"","auth_type":"rerequest"}])", "{}", "failed "},
      {[](Library& it) { it.logout(); }, "logout[]", "{}", "logout "},
      {[&](Library& it) {
         it.requestNewReadPermissions({"email", "user_friends"}, yes, no);
       },
       R"(login[{"scope":"email,user_friends","auth_type":"rerequest"}])", R"({"status": "x"})",
       R"(yes{"status":"x"} )"},
      {[&](Library& it) {
         it.getUser({"id", "name"}, yes, no);
       },
       R"(api["me",null,{"fields":"id,name"}])", R"({"id": 1})", R"(yes{"id":1} )"},
      {[&](Library& it) { it.getPermissions(yes, no); }, R"(api["me/permissions",null,null])",
       R"({"data": [2]})", "yes[2] "},
      {[&](Library& it) { it.deleteRequest("7", yes, no); }, R"(api["/7","DELETE",{"method":"delete"}])",
       "false", "nofalse "},
      {[&](Library& it) { it.getRequests(yes, no); }, R"(api["me/apprequests",null,null])",
       R"({"error": "late"})", R"(no"late" )"},
      {[&](Library& it) { it.sendRequest(rt::parseJson(R"({"to": "8"})"), yes, no); },
       R"(ui[{"to":"8","method":"apprequests"}])", R"({"error_code": 4201, "error": "closed"})",
       R"(no"closed" )"},
      {[&](Library& it) { it.publishFeed(Value::object(), yes, no); }, R"(ui[{"method":"feed"}])",
       R"({"post_id": 9})", R"(yes{"post_id":9} )"},
  };
  for (const auto& each : cases) {
    each.ask(*library);
    // The name and the arguments as JSON, without the callbacks, which the page keeps for itself.
    // getUser thus shows as api with "me", null and the fields.
    EXPECT_EQ(page->call("whatWasAsked"), each.asked);
    // Nothing may be reported before the page has answered.
    EXPECT_EQ(session.heard, "");
    // The page answers twice and the expected text holds one report, so a repeated answer has to
    // be ignored.
    for (int i = 0; i < 2; ++i) page->call("say", {rt::parseJson(each.answer)});
    EXPECT_EQ(std::exchange(session.heard, {}), each.heard) << each.asked;
  }
  GameConfig::DISABLE_PERMISSION_PROMPT = isPromptDisabled;
}

TEST(ScriptedPage, SurvivesWhatItsScriptGetsWrong) {
  rt::Clock clock;
  // The clock stands still unless the test moves it, so the timeout can't run out early.
  clock.hold();
  rt::Timers timers(clock);
  rt::Complaints complaints;
  // A script that can't be read throws when the page is made. Errors while it runs don't throw, as
  // the calls below show.
  EXPECT_THROW(rt::ScriptedPage(timers, "var a = ;"), std::runtime_error);
  const auto page = rt::make<rt::ScriptedPage>(timers, R"js(
    var heard = "";
    function fail() { missing(); }
    function callGame() { try { document.getElementsByTagName("object")[0].fail(); } catch (e) { heard += "no "; } }
    function wait() { setTimeout(function () { heard += "late "; }, 500); }
    function whatWasHeard() { return heard; }
  )js");
  // The game's function and the page's own 'fail' share a name but are different things: callGame
  // reaches this one through the page's object element.
  page->offer("fail", [](const Value::List&) -> Value { throw std::runtime_error("broken"); });
  // The script calls a function that doesn't exist. The caller gets an absent value, and the error
  // goes to the complaints checked at the end.
  EXPECT_TRUE(page->call("fail").isAbsent());
  EXPECT_TRUE(page->call("window.nothing.there").isAbsent());
  // The exception from the game's side reaches the script as one of its own, which it can catch,
  // and so it notes 'no'.
  page->call("callGame");
  page->call("wait");
  EXPECT_EQ(page->call("whatWasHeard"), "no ");
  clock.advance(1);
  // Moving the clock isn't enough: the script's timeout runs on the game's timers and fires when
  // they are updated.
  timers.update();
  EXPECT_EQ(page->call("whatWasHeard"), "no late ");
  EXPECT_NE(complaints.find("missing"), std::string::npos);
}

}  // namespace
}  // namespace match
