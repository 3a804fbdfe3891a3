#include "gs/quests/recurrence/Recurrence.h"

#include <algorithm>
#include <ctime>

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

// Months and days are those of the device's calendar: a day there can have 23 hours.
CalendarDate addDuration(const CalendarDate& start, const Duration& duration) {
  const std::time_t moment = start.universal() / CalendarDate::SECOND;
  std::tm here{};
  localtime_r(&moment, &here);
  const CalendarDate end(
      int64_t{here.tm_year} + 1900 + duration.getYear(), int64_t{here.tm_mon} + duration.getMonth(),
      int64_t{here.tm_mday} + duration.getDay(), int64_t{here.tm_hour} + duration.getHour(),
      int64_t{here.tm_min} + duration.getMinute(), int64_t{here.tm_sec} + duration.getSecond());
  std::tm there{};
  there.tm_year = end.year() - 1900;
  there.tm_mon = end.month();
  there.tm_mday = end.day();
  there.tm_sec = static_cast<int>((end.universal() % CalendarDate::DAY + CalendarDate::DAY) %
                                  CalendarDate::DAY / CalendarDate::SECOND);
  there.tm_isdst = -1;
  return CalendarDate::atUniversal(std::mktime(&there) * CalendarDate::SECOND);
}

}  // namespace

bool Recurrence::inRecurrence(double now, const RecurrenceEvaluator::Dates& dates, std::string_view timezone,
                              const std::optional<Duration>& duration) {
  const CalendarDate moment = CalendarDate::atUniversal(static_cast<int64_t>(now));
  const TimeZoneUtils::Zone* zone = TimeZoneUtils::find(timezone);
  return std::ranges::any_of(dates, [&](const CalendarDate& date) {
    const CalendarDate start = startIn(zone, date);
    return start <= moment && moment <= (duration ? addDuration(start, *duration) : start);
  });
}

}  // namespace gs::recurrence
