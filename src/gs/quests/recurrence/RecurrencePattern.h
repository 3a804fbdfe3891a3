#pragma once

#include <vector>

#include "gs/core/Logger.h"
#include "gs/quests/recurrence/Duration.h"
#include "gs/quests/recurrence/WeekDay.h"

namespace gs::recurrence {

// A rule for when something happens again and again, as the server's settings have it:
//
//   {"start": "2021/03/01 10:00:00", "freq": "WEEKLY", "byDay": ["SA", "SU"], "count": 10, "duration":
//   "4:00:00"}
//
// It reads like the rules of calendar files, but for a "count" or "until" that must be there. Whatever is
// wrong is told to the log; a rule that makes no sense isn't valid.
class RecurrencePattern {
 public:
  using Numbers = std::vector<int>;

  explicit RecurrencePattern(const rt::Value& rule);

  bool isValid() const { return _valid; }
  const CalendarDate& getStart() const { return _start; }
  const std::optional<CalendarDate>& getUntil() const { return _until; }
  const std::string& getFreq() const { return _freq; }
  // Below 1 there is none.
  int getInterval() const { return _interval; }
  int getCount() const { return _count; }
  const std::optional<Duration>& getDuration() const { return _duration; }
  const std::string& getWeekStartDay() const { return _weekStartDay; }

  const std::vector<WeekDay>& getDayList() const { return _byDay; }
  const Numbers& getMonthList() const { return _byMonth; }
  const Numbers& getHourList() const { return _byHour; }
  const Numbers& getMinuteList() const { return _byMinute; }
  const Numbers& getSecondList() const { return _bySecond; }
  const Numbers& getSetPosList() const { return _bySetPos; }
  const Numbers& getWeekNoList() const { return _byWeekNo; }
  const Numbers& getMonthDayList() const { return _byMonthDay; }
  const Numbers& getYearDayList() const { return _byYearDay; }

 private:
  // What is wrong with the rule as a whole; "" for nothing.
  static std::string faultOf(const rt::Value& rule);
  std::optional<CalendarDate> readDate(const rt::Value& text);
  void readDays(const rt::Value& days);
  Numbers getValidNumericArray(const rt::Value& rule, const char* key, int least, int most, bool isSigned);

  bool _valid = false;
  CalendarDate _start{1970, 0, 1};
  std::optional<CalendarDate> _until;
  std::string _freq, _weekStartDay;
  int _interval = -1, _count = -1;
  std::optional<Duration> _duration;
  std::vector<WeekDay> _byDay;
  Numbers _byMonth, _byHour, _byMinute, _bySecond, _bySetPos, _byWeekNo, _byMonthDay, _byYearDay;
  Logger _logger{"com.orvo.gs.quests.recurrence.RecurrencePattern"};
};

}  // namespace gs::recurrence
