/*
 * Stands in for the network's kit by answering the kit's function names from a web client, a kept
 * session and a table of fixed facts. start() must come before a login, since id() throws without
 * the application's id. Changes of the session arrive in the client's callbacks, which hold the
 * object weakly and do nothing once it's gone, and go on to listeners as events.
 */
#include "app/device/EmulatedFacebook.h"

#include "app/Logging.h"
#include "app/device/OrvoMobile.h"
#include "app/device/ScriptedWebClient.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::Value;

// Built once and never changed, so graphApiVersion() is "emulated" even after
// setGraphApiVersion().
const Value& facts() {
  static const Value facts = Value::object({{"userId", "userId"},
                                            {"userName", "userName"},
                                            {"permissions", Value::list({"email"})},
                                            {"declinedPermissions", Value::list({"email"})},
                                            {"getGraphApiVersion", "emulated"},
                                            {"isAdvertiserTrackingEnabled", true}});
  return facts;
}

}  // namespace

void EmulatedFacebook::onCreated() {
  Facebook::onCreated();
  Logging::trace("Initializing EmulatedFacebook");
  _client = webClient ? webClient : rt::make<ScriptedWebClient>();
}

void EmulatedFacebook::start(std::string_view applicationId) {
  _applicationId = applicationId;
  _client->init(applicationId, [self = rt::Weak<EmulatedFacebook>(this)](const Value& session) {
    if (!self) return;
    // Without a session in the answer, _session stays as it was; INITIALIZED is sent either way.
    if (session) self->_session = session;
    self->dispatchEventWith(INITIALIZED);
  });
}

const std::string& EmulatedFacebook::id() const {
  if (!_applicationId)
    throw std::runtime_error("Facebook.init(appId, stage) must be called when running on the emulator");
  return *_applicationId;
}

// Without timers there is no clock to compare with, so no session is valid. The date must lie
// after now: one that expires at 5000 is no longer valid when the clock says 5000.
bool EmulatedFacebook::hasSession() const {
  const rt::Timers* timers = NativePlatform::current.timers;
  return _session["accessToken"] && timers &&
         _session["expirationDate"].number() > static_cast<double>(timers->clock().epochMilliseconds());
}

Value EmulatedFacebook::call(std::string_view function, const Value::List& arguments) {
  if (function == "applicationId") return id();
  if (function == "accessToken" || function == "expirationDate") return _session[function];
  if (function == "isSessionValid") return hasSession();
  if (function == "showDialog") throw std::runtime_error("Facebook.ui() not implemented in desktop mode");
  // Runs the callback at once and leaves the session as it is.
  if (function == "refreshCurrentAccessToken") return arguments.at(0).call();
  if (function == "logout") {
    logout();
  } else if (function == "graph") {
    _client->api(arguments.at(0).text(), arguments.at(1), arguments.at(2).text(),
                 [callback = arguments.at(3)](const Value& answer) {
                   if (callback) callback.call({answer});
                 });
  }
  // Reached by logout and graph too, and by names without a branch above, such as useNativePopups,
  // which have no effect here.
  return facts()[function];
}

void EmulatedFacebook::logout() {
  _client->logout([self = rt::Weak<EmulatedFacebook>(this)](const Value&) {
    if (!self) return;
    // Cleared before the event, so a listener that asks for the session finds none. Until the
    // client answers, the old one stands.
    self->_session = {};
    self->tellSession(SessionEvent::LOGOUT);
  });
}

void EmulatedFacebook::login(std::string_view, const Value::List&) {
  // Called only for its check: it throws before the client is asked for anything.
  id();
  const rt::Point size = OrvoMobile::stageSize();
  _client->login({0, 0, size.x, size.y}, [self = rt::Weak<EmulatedFacebook>(this)](const Value& session) {
    if (!self) return;
    if (session["accessToken"]) {
      self->_session = session;
      return self->tellSession(SessionEvent::LOGIN);
    }
    Logging::trace("facebookConnect() failure:", rt::writeJson(session));
    self->tellSession(SessionEvent::LOGIN_FAILED);
  });
}

const ANEInfo* EmulatedFacebook::describe() {
  static const ANEInfo info{std::string(EXTENSION_ID), "Emulator", "Emulator"};
  return &info;
}

}  // namespace match
