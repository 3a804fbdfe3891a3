/*
 * Moves dates by weeks and weekdays, and turns numbers counted from the end of a year or month
 * into ones counted from its start. Week numbers rest on backTo and forthTo, which find where a
 * week begins for the given first weekday. The getAbs methods check the range before they convert.
 */
#include "gs/quests/recurrence/CalendarUtils.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <string>

namespace gs::recurrence {
namespace {

constexpr int64_t WEEK = 7 * CalendarDate::DAY;

// Zero is refused because counting starts at 1 from the front and at -1 from the back.
void require(const char* what, int number, int most) {
  if (number == 0 || std::abs(number) > most)
    throw std::invalid_argument(what + std::to_string(number) + " is an invalid argument");
}

}  // namespace

void CalendarUtils::backTo(CalendarDate& date, int weekday) {
  // Adding 7 keeps the remainder from going negative: from Sunday back to Monday is (0 - 1 + 7) %
  // 7 = 6 days.
  date.add(-((date.weekday() - weekday + 7) % 7) * CalendarDate::DAY);
}

void CalendarUtils::forthTo(CalendarDate& date, int weekday) {
  date.add((weekday - date.weekday() + 7) % 7 * CalendarDate::DAY);
}

int CalendarUtils::weekOfYear(const CalendarDate& date, int weekStart) {
  // The last days of December share their week with the 1st of January, unless a week begins in between.
  CalendarDate next = date;
  next.add(CalendarDate::DAY);
  forthTo(next, weekStart);
  const bool isPastNewYear = next.year() > date.year() && (next.month() > 0 || next.day() > 1);
  if (date.month() == 11 && isPastNewYear) return 1;
  CalendarDate first(date.year(), 0, 1);
  backTo(first, weekStart);
  // With weeks from Sunday, 2020 counts from the 29th of December 2019, so the 5th of January is
  // in week 2.
  return static_cast<int>((date.universal() - first.universal()) / WEEK) + 1;
}

void CalendarUtils::setWeekNo(CalendarDate& date, int weekNo, int weekStart) {
  date.add((weekNo - weekOfYear(date, weekStart)) * WEEK);
}

void CalendarUtils::setMonth(CalendarDate& date, int month) {
  // Without the cap the 31st would carry over into the month after a shorter one. The month is an
  // index here and has to be within 0 to 11.
  date.setDay(date.year(), month, std::min(date.day(), MONTHDAYS[month]));
}

int CalendarUtils::getAbsWeekNo(CalendarDate& date, int weekNo) {
  require("Week Number ", weekNo, MAX_WEEKS_PER_YEAR);
  if (weekNo > 0) return weekNo;
  date.setYear(date.year() - 1);
  // -1 becomes week 53, -2 week 52.
  return MAX_WEEKS_PER_YEAR + weekNo + 1;
}

int CalendarUtils::getAbsYearDay(const CalendarDate& date, int yearDay) {
  require("Year day ", yearDay, MAX_DAYS_PER_YEAR);
  return yearDay > 0 ? yearDay : (isLeapYear(date.year()) ? 366 : 365) + yearDay + 1;
}

int CalendarUtils::getAbsMonthDay(const CalendarDate& date, int monthDay) {
  require("Month day ", monthDay, MAX_DAYS_PER_MONTH);
  return monthDay > 0 ? monthDay : MONTHDAYS[date.month()] + monthDay + 1;
}

}  // namespace gs::recurrence
