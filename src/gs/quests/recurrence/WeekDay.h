#pragma once

#include <optional>
#include <string>

#include "gs/quests/recurrence/CalendarDate.h"

namespace gs::recurrence {

// A day of the week; with an offset the so manieth one of a period, counted from its end where that is below
// 0.
class WeekDay {
 public:
  static const WeekDay SU, MO, TU, WE, TH, FR, SA;

  // "MO", "2SU", "-1FR"; a std::invalid_argument for what doesn't end in a day.
  explicit WeekDay(std::string_view text, std::optional<int> offset = {});

  const std::string& getDay() const { return _day; }
  int getOffset() const { return _offset; }
  bool operator==(const WeekDay& other) const = default;

  // Sunday is 0; null for what is no day.
  static const WeekDay* getDay(int calendarDay);
  static int getCalendarDay(const WeekDay& day);
  static WeekDay getWeekDay(const CalendarDate& date) { return *getDay(date.weekday()); }

 private:
  std::string _day;
  int _offset = 0;
};

}  // namespace gs::recurrence
