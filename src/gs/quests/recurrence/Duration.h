#pragma once

#include <string_view>

namespace gs::recurrence {

// How long an occurrence lasts: "years:months:days:hours:minutes:seconds", of which the first may be missing.
// What can't be read lasts no time.
class Duration {
 public:
  explicit Duration(std::string_view text);

  int getYear() const { return _parts[0]; }
  int getMonth() const { return _parts[1]; }
  int getDay() const { return _parts[2]; }
  int getHour() const { return _parts[3]; }
  int getMinute() const { return _parts[4]; }
  int getSecond() const { return _parts[5]; }

 private:
  static constexpr int PARTS = 6;
  int _parts[PARTS] = {};
};

}  // namespace gs::recurrence
