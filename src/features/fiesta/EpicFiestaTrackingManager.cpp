#include "features/fiesta/EpicFiestaTrackingManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "features/profile/User.h"

namespace match {

EpicFiestaTrackingManager::EpicFiestaTrackingManager(const FeatureServices& services, bool isNew,
                                                     rt::Value eventData)
    : _services(services),
      _eventData(std::move(eventData)),
      _newEvent(isNew),
      _currentLevelsWon(std::max(_eventData["currentLevel"].integer() - 1, 0)) {}

void EpicFiestaTrackingManager::onCreated() {
  _services.bus.on(NotificationType::ENTER_EPIC_FIESTA_MAP, *this,
                   [this](rt::Event&) { trackClick("epic_fiesta_badge_enter"); });
  _services.bus.on(NotificationType::EXIT_EPIC_FIESTA_MAP, *this,
                   [this](rt::Event&) { trackClick("epic_fiesta_badge_exit"); });
}

void EpicFiestaTrackingManager::onEventLevelWin() {
  _currentLevel = level();
  ++_currentLevelsWon;
  _currentLevelsToWin = static_cast<int>(_eventData["levels"].size()) - _currentLevelsWon;
  if (std::exchange(_newEvent, false)) track("TASK_START");
  track("TASK_UPDATE", rt::Value::object({{"room_id", _currentLevel}}));
}

void EpicFiestaTrackingManager::onEventLevelLost() {
  _currentLevel = level();
  ++_currentLevelsLost;
  _currentLevelsWon = 0;
  _currentLevelsToWin = static_cast<int>(_eventData["levels"].size());
  track("TASK_UPDATE", rt::Value::object({{"room_id", _currentLevel}}));
}

void EpicFiestaTrackingManager::onEventComplete() {
  track("TASK_END", rt::Value::object({{"room_id", _currentLevel}, {"result_type", "Completed"}}));
}

void EpicFiestaTrackingManager::trackClick(const char* item) const {
  track("APP_ITEM_CLICKED", rt::Value::object({{"item_id", item}}));
}

void EpicFiestaTrackingManager::track(std::string_view event, const rt::Value& more) const {
  const rt::Value& number = _eventData[_eventData["eventNumber"].isNone() ? "eventId" : "eventNumber"];
  rt::Value record = rt::Value::object({{"event_id", "epic_fiesta_" + rt::toText(number)},
                                        {"level_cd", _services.user.unlockedLevelIdPure()},
                                        {"current_req_qty", _currentLevelsWon},
                                        {"lost_req_qty", _currentLevelsLost},
                                        {"final_req_qty", _currentLevelsToWin}});
  for (const auto& [key, value] : more.members()) record.set(key, value);
  _services.questions.trackEvent(event, record);
}

}  // namespace match
