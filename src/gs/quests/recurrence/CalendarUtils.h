#pragma once

#include "gs/quests/recurrence/CalendarDate.h"

namespace gs::recurrence {

// What rules need to know of calendars. Dates are changed in place; a std::invalid_argument tells of a number
// that no calendar has. February has 28 days here, in every year.
struct CalendarUtils {
  static constexpr int MAX_WEEKS_PER_YEAR = 53, DAYS_PER_WEEK = 7, HOURS_PER_DAY = 24;
  static constexpr int MAX_DAYS_PER_YEAR = 366, MAX_DAYS_PER_MONTH = 31;
  static constexpr int MONTHDAYS[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};

  static bool isLeapYear(int year) { return year % 400 == 0 || (year % 4 == 0 && year % 100 != 0); }
  // Week 1 is the one with the 1st of January.
  static int weekOfYear(const CalendarDate& date, int weekStart);
  static void setWeekNo(CalendarDate& date, int weekNo, int weekStart);
  static void setMonth(CalendarDate& date, int month);
  static void setYearDay(CalendarDate& date, int yearDay) { date.setDay(date.year(), 0, yearDay); }
  // Numbers below 0 count from the end; that of a week from the end of the year before, where the date goes
  // too.
  static int getAbsWeekNo(CalendarDate& date, int weekNo);
  static int getAbsYearDay(const CalendarDate& date, int yearDay);
  static int getAbsMonthDay(const CalendarDate& date, int monthDay);
  // To the nearest such day of the week before it, or after it; the date itself may be one.
  static void backTo(CalendarDate& date, int weekday);
  static void forthTo(CalendarDate& date, int weekday);
};

}  // namespace gs::recurrence
