/*
 * Keeps a date as one count of milliseconds and works out its fields anew whenever they are asked
 * for. Fields become a count through daysTo, and split goes the other way by guessing a year and a
 * month and correcting them with daysTo. Every way of building or changing a date ends in the
 * constructor that clamps the count.
 */
#include "gs/quests/recurrence/CalendarDate.h"

#include <algorithm>
#include <cstdio>
#include <string>

namespace gs::recurrence {
namespace {

// Nobody plans further.
constexpr int64_t LAST_YEAR = 100000;

// Rounds down where plain division rounds towards zero: -1 by 12 gives -1, so month -1 falls into
// the year before. The divisor has to be positive.
int64_t floorDiv(int64_t number, int64_t by) {
  return number / by - (number % by < 0 ? 1 : 0);
}

// Days since 1970. Years begin with March here, so that the leap day comes last.
int64_t daysTo(int64_t year, int64_t month) {
  year = std::clamp(year + floorDiv(month, 12), -LAST_YEAR, LAST_YEAR);
  month -= floorDiv(month, 12) * 12;
  if (month < 2) --year;
  const int64_t fromMarch = (month + 10) % 12;
  // The months from March on repeat lengths of 31, 30, 31, 30, 31, together 153 days; April, with
  // fromMarch 1, starts after 155 / 5 = 31 days.
  return 365 * year + floorDiv(year, 4) - floorDiv(year, 100) + floorDiv(year, 400) +
         (153 * fromMarch + 2) / 5 - 719468;
}

}  // namespace

CalendarDate::CalendarDate(int64_t milliseconds)
    : _milliseconds(
          std::clamp(milliseconds, daysTo(-LAST_YEAR, 0) * DAY, daysTo(LAST_YEAR, 0) * DAY - SECOND)) {}

CalendarDate::CalendarDate(int64_t year, int64_t month, int64_t day, int64_t hours, int64_t minutes,
                           int64_t seconds)
    : CalendarDate((daysTo(year, month) + day - 1) * DAY + hours * HOUR + minutes * MINUTE +
                   seconds * SECOND) {}

std::optional<CalendarDate> CalendarDate::read(std::string_view text) {
  int year = 0, month = 0, day = 0, hours = 0, minutes = 0, seconds = 0, end = 0;
  const int found = std::sscanf(std::string(text).c_str(), "%4d/%2d/%2d %2d:%2d:%2d%n", &year, &month, &day,
                                &hours, &minutes, &seconds, &end);
  // The end is compared as well, so text after the seconds makes the date unreadable.
  if (found != 6 || static_cast<size_t>(end) != text.size()) return std::nullopt;
  return CalendarDate(year, month - 1, day, hours, minutes, seconds);
}

CalendarDate::Day CalendarDate::split() const {
  const int64_t days = floorDiv(_milliseconds, DAY);
  // The average year is close enough to be wrong by one at most.
  int64_t year = 1970 + floorDiv(days * 400, 146097);
  while (daysTo(year, 0) > days) --year;
  while (daysTo(year + 1, 0) <= days) ++year;
  // Dividing by 31 falls short by one month at most: 59 days into a common year gives 1, and the
  // next line moves it on to March.
  int month = static_cast<int>((days - daysTo(year, 0)) / 31);
  if (month < 11 && daysTo(year, month + 1) <= days) ++month;
  return {static_cast<int>(year), month, static_cast<int>(days - daysTo(year, month)) + 1};
}

int CalendarDate::weekday() const {
  // Day 0, the 1st of January 1970, was a Thursday, hence the 4.
  const int64_t days = floorDiv(_milliseconds, DAY) + 4;
  return static_cast<int>(days - floorDiv(days, 7) * 7);
}

void CalendarDate::setDay(int64_t year, int64_t month, int64_t day) {
  *this = CalendarDate(CalendarDate(year, month, day)._milliseconds + timeOfDay());
}

}  // namespace gs::recurrence
