#include "features/fiesta/EpicFiestaEventInstance.h"

#include "features/profile/User.h"

namespace match {

EpicFiestaEventInstance::EpicFiestaEventInstance(const FeatureServices& services, rt::Value entry)
    : EventInstance(services, std::move(entry)) {
  _eventKey = "epic_fiesta_event_";
}

std::span<const Field<EpicFiestaEventInstance>> EpicFiestaEventInstance::fields() {
  using E = EpicFiestaEventInstance;
  static constexpr Field<E> all[] = {field<&E::_eventStyle>("eventStyle"), field<&E::_levels>("levels"),
                                     field<&E::_currentLevel>("currentLevel")};
  return all;
}

void EpicFiestaEventInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
}

void EpicFiestaEventInstance::onDispose() {
  if (_epicFiestaTrackingManager) _epicFiestaTrackingManager->dispose();
  EventInstance::onDispose();
}

bool EpicFiestaEventInstance::owes(const rt::Value& entry) {
  return entry["instanceState"].text() == STATE_COMPLETED;
}

void EpicFiestaEventInstance::initEvent() {
  if (_currentLevel == -1) setCurrentLevel(1);
  if (_epicFiestaTrackingManager) _epicFiestaTrackingManager->dispose();
  _epicFiestaTrackingManager = rt::make<EpicFiestaTrackingManager>(services(), isNew(), data);
}

void EpicFiestaEventInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  _levels = entry["levels"].isList() ? entry["levels"] : rt::Value::list();
  _eventStyle = entry["eventStyle"].text();
  for (Name key : {"levels", "eventStyle"}) keep(key, entry[key]);
  // There may be fewer of them now.
  if (levelCount() > 0 && _currentLevel > levelCount()) keep("currentLevel", _currentLevel = levelCount());
  EventInstance::updateEventData(entry, dispatch);
}

// ---- From level to level

void EpicFiestaEventInstance::setCurrentLevel(int level) {
  _currentLevel = level;
  keep("currentLevel", level);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void EpicFiestaEventInstance::addCurrentLevel() {
  // Time may have run out during the level. With its goals met before that, it's won all the same.
  const rt::Value& wonAt = services().user.openWin()["wonAt"];
  const bool isWonInTime = !wonAt.isNone() && wonAt.number() < eventExpireServerTime;
  if (!instanceStateRunning() && !(instanceState == STATE_EXPIRED && isWonInTime)) return;
  const bool isLast = _currentLevel == levelCount();
  keep("isWonAtAll", true);
  if (isLast) {
    unclaimed = true;
    signal(EVENT_TYPE_COMPLETE);
  } else {
    setCurrentLevel(_currentLevel + 1);
  }
  if (!_epicFiestaTrackingManager) return;
  _epicFiestaTrackingManager->onEventLevelWin();
  if (isLast) _epicFiestaTrackingManager->onEventComplete();
}

void EpicFiestaEventInstance::resetCurrentLevel() {
  setCurrentLevel(1);
  if (_epicFiestaTrackingManager) _epicFiestaTrackingManager->onEventLevelLost();
}

void EpicFiestaEventInstance::resetEvent() {
  setCurrentLevel(1);
  updateTimeStamp();
}

std::vector<RewardDef> EpicFiestaEventInstance::claimRewards(int tier) {
  std::vector<RewardDef> won = EventInstance::claimRewards(tier);
  unclaimed = false;
  signal(EVENT_TYPE_KILL_REQUIRE);
  return won;
}

EventInstance::Name EpicFiestaEventInstance::getCurrentEventStatusForSocialPanel() const {
  if (unclaimed) return SOCIAL_PANEL_STATE_UNCLAIMED_EVENT;
  return isNew() ? SOCIAL_PANEL_STATE_NEW_EVENT : SOCIAL_PANEL_STATE_IN_PROGRESS_EVENT;
}

}  // namespace match
