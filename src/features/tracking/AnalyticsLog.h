#pragma once

#include <string>

#include "features/tracking/AnalyticsClient.h"
#include "runtime/core/Clock.h"
#include "runtime/system/Files.h"

namespace match {

// Tells the analysts' events to whoever reads a file: one line each, with the time and all that it says. Who
// the player is stays out of it. When the file is full it becomes the older one, and the one before goes.
class AnalyticsLog final : public AnalyticsClient {
 public:
  static constexpr std::string_view FILE_NAME = "events.log", OLDER_FILE_NAME = "events.log.1";
  // Of each file, in bytes.
  static constexpr size_t LARGEST = 64 << 10;

  // With `isShown` each line is seen on the console too.
  AnalyticsLog(rt::AppFolder& folder, const rt::Clock& clock, bool isShown)
      : _folder(folder), _clock(clock), _isShown(isShown) {}

  void init(std::string_view appId, std::string_view appVersion, const rt::Value& device) override;
  void setTime(int64_t epochMilliseconds) override { _time = epochMilliseconds; }
  void startSession() override { write("SESSION_START"); }
  void endSession() override;
  void trackEvent(std::string_view id, const rt::Value& values) override { write(id, values); }
  void trackMTX(std::string_view, const rt::Value& values) override { write("REVENUE", values); }
  void flush() override;

 private:
  void write(std::string_view id, const rt::Value& values = {});

  rt::AppFolder& _folder;
  const rt::Clock& _clock;
  const bool _isShown;
  int64_t _time = 0;
  std::string _text;
  bool _isOpen = false;
  // Lines that aren't in the file yet.
  int _waiting = 0;
};

}  // namespace match
