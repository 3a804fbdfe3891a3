#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// How a request fared on its way.
struct NetworkResult {
  static constexpr int SUCCESS = 0, TIMEOUT = 1, CONNECT_FAILURE = 2, UNKNOWN = 3;
};

// The one road to the game's server.
class Connection : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.connection.Connection";
  // "success", "networkResult" and "statusCode"; the server's body in "params", or "error" and
  // "networkMessage"; {"timeout": true, …} when no answer came in time.
  using Callback = std::function<void(const rt::Value& outcome)>;

  // The callback hears once, on a later turn, unless the request is cancelled or the connection ends. Without
  // a time-out the request waits as long as it takes. The parameters are an object of the request's own. With
  // `deferOOB` the services that ride along hear their part of the answer after the callback.
  virtual uint32_t post(std::string_view name, rt::Value params, Callback callback, int timeoutMs = 0,
                        bool deferOOB = false) = 0;
  virtual void cancel(uint32_t id) = 0;
  virtual std::string clientId() const = 0;
};

}  // namespace gs
