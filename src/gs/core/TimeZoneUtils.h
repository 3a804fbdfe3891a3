#pragma once

#include <string>

namespace gs {

// Names the device's time zone the way the server knows zones.
struct TimeZoneUtils {
  static std::string getTimeZone();
  // Compares today's offset with those of a winter and a summer day, in either hemisphere.
  static bool isObservingDTS();
  // Local time minus universal time.
  static double getTimeZoneOffsetMs();

  // "EST" where the zone has a short name, else "GMT+0530".
  static std::string name(int offsetMinutes, bool observesDaylightSaving);
};

}  // namespace gs
