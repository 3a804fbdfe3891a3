#pragma once

#include "gs/quests/recurrence/RecurrencePattern.h"

namespace gs::recurrence {

// Turns a rule into dates. A cursor goes from the start on, as often as the rule says; at each of its places
// the "by" lists make candidates of it, one list after the other. Not quite as calendar files mean it: a list
// sets its field, whatever the frequency, and what comes twice is there twice.
class RecurrenceEvaluator {
 public:
  using Dates = std::vector<CalendarDate>;
  // Every hour of eleven years. A rule for every second would have more.
  static constexpr size_t MOST_DATES = 100000;

  // In order of time; none for a rule that isn't valid.
  Dates getDates(const RecurrencePattern& pattern);

  // So many places without any candidate end it.
  int maxIncrementCount = 1000;

 private:
  Dates getCandidates(const CalendarDate& cursor) const;
  void getDayVariants(Dates& dates) const;
  Dates getAbsWeekDays(CalendarDate date, const WeekDay& day) const;
  void applySetPosRules(Dates& dates) const;
  void increment(CalendarDate& cursor) const;

  const RecurrencePattern* _pattern = nullptr;
  int _calendarWeekStartDay = 1;
  Logger _logger{"com.orvo.gs.quests.recurrence.RecurrenceEvaluator"};
};

}  // namespace gs::recurrence
