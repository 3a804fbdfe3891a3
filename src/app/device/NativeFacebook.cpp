/*
 * Runs the network's session through its native kit. INITIALIZED is sent once `start` was called
 * and the kit has reported that it is ready, in whichever order these come. A login first tests
 * whether the configured site can be reached, then calls the kit, and its outcome is told as a
 * session event. Session changes that the kit reports by itself come in through `onStatus`.
 */
#include "app/device/NativeFacebook.h"

#include "app/Logging.h"
#include "app/device/LinkParameters.h"
#include "config/ModelManager.h"
#include "runtime/system/Http.h"

namespace match {

using rt::Value;

void NativeFacebook::onCreated() {
  Facebook::onCreated();
  Logging::trace("Initializing NativeFacebook");
  _kit = rt::make<NativeLibrary>(*this, EXTENSION_ID, CONTEXT);
  if (!_kit->contextAvailable()) throw std::runtime_error("NativeFacebook couldn't be initialized");
}

void NativeFacebook::onDispose() {
  if (_kit) _kit->dispose();
  Facebook::onDispose();
}

// The kit's own id stays in force: a different one is only logged, and starting goes on.
void NativeFacebook::start(std::string_view applicationId) {
  // The kit goes by its own.
  if (const std::string own = call("applicationId", {}).text(); own != applicationId)
    Logging::trace("WARNING: Facebook appId mismatch: ", own, " vs. ", applicationId);
  _aneInitialized = true;
  checkReady();
}

void NativeFacebook::checkReady() {
  // Run after either flag is set, so the first of the two calls finds the other flag false and
  // does nothing, and the second sends the event.
  if (_fbInitialized && _aneInitialized) dispatchEventWith(INITIALIZED);
}

void NativeFacebook::onActivate() {
  // The token is left alone while a login is under way. Otherwise ACTIVATED waits until the kit
  // has answered, whatever the answer says.
  if (!_fbInitialized || !_aneInitialized || _performingLogin) return;
  call("refreshCurrentAccessToken", {nativeCallback([this](const Value&) { dispatchEventWith(ACTIVATED); })});
}

void NativeFacebook::login(std::string_view function, const Value::List& arguments) {
  // The name is copied into a string because the call may run only after the request is answered,
  // when the caller's view may be gone.
  whenReachable([this, name = std::string(function), arguments] { beginLogin(name, arguments); });
}

void NativeFacebook::whenReachable(std::function<void()> call) {
  const std::string site = ModelManager::instance().data(ModelManager::GAME_CONFIG)["fbWebSite"].text();
  // Without a configured site there is nothing to test, so the login goes ahead at once.
  if (site.empty()) return call();
  // A HEAD request brings no body, and only whether the site answers matters here.
  rt::HttpRequest request{.url = site + "/favicon.ico", .method = rt::HttpRequest::Method::head};
  NativePlatform::current.system->http.send(
      std::move(request), *this, [this, call = std::move(call)](const rt::HttpAnswer& answer) {
        if (answer.error == rt::HttpAnswer::none) return call();
        const bool isRefused = answer.error == rt::HttpAnswer::refused;
        Logging::trace(isRefused ? "securityErrorHandler: " : "ioErrorHandler: ", answer.message);
        // `_performingLogin` isn't set until `beginLogin`, so there is nothing to reset when the
        // login ends here.
        tellSession(SessionEvent::LOGIN_FAILED, Value::object({{"error", CONNECTION_UNREACHABLE_MSG}}));
      });
}

void NativeFacebook::beginLogin(std::string_view function, Value::List arguments) {
  // The kit's function gets the callback as its last argument, after those of the caller.
  arguments.push_back(
      nativeCallback([this](const Value& answer) { onLogin(answer["eventType"].text(), answer["error"]); }));
  // Set before the call, because the kit may answer within it. Set afterwards, it would undo the
  // reset in `onLogin` and keep `onActivate` from refreshing the token.
  _performingLogin = true;
  try {
    call(function, arguments);
  } catch (const NativeError& error) {
    // Whoever has asked isn't there any more to be told otherwise.
    onLogin(SessionEvent::LOGIN_FAILED, error.what());
  }
}

void NativeFacebook::onLogin(std::string_view type, const Value& error) {
  // Reset before the news goes out, so that listeners already find the login finished.
  _performingLogin = false;
  tellSession(type, type == SessionEvent::LOGIN_FAILED ? Value::object({{"error", error}}) : Value());
}

void NativeFacebook::onStatus(std::string_view level, std::string_view code) {
  if (level == "SESSION") tellSession(code);
}

Value NativeFacebook::onCall(std::string_view method, const Value::List& arguments) {
  if (method == "__responseFromUrl") return linkParameters(arguments.at(0).text());
  if (method != "onFBInitialized") return ExtensionOwner::onCall(method, arguments);
  // If this comes before `start`, the flag keeps the news until `start` runs `checkReady` itself.
  _fbInitialized = true;
  checkReady();
  return {};
}

}  // namespace match
