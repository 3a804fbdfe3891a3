/*
 * Keeps a time that each server message sets and each passed second moves on, and saves it at
 * intervals. time() gives this count once a server has been heard, in this run or a saved one, and
 * the device's time otherwise. After a restart the count goes on from the saved time until the
 * server speaks.
 */
#include "features/start/TimeManager.h"

#include "app/NotificationType.h"
#include "config/TimeFormat.h"

namespace match {

void TimeManager::onCreated() {
  _services.bus.on<&TimeManager::onSecond>(NotificationType::SECOND_PASSED, *this);
  if (_services.server) _services.server->on<&TimeManager::onServerTime>(gs::ServerTime::UPDATE, *this);
  if (_services.persistence) _services.persistence->registerSource(*this);
  _lastSavedTime = _currentTime;
}

double TimeManager::time() const {
  const bool followsDevice =
      !_services.server || !_hasServerTime || (_services.followsDevice && _services.followsDevice());
  return followsDevice ? deviceTime() : _currentTime;
}

void TimeManager::onServerTime(rt::Event& event) {
  _currentTime = event.data().number();
  if (!std::exchange(_hasServerTime, true)) {
    // Server minus device: a device 5 seconds behind gives 5000.
    if (onServerFound) onServerFound(_currentTime - deviceTime());
    // Lets trySaving() pass at once, so the first server time is saved without the usual wait.
    _lastSavedTime = 0;
  }
  trySaving();
}

void TimeManager::onSecond() {
  _currentTime += TimeFormat::MILLI_IN_SECOND;
  trySaving();
}

void TimeManager::trySaving() {
  if (_lastSavedTime + TOLERANCE > _currentTime) return;
  _lastSavedTime = _currentTime;
  if (_services.persistence) _services.persistence->persist(*this);
}

rt::Value TimeManager::persist(std::string_view) {
  return rt::Value::object({{"currentTime", _currentTime}, {"server", _hasServerTime}});
}

void TimeManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // Without a saved time the device's time from construction stays.
  if (blob["currentTime"]) _currentTime = blob["currentTime"].number();
  // Older games kept it only when a server had told it.
  _hasServerTime = blob["currentTime"] && blob["server"].boolean(true);
}

}  // namespace match
