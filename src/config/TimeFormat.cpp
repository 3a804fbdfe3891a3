/*
 * Splits durations into units through Parts and puts them together as clock texts or as amounts
 * with translated unit words, and turns epoch milliseconds into date texts. Fractions of a second
 * are dropped throughout.
 */
#include "config/TimeFormat.h"

#include <cmath>
#include <ctime>

#include "config/TextManager.h"
#include "gs/core/Format.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// Hours count the whole duration, while minutes and seconds are what is left below the next unit:
// 90061 seconds give 1 day, 25 hours, 1 minute and 1 second, and hoursOfDay() gives 1.
struct Parts {
  explicit Parts(double duration) {
    // A negative duration counts as 0, since converting it to an unsigned number would be
    // undefined.
    all = duration > 0 ? static_cast<uint32_t>(duration) : 0;
    days = all / TimeFormat::SECOND_IN_A_DAY;
    hours = all / TimeFormat::HOUR_IN_SECOND;
    minutes = all / TimeFormat::MIN_IN_SECOND % 60;
    seconds = all % 60;
  }
  uint32_t hoursOfDay() const { return hours % 24; }
  uint32_t all, days, hours, minutes, seconds;
};

std::string withWord(uint32_t amount, std::string_view word) {
  return rt::join(amount, ' ', TextManager().getText(word));
}

std::string dateText(const std::tm& date) {
  // std::tm counts years from 1900 and months from 0.
  return gs::sprintf("%d-%d-%d-%d-%d-%d", date.tm_year + 1900, date.tm_mon + 1, date.tm_mday, date.tm_hour,
                     date.tm_min, date.tm_sec);
}

}  // namespace

std::string TimeFormat::formatTime(double duration, Level level, bool sum, bool alwaysSeconds) {
  const Parts parts(duration);
  uint32_t minutes = parts.minutes, seconds = parts.seconds;
  if (sum && level == SECONDS) seconds = parts.all;
  // Hours need no such step, as they already include the days. 3725 seconds by minutes read
  // "2:05", and with the sum "62:05".
  if (sum && level == MINUTES) minutes += 60 * parts.hours;

  std::string text;
  if (level == HOURS) text = rt::join(parts.hours, ':');
  if (level >= MINUTES) text += gs::sprintf(level == HOURS ? "%02d" : "%d", minutes);
  // The ten hours are measured on the whole duration, also by minutes: 36000 seconds with the sum
  // read "600".
  if (parts.hours < 10 || alwaysSeconds) text += gs::sprintf(level == SECONDS ? ":%d" : ":%02d", seconds);
  return text;
}

std::string TimeFormat::formatTimeShowOnly(double duration, Level level) {
  const Parts parts(duration);
  if (level == SECONDS) return withWord(parts.all, "secs");
  return level == MINUTES ? withWord(parts.all / MIN_IN_SECOND, "mins") : withWord(parts.hours, "hhs");
}

int TimeFormat::getTimeInDays(double duration) {
  // Rounds down without the clamp in Parts, so a duration of -1 gives -1 and not 0.
  return static_cast<int>(std::floor(duration / SECOND_IN_A_DAY));
}

std::string TimeFormat::formatTimeDays(double duration) {
  const Parts parts(duration);
  // 93784 seconds are 86400 + 7200 + 180 + 4, which reads "01:02:03:04".
  return gs::sprintf("%02d:%02d:%02d:%02d", parts.days, parts.hoursOfDay(), parts.minutes, parts.seconds);
}

std::string TimeFormat::formatTimeDaysShort(double duration) {
  const Parts parts(duration);
  if (parts.days > 0) return withWord(parts.days, "days") + ' ' + withWord(parts.hoursOfDay(), "hhs");
  if (parts.hours > 0) return withWord(parts.hours, "hhs") + ' ' + withWord(parts.minutes, "mins");
  return withWord(parts.minutes, "mins") + ' ' + withWord(parts.seconds, "secs");
}

std::string TimeFormat::formatTimeDaysAndHoursMinAndSeconds(double duration) {
  const Parts parts(duration);
  // Seconds are forced here, or they would vanish while ten hours or more of the last day remain.
  return parts.days > 0 ? withWord(parts.days, "days") : formatTime(duration, HOURS, false, true);
}

std::string TimeFormat::getUTCTimeString(int64_t epochMilliseconds) {
  const auto seconds = static_cast<std::time_t>(epochMilliseconds / MILLI_IN_SECOND);
  std::tm date{};
  gmtime_r(&seconds, &date);
  return dateText(date);
}

std::string TimeFormat::getTimeString(int64_t epochMilliseconds) {
  const auto seconds = static_cast<std::time_t>(epochMilliseconds / MILLI_IN_SECOND);
  std::tm date{};
  // Uses the time zone of the device, unlike getUTCTimeString.
  localtime_r(&seconds, &date);
  return dateText(date);
}

}  // namespace match
