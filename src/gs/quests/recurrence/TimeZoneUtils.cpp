#include "gs/quests/recurrence/TimeZoneUtils.h"

#include <algorithm>
#include <cmath>

#include "gs/quests/recurrence/CalendarUtils.h"

namespace gs::recurrence {
namespace {

// In order of their names.
constexpr TimeZoneUtils::Zone timeZones[] = {
#define TIME_ZONE(name, standard, daylight) {name, standard, daylight},
#include "gs/quests/recurrence/TimeZones.def"
#undef TIME_ZONE
};
static_assert(std::ranges::is_sorted(timeZones, {}, &TimeZoneUtils::Zone::name));

// At two in the morning by a clock with that offset, but on that Sunday and at a full hour.
CalendarDate changeOn(CalendarDate sunday, double offset) {
  CalendarUtils::forthTo(sunday, 0);
  sunday.add(static_cast<int64_t>(std::ceil(std::max(2 - offset, 0.0))) * CalendarDate::HOUR);
  return sunday;
}

}  // namespace

const TimeZoneUtils::Zone* TimeZoneUtils::find(std::string_view name) {
  const auto* found = std::ranges::lower_bound(timeZones, name, {}, &Zone::name);
  return found != std::end(timeZones) && found->name == name ? found : nullptr;
}

bool TimeZoneUtils::isObservingDTS(const CalendarDate& date, const Zone& zone) {
  return date >= changeOn({date.year(), 2, 8}, zone.UTCDSTOffset) &&
         date < changeOn({date.year(), 10, 1}, zone.UTCOffset);
}

}  // namespace gs::recurrence
