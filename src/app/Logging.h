#pragma once

#include <initializer_list>
#include <source_location>

#include "gs/core/Logger.h"
#include "runtime/core/Log.h"

namespace match {

// The game's word in the log. `trace` is for whoever looks for a fault at their desk; `logToKibana` is for
// what should not happen, and reaches the server's logs as well once the services run.
struct Logging {
  static const gs::Logger& logger();

  template <class... Parts>
  static void trace(const Parts&... parts) {
    rt::logDebug(parts...);
  }
  // One line of all values, with the place of the call in front. The values may end in "mVerbose" and a
  // switch: when that is off, nothing is logged.
  static void logToKibana(std::initializer_list<rt::Value> values,
                          std::source_location place = std::source_location::current());
};

}  // namespace match
