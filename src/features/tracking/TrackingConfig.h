#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// How the analysts know the game and the device that it runs on.
struct TrackingConfig {
  static constexpr std::string_view IOS_PLATFORM = "ios", ANDROID_PLATFORM = "android",
                                    AMAZON_PLATFORM = "amazon";
  // The web, and every build that comes from none of the three stores.
  static constexpr std::string_view FACEBOOK_PLATFORM = "facebook";

  // The game's numbers at the analysts' service; each deployment has its own.
  static inline std::string ANALYTICS_IOS_KEY = "1001", ANALYTICS_ANDROID_KEY = "1002",
                            ANALYTICS_FACEBOOK_KEY = "1003", ANALYTICS_AMAZON_KEY = "1004";

  static std::string_view currentPlatform();
  static const std::string& appId();
  // Of the device, read anew each time. `system` is its own name and version.
  static rt::Value initData(const std::string& system);
};

}  // namespace match
