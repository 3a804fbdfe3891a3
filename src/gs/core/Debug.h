#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// The flags that the library reads.
struct DebugFlags {
  using Name = std::string_view;
  static constexpr Name LOGGING = "gsLogging";
  static constexpr Name LOCAL_ASYNC_OPS = "gsLocalAsyncOps";
  static constexpr Name NVM_RESET = "gsNVMReset";
  static constexpr Name RESET_SOCIAL_STATE = "gsSSReset";
  static constexpr Name FAKE_OFFLINE = "gsFakeOffline";
};

// Flags of any value with which developers change the library's ways while it runs. Each change is told by
// "change".
class Debug : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.debug.Debug";
  static constexpr std::string_view CHANGE = "change";

  const rt::Value& getDebug(std::string_view flag) const { return _flags[flag]; }
  // An absent value takes the flag away. Gives what it was before.
  rt::Value setDebug(std::string_view flag, const rt::Value& value = true);
  void clear();

 private:
  rt::Value _flags = rt::Value::object();
};

}  // namespace gs
