#pragma once

#include <string>

namespace gs {

// Names the device's time zone the way the server knows zones.
struct TimeZoneUtils {
  static std::string getTimeZone();
  // Whether the offset is August's and not February's: summer in the north, and winter in the south.
  static bool isObservingDTS();
  // Local time minus universal time.
  static double getTimeZoneOffsetMs();

  // "EST" where the zone has a short name, else "GMT+0530".
  static std::string name(int offsetMinutes, bool observesDaylightSaving);
};

}  // namespace gs
