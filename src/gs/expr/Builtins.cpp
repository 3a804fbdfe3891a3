/*
 * Computes the functions that expressions call by name, from sums over collections to calendar
 * arithmetic. Engine::func() gets an entry from Builtin::find() and calls its run with the popped
 * argument, or its missing when there is none. The collection functions take their elements
 * through Engine::elements(), which also charges steps for them, and the time functions work on
 * local milliseconds from the engine's sys. No state is kept here between calls.
 */
#include "gs/expr/Builtins.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <iterator>
#include <limits>

#include "gs/core/DataUtils.h"
#include "gs/expr/Engine.h"
#include "gs/expr/ExpressionError.h"
#include "runtime/core/Utf8.h"

namespace gs::expr {
namespace {

using rt::Value;

constexpr double HOUR = 3600000, DAY = 24 * HOUR, WEEK = 7 * DAY;
// The first day of 1970 was a Thursday, and weeks begin on Sundays.
constexpr double TO_SUNDAY = 4 * DAY;
constexpr double LARGEST = std::numeric_limits<double>::max();
constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();

Value nothing() {
  return nullptr;
}
Value zero() {
  return 0;
}
Value no() {
  return false;
}

// ---- Collections

double realOf(const Value& value) {
  return value.isNone() && !value.isAbsent() ? 0 : Engine::toReal(value);
}

// Folds all elements into one number, from the start value or from the first of them.
template <class Step>
Value fold(Engine& engine, const Value& collection, std::string_view name, double start, bool fromFirst,
           Step step) {
  Value::List items;
  // A null collection gives null; in strict mode elements() has thrown by then.
  if (!engine.elements(collection, name, items)) return nullptr;
  double result = start;
  for (size_t i = 0; i < items.size(); ++i) {
    const double item = realOf(items[i]);
    // With fromFirst the start value is merely the result for an empty collection: diff of [10, 3,
    // 2] goes 10, 7, 5.
    result = i == 0 && fromFirst ? item : step(result, item);
  }
  return result;
}

Value sum(Engine& engine, const Value& items) {
  return fold(engine, items, "sum", 0, false, std::plus<>());
}
Value diff(Engine& engine, const Value& items) {
  return fold(engine, items, "diff", 0, true, std::minus<>());
}
Value prod(Engine& engine, const Value& items) {
  return fold(engine, items, "prod", 1, false, std::multiplies<>());
}
Value quotient(Engine& engine, const Value& items) {
  return fold(engine, items, "quotient", 0, true, std::divides<>());
}
Value least(Engine& engine, const Value& items) {
  // An empty collection leaves the start value, so its result is LARGEST. NaN is tested for
  // because std::min would keep or drop it depending on its side.
  return fold(engine, items, "min", LARGEST, false, [](double a, double b) {
    return std::isnan(a) || std::isnan(b) ? NOT_A_NUMBER : std::min(a, b);
  });
}
Value most(Engine& engine, const Value& items) {
  return fold(engine, items, "max", -LARGEST, false, [](double a, double b) {
    return std::isnan(a) || std::isnan(b) ? NOT_A_NUMBER : std::max(a, b);
  });
}
Value avg(Engine& engine, const Value& items) {
  const Value total = fold(engine, items, "avg", 0, false, std::plus<>());
  // A lone number is one element. A count of 0 and a null total both end as NaN, so nothing is
  // divided by 0.
  const size_t count = items.isNumber() ? 1 : items.isText() ? 0 : items.size();
  return total.isNumber() && count > 0 ? total.number() / static_cast<double>(count) : NOT_A_NUMBER;
}

// Of texts only the empty one is false here.
Value all(Engine& engine, const Value& collection) {
  Value::List items;
  if (!engine.elements(collection, "and", items)) return nullptr;
  // std::all_of is true when there are no elements, but here an empty collection is false.
  return !items.empty() &&
         std::all_of(items.begin(), items.end(), [](const Value& item) { return bool(item); });
}
Value any(Engine& engine, const Value& collection) {
  Value::List items;
  if (!engine.elements(collection, "or", items)) return nullptr;
  return std::any_of(items.begin(), items.end(), [](const Value& item) { return bool(item); });
}

// In 16-bit units, as texts have always been counted.
Value len(Engine&, const Value& value) {
  if (!value.isText()) return value.isList() || value.isObject() ? Value(value.size()) : Value(1);
  const std::u32string letters = rt::fromUtf8(value.text());
  // A letter above 0xFFFF takes two units in UTF-16, so U+1F600 followed by "a" has length 3.
  return letters.size() + static_cast<size_t>(std::count_if(letters.begin(), letters.end(),
                                                            [](char32_t letter) { return letter > 0xFFFF; }));
}

// ---- Time

double remainder(double time, double period) {
  // Rounding down keeps the result at 0 or above for times before 1970 too: -1 over a day gives
  // 86399999, where std::fmod would give -1.
  return time - std::floor(time / period) * period;
}

double localTime(const Engine& engine) {
  return engine.sys->epochMilliseconds() + engine.sys->timeZoneOffsetMs();
}

struct Date {
  explicit Date(const Engine& engine)
      : days(static_cast<int>(std::floor(localTime(engine) / DAY))), date(std::chrono::sys_days(days)) {}
  // Must stand before date, whose initial value is made from it: members are initialized in the
  // order of their declaration.
  std::chrono::days days;
  std::chrono::year_month_day date;

  // January is 0.
  int month() const { return static_cast<int>(static_cast<unsigned>(date.month())) - 1; }
  std::chrono::sys_days start(bool ofYear) const {
    return date.year() / (ofYear ? std::chrono::January : date.month()) / 1;
  }
  // From 0.
  int dayOf(bool year) const { return static_cast<int>((std::chrono::sys_days(days) - start(year)).count()); }
  // From the first Sunday; -1 before it.
  int weekNum(bool year) const {
    // In a month that begins on a Wednesday, weekday is 3 and the first Sunday is day 4: day 3
    // gives -1, day 4 gives 0 and day 11 gives 1. The % 7 makes the shift 0 when the first day is
    // itself a Sunday.
    const unsigned weekday = std::chrono::weekday(start(year)).c_encoding();
    const int day = dayOf(year) - static_cast<int>((7 - weekday) % 7);
    return day < 0 ? -1 : day / 7;
  }
};

double msSinceStart(const Engine& engine, double period) {
  // The shift puts local time 0 four days into its week. For a period of one day it is a whole
  // number of periods and changes nothing.
  return remainder(localTime(engine) + TO_SUNDAY, period);
}

// How many of a unit have passed since a period began.
Value evalTimeExpr(const Engine& engine, std::string_view unit, const Value& period) {
  // Throws in either mode, unlike Engine::errorOrVal(). The return type lets it stand beside a
  // Value in a conditional expression.
  const auto refuse = [&]() -> Value {
    throw ExpressionError("Unable to evaluate '%s' of '%s'!", unit, Engine::toText(period));
  };
  const bool isTime = unit == "time", isHour = unit == "hour", isDay = unit == "day", isWeek = unit == "week";
  // Months and years vary in length, so these two go by the calendar and not by a remainder. At
  // 06:00 on the second day, 1 * 24 + 6 gives 30 hours.
  if (period == "month" || period == "year") {
    const Date date(engine);
    const bool isYear = period == "year";
    const double day = date.dayOf(isYear), ms = msSinceStart(engine, DAY);
    if (isTime) return day * DAY + ms;
    if (isHour) return day * 24 + ms / HOUR;
    if (isDay) return day;
    if (isWeek) return date.weekNum(isYear);
    return isYear ? Value(date.month()) : refuse();
  }
  const bool isEpoch = period == "epoch";
  const double length = period == "day"         ? DAY
                        : period == "week"      ? WEEK
                        : period == "fortnight" ? 2 * WEEK
                                                : 0;
  // A length of 0 marks a period that isn't known.
  if (!isEpoch && length == 0) return refuse();
  const double ms = isEpoch ? localTime(engine) : msSinceStart(engine, length);
  if (isTime) return ms;
  if (isHour) return std::floor(ms / HOUR);
  if (isDay) return std::floor(ms / DAY);
  if (!isEpoch) return refuse();
  // Counts from the first Sunday, as weekNum() does: 1 January 1970 gives floor(4 / 7) - 1 = -1,
  // and 4 January gives floor(7 / 7) - 1 = 0.
  if (isWeek) return std::floor((ms + TO_SUNDAY) / WEEK) - 1;
  const Date date(engine);
  // March 1971 gives 1 * 12 + 2 = 14.
  return (static_cast<int>(date.date.year()) - 1970) * 12 + date.month();
}

// ---- Paths

Value hasPath(Engine& engine, const Value& path) {
  // An empty text comes back as it is, and what isn't text gives null; neither is looked up.
  if (!path.isText() || path.text().empty()) return path.isText() ? path : Value(nullptr);
  return DataUtils::hasProperty(engine.globalData, path.text()) ||
         DataUtils::hasProperty(engine.localData, path.text());
}

// The unit is a literal in the lambda's body, so nothing is captured and the lambda converts to
// the plain function pointer that run is.
#define TIME(unit) [](Engine& engine, const Value& period) { return evalTimeExpr(engine, unit, period); }

// Engine::func() pops one argument at most for run, so needs has to be 0 or 1.
constexpr Builtin BUILTINS[] = {
    {"len", 1, &zero, &len},
    {"sum", 1, &nothing, &sum},
    {"diff", 1, &nothing, &diff},
    {"prod", 1, &nothing, &prod},
    {"quotient", 1, &nothing, &quotient},
    {"min", 1, &nothing, &least},
    {"max", 1, &nothing, &most},
    {"avg", 1, &nothing, &avg},
    {"and", 1, &nothing, &all},
    {"or", 1, &nothing, &any},
    {"now", 0, &nothing, [](Engine& engine, const Value&) { return Value(engine.sys->epochMilliseconds()); }},
    {"nowUTC", 0, &nothing,
     [](Engine& engine, const Value&) {
       return Value(engine.sys->epochMilliseconds() - engine.sys->timeZoneOffsetMs());
     }},
    {"timeOfDay", 0, &nothing,
     [](Engine& engine, const Value&) { return Value(remainder(localTime(engine), DAY)); }},
    {"timeOfDayUTC", 0, &nothing,
     [](Engine& engine, const Value&) { return Value(remainder(engine.sys->epochMilliseconds(), DAY)); }},
    {"timeOf", 1, &zero, TIME("time")},
    {"hourOf", 1, &zero, TIME("hour")},
    {"dayOf", 1, &zero, TIME("day")},
    {"weekOf", 1, &zero, TIME("week")},
    {"monthOf", 1, &zero, TIME("month")},
    {"defined", 1, &no, &hasPath},
};

#undef TIME

}  // namespace

const Builtin* Builtin::find(std::string_view name) {
  const auto found = std::find_if(std::begin(BUILTINS), std::end(BUILTINS),
                                  [name](const Builtin& each) { return each.name == name; });
  // The pointer goes into the static table and stays valid. Null tells Engine::func() that the
  // function is undefined.
  return found == std::end(BUILTINS) ? nullptr : found;
}

}  // namespace gs::expr
