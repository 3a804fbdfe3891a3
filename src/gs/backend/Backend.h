#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// One request as the queue hands it over.
struct BackendRequest {
  uint32_t id = 0;
  std::string name;
  rt::Value params;
};

// Whom a backend answers: the request queue.
class BackendDelegate {
 public:
  virtual ~BackendDelegate() = default;
  // The server's record, with "_networkResult", "_statusCode" and, on a failure, "_error" and
  // "_networkMessage".
  virtual void onResponse(uint32_t requestId, const rt::Value& record) = 0;
  // All that is under way is to be sent again.
  virtual void onDisconnect() = 0;
};

// Takes requests to a server, or answers in its place. Each request is answered once, on a later turn, unless
// it was cancelled. It sends "gsClientIdChange" and "connectionStatusChangedEvt".
class Backend : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.backend.Backend";
  static constexpr std::string_view CONNECTION_STATUS_CHANGED = "connectionStatusChangedEvt";
  using Connected = std::function<void()>;
  using Failed = std::function<void(const std::string& reason)>;

  void setDelegate(BackendDelegate* delegate) { _delegate = delegate; }
  BackendDelegate* delegate() const { return _delegate; }

  virtual bool isConnected() const = 0;
  // "" while the server has given none.
  virtual std::string clientId() const = 0;
  virtual void connect(Connected success, Failed error) = 0;
  virtual void sendRequest(const BackendRequest& request) = 0;
  virtual void cancelRequest(uint32_t id) = 0;
  // Only if it hasn't left: the server may have heard of any other.
  virtual void cancelWaiting(uint32_t) {}

 private:
  BackendDelegate* _delegate = nullptr;
};

}  // namespace gs
