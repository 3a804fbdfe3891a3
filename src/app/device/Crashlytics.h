#pragma once

#include <string>
#include <string_view>

#include "app/device/NativeExtension.h"

namespace match {

// A fault that didn't end the game.
struct NonFatalError {
  std::string description = "undefined", reason = "undefined", suggestion = "undefined",
              productId = "undefined", domain = "undefined";
  int32_t code = 0;
  rt::Value data() const;
};

// Event of Crashlytics: the last run ended in a crash.
struct CrashOnPreviousExecutionEvent {
  static constexpr std::string_view CRASH_ON_PREVIOUS_EXECUTION = "crash_on_prev_exec_evt";
};

// The phone's own crash reports: what they are to tell besides the crash, and faults that were no crash.
// Where there are none, every order does nothing.
class Crashlytics : public rt::Object, public ExtensionOwner {
 public:
  static void init() { current(); }
  // Forgets them, for the end of the game.
  static void end() { _current = nullptr; }

  // For developers: the game crashes, or hangs.
  static void crash() { call("crash"); }
  static void forceANR() { call("forceANR"); }
  // Raises an error for an empty line.
  static void log(std::string_view message);
  static void setCustomKey(std::string_view key, const rt::Value& value) {
    call("setCustomKey", {key, value});
  }
  static void setUserId(std::string_view id) { call("setUserId", {id}); }
  static void reportNonFatalError(const NonFatalError& error) { call("reportNonFatalError", {error.data()}); }
  static void addEventListener(std::string_view type, rt::Object& owner, rt::EventDispatcher::Call call) {
    current()._events->on(type, owner, std::move(call));
  }

  rt::Value onCall(std::string_view method, const rt::Value::List& arguments) override;

 protected:
  void onCreated() override;

 private:
  static Crashlytics& current();
  static void call(std::string_view function, const rt::Value::List& arguments = {});

  static inline rt::Ref<Crashlytics> _current;
  const rt::Ref<rt::EventDispatcher> _events = rt::make<rt::EventDispatcher>();
  rt::Ref<NativeExtension> _reports;
};

}  // namespace match
