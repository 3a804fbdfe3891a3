/*
 * Keeps the record of the last planned band and answers the game's questions about it: where it
 * waits, how long its offer lasts, how many moves it sells and that some were bought. The
 * constructor registers a factory for event instances and then those answers, so the rest of the
 * game reaches the manager through GameQuestions. The event instance supplies the time and the
 * moves, while the record supplies the level and the purchases. Each change made to the record
 * here is followed by store(), and persist() and recover() carry it in the same object as the base
 * class's state.
 */
#include "features/band/MariachiEventManager.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/events/AddEvent.h"
#include "features/profile/User.h"

namespace match {
namespace {

// Stands in when there is no event instance or its "extraMoves" is 0.
constexpr int USUAL_MOVES = 10;

}  // namespace

// These strings become the keys of the saved object, since persist() copies the record's members
// into it by name. Renaming one cuts off the values that players have already saved.
std::span<const Field<MariachiEventManager::Band>> MariachiEventManager::Band::fields() {
  static constexpr Field<Band> all[] = {
      field<&Band::eventId>("_currentEventID"), field<&Band::level>("_currentMariachiLevel"),
      field<&Band::endTime>("_currentMariachiEndTime"), field<&Band::purchases>("_qtyPurchased")};
  return all;
}

MariachiEventManager::MariachiEventManager(const FeatureServices& services, GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = MariachiEventInstance::TYPE,
                        .eventConfig = ModelManager::MARIACHI_CONFIG,
                        .eventKey = "mariachi_event_",
                        .shownKey = "mariachiAlreadyShown",
                        .idKey = "mariachiCurrentUniqueId"}) {
  events.join(MariachiEventInstance::TYPE, {[this](const rt::Value& entry) -> rt::Ref<EventInstance> {
                                              return rt::make<MariachiEventInstance>(_services, entry, *this);
                                            },
                                            {}});
  GameQuestions& questions = services.questions;
  // Level 0 tells the asker that there is no band to show, either because no event is active or
  // because the player has reached it.
  questions.mariachiLevel.answer(*this, [this] { return showMariachiInMap() ? _band.level : 0; });
  questions.moveMariachis.answer(*this, [this](int level) {
    // Only the level moves. The event's number, its end and the purchases stay as they were.
    _band.level = level;
    store();
  });
  questions.mariachiOfferTime.answer(*this, [this] { return getTimeLeft(); });
  questions.mariachiOfferMoves.answer(*this, [this] { return getRewardMoves(); });
  questions.countMariachiOffer.answer(*this, [this] { countPurchase(); });
}

MariachiEventManager* MariachiEventManager::current() {
  return Singleton::instance().features().find<MariachiEventManager>();
}

MariachiEventInstance* MariachiEventManager::currentEventInstance() const {
  // The cast relies on the factory in the constructor, which makes nothing but
  // MariachiEventInstance. Without an instance the result is null, so callers have to check it.
  return static_cast<MariachiEventInstance*>(_currentEventInstance.get());
}

void MariachiEventManager::updateManager() {
  BaseEventManager::updateManager();
  // Comes after the base update, so that an instance still there after it is dropped while the
  // feature is switched off.
  if (!GameConfig::MARIACHI_EVENT_ENABLED) removeCurrentEventInstance();
}

// ---- Where they are

void MariachiEventManager::setBand(const Band& band) {
  _band = band;
  store();
}

bool MariachiEventManager::currentEventPassable() const {
  // Needs a current instance, since the pointer is not checked here.
  return _currentEventInstance->eventExpireServerTime > now();
}

bool MariachiEventManager::showMariachiInMap() const {
  // Strictly ahead: with the band at level 30, a player at 29 sees it and one at 30 does not. From
  // there showPopup() takes over, which wants the two levels to be equal.
  return currentEventActive() && _services.user.unlockedLevelIdPure() < _band.level;
}

int MariachiEventManager::getTimeLeft() const {
  const MariachiEventInstance* instance = currentEventInstance();
  if (!instance || !instance->isMariachiOfferOn()) return 0;
  return static_cast<int>(instance->mariachiOfferEndTime() - now());
}

int MariachiEventManager::getRewardMoves() const {
  const int moves = _currentEventInstance ? _currentEventInstance->data["extraMoves"].integer() : 0;
  return moves ? moves : USUAL_MOVES;
}

void MariachiEventManager::countPurchase() {
  // Counted before it is tracked, so the event carries the new total: the third purchase reports
  // 3.
  ++_band.purchases;
  store();
  track("TASK_UPDATE", _services.user.currentLevelId(), true);
}

void MariachiEventManager::track(std::string_view event, int level, bool withPurchases) const {
  rt::Value record = rt::Value::object({{"event_id", MariachiEventInstance::TYPE}, {"level_cd", level}});
  if (withPurchases) record.set("qty_purchased", _band.purchases);
  _services.questions.trackEvent(event, record);
}

// ---- What is kept

rt::Value MariachiEventManager::persist(std::string_view key) {
  rt::Value kept = BaseEventManager::persist(key);
  // Added to what the base class has saved, so a field of the same name would replace the base's
  // value.
  for (const auto& [name, value] : recordObject(_band).members()) kept.set(name, value);
  return kept;
}

void MariachiEventManager::recover(std::string_view key, uint32_t version, const rt::Value& blob) {
  BaseEventManager::recover(key, version, blob);
  fillRecord(_band, blob);
}

namespace live {

void band(Singleton& game) {
  addEvent<MariachiEventManager>(game);
}

}  // namespace live

}  // namespace match
