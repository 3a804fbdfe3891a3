/*
 * Carries calls from the game to the page's `FB` kit and brings the answers back. `init` offers
 * the page two functions and then has it evaluate a script, which defines the one function that
 * calls go through. `callJSFB` keeps the callback in `_waiting` under a new id and sends that id
 * along. The page returns it with the response to `jsCallback`, which finds the callback and runs
 * it. Nothing else can be called before `init`, as the page doesn't know the function until then.
 */
#include "features/web/WebFacebook.h"

#include <random>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using rt::Value;

// Has to be the name that SCRIPT sets on `window`.
constexpr const char* PAGE_FUNCTION = "__doFBCall";

// The page may hold other things than the game; the one that knows this id is it.
constexpr const char* SCRIPT = R"js(
window.__doFBCall = function (bridgeId, method, args, callbackId) {
  function findGame() {
    var tags = ["embed", "object"];
    for (var t = 0; t < tags.length; t++) {
      var elements = document.getElementsByTagName(tags[t]);
      for (var i = 0; i < elements.length; i++)
        if (elements[i].getBridgeId && elements[i].getBridgeId() === BRIDGE_ID) return elements[i];
    }
    return null;
  }
  var game = findGame();
  if (!game) {
    testFunction("the game isn't on the page");
    return;
  }
  var answer = function (response) { game.jsCallback(callbackId, response); };
  if (method === "login") {
    FB.login(answer, {scope: args.join(","), auth_type: "rerequest"});
    return;
  }
  if (args[2] && args[2].fb_explicitly_shared) args[2]["fb:explicitly_shared"] = true;
  args.push(answer);
  return FB[method].apply(FB, args);
};
)js";

Value listOf(const ISocialLibrary::Texts& texts) {
  return Value::List(texts.begin(), texts.end());
}

}  // namespace

// `stamp` reads `_clock`, so `_clock` must stay declared before `_bridgeId` in the class: members
// are initialised in that order.
WebFacebook::WebFacebook(rt::Page& page, const rt::Clock& clock, SocialSession& session)
    : _page(page), _clock(clock), _session(session), _bridgeId("velloran_" + stamp('_')) {}

// The time with a random number from 0 to 1000000 behind it, such as 1700000000000_42 for '_'. The
// number keeps two stamps of the same millisecond apart in nearly all cases.
std::string WebFacebook::stamp(char between) {
  static std::minstd_rand random{std::random_device()()};
  return rt::join(_clock.epochMilliseconds(), between, random() % 1000001);
}

std::string WebFacebook::pageScript() const {
  constexpr std::string_view PLACE = "BRIDGE_ID";
  std::string script = SCRIPT;
  // Replaces the first place only, and SCRIPT has just one. `writeJson` adds the quotes that make
  // the id a script literal. If the place were taken out of SCRIPT, `find` would give `npos` and
  // `replace` would throw.
  return script.replace(script.find(PLACE), PLACE.size(), rt::writeJson(_bridgeId));
}

void WebFacebook::init() {
  _page.offer("getBridgeId", [id = _bridgeId](const Value::List&) { return Value(id); });
  // The page can keep this function longer than the game keeps the object, hence the weak
  // reference.
  _page.offer("jsCallback", [self = rt::Weak<WebFacebook>(this)](const Value::List& arguments) {
    // A call without an id is dropped, and one with an id alone counts as an empty response.
    if (self && !arguments.empty())
      self->jsCallback(rt::toText(arguments[0]), arguments.size() > 1 ? arguments[1] : Value());
    return Value();
  });
  _page.call("eval", {pageScript()});
  // Reported as soon as the script is handed over, without waiting for word from the kit.
  _session.onInitSuccess();
}

void WebFacebook::login() {
  // A plain `this` will do: the callback waits in this object's own map, and the page reaches
  // `jsCallback` only while the object lives.
  callJSFB("login", Value::list(), [this](const Value& response) {
    // The response tells success by having an `authResponse`; {status: "unknown"} has none and
    // counts as failed.
    response["authResponse"] ? _session.onLogin() : _session.onLoginFailed();
  });
}

void WebFacebook::logout() {
  callJSFB("logout", Value::list(), [this](const Value&) { _session.onLogout(); });
}

// More permissions are asked for by another login: the script joins the list into its scope, so
// "a" and "b" become "a,b".
void WebFacebook::requestNewPermissions(const Texts& permissions, Answer answer) {
  callJSFB("login", listOf(permissions), std::move(answer));
}

void WebFacebook::ui(const Value& params, Answer answer) {
  callJSFB("ui", Value::list({params}), std::move(answer));
}

void WebFacebook::api(std::string_view path, Answer answer, const Value& params, std::string_view method) {
  // Without a method the network expects none.
  Value arguments = Value::list({path});
  // The null keeps the method's place, so the parameters stay third, where the script looks for
  // `fb_explicitly_shared`.
  arguments.push(method.empty() ? Value(nullptr) : Value(method));
  arguments.push(params);
  callJSFB("api", arguments, std::move(answer));
}

void WebFacebook::callJSFB(std::string_view method, const Value& arguments, Answer answer) {
  const std::string id = rt::join(method, ':', rt::writeJson(arguments), ':', stamp(':'));
  // Kept before the page is called, since an answer that came within that call would otherwise
  // find nothing waiting.
  _waiting.insert_or_assign(id, std::move(answer));
  _page.call(PAGE_FUNCTION, {_bridgeId, method, arguments, id});
}

// Each call is answered once at most, whatever the page says.
void WebFacebook::jsCallback(const std::string& id, const Value& response) {
  const auto waiting = _waiting.find(id);
  if (waiting == _waiting.end()) return;
  // Moved out and erased before it runs, so the callback may start new calls, and a second answer
  // with this id is ignored.
  const Answer answer = std::move(waiting->second);
  _waiting.erase(waiting);
  if (answer) answer(response);
}

}  // namespace match
