#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace gs::recurrence {

// A day and a time as clocks on a wall show them; which wall that is, whoever asks has to know. So no change
// to summer time comes into it. A field that is set beyond its range carries on into the larger ones: the
// 32nd of January is the 1st of February.
class CalendarDate {
 public:
  static constexpr int64_t SECOND = 1000, MINUTE = 60 * SECOND, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

  // Months begin with 0, days with 1.
  CalendarDate(int64_t year, int64_t month, int64_t day, int64_t hours = 0, int64_t minutes = 0,
               int64_t seconds = 0);
  // As if the wall stood where time is universal.
  static CalendarDate atUniversal(int64_t milliseconds) { return CalendarDate(milliseconds); }
  // "2021/03/01 02:00:00"
  static std::optional<CalendarDate> read(std::string_view text);

  int64_t universal() const { return _milliseconds; }
  int year() const { return split().year; }
  int month() const { return split().month; }
  int day() const { return split().day; }
  int hours() const { return static_cast<int>(timeOfDay() / HOUR); }
  // Sunday is 0.
  int weekday() const;

  void setYear(int64_t year) { setDay(year, split().month, split().day); }
  void setMonth(int64_t month) { setDay(split().year, month, split().day); }
  void setDay(int64_t day) { setDay(split().year, split().month, day); }
  void setDay(int64_t year, int64_t month, int64_t day);
  void setHours(int64_t hours) { add((hours - this->hours()) * HOUR); }
  void setMinutes(int64_t minutes) { add(minutes * MINUTE - timeOfDay() % HOUR / MINUTE * MINUTE); }
  void setSeconds(int64_t seconds) { add(seconds * SECOND - timeOfDay() % MINUTE / SECOND * SECOND); }
  void add(int64_t milliseconds) { *this = CalendarDate(_milliseconds + milliseconds); }

  auto operator<=>(const CalendarDate&) const = default;

 private:
  struct Day {
    int year, month, day;
  };
  // Held within the years that anybody plans for.
  explicit CalendarDate(int64_t milliseconds);
  Day split() const;
  int64_t timeOfDay() const { return (_milliseconds % DAY + DAY) % DAY; }

  int64_t _milliseconds;
};

}  // namespace gs::recurrence
