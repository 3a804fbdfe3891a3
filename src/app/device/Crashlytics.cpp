/*
 * Passes orders to the phone's crash kit through one shared object, made at the first use. Orders
 * go out through call(), while the kit's own calls come in by onCall(), which turns the one it
 * knows into an event for the listeners.
 */
#include "app/device/Crashlytics.h"

#include <stdexcept>

namespace match {

rt::Value NonFatalError::data() const {
  return rt::Value::object({{"description", description},
                            {"reason", reason},
                            {"suggestion", suggestion},
                            {"productId", productId},
                            {"domain", domain},
                            {"code", code}});
}

// After end() the next use makes a new object with its own dispatcher, so listeners added before
// must be added again.
Crashlytics& Crashlytics::current() {
  if (!_current) _current = rt::make<Crashlytics>();
  return *_current;
}

void Crashlytics::onCreated() {
  _reports = rt::make<NativeExtension>(*this, "com.orvo.crashlytics", "CrashlyticsLib");
}

void Crashlytics::call(std::string_view function, const rt::Value::List& arguments) {
  current()._reports->call(function, arguments);
}

void Crashlytics::log(std::string_view message) {
  if (message.empty()) throw std::invalid_argument("Crashlytics.log() message cannot be null or empty");
  call("log", {message});
}

rt::Value Crashlytics::onCall(std::string_view method, const rt::Value::List& arguments) {
  if (method != "onCrashDetectedOnPreviousExecution") return ExtensionOwner::onCall(method, arguments);
  _events->dispatchEventWith(CrashOnPreviousExecutionEvent::CRASH_ON_PREVIOUS_EXECUTION);
  return {};
}

}  // namespace match
