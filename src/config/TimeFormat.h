#pragma once

#include <cstdint>
#include <string>

#include "runtime/core/Clock.h"

namespace match {

// Points in time as whole seconds since 1970, which is how progress and events are saved, and durations as
// players read them. Durations are in seconds.
struct TimeFormat {
  // The least unit of a clock text.
  enum Level { SECONDS, MINUTES, HOURS };
  static constexpr int MIN_IN_SECOND = 60, HOUR_IN_SECOND = 3600, SECOND_IN_A_DAY = 86400;
  static constexpr int MILLI_IN_SECOND = 1000, MILLI_IN_A_DAY = 86400000;

  static int64_t timestamp(const rt::Clock& clock) { return timestamp(clock.epochMilliseconds()); }
  static int64_t timestamp(int64_t epochMilliseconds) { return epochMilliseconds / MILLI_IN_SECOND; }

  // "1:02:05", by minutes "2:05". From ten hours on without seconds unless they are always shown; with `sum`
  // the largest unit takes in all above it.
  static std::string formatTime(double duration, Level level = HOURS, bool sum = false,
                                bool alwaysSeconds = false);
  // "12 min": one unit, all others dropped.
  static std::string formatTimeShowOnly(double duration, Level level = HOURS);
  static int getTimeInDays(double duration);
  // "01:02:03:04"
  static std::string formatTimeDays(double duration);
  // "2 d 5 h", the two largest units.
  static std::string formatTimeDaysShort(double duration);
  // "3 d", on the last day "5:12:07".
  static std::string formatTimeDaysAndHoursMinAndSeconds(double duration);

  // "2026-12-24-9-5-0"
  static std::string getUTCTimeString(int64_t epochMilliseconds);
  static std::string getTimeString(int64_t epochMilliseconds);
};

}  // namespace match
