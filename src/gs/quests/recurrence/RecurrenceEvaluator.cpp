/*
 * Moves a cursor from the start of a rule through time and gathers the dates it yields, sorted.
 * For each place of the cursor getCandidates starts with that one date, lets the month, week, year
 * day, month day, weekday and time lists work on it in that order, then lets set positions choose
 * among the results. getDates keeps those between start and until, and increment moves the cursor
 * on by frequency and interval. The helpers read the pattern and the week start that getDates
 * stores first, so they can't be called before it.
 */
#include "gs/quests/recurrence/RecurrenceEvaluator.h"

#include <algorithm>
#include <stdexcept>

#include "gs/quests/recurrence/CalendarUtils.h"
#include "gs/quests/recurrence/Recurrence.h"

namespace gs::recurrence {
namespace {

using Dates = RecurrenceEvaluator::Dates;
using Numbers = RecurrencePattern::Numbers;

// Looked at in all: most of them may lie before the start.
constexpr size_t MOST_CANDIDATES = 1000000;
// Counted as in WeekDay, where Sunday is 0.
constexpr int MONDAY = 1;

// Each date once for each number. `change` goes on from where the number before has left the date, and tells
// whether there is such a date.
template <class Change>
void vary(Dates& dates, const Numbers& numbers, const Change& change) {
  // A rule without this list leaves the dates as they are; going on would leave none.
  if (numbers.empty()) return;
  Dates variants;
  // One date with hours 10 and 14 becomes two. Once MOST_DATES variants are there, `change` is no
  // longer called, so what is missing then is the last in the order of the lists, not the latest
  // in time.
  for (CalendarDate date : dates)
    for (const int number : numbers)
      if (variants.size() < RecurrenceEvaluator::MOST_DATES && change(date, number)) variants.push_back(date);
  dates = std::move(variants);
}

// The so manieth, counted from the end where that is below 0.
void pick(const Dates& from, int position, Dates& into) {
  const int count = static_cast<int>(from.size());
  // Of five dates, position 1 gives index 0, -1 gives 4, and -6 gives -1, which picks nothing.
  const int index = position > 0 ? position - 1 : count + position;
  if (position != 0 && index >= 0 && index < count) into.push_back(from[static_cast<size_t>(index)]);
}

int weekStartOf(const std::string& day) {
  // RecurrencePattern only warns of a bad week start and keeps its text, so it can still arrive
  // here.
  try {
    return day.empty() ? MONDAY : WeekDay::getCalendarDay(WeekDay(day));
  } catch (const std::invalid_argument&) {
    return MONDAY;
  }
}

}  // namespace

Dates RecurrenceEvaluator::getDates(const RecurrencePattern& pattern) {
  if (!pattern.isValid()) return {};
  // The pointer is good for as long as the caller's pattern lives; each call with a valid pattern
  // sets it anew.
  _pattern = &pattern;
  _calendarWeekStartDay = weekStartOf(pattern.getWeekStartDay());
  // A count of 0 or below sets no limit; then `until` or the limits in the loop have to end it.
  const size_t most = pattern.getCount() > 0 ? static_cast<size_t>(pattern.getCount()) : SIZE_MAX;
  const std::optional<CalendarDate>& until = pattern.getUntil();
  Dates dates;
  CalendarDate cursor = pattern.getStart();
  // The latest candidate seen, even one that wasn't taken: as soon as it lies after `until`, the
  // loop ends.
  std::optional<CalendarDate> last;
  size_t looked = 0;
  for (int empty = 0; dates.size() < most && (!until || !last || *last <= *until);) {
    if (dates.size() >= MOST_DATES || looked > MOST_CANDIDATES) {
      _logger.warn("A recurrence rule has more dates than anybody needs: the later ones are left out");
      break;
    }
    const Dates candidates = getCandidates(cursor);
    looked += candidates.size();
    // Only places in a row count. A daily rule for Sundays has six empty ones, then a hit sets it
    // back to 0.
    empty = candidates.empty() ? empty + 1 : 0;
    if (empty > maxIncrementCount) break;
    for (const CalendarDate& each : candidates) {
      last = each;
      // Candidates can lie before the start: with a start at 10:00 and byHour 8, the first one is
      // 8:00 of that day.
      const bool isInside = each >= pattern.getStart() && (!until || each <= *until);
      if (isInside && dates.size() < most) dates.push_back(each);
    }
    const CalendarDate before = cursor;
    increment(cursor);
    // A cursor that stands still would bring the same candidates for ever.
    if (cursor == before) break;
  }
  // Places can overlap. A daily rule from 1 March with byMonth 6 and 7 gives 1 June and 1 July,
  // then 2 June and 2 July.
  std::ranges::sort(dates);
  return dates;
}

Dates RecurrenceEvaluator::getCandidates(const CalendarDate& cursor) const {
  Dates dates{cursor};
  vary(dates, _pattern->getMonthList(), [](CalendarDate& date, int month) {
    // Rules count months from 1, dates from 0: 3 becomes 2, which is March.
    CalendarUtils::setMonth(date, month - 1);
    return true;
  });
  vary(dates, _pattern->getWeekNoList(), [this](CalendarDate& date, int weekNo) {
    const int week = CalendarUtils::getAbsWeekNo(date, weekNo);
    CalendarUtils::setWeekNo(date, week, _calendarWeekStartDay);
    return true;
  });
  vary(dates, _pattern->getYearDayList(), [](CalendarDate& date, int yearDay) {
    CalendarUtils::setYearDay(date, CalendarUtils::getAbsYearDay(date, yearDay));
    return true;
  });
  vary(dates, _pattern->getMonthDayList(), [](CalendarDate& date, int monthDay) {
    const int day = CalendarUtils::getAbsMonthDay(date, monthDay);
    // The month list has done its work by now, so this is the length of the final month. A day
    // that it lacks is left out instead of running over into the next month.
    if (day < 1 || day > CalendarUtils::MONTHDAYS[date.month()]) return false;
    date.setDay(day);
    return true;
  });
  // Has to come after the lists above, since it looks for weekdays within the month, week or year
  // they have set.
  getDayVariants(dates);
  vary(dates, _pattern->getHourList(), [](CalendarDate& date, int hour) {
    date.setHours(hour);
    return true;
  });
  vary(dates, _pattern->getMinuteList(), [](CalendarDate& date, int minute) {
    date.setMinutes(minute);
    return true;
  });
  vary(dates, _pattern->getSecondList(), [](CalendarDate& date, int second) {
    date.setSeconds(second);
    return true;
  });
  // Set positions count in order of time, so the dates must be sorted before they are applied.
  std::ranges::sort(dates);
  applySetPosRules(dates);
  // Positions may stand in the rule in any order: -1 before 1 puts the last date first.
  std::ranges::sort(dates);
  return dates;
}

void RecurrenceEvaluator::getDayVariants(Dates& dates) const {
  if (_pattern->getDayList().empty()) return;
  // Where year days or month days have chosen the dates already, weekdays only sift them:
  // byMonthDay 13 with "FR" keeps the Fridays among the 13ths.
  const bool filters = !_pattern->getYearDayList().empty() || !_pattern->getMonthDayList().empty();
  Dates variants;
  for (const CalendarDate& date : dates) {
    for (const WeekDay& day : _pattern->getDayList()) {
      if (!filters) {
        const Dates all = getAbsWeekDays(date, day);
        // Offset 0 takes the whole period, and pick adds nothing for 0, so no date gets in by both
        // ways.
        if (day.getOffset() == 0) variants.insert(variants.end(), all.begin(), all.end());
        pick(all, day.getOffset(), variants);
      } else if (day == WeekDay::getWeekDay(date)) {
        variants.push_back(date);
      }
    }
  }
  dates = std::move(variants);
}

// Those in the date's own day, week, month or year.
Dates RecurrenceEvaluator::getAbsWeekDays(CalendarDate date, const WeekDay& day) const {
  const std::string& freq = _pattern->getFreq();
  const int weekday = WeekDay::getCalendarDay(day);
  if (freq == Recurrence::DAILY) return date.weekday() == weekday ? Dates{date} : Dates{};
  if (freq == Recurrence::WEEKLY || !_pattern->getWeekNoList().empty()) {
    // The week is noted before the date moves to the week's first day and on to the wanted one. If
    // the number has changed by then, the date belongs to another week and is dropped.
    const int week = CalendarUtils::weekOfYear(date, _calendarWeekStartDay);
    CalendarUtils::backTo(date, _calendarWeekStartDay);
    CalendarUtils::forthTo(date, weekday);
    return CalendarUtils::weekOfYear(date, _calendarWeekStartDay) == week ? Dates{date} : Dates{};
  }
  // A month list narrows a yearly rule to the month already set. With byMonth 11 and "4TH", in a
  // year whose 1 November is a Sunday, the Thursdays are 5, 12, 19 and 26, and the offset picks
  // the 26th.
  const bool isMonth = freq == Recurrence::MONTHLY || !_pattern->getMonthList().empty();
  // Hourly, minutely and secondly rules without a week or month list have no period here to search
  // for weekdays.
  if (!isMonth && freq != Recurrence::YEARLY) return {};
  const int year = date.year(), month = isMonth ? date.month() : 0;
  date.setDay(year, month, 1);
  Dates all;
  for (CalendarUtils::forthTo(date, weekday); date.year() == year && (!isMonth || date.month() == month);
       date.add(CalendarUtils::DAYS_PER_WEEK * CalendarDate::DAY))
    all.push_back(date);
  return all;
}

void RecurrenceEvaluator::applySetPosRules(Dates& dates) const {
  if (_pattern->getSetPosList().empty()) return;
  Dates picked;
  for (const int position : _pattern->getSetPosList()) pick(dates, position, picked);
  dates = std::move(picked);
}

void RecurrenceEvaluator::increment(CalendarDate& cursor) const {
  // An interval that isn't set is -1; the step is at least 1, so that the cursor can't stand still
  // or go back.
  const int64_t step = std::max(_pattern->getInterval(), 1);
  const std::string& freq = _pattern->getFreq();
  if (freq == Recurrence::SECONDLY) cursor.add(step * CalendarDate::SECOND);
  if (freq == Recurrence::MINUTELY) cursor.add(step * CalendarDate::MINUTE);
  if (freq == Recurrence::HOURLY) cursor.add(step * CalendarDate::HOUR);
  if (freq == Recurrence::DAILY) cursor.add(step * CalendarDate::DAY);
  if (freq == Recurrence::WEEKLY) cursor.add(step * CalendarUtils::DAYS_PER_WEEK * CalendarDate::DAY);
  // The sum may pass 11, the last month: two on from December is 13.
  if (freq == Recurrence::MONTHLY) cursor.setMonth(cursor.month() + step);
  if (freq == Recurrence::YEARLY) cursor.setYear(cursor.year() + step);
}

}  // namespace gs::recurrence
