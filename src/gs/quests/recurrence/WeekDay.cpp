/*
 * Reads texts such as "-1FR" into a day and an offset, and translates between days and their
 * calendar numbers.
 */
#include "gs/quests/recurrence/WeekDay.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

namespace gs::recurrence {
namespace {

// The place in this list is the calendar number; `days` in getDay must keep the same order.
constexpr std::string_view CODES[] = {"SU", "MO", "TU", "WE", "TH", "FR", "SA"};

}  // namespace

const WeekDay WeekDay::SU("SU"), WeekDay::MO("MO"), WeekDay::TU("TU"), WeekDay::WE("WE"), WeekDay::TH("TH"),
    WeekDay::FR("FR"), WeekDay::SA("SA");

WeekDay::WeekDay(std::string_view text, std::optional<int> offset)
    : _day(text.substr(text.size() > 2 ? text.size() - 2 : 0)) {
  // Throws for a text shorter than two letters too, so the subtraction below can't wrap around.
  if (std::ranges::find(CODES, _day) == std::end(CODES))
    throw std::invalid_argument("Day " + _day + " is an invalid argument");
  const std::string before(text.substr(0, text.size() - 2));
  // std::atoi gives 0 where no number stands before the day; an offset passed in goes first.
  _offset = offset.value_or(std::atoi(before.c_str()));
}

const WeekDay* WeekDay::getDay(int calendarDay) {
  static const WeekDay* const days[] = {&SU, &MO, &TU, &WE, &TH, &FR, &SA};
  return calendarDay >= 0 && calendarDay < 7 ? days[calendarDay] : nullptr;
}

int WeekDay::getCalendarDay(const WeekDay& day) {
  return static_cast<int>(std::ranges::find(CODES, day._day) - std::begin(CODES));
}

}  // namespace gs::recurrence
