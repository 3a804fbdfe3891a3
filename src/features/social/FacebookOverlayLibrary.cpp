/*
 * Drives the phone's Facebook kit and turns its events into calls on a SocialSession. init must
 * run first: it adds the listeners, and the kit's later events arrive in onSession. What an event
 * means there depends on _awaited, _isLoggingIn and the queued permission requests. A login by the
 * player passes through onOpened and a permission query before the session hears onLogin. The
 * dialogs share open(), which sorts results into success and failure.
 */
#include "features/social/FacebookOverlayLibrary.h"

#include "app/NotificationType.h"
#include "app/device/Facebook.h"
#include "config/GameConfig.h"
#include "features/profile/GSUser.h"

namespace match {
namespace {

using rt::Value;

// In seconds. Then nobody waits for another event of the session.
constexpr double SILENCE = 10;

// How a login can fail, and what that means when only permissions were missing.
struct Failure {
  std::string_view event;
  void (SocialSession::*ofLogin)();
  void (SocialSession::*ofPermissions)();
};
// LOGIN_FAILED, for example, calls onLoginFailed while a login is awaited, but onPermFailed while
// permissions are.
constexpr Failure FAILURES[] = {
    {SessionEvent::LOGIN_CANCELED, &SocialSession::onLoginCanceled, &SocialSession::onPermCanceled},
    {SessionEvent::LOGIN_FAILED, &SocialSession::onLoginFailed, &SocialSession::onPermFailed},
    {SessionEvent::LOGIN_LOST, &SocialSession::onLoginLost, &SocialSession::onPermLost}};

void handToken(const std::string& token) {
  GSUser::setIdentifier("fbAccessToken", token);
}

}  // namespace

FacebookOverlayLibrary::FacebookOverlayLibrary(SocialSession& session, rt::EventDispatcher& bus,
                                               rt::Timers& timers)
    : GraphSocialLibrary({"POST", "name,installed,picture.type(small)"}), _session(session), _timers(timers) {
  bus.on(NotificationType::APP_BACKGROUND_STATUS, *this, [](rt::Event&) { Facebook::activate(); });
}

void FacebookOverlayLibrary::init(std::function<void(bool)> ready) {
  _ready = std::move(ready);
  // The listeners are added before Facebook::init, so that an INITIALIZED sent during that call
  // isn't missed.
  Facebook::addEventListener<&FacebookOverlayLibrary::onInitialized>(Facebook::INITIALIZED, *this);
  Facebook::addEventListener<&FacebookOverlayLibrary::onActivated>(Facebook::ACTIVATED, *this);
  listen();
  Facebook::init(GameConfig::FB_APP_ID);
}

void FacebookOverlayLibrary::listen() {
  Facebook::addEventListener<&FacebookOverlayLibrary::onSession>(SessionEvent::LOGIN, *this);
  for (const Failure& each : FAILURES)
    Facebook::addEventListener<&FacebookOverlayLibrary::onSession>(each.event, *this);
}

void FacebookOverlayLibrary::onInitialized() {
  // Removed at once, so that `ready(false)` runs for the first start alone; later returns come
  // through onActivated.
  Facebook::removeEventListener<&FacebookOverlayLibrary::onInitialized>(Facebook::INITIALIZED, *this);
  // _isLoggingIn stays false here, so a session that opens without the player asking goes straight
  // to onLogin.
  _awaited = Awaited::LOGIN;
  handToken(Facebook::accessToken());
  if (_ready) _ready(false);
}

void FacebookOverlayLibrary::onActivated() {
  // The token may have changed while the player was away, so it is handed on before `ready` runs.
  handToken(Facebook::accessToken());
  if (_ready) _ready(true);
}

// ---- The session

void FacebookOverlayLibrary::login() {
  listen();
  _awaited = Awaited::LOGIN;
  // Set before the kit is called, because onOpened tells by it whether the player asked for this
  // login.
  _isLoggingIn = true;
  Facebook::loginWithReadPermissions({"public_profile", "email"});
}

void FacebookOverlayLibrary::onSession(rt::Event& event) {
  // Whatever the event is, it ends the wait that onReadPermDone may have begun.
  _timers.cancel(_silence);
  const bool isOpen = event.type() == SessionEvent::LOGIN;
  // What follows may ask for the next ones.
  const auto requests = std::exchange(_permissionRequests, {});
  if (isOpen) {
    onOpened();
  } else if (_awaited != Awaited::NOTHING) {
    for (const Failure& each : FAILURES)
      if (each.event == event.type())
        (_session.*(_awaited == Awaited::LOGIN ? each.ofLogin : each.ofPermissions))();
  }
  // One event answers all the requests queued so far, with an empty value.
  for (const PermissionRequest& each : requests) run(isOpen ? each.success : each.failure, {});
}

void FacebookOverlayLibrary::onOpened() {
  handToken(Facebook::accessToken());
  // The flag is cleared as it is read, so the permission query follows once per login; later
  // openings skip it.
  if (std::exchange(_isLoggingIn, false)) return onReadPermDone();
  if (_awaited != Awaited::NOTHING) _session.onLogin();
}

// Without an answer, the session's next event decides, if one comes. An answer that comes while the player
// logs in anew is late.
void FacebookOverlayLibrary::onReadPermDone() {
  // Keeps a failure event from reaching the session while the query is under way, since the answer
  // decides.
  _awaited = Awaited::NOTHING;
  getPermissions(
      [this](const Value&) {
        if (!_isLoggingIn) _session.onLogin();
      },
      [this](const Value&) {
        if (_isLoggingIn) return;
        _awaited = Awaited::PERMISSIONS;
        // If the query fails and the session opens within ten seconds, onSession cancels this
        // timer and onLogin follows. The state is tested again because removeEventListeners can
        // reset it without stopping the timer.
        _silence = _timers.after(SILENCE, *this, [this] {
          if (_awaited == Awaited::PERMISSIONS) _session.onPermFailed();
        });
      });
}

void FacebookOverlayLibrary::logout() {
  Facebook::logout();
  // Blanked before the session hears of the logout, so that nothing reacting to it uses the old
  // token.
  handToken("");
  _session.onLogout();
}

bool FacebookOverlayLibrary::isSessionValid() {
  return Facebook::isSessionValid();
}

void FacebookOverlayLibrary::requestNewPublishPermissions(const Texts& permissions, Answer success,
                                                          Answer failure) {
  // With prompts disabled, nothing is asked and neither answer is run.
  if (GameConfig::DISABLE_PERMISSION_PROMPT) return;
  // An empty list is refused.
  if (!permissions.empty()) _permissionRequests.push_back({std::move(success), std::move(failure)});
  Facebook::loginWithPublishPermissions(permissions);
}

void FacebookOverlayLibrary::requestNewReadPermissions(const Texts& permissions, Answer success,
                                                       Answer failure) {
  if (GameConfig::DISABLE_PERMISSION_PROMPT) return;
  _permissionRequests.push_back({std::move(success), std::move(failure)});
  Facebook::loginWithReadPermissions(permissions);
}

void FacebookOverlayLibrary::api(std::string_view path, Answer answer, const Value& parameters,
                                 std::string_view method) {
  // Missing parameters become an empty object, and an empty method means GET.
  Facebook::api(path, {nativeCallback(std::move(answer)), parameters ? parameters : Value::object(),
                       method.empty() ? "GET" : method});
}

// ---- Dialogs

void FacebookOverlayLibrary::open(const Value& params, Answer success, Answer failure) {
  Facebook::ui(params,
               [success = std::move(success), failure = std::move(failure)](int, const Value& result) {
                 // A result with an "error" member goes to `failure`, which gets just that member;
                 // any other goes whole to `success`.
                 result.has("error") ? run(failure, result["error"]) : run(success, result);
               });
}

void FacebookOverlayLibrary::sendRequest(Value parameters, Answer success, Answer failure) {
  // Works on a copy, so the caller's parameters stay as they were.
  Value params = parameters.clone();
  params.set("frictionless", false);
  const Value& action = params["action_type"];
  // The kit has its own constants for these two; another action type is passed on unchanged.
  if (action == "send") {
    params.set("action_type", Facebook::FBOpenGraphActionTypeSend);
  } else if (action == "askfor") {
    params.set("action_type", Facebook::FBOpenGraphActionTypeAskFor);
  }
  params.set("method", Facebook::DIALOG_METHOD_GAME_REQUEST);
  open(params, std::move(success), std::move(failure));
}

void FacebookOverlayLibrary::publishFeed(Value parameters, Answer success, Answer failure) {
  Value params = parameters.clone();
  params.set("method", Facebook::DIALOG_METHOD_FEED);
  open(params, std::move(success), std::move(failure));
}

void FacebookOverlayLibrary::shareAction(std::string_view /*action*/, Value parameters, Answer success,
                                         Answer failure) {
  // `failure` is copied into the lambda, not moved, because open() is given it as well.
  open(
      Value::object({{"method", Facebook::DIALOG_METHOD_FEED}, {"link", parameters["link"]}}),
      [success = std::move(success), failure](const Value& result) {
        // An empty object counts as a failure here, though it carries no "error" and so passes
        // open().
        run(result.isObject() && result.size() == 0 ? failure : success, result);
      },
      failure);
}

}  // namespace match
