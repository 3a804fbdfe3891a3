#pragma once

#include <functional>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// An operation under way.
class AsyncOpHandler : public rt::Object {
 public:
  virtual void cancel() = 0;
};

// Asks the server to do something by name, such as to fetch the friends' levels.
class AsyncOpManager : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.async.AsyncOpManager";
  // The server's answer in "r", or "_error" with its "message".
  using Callback = std::function<void(const rt::Value& answer)>;

  // The callback hears once, on a later turn.
  virtual rt::Ref<AsyncOpHandler> asyncOp(std::string_view name, const rt::Value& params = nullptr,
                                          Callback callback = {}) = 0;
};

}  // namespace gs
