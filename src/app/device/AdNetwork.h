#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// Event of OrvoMobile: the window for sharing has closed. The data are the "activityType" that the player
// chose and the "shareStatus".
struct NativeShareCompletedEvent {
  static constexpr std::string_view ON_FINISHED = "ON_NATIVE_SHARE_FINISHED";
  static constexpr int RESULT_COMPLETED = 1, RESULT_NOT_COMPLETED = 0, RESULT_UNKNOWN = -1;
};

// Where players can't share to, if the game says so.
struct NativeShareBlacklist {
  using Name = std::string_view;
  static constexpr Name FACEBOOK = "facebook", TWITTER = "twitter", SINA_WEIBO = "sina_weibo",
                        TENCENT_WEIBO = "tencent_weibo", FLICKR = "flickr", VIMEO = "vimeo",
                        MESSAGING = "messaging", EMAIL = "email", BLUETOOTH = "bluetooth",
                        COPY_TO_CLIPBOARD = "clipboard", SAVE_TO_CAMERA_ROLL = "camera",
                        ASSIGN_TO_CONTACT = "contact", PRINT = "print";
};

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
