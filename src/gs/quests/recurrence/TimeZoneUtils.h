#pragma once

#include <string_view>

#include "gs/quests/recurrence/CalendarDate.h"

namespace gs::recurrence {

// Clocks elsewhere. All zones change to summer time and back on the same two Sundays here, in March and in
// November.
struct TimeZoneUtils {
  struct Zone {
    std::string_view name;
    // Hours ahead of universal time, also at daylight-saving time.
    double UTCOffset, UTCDSTOffset;
  };

  // By the names that everybody uses, such as "America/New_York"; null for others.
  static const Zone* find(std::string_view name);
  // `date` is universal.
  static bool isObservingDTS(const CalendarDate& date, const Zone& zone);
};

}  // namespace gs::recurrence
