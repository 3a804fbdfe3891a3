/*
 * Checks the calendar arithmetic behind recurring events. A rule in JSON becomes a
 * RecurrencePattern, getDates() lists its dates, and inRecurrence() tells whether a moment falls
 * into a window of a given duration that opens at one of those dates by the clocks of a zone. The
 * dates themselves have no zone; it comes into play when windows are compared with universal time.
 * Most checks are tables, so a new case is usually a new row.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "gs/core/Format.h"
#include "gs/quests/recurrence/Recurrence.h"
#include "gs/quests/recurrence/TimeZoneUtils.h"
#include "runtime/core/Json.h"

namespace gs::recurrence {
namespace {

// "2020/01/31 10", and the minutes where there are any.
std::string datesOf(const std::string& rule) {
  std::string text;
  for (const CalendarDate& date : Recurrence::getDates(RecurrencePattern(rt::parseJson(rule)))) {
    // month() counts from 0, so January needs the 1 added.
    text += sprintf("%s%d/%02d/%02d %02d", text.empty() ? "" : ", ", date.year(), date.month() + 1,
                    date.day(), date.hours());
  }
  return text;
}

TEST(Recurrence, FindsTheDatesOfARule) {
  // Some rows worth knowing before a change: "until" is inclusive, and the earlier of "until" and
  // "count" ends the list. Monthly from January 31st runs over into March 2nd, as February 2020
  // has 29 days, and goes on from the 2nd. byMonthDay -31 exists only in months of 31 days, hence
  // January, March and May. bySetPos picks from the dates of one period: -1 among Mondays and
  // Fridays gives Friday, January 31st, but Monday, March 30th. A position named twice yields its
  // date twice, and both count.
  const struct {
    const char *rule, *dates;
  } cases[] = {
      {R"("freq": "daily", "count": 3)", "2020/01/01 10, 2020/01/02 10, 2020/01/03 10"},
      {R"("freq": "DAILY", "count": 10, "until": "2020/01/02 10:00:00")", "2020/01/01 10, 2020/01/02 10"},
      {R"("freq": "DAILY", "until": "2019/12/31 10:00:00")", ""},
      {R"("freq": "WEEKLY", "byDay": ["MO", "WE"], "count": 4)",
       "2020/01/01 10, 2020/01/06 10, 2020/01/08 10, 2020/01/13 10"},
      {R"("freq": "WEEKLY", "byDay": ["SU", "MO"], "wkst": "SU", "count": 3)",
       "2020/01/05 10, 2020/01/06 10, 2020/01/12 10"},
      {R"("freq": "WEEKLY", "byHour": [9, 18], "count": 3)", "2020/01/01 18, 2020/01/08 09, 2020/01/08 18"},
      {R"("freq": "WEEKLY", "interval": 2, "count": 3)", "2020/01/01 10, 2020/01/15 10, 2020/01/29 10"},
      {R"("freq": "WEEKLY", "byDay": ["2MO", "1TU"], "count": 2)", "2020/01/07 10, 2020/01/14 10"},
      {R"("freq": "MONTHLY", "byDay": ["-1FR"], "count": 3)", "2020/01/31 10, 2020/02/28 10, 2020/03/27 10"},
      {R"("freq": "MONTHLY", "byMonthDay": [-1], "count": 3)", "2020/01/31 10, 2020/02/28 10, 2020/03/31 10"},
      {R"("freq": "MONTHLY", "byMonthDay": [-31], "count": 3)",
       "2020/01/01 10, 2020/03/01 10, 2020/05/01 10"},
      {R"("freq": "MONTHLY", "byDay": ["MO", "FR"], "bySetPos": [-1], "count": 3)",
       "2020/01/31 10, 2020/02/28 10, 2020/03/30 10"},
      {R"("freq": "MONTHLY", "byDay": ["MO"], "bySetPos": [1, 1], "count": 3)",
       "2020/01/06 10, 2020/01/06 10, 2020/02/03 10"},
      {R"("freq": "MONTHLY", "byMonthDay": [1, 2, 3, 4, 5, 6, 7], "byDay": ["MO"], "count": 2)",
       "2020/01/06 10, 2020/02/03 10"},
      {R"("freq": "MONTHLY", "count": 3, "start": "2020/01/31 10:00:00")",
       "2020/01/31 10, 2020/03/02 10, 2020/04/02 10"},
      {R"("freq": "DAILY", "byMonth": [6], "count": 5, "start": "2020/01/30 10:00:00")",
       "2020/06/01 10, 2020/06/02 10, 2020/06/03 10, 2020/06/30 10, 2020/06/30 10"},
      {R"("freq": "YEARLY", "count": 2, "start": "2020/02/29 10:00:00")", "2020/02/29 10, 2021/03/01 10"},
      {R"("freq": "YEARLY", "byMonth": [2, 3], "count": 2, "start": "2020/01/31 10:00:00")",
       "2020/02/28 10, 2020/03/28 10"},
      {R"("freq": "YEARLY", "byYearDay": [100, -1], "count": 3)",
       "2020/04/09 10, 2020/12/31 10, 2021/04/10 10"},
      {R"("freq": "YEARLY", "byYearDay": [366, 1], "count": 3, "start": "2021/01/01 10:00:00")",
       "2022/01/01 10, 2022/01/01 10, 2023/01/01 10"},
      {R"("freq": "YEARLY", "byWeekNo": [-1], "count": 3)", "2020/12/30 10, 2021/12/31 10, 2022/12/31 10"},
      {R"("freq": "YEARLY", "byWeekNo": [10], "byDay": ["MO"], "count": 3)",
       "2020/03/02 10, 2021/03/01 10, 2022/02/28 10"},
      {R"("freq": "YEARLY", "byDay": ["53MO", "-1MO"], "count": 2)", "2020/12/28 10, 2021/12/27 10"},
      {R"("freq": "yearly", "byMonth": [3], "byDay": ["2SU"], "count": 1, "start": "2021/03/01 02:00:00")",
       "2021/03/14 02"},
      // What never comes ends, too.
      {R"("freq": "HOURLY", "byDay": ["MO"], "count": 5)", ""},
      {R"("freq": "YEARLY", "byMonth": [2], "byMonthDay": [30], "count": 1)", ""},
      // Wrong entries are left out, wrong rules have no dates.
      {R"("freq": "MONTHLY", "byMonthDay": [0, 2.5, 32, "1", 2], "byDay": ["mo", 7, "TH"], "count": 1)",
       "2020/01/02 10"},
      {R"("freq": "FORTNIGHTLY", "count": 1)", ""},
      {R"("freq": "DAILY")", ""},
      {R"("freq": "DAILY", "count": -5)", ""},
      {R"("freq": "DAILY", "count": "2")", ""},
      {R"("freq": "DAILY", "count": 1, "start": "soon")", ""},
      {R"("freq": "DAILY", "count": 1, "byDay": "MO")", ""},
      // Far beyond all that anybody plans.
      {R"("freq": "DAILY", "interval": 2000000000, "byMonth": [1], "until": "2021/01/01 10:00:00")",
       "2020/01/01 10"},
  };
  for (const auto& each : cases) {
    const std::string rule = each.rule;
    // Rules without a start of their own begin on 2020/01/01 at 10:00, a Wednesday. That is why a
    // weekly rule for MO and WE begins with the 1st and reaches its first Monday on the 6th.
    const char* start = rule.find("\"start\"") == rule.npos ? R"(, "start": "2020/01/01 10:00:00")" : "";
    EXPECT_EQ(datesOf('{' + rule + start + '}'), each.dates) << rule;
  }
  // One date per second over seventy years would be more than two billion, so the evaluator must
  // stop at its limit instead of filling the memory.
  const rt::Value endless = rt::parseJson(
      R"({"freq": "SECONDLY", "start": "2020/01/01 00:00:00", "until": "2090/01/01 00:00:00"})");
  EXPECT_EQ(Recurrence::getDates(RecurrencePattern(endless)).size(), RecurrenceEvaluator::MOST_DATES);
}

double at(const char* date) {
  // Reads the text as universal time. The result is dereferenced unchecked, so the text has to be
  // a valid date.
  return static_cast<double>(CalendarDate::read(date)->universal());
}

TEST(Recurrence, OpensWindowsByTheClocksOfAZone) {
  // begin and end are in universal time. 10:00 in Los Angeles is 17:00 in July but 18:00 in
  // January, and Kathmandu is 5:45 ahead, which gives 04:15. An unknown zone counts as UTC.
  // Durations are read from the right, starting with seconds: "90" is a minute and a half, "5h"
  // five seconds, "a:b" nothing. A month from January 31st runs over into March 3rd.
  const struct {
    const char *date, *zone, *duration, *begin, *end;
  } cases[] = {
      {"2021/07/01 10:00:00", "America/Los_Angeles", "1:00:00", "2021/07/01 17:00:00", "2021/07/01 18:00:00"},
      {"2021/01/15 10:00:00", "America/Los_Angeles", "1:00:00", "2021/01/15 18:00:00", "2021/01/15 19:00:00"},
      {"2021/07/01 10:00:00", "Asia/Kathmandu", "90", "2021/07/01 04:15:00", "2021/07/01 04:16:30"},
      {"2021/07/01 10:00:00", "Mars/Olympus", "5h", "2021/07/01 10:00:00", "2021/07/01 10:00:05"},
      {"2021/01/31 20:00:00", "UTC", "0:1:0:0:0:0", "2021/01/31 20:00:00", "2021/03/03 20:00:00"},
      {"2021/07/01 10:00:00", "UTC", "a:b", "2021/07/01 10:00:00", "2021/07/01 10:00:00"},
  };
  const char* zone = std::getenv("TZ");
  // Copied at once, because setenv() may invalidate what getenv() returned. The pointer itself
  // serves later just to tell whether TZ was set.
  const std::string before = zone ? zone : "";
  // Wherever the player is.
  for (const char* here : {"UTC", "Asia/Tokyo"}) {
    setenv("TZ", here, 1);
    // Makes the C library take up the changed TZ before any date is computed.
    tzset();
    for (const auto& each : cases) {
      const auto isInside = [&](double time) {
        return Recurrence::inRecurrence(time, {*CalendarDate::read(each.date)}, each.zone,
                                        Duration(each.duration));
      };
      EXPECT_FALSE(isInside(at(each.begin) - 1)) << each.date << each.zone;
      // Both ends belong to the window, so one of no length still contains its single moment.
      EXPECT_TRUE(isInside(at(each.begin)) && isInside(at(each.end))) << each.date << each.zone;
      EXPECT_FALSE(isInside(at(each.end) + 1)) << each.date << each.zone;
    }
  }
  // Puts back the former zone, or its absence, so that tests that run later in this process don't
  // depend on this one.
  zone ? setenv("TZ", before.c_str(), 1) : unsetenv("TZ");
  tzset();
  // Without dates there is no window to be in.
  EXPECT_FALSE(Recurrence::inRecurrence(0, {}, "UTC", {}));

  const struct {
    const char *zone, *date;
    bool isSummer;
  } times[] = {{"America/Los_Angeles", "2021/03/14 08:59:00", false},
               {"America/Los_Angeles", "2021/03/14 09:00:00", true},
               {"America/Los_Angeles", "2021/11/07 09:59:00", true},
               {"America/Los_Angeles", "2021/11/07 10:00:00", false},
               {"Europe/London", "2021/03/20 00:00:00", true},
               {"Australia/Sydney", "2021/03/13 23:59:00", false},
               {"Australia/Sydney", "2021/03/14 00:00:00", true},
               {"Australia/Sydney", "2021/11/07 00:00:00", false}};
  // find() is dereferenced unchecked here, so a row may name only zones it knows, unlike in the
  // table above, where inRecurrence() copes with an unknown one.
  for (const auto& each : times)
    EXPECT_EQ(TimeZoneUtils::isObservingDTS(*CalendarDate::read(each.date), *TimeZoneUtils::find(each.zone)),
              each.isSummer)
        << each.zone << each.date;
}

}  // namespace
}  // namespace gs::recurrence
