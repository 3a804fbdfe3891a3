#pragma once

#include <map>
#include <string>
#include <string_view>

#include "app/device/Crashlytics.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Failure.h"

namespace match {

// Brings faults of the game into the phone's crash reports, with the last screen, popup and click.
class CrashlyticsManager final : public rt::Object {
 public:
  explicit CrashlyticsManager(const rt::Clock& clock) : _clock(clock) {}
  // Reports name the player as other players know them.
  void init();
  void error(const rt::Failure& failure);
  // A key that was told less than half a minute ago keeps its value.
  void crashlytics_setCustomKey(std::string_view key, const rt::Value& value);

 private:
  void nameUser();

  const rt::Clock& _clock;
  // In seconds of the clock, by key.
  std::map<std::string, double, std::less<>> _told;
  std::string _userId;
  bool _isInitialized = false;
};

}  // namespace match
