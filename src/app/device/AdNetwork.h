#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// What the player has said to being tracked.
struct TrackingStatus {
  static constexpr int AUTHORIZED = 3, DENIED = 2, RESTRICTED = 1, NOT_DETERMINED = 0, UNSUPPORTED = -1;
  // Phones that can't ask say -2.
  explicit TrackingStatus(int code) : code(code == -2 ? UNSUPPORTED : code) {}
  const int code;
};

// What the phone answers about ads that brought the player, for the analysts and for the log.
class AdNetworkEvent {
 public:
  explicit AdNetworkEvent(std::string id, bool mayTrack) : id(std::move(id)), _mayTrack(mayTrack) {}
  // Null when it may not be tracked.
  rt::Value analyticsParams() const { return _mayTrack ? _params : rt::Value(nullptr); }

  std::string id, logInfo, logError;

 protected:
  void addParameter(std::string_view key, rt::Value value) {
    if (_mayTrack) _params.set(key, std::move(value));
  }

 private:
  bool _mayTrack;
  rt::Value _params = rt::Value::object();
};

struct AdNetworkATTEvent : AdNetworkEvent {
  AdNetworkATTEvent(int status, const rt::Value& advertisingId);
};
// `response` is the phone's: "code", "logInfo", "logError".
struct AdNetworkSKEvent : AdNetworkEvent {
  AdNetworkSKEvent(std::string_view calledMethod, const rt::Value& response);
};
struct RegisterForAttributionEvent : AdNetworkSKEvent {
  explicit RegisterForAttributionEvent(const rt::Value& response)
      : AdNetworkSKEvent("registerAppForAdNetworkAttribution", response) {}
};
struct UpdateConversionScoreEvent : AdNetworkSKEvent {
  explicit UpdateConversionScoreEvent(const rt::Value& response);
};

}  // namespace match
