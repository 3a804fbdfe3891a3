/*
 * Turns each start into a local calendar day and compares it with the day of the last counted one.
 * init() stamps the time and then lets countDay() work on it, after which the result is saved. The
 * answers to the questions read the members when asked, so they follow later changes.
 */
#include "features/start/PlaySessionManager.h"

#include "app/NotificationType.h"
#include "config/TimeFormat.h"

namespace match {
namespace {

constexpr int DAY = TimeFormat::SECOND_IN_A_DAY;

}  // namespace

PlaySessionManager::PlaySessionManager(rt::EventDispatcher& bus, const rt::Clock& clock,
                                       GameQuestions& questions, gs::Persistence* persistence)
    : _bus(bus), _clock(clock), _persistence(persistence) {
  if (_persistence) _persistence->registerSource(*this);
  questions.playDays.answer(*this, [this] { return _days; });
  questions.playSessions.answer(*this, [this] { return _sessions; });
}

void PlaySessionManager::init() {
  _lastPlay = TimeFormat::timestamp(_clock);
  // countDay() reads _lastPlay, so the stamp has to be set before.
  countDay(_clock.zoneOffset() * TimeFormat::MIN_IN_SECOND);
  ++_sessions;
  if (_persistence) _persistence->persist(*this);
}

// Day 100 stored two hours ahead and read one hour ahead comes out an hour before day 100 begins;
// the added half day keeps it at 100.
void PlaySessionManager::countDay(int ahead) {
  const int day = TimeFormat::getTimeInDays(_lastPlay + ahead);
  // Zero means that no day was counted yet: the first one is only stored.
  if (_lastDailyPlay != 0) {
    // A midnight before summer time began or ended lies an hour off, so the nearest one counts.
    const int lastDay = TimeFormat::getTimeInDays(_lastDailyPlay + ahead + DAY / 2);
    if (day == lastDay) return;
    ++_days;
    // Days 100, 101, 102 and 104 give 0, 1, 2 and 0, and the 0 after a gap isn't announced.
    _consecutiveDays = day == lastDay + 1 ? _consecutiveDays + 1 : 0;
    if (_consecutiveDays > 0) {
      _bus.dispatchEventWith(NotificationType::CONSECUTIVE_DAY_SESSION, false,
                             rt::Value::object({{"days", _consecutiveDays}}));
    }
  }
  _lastDailyPlay = static_cast<double>(day) * DAY - ahead;
}

rt::Value PlaySessionManager::persist(std::string_view) {
  return rt::Value::object({{"play_consecutive_days", _consecutiveDays},
                            {"last_play_timestamp", _lastPlay},
                            {"last_daily_play_timestamp", _lastDailyPlay}});
}

void PlaySessionManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _consecutiveDays = blob["play_consecutive_days"].integer();
  _lastPlay = blob["last_play_timestamp"].number();
  _lastDailyPlay = blob["last_daily_play_timestamp"].number();
}

}  // namespace match
