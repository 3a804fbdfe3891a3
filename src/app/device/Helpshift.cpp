/*
 * Drives a native support kit through static functions that share one object, made when it is
 * first needed. Making it loads the library and settles whether the kit is available. `initSDK`
 * has to succeed before `call` lets requests through to the native side. News comes back the other
 * way through `onCall`, which sends it out as events on the same library that listeners are added
 * to.
 */
#include "app/device/Helpshift.h"

#include <stdexcept>

namespace match {
namespace {

using Value = rt::Value;

Value recordOf(const Helpshift::SDKConfig& config) {
  return Value::object({{"enableFullPrivacy", config.enableFullPrivacy},
                        {"presentFullScreenOniPad", config.presentFullScreenOniPad},
                        {"showConversationInfoScreen", config.showConversationInfoScreen}});
}

}  // namespace

Helpshift::User::User(std::string id, std::string email, std::string name)
    : id(std::move(id)), email(std::move(email)), name(std::move(name)) {
  // The parameters hide the members and have been moved from by now, so the check has to read the
  // members through `this`.
  if (this->id.empty() && this->email.empty())
    throw std::runtime_error("Invalid params: Id and Email cannot be null");
}

Helpshift& Helpshift::current() {
  if (!_current) _current = rt::make<Helpshift>();
  return *_current;
}

void Helpshift::onCreated() {
  _library = rt::make<NativeLibrary>(*this, EXTENSION, CONTEXT);
  // The kit is asked only when its context is there; otherwise `_isAvailable` stays false and
  // `initSDK` refuses.
  _isAvailable = _library->contextAvailable() && _library->call("isAvailable");
}

void Helpshift::requireStart() {
  if (!initialized()) throw std::runtime_error("Helpshift is not initialized");
}

void Helpshift::call(std::string_view function, const Value::List& arguments) {
  requireStart();
  library().call(function, arguments);
}

void Helpshift::initSDK() {
  if (!isAvailable()) throw std::runtime_error("Helpshift is not available");
  current()._sdkConfig = {};
  // Goes to the library directly, since `call` would refuse before `_initialized` is set. A
  // NativeError here skips the next line, so the kit then still counts as not started.
  library().call("initSDK", {Value::object()});
  current()._initialized = true;
}

void Helpshift::editSDKConfig(const std::function<void(SDKConfig&)>& editor) {
  requireStart();
  // The kept settings are changed in place, so an edit builds on earlier ones, and the whole
  // record is sent again.
  editor(current()._sdkConfig);
  call("updateSDKConfig", {recordOf(current()._sdkConfig)});
}

void Helpshift::show(const support::Window& window) {
  if (dynamic_cast<const support::ConversationWindow*>(&window)) {
    call("showConversation", {window.getConfig()});
  } else {
    call("showFAQ", {window.type(), window.getConfig()});
  }
}

void Helpshift::requestUnreadMessages(Answer callback) {
  call("requestUnreadMessages", {nativeCallback(std::move(callback))});
}

void Helpshift::requestActiveConversationCheck(std::function<void(bool)> callback) {
  call("requestActiveConversationCheck",
       {nativeCallback([callback = std::move(callback)](const Value& answer) {
         // Only the number 1 means yes. An empty callback is allowed.
         if (callback) callback(answer.integer() == 1);
       })});
}

void Helpshift::loginUser(const User& user) {
  call("loginUser", {Value::object({{"id", user.id}, {"name", user.name}, {"email", user.email}})});
}

Value Helpshift::onCall(std::string_view method, const Value::List& arguments) {
  if (method != "onHelpshiftEventReceived") return ExtensionOwner::onCall(method, arguments);
  const Value record = arguments.empty() ? Value() : arguments.front();
  const std::string type = record["type"].text();
  // This type alone carries a message and has a class of its own. Whatever else arrives, known or
  // not, goes out as a plain event under the type it came with.
  if (type == UserRepliedConversationWithMessageEvent::TYPE) {
    UserRepliedConversationWithMessageEvent event(record["message"].text());
    _library->dispatchEvent(event);
  } else {
    HelpshiftEvent event(type);
    _library->dispatchEvent(event);
  }
  return {};
}

}  // namespace match
