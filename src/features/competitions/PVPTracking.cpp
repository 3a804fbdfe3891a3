/*
 * Reports a competition's start, progress and changes of rank as tracking events. Each begins with
 * record, which holds the event's id and the player's level, and adds its own fields before it is
 * sent. start and update describe the competition by the texts that band and task make from the
 * model.
 */
#include "features/competitions/PVPTracking.h"

#include <chrono>

namespace match {

std::string PVPTracking::task(const char* between) const {
  // The start time is in milliseconds since 1970, and the day is that of UTC, not of the player's
  // time zone.
  const std::chrono::sys_time start{std::chrono::milliseconds(static_cast<int64_t>(_model.startTime()))};
  const std::chrono::year_month_day date{std::chrono::floor<std::chrono::days>(start)};
  const auto twoDigits = [](unsigned number) { return (number < 10 ? "0" : "") + std::to_string(number); };
  return rt::join(static_cast<int>(date.year()), between, twoDigits(static_cast<unsigned>(date.month())),
                  between, twoDigits(static_cast<unsigned>(date.day())));
}

std::string PVPTracking::band() const {
  std::string band = _model.bandId();
  // Changes only the first underscore, and in a copy: "a_b_c" becomes "a b_c".
  if (const size_t at = band.find('_'); at != std::string::npos) band[at] = ' ';
  return band;
}

rt::Value PVPTracking::record(std::string_view event) const {
  return rt::Value::object({{"event_id", event}, {"level_cd", _services.user.unlockedLevelId()}});
}

void PVPTracking::start(std::string_view event) const {
  rt::Value data = record(event);
  data.set("rank", band());
  data.set("task_id", task(""));
  data.set("sub_event_id", "");
  _services.questions.trackEvent("TASK_START", data);
}

void PVPTracking::update(std::string_view event, int score, std::string_view result) const {
  rt::Value data = record(event);
  data.set("rank", band());
  data.set("task_id", task("_"));
  data.set("score", score);
  // Without a result the field is left out rather than sent empty.
  if (!result.empty()) data.set("result_type", result);
  _services.questions.trackEvent("TASK_UPDATE", data);
}

void PVPTracking::rank(std::string_view event, int newRank) const {
  rt::Value data = record(event);
  data.set("result", "Rank updated");
  // The band's number here, where start and update send its text.
  data.set("rank", _model.band());
  data.set("new_rank", newRank);
  _services.questions.trackEvent("TASK_UPDATE", data);
}

}  // namespace match
