#include "gs/quests/recurrence/Recurrence.h"

#include <algorithm>

#include "gs/quests/recurrence/TimeZoneUtils.h"

namespace gs::recurrence {
namespace {

// When a clock in that zone shows that date, in universal time.
CalendarDate startIn(const TimeZoneUtils::Zone* zone, CalendarDate date) {
  if (!zone) return date;
  const double offset = TimeZoneUtils::isObservingDTS(date, *zone) ? zone->UTCDSTOffset : zone->UTCOffset;
  date.add(-static_cast<int64_t>(offset * CalendarDate::HOUR));
  return date;
}

// In milliseconds. Months are those that follow that date; a day has 24 hours, wherever the player is.
int64_t lengthFrom(const CalendarDate& date, const Duration& duration) {
  CalendarDate end = date;
  end.setDay(int64_t{date.year()} + duration.getYear(), int64_t{date.month()} + duration.getMonth(),
             int64_t{date.day()} + duration.getDay());
  end.add(duration.getHour() * CalendarDate::HOUR + duration.getMinute() * CalendarDate::MINUTE +
          duration.getSecond() * CalendarDate::SECOND);
  return end.universal() - date.universal();
}

}  // namespace

bool Recurrence::inRecurrence(double now, const RecurrenceEvaluator::Dates& dates, std::string_view timezone,
                              const std::optional<Duration>& duration) {
  const CalendarDate moment = CalendarDate::atUniversal(static_cast<int64_t>(now));
  const TimeZoneUtils::Zone* zone = TimeZoneUtils::find(timezone);
  return std::ranges::any_of(dates, [&](const CalendarDate& date) {
    const int64_t since = moment.universal() - startIn(zone, date).universal();
    return since >= 0 && since <= (duration ? lengthFrom(date, *duration) : 0);
  });
}

}  // namespace gs::recurrence
