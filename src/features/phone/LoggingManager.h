#pragma once

#include "app/Logging.h"
#include "app/device/AdNetwork.h"

namespace match {

struct LoggingManager {
  // What the phone has said about ads that brought the player.
  static void logAdNetworkEvent(const AdNetworkEvent& event) {
    if (!event.logInfo.empty()) Logging::logger().info(event.logInfo);
    if (!event.logError.empty()) Logging::logger().error(event.logError);
  }
};

}  // namespace match
