/*
 * Turns a rule from the settings into typed fields. faultOf looks at the rule's shape first, and a
 * fault there leaves the pattern invalid with its defaults. After that the constructor reads each
 * part: bad entries of a list are logged and skipped, while a date that can't be read, or a rule
 * without an end, makes the whole pattern invalid.
 */
#include "gs/quests/recurrence/RecurrencePattern.h"

#include <algorithm>
#include <stdexcept>

#include "gs/quests/recurrence/Recurrence.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace gs::recurrence {
namespace {

// For the check that each is a list; the range of the numbers is checked by getValidNumericArray.
constexpr const char* LISTS[] = {"byDay",      "byHour",   "byMinute",  "bySecond", "byMonth",
                                 "byMonthDay", "byWeekNo", "byYearDay", "bySetPos"};
constexpr const char* ENDLESS =
    "Invalid argument: A recurrence rule MUST contain either a 'count' or 'until' rule part.";

// 3.0 passes, 3.5 doesn't, nor does a text such as "3".
bool isInt(const rt::Value& value) {
  return value.isNumber() && value.number() == rt::toInt(value.number());
}

std::string upperCase(std::string text) {
  // std::toupper is undefined for a negative char, hence the cast to unsigned first.
  for (char& letter : text) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
  return text;
}

// Stricter than the WeekDay constructor: "2SU" makes a WeekDay, but its day "SU" differs from the
// text, so it is no plain day.
bool isDay(const std::string& text) {
  try {
    return WeekDay(text).getDay() == text;
  } catch (const std::invalid_argument&) {
    return false;
  }
}

}  // namespace

std::string RecurrencePattern::faultOf(const rt::Value& rule) {
  const auto isOther = [&](const char* key, bool (rt::Value::*isKind)() const) {
    // A part that is missing passes here; those that must be there are asked for separately. The
    // first fault found is the one returned.
    return rule[key] && !(rule[key].*isKind)();
  };
  const auto text = &rt::Value::isText;
  if (rule.isNone()) return "Invalid argument: Pattern is null.";
  if (!rule["start"] || isOther("start", text))
    return "Invalid argument: A recurrence rule MUST contain a 'start' rule part. And 'start' must be "
           "String.";
  if (!rule["until"] && !rule["count"]) return ENDLESS;
  if (isOther("until", text)) return "Invalid argument: 'until' MUST be a String.";
  if (rule["count"] && !isInt(rule["count"])) return "Invalid argument: 'count' MUST be an int.";
  if (isOther("wkst", text)) return "Invalid argument: 'wkst' MUST be a String.";
  if (isOther("duration", text)) return "Invalid argument: 'duration' MUST be a String.";
  for (const char* each : LISTS)
    if (isOther(each, &rt::Value::isList)) return "Invalid argument: 'by' rules MUST be defined as an Array.";
  if (rule["interval"] && !isInt(rule["interval"])) return "Invalid argument: 'interval' MUST be an int.";
  if (!rule["freq"] || isOther("freq", text))
    return "Invalid argument: A recurrence rule MUST contain a 'freq' rule part. And 'freq' must be String";
  // Small letters are allowed; the constructor stores the same upper case, which the evaluator
  // compares with.
  const std::string freq = upperCase(rule["freq"].text());
  if (std::ranges::find(Recurrence::FREQUENCIES, freq) == std::end(Recurrence::FREQUENCIES))
    return "Invalid FREQ rule part '" + freq + "' in recurrence rule";
  return "";
}

RecurrencePattern::RecurrencePattern(const rt::Value& rule) {
  if (const std::string fault = faultOf(rule); !fault.empty()) {
    _logger.warn("%s", fault);
    return;
  }
  // Must come before the dates are read, as readDate takes it back when one of them fails.
  _valid = true;
  _start = readDate(rule["start"]).value_or(_start);
  if (!rule["until"].isNone()) _until = readDate(rule["until"]);
  if (rule["interval"]) _interval = rule["interval"].integer();
  if (rule["count"]) _count = rule["count"].integer();
  _freq = upperCase(rule["freq"].text());
  _weekStartDay = rule["wkst"].text();
  // Just a warning, the rule stays valid: the evaluator takes Monday for a text that doesn't end
  // in a day.
  if (!_weekStartDay.empty() && !isDay(_weekStartDay))
    _logger.warn("Illegal argument: '%s' is not a valid week start day.", _weekStartDay);
  if (rule["duration"]) _duration.emplace(rule["duration"].text());
  readDays(rule["byDay"]);
  // The last argument allows numbers below 0, which count from the end: -1 in byMonthDay is the
  // last day.
  _byWeekNo = getValidNumericArray(rule, "byWeekNo", 1, 53, true);
  _byYearDay = getValidNumericArray(rule, "byYearDay", 1, 366, true);
  _byMonthDay = getValidNumericArray(rule, "byMonthDay", 1, 31, true);
  _byMonth = getValidNumericArray(rule, "byMonth", 1, 12, false);
  _byHour = getValidNumericArray(rule, "byHour", 0, 23, false);
  _byMinute = getValidNumericArray(rule, "byMinute", 0, 59, false);
  _bySecond = getValidNumericArray(rule, "bySecond", 0, 59, false);
  _bySetPos = getValidNumericArray(rule, "bySetPos", 1, 366, true);
  // faultOf only asks whether an end is given. A count of -5 without `until` gets past it and is
  // caught here.
  if (_until || _count >= 0) return;
  _logger.warn("%s", ENDLESS);
  _valid = false;
}

std::optional<CalendarDate> RecurrencePattern::readDate(const rt::Value& text) {
  const std::optional<CalendarDate> date = CalendarDate::read(text.text());
  if (date) return date;
  _logger.warn(
      "Invalid argument: Date string %s is not formated correctly. Format MUST match 'yyyy/mm/dd hh:mm:ss'",
      text);
  _valid = false;
  return {};
}

void RecurrencePattern::readDays(const rt::Value& days) {
  for (const rt::Value& each : days.items()) {
    try {
      // A bad day is skipped and the others count. If none is left, the rule works as if it had no
      // byDay at all.
      _byDay.emplace_back(rt::toText(each));
    } catch (const std::invalid_argument&) {
      _logger.warn("Illegal argument: '%s' is not a valid week day.", each);
    }
  }
}

RecurrencePattern::Numbers RecurrencePattern::getValidNumericArray(const rt::Value& rule, const char* key,
                                                                   int least, int most, bool isSigned) {
  Numbers valid;
  for (const rt::Value& each : rule[key].items()) {
    // The range holds for the size without its sign: -31 passes for month days, while 0 fails as
    // it is below 1. What isn't a number counts as -1 here and is turned away by isInt.
    const double size = isSigned ? std::abs(each.number(-1)) : each.number(-1);
    if (isInt(each) && size >= least && size <= most) {
      valid.push_back(each.integer());
    } else {
      _logger.warn("Illegal argument: '%s' is not a valid value in %s List.", each, key);
    }
  }
  return valid;
}

}  // namespace gs::recurrence
