/*
 * Runs an event in two stages: the player has to reach a certain level, and then an offer is open
 * for a limited time. `initEvent` sets the level, `onMapReady` starts the offer there, and
 * `endWithOffer` moves the event's expiry to the offer's end. The progress is kept by the manager
 * and taken up again when the event id is the same.
 */
#include "features/band/MariachiEventInstance.h"

#include "app/NotificationType.h"
#include "features/band/MariachiEventManager.h"
#include "features/profile/User.h"

namespace match {

MariachiEventInstance::MariachiEventInstance(const FeatureServices& services, rt::Value entry,
                                             MariachiEventManager& manager)
    : EventInstance(services, std::move(entry)), _manager(manager) {
  _eventKey = "mariachi_event_";
}

// The manager may still know of the band before.
double MariachiEventInstance::mariachiOfferEndTime() const {
  const MariachiEventManager::Band& band = _manager.band();
  return band.eventId == data["eventId"].integer() ? band.endTime : -1;
}

void MariachiEventInstance::initEvent() {
  const int eventId = data["eventId"].integer();
  // A band already known for this event keeps its level, and its start isn't tracked again.
  if (_manager.band().eventId != eventId) {
    const int unlocked = services().user.unlockedLevelIdPure();
    // With 40 unlocked and a "levelDistance" of 5, the band waits at level 45.
    _manager.setBand({.eventId = eventId, .level = unlocked + data["levelDistance"].integer()});
    _manager.track("TASK_START", unlocked);
  }
  if (mariachiOfferEndTime() < 0)
    services().bus.on<&MariachiEventInstance::onMapReady>(NotificationType::MAP_READY, *this);
  on<&MariachiEventInstance::onExpire>(EVENT_TYPE_EXPIRE, *this);
}

// The player has found them.
void MariachiEventInstance::onMapReady() {
  // This is a copy; changes to it count only once `setBand` is called.
  MariachiEventManager::Band band = _manager.band();
  const int level = services().user.currentLevelId();
  if (level != band.level || mariachiOfferEndTime() >= 0) return;
  services().bus.off<&MariachiEventInstance::onMapReady>(NotificationType::MAP_READY, *this);
  // If `now()` is 1000 and "eventTime" 600, the offer ends at 1600.
  band.endTime = now() + data["eventTime"].integer();
  _manager.setBand(band);
  _manager.track("TASK_UPDATE", level);
}

// It's over when they have packed up, sooner or later than the calendar says.
void MariachiEventInstance::endWithOffer() {
  // Before the offer has begun the end time is -1, and the expiry stays as it was.
  if (mariachiOfferEndTime() > 0) eventExpireServerTime = mariachiOfferEndTime();
}

void MariachiEventInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  // The offer's end is applied last, so that it prevails over an expiry set from the entry.
  EventInstance::updateEventData(entry, dispatch);
  endWithOffer();
}

void MariachiEventInstance::onTimerUpdate() {
  endWithOffer();
  EventInstance::onTimerUpdate();
}

void MariachiEventInstance::onExpire() {
  off<&MariachiEventInstance::onExpire>(EVENT_TYPE_EXPIRE, *this);
  MariachiEventManager::Band band = _manager.band();
  // Tracked while the manager still holds the purchase count, which is reset just after.
  _manager.track("TASK_UPDATE", services().user.currentLevelId(), true);
  band.purchases = 0;
  _manager.setBand(band);
  updateInstanceState(STATE_COMPLETED);
}

}  // namespace match
