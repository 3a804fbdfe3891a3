#include "gs/core/TimeZoneUtils.h"

#include <cstdlib>
#include <ctime>
#include <string_view>

#include "gs/core/Format.h"

namespace gs {
namespace {

struct Zone {
  std::string_view name;
  std::string_view designation;
  bool daylightSaving;
};

constexpr Zone ZONES[] = {
    {"HAST", "GMT-1000", false}, {"HADT", "GMT-0900", true}, {"AKST", "GMT-0900", false},
    {"ASDT", "GMT-0800", true},  {"PST", "GMT-0800", false}, {"PDT", "GMT-0700", true},
    {"MST", "GMT-0700", false},  {"MDT", "GMT-0600", true},  {"CST", "GMT-0600", false},
    {"CDT", "GMT-0500", true},   {"EST", "GMT-0500", false}, {"EDT", "GMT-0400", true},
    {"AST", "GMT-0400", false},  {"ADT", "GMT-0300", true},  {"NST", "GMT-0330", false},
    {"NDT", "GMT-0230", true},   {"BST", "GMT+0100", true},  {"GMT", "GMT+0000", false},
};

int offsetSeconds(std::time_t time) {
  std::tm local{};
  localtime_r(&time, &local);
  return static_cast<int>(local.tm_gmtoff);
}

int offsetOn(int month) {
  std::tm day{};
  day.tm_year = 2011 - 1900;
  day.tm_mon = month - 1;
  day.tm_mday = 1;
  day.tm_isdst = -1;
  return offsetSeconds(std::mktime(&day));
}

}  // namespace

std::string TimeZoneUtils::getTimeZone() {
  return name(offsetSeconds(std::time(nullptr)) / 60, isObservingDTS());
}

bool TimeZoneUtils::isObservingDTS() {
  const int now = offsetSeconds(std::time(nullptr));
  return now == offsetOn(8) && now != offsetOn(2);
}

double TimeZoneUtils::getTimeZoneOffsetMs() {
  return offsetSeconds(std::time(nullptr)) * 1000.0;
}

std::string TimeZoneUtils::name(int offsetMinutes, bool observesDaylightSaving) {
  const int size = std::abs(offsetMinutes);
  const std::string designation =
      sprintf("GMT%s%02d%02d", offsetMinutes < 0 ? "-" : "+", size / 60, size % 60);
  for (const Zone& zone : ZONES) {
    if (zone.designation == designation && zone.daylightSaving == observesDaylightSaving)
      return std::string(zone.name);
  }
  return designation;
}

}  // namespace gs
