#pragma once

#include "features/GameQuestions.h"
#include "gs/persist/Persistence.h"
#include "runtime/core/Clock.h"

namespace match {

// Counts the days in a row on which the game was started. The next day in a row is announced on the bus, and
// whoever asks hears of its days and starts.
class PlaySessionManager final : public rt::Object, public gs::Persistable {
 public:
  PlaySessionManager(rt::EventDispatcher& bus, const rt::Clock& clock, GameQuestions& questions,
                     gs::Persistence* persistence);

  // Counts this start; once a run.
  void init();

  // Without the first one.
  int play_consecutive_days() const { return _consecutiveDays; }
  // The latest start, and the midnight before it, in seconds since 1970.
  double last_play_timestamp() const { return _lastPlay; }
  double last_daily_play_timestamp() const { return _lastDailyPlay; }
  // New days and starts in this run.
  int play_days() const { return _days; }
  int play_sessions() const { return _sessions; }

  std::string_view persistableName() const override {
    return "com.vessoria.match.controller.PlaySessionManager";
  }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  // `ahead` is local time before universal time.
  void countDay(int ahead);

  rt::EventDispatcher& _bus;
  const rt::Clock& _clock;
  gs::Persistence* _persistence;
  double _lastPlay = 0, _lastDailyPlay = 0;
  int _consecutiveDays = 0, _days = 0, _sessions = 0;
};

}  // namespace match
