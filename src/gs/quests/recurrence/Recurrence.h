#pragma once

#include "gs/quests/recurrence/RecurrenceEvaluator.h"

namespace gs::recurrence {

// Things that happen again and again at certain times.
struct Recurrence {
  static constexpr std::string_view SECONDLY = "SECONDLY", MINUTELY = "MINUTELY", HOURLY = "HOURLY",
                                    DAILY = "DAILY", WEEKLY = "WEEKLY", MONTHLY = "MONTHLY",
                                    YEARLY = "YEARLY";
  static constexpr std::string_view FREQUENCIES[] = {SECONDLY, MINUTELY, HOURLY, DAILY,
                                                     WEEKLY,   MONTHLY,  YEARLY};

  // On whichever clock: the rule knows of no place.
  static RecurrenceEvaluator::Dates getDates(const RecurrencePattern& pattern) {
    return RecurrenceEvaluator().getDates(pattern);
  }
  // Whether one of those dates has begun by a clock in that zone, and isn't over yet. `now` is the device's
  // own time; clocks in unknown zones show universal time, and without a duration it lasts for a moment.
  static bool inRecurrence(double now, const RecurrenceEvaluator::Dates& dates, std::string_view timezone,
                           const std::optional<Duration>& duration);
};

}  // namespace gs::recurrence
