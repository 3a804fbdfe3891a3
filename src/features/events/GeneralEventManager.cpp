#include "features/events/GeneralEventManager.h"

#include <algorithm>

#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/AddRepetitiveEventsUtil.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using Models = ModelManager;

// The order of every walk over all events.
constexpr struct {
  Models::Name config;
  std::string_view eventType;
  bool recurs;
} CALENDAR[] = {{Models::LEVEL_PROGRESSION_EVENT_CONFIG, "levelProgressionEvent", true},
                {Models::EPIC_FIESTA_CONFIG, "epicFiestaEvent", true},
                {Models::COLLECTION_EVENT_CONFIG, "collectionEvent", true},
                {Models::STREAK_REWARD_CONFIG, "sombreroBonusEvent", true},
                {Models::PINATA_PARTY_CONFIG, "pinataPartyEvent", false},
                {Models::MARIACHI_CONFIG, "mariachiEvent", true},
                {Models::EOC_EVENT_CONFIG, "endOfContentEvent", false},
                {Models::WANTED_BANDITOS_CONFIG, "wantedBanditosEvent", true},
                {Models::GRULOK_V2_CONFIG, "grulokEvent", false},
                {Models::FTW_EVENT_CONFIG, "firstTryWinEvent", false}};

constexpr size_t MOST_ASIDE = 10;
// What the end of its time makes of an event. All else of it is the player's.
constexpr std::string_view SET_BY_CLOCK[] = {"instanceState", "currentState"};

constexpr std::string_view WITH_COSTUMES[] = {"levelProgressionEvent", "collectionEvent",
                                              "sombreroBonusEvent", "epicFiestaEvent"};

const rt::Value& configOf(Models::Name name) {
  return Models::instance().getModel(name)->objects();
}

std::string typeOf(const rt::Value& entry) {
  const rt::Value& type = entry["eventType"];
  return type ? rt::toText(type) : std::string();
}

std::string idOf(const rt::Value& entry) {
  const rt::Value& start = entry["eventStartServerTime"];
  return typeOf(entry) + '_' + (start.isNone() ? "" : rt::toText(start));
}

bool isSame(const rt::Value& entry, const rt::Value& other) {
  return idOf(entry) == idOf(other);
}

// The clock was ahead then: by the one that holds now, it hasn't ended yet.
bool hasEndedAhead(const rt::Value& entry, const rt::Clock& clock) {
  const std::string& state = entry["instanceState"].text();
  return (state == EventInstance::STATE_EXPIRED || state == EventInstance::STATE_DEAD) &&
         entry["currentTimeStamp"].number() > TimeFormat::timestamp(clock);
}

}  // namespace

namespace live {

void calendar(Singleton& game) {
  const FeatureServices services(game);
  auto& events = game.features().add(rt::make<GeneralEventManager>(services));
  services.keep(events);
  game.configUpdateManager().on<&GeneralEventManager::onConfigUpdate>("complete", events);
}

}  // namespace live

GeneralEventManager::GeneralEventManager(const FeatureServices& services) : _services(services) {
  for (const auto& row : CALENDAR) _eventsInstances[std::string(row.eventType)];
  services.questions.activeEvents.answer(*this, [this] {
    rt::Value list = rt::Value::list();
    for (const std::string& event : getAllActiveEventInstances()) list.push(event);
    return list;
  });
  services.questions.hasCostumeReward.answer(
      *this, [this](std::string_view eventType) { return hasCostumeReward(eventType); });
}

void GeneralEventManager::init() {
  if (_inited) return;
  for (const auto& [type, kind] : _kinds) {
    if (!_eventsInstances.count(type)) rt::logWarning("no calendar has the event \"", type, "\"");
  }
  readLists();
  takeSaved();
  takeConfigs();
  _older.clear();
  _inited = true;
}

void GeneralEventManager::onConfigUpdate() {
  if (!_inited) return;
  readLists();
  takeSaved();
  takeConfigs();
}

void GeneralEventManager::takeSaved() {
  for (const rt::Value& entry : rt::Value::List(_localEventsData.items())) take(entry, true);
}

// With those that recur around today.
void GeneralEventManager::readLists() {
  const double now = TimeFormat::timestamp(_services.clock);
  _day = TimeFormat::getTimeInDays(now);
  _listed.clear();
  for (const auto& row : CALENDAR) {
    const rt::Value list = configOf(row.config)["eventList"].clone();
    if (row.recurs) AddRepetitiveEventsUtil::addRepetitiveEvents(list, now);
    _listed.insert(_listed.end(), list.items().begin(), list.items().end());
  }
}

void GeneralEventManager::takeConfigs() {
  for (const rt::Value& entry : rt::Value::List(_listed)) take(entry, false);
  gatherNukes();
  applyNukes();
}

void GeneralEventManager::addEventData(const rt::Value& entry) {
  if (_inited) take(entry, false);
}

// What no calendar lists any more stays away; it comes back with its progress if one lists it again. Nobody
// loses a prize by that, and nothing is kept for ever.
void GeneralEventManager::take(const rt::Value& entry, bool isSaved) {
  const std::string type = typeOf(entry);
  if (type.empty()) return;
  if (isSaved) addOlderProgress(entry);
  const auto isThis = [&](const rt::Value& other) { return isSame(entry, other); };
  if (std::any_of(_nukeData.begin(), _nukeData.end(), isThis)) return;
  for (const rt::Ref<EventInstance>& instance : getEventInstances(type)) {
    if (isThis(instance->data)) return instance->updateEventData(entry);
  }
  if (!isSaved) {
    const rt::Value data = entry.clone();
    addOlderProgress(data);
    bringBack(data);
    _localEventsData.push(data);
    return create(data);
  }
  if (isOver(entry) && !isOwed(entry)) putAside(entry);
  if (entry["manuallyMade"] || isListed(entry) || isOwed(entry)) return create(entry);
  if (!isOver(entry)) return;
  // The win that the last run's end cut off may still complete it.
  _services.user.openWin().isObject() ? create(entry) : forget(entry);
}

void GeneralEventManager::takeOver(std::string_view eventType, const rt::Value& eventId, rt::Value progress) {
  if (eventId.isNumber()) _older[std::string(eventType)] = {eventId, std::move(progress)};
}

void GeneralEventManager::addOlderProgress(rt::Value entry) const {
  const auto older = _older.find(typeOf(entry));
  if (older == _older.end() || older->second.eventId != entry["eventId"]) return;
  for (const auto& [key, value] : older->second.progress.members())
    if (!value.isNone()) entry.set(key, value);
}

bool GeneralEventManager::isListed(const rt::Value& entry) const {
  return std::any_of(_listed.begin(), _listed.end(),
                     [&](const rt::Value& other) { return isSame(entry, other); });
}

bool GeneralEventManager::isOver(const rt::Value& entry) const {
  return !(TimeFormat::timestamp(_services.clock) < rt::toNumber(entry["eventExpireServerTime"]));
}

bool GeneralEventManager::isOwed(const rt::Value& entry) const {
  const auto kind = _kinds.find(typeOf(entry));
  return kind != _kinds.end() && kind->second.owes && kind->second.owes(entry);
}

void GeneralEventManager::create(const rt::Value& entry) {
  using E = EventInstance;
  const std::string type = typeOf(entry);
  if (hasEndedAhead(entry, _services.clock) && !isOwed(entry))
    for (const std::string_view state : SET_BY_CLOCK) rt::Value(entry).remove(state);
  rt::Ref<EventInstance> instance;
  rt::Failure::guard("an event of the calendar", [&] {
    if (const auto kind = _kinds.find(type); kind != _kinds.end()) instance = kind->second.make(entry);
  });
  if (!instance) instance = rt::make<EventInstance>(_services, entry);
  instance->data = entry;
  instance->updateEventData(entry, false);

  E& event = *instance;
  using Me = GeneralEventManager;
  event.on<&Me::onKillRequire>(E::EVENT_TYPE_KILL_REQUIRE, *this);
  // What is saved decides: a race that the map is too short for goes on when new lands open.
  const bool isLive = event.EventInstance::instanceStateRunning() ||
                      event.instanceState == E::STATE_WAITING || event.instanceState == E::STATE_HIDING;
  if (isLive) {
    event.on<&Me::onStart>(E::EVENT_TYPE_START, *this);
    event.on<&Me::onExpire>(E::EVENT_TYPE_EXPIRE, *this);
    event.on<&Me::save>(E::EVENT_TYPE_LOCAL_DATA_UPDATE, *this);
    event.on<&Me::onComplete>(E::EVENT_TYPE_COMPLETE, *this);
    event.on<&Me::onPartialComplete>(E::EVENT_TYPE_PARTIAL_COMPLETE, *this);
    if (event.instanceState != E::STATE_PARTIALLY_COMPLETED) event.updateInstanceState(E::STATE_WAITING);
    event.initInstanceTime();
  }
  if (const auto list = _eventsInstances.find(type); list != _eventsInstances.end())
    list->second.push_back(instance);
}

// ---- Withdrawn ones. Whoever deals with one does so until the next map; a prize that was won stays.

void GeneralEventManager::gatherNukes() {
  for (const auto& row : CALENDAR) {
    const rt::Value& list = configOf(row.config)["nukeList"];
    if (list.isNone()) _nukeData.clear();
    for (const rt::Value& nuke : list.items()) {
      const bool isKnown = std::any_of(_nukeData.begin(), _nukeData.end(),
                                       [&](const rt::Value& other) { return isSame(nuke, other); });
      if (!isKnown) _nukeData.push_back(nuke);
    }
  }
}

void GeneralEventManager::applyNukes() {
  for (auto& [type, instances] : _eventsInstances) {
    std::erase_if(instances, [this](const rt::Ref<EventInstance>& instance) {
      const bool isWithdrawn = std::any_of(_nukeData.begin(), _nukeData.end(), [&](const rt::Value& nuke) {
        return isSame(nuke, instance->data);
      });
      if (!isWithdrawn || isOwed(instance->data)) return false;
      killEvent(*instance);
      _withdrawn.push_back(instance);
      return true;
    });
  }
}

// ---- From one state to the next

void GeneralEventManager::onStart(rt::Event& event) {
  EventInstance& instance = *event.data().instance<EventInstance>();
  instance.off<&GeneralEventManager::onStart>(EventInstance::EVENT_TYPE_START, *this);
  // A tier whose prize hasn't been shown yet would be forgotten.
  if (instance.instanceState != EventInstance::STATE_PARTIALLY_COMPLETED)
    instance.updateInstanceState(EventInstance::STATE_RUNNING);
  instance.initEvent();
  save();
}

void GeneralEventManager::end(EventInstance& instance, EventInstance::Name state) {
  instance.off<&GeneralEventManager::onStart>(EventInstance::EVENT_TYPE_START, *this);
  instance.off<&GeneralEventManager::onExpire>(EventInstance::EVENT_TYPE_EXPIRE, *this);
  instance.off<&GeneralEventManager::onComplete>(EventInstance::EVENT_TYPE_COMPLETE, *this);
  instance.updateInstanceState(state);
}

void GeneralEventManager::completeEvent(EventInstance& instance) {
  end(instance, EventInstance::STATE_COMPLETED);
  instance.completeEvent();
  save();
}

void GeneralEventManager::partialCompleteEvent(EventInstance& instance) {
  instance.updateInstanceState(EventInstance::STATE_PARTIALLY_COMPLETED);
  instance.partialCompleteEvent();
  save();
}

void GeneralEventManager::expireEvent(EventInstance& instance) {
  end(instance, EventInstance::STATE_EXPIRED);
  instance.expireEvent();
  save();
}

void GeneralEventManager::killEvent(EventInstance& instance) {
  end(instance, EventInstance::STATE_DEAD);
  instance.off<&GeneralEventManager::save>(EventInstance::EVENT_TYPE_LOCAL_DATA_UPDATE, *this);
  instance.off<&GeneralEventManager::onKillRequire>(EventInstance::EVENT_TYPE_KILL_REQUIRE, *this);
  instance.killEvent();
  save();
}

void GeneralEventManager::updateInstances() {
  _withdrawn.clear();
  const bool isNewDay = _inited && _day != TimeFormat::getTimeInDays(TimeFormat::timestamp(_services.clock));
  if (isNewDay) followClock();
  for (auto& [type, instances] : _eventsInstances) {
    std::erase_if(instances, [this](const rt::Ref<EventInstance>& instance) {
      const rt::Value& data = instance->data;
      const bool isAhead = hasEndedAhead(data, _services.clock), isOwed = this->isOwed(data);
      if (instance->instanceState != EventInstance::STATE_DEAD && (!isAhead || isOwed)) return false;
      if ((isAhead || isOver(data)) && !isOwed) putAside(data);
      forget(instance->data);
      instance->dispose();
      return true;
    });
  }
  // A game that nobody ends comes to those that no list had at its start. And those that a clock that was
  // ahead has ended meanwhile are listed still.
  const auto isLater = [now = TimeFormat::timestamp(_services.clock)](const rt::Value& aside) {
    return aside["since"].number() > now;
  };
  if (isNewDay || (_inited && std::any_of(_aside.items().begin(), _aside.items().end(), isLater))) {
    readLists();
    takeConfigs();
    for (size_t i = _aside.size(); i-- > 0;)
      if (isLater(_aside[i])) _aside.removeAt(i);
  }
  save();
}

// The player is back, and the next tick is still to come.
void GeneralEventManager::followClock() {
  for (const auto& [type, instances] : _eventsInstances)
    for (const rt::Ref<EventInstance>& instance : Instances(instances)) instance->initInstanceTime();
}

void GeneralEventManager::forget(const rt::Value& data) {
  for (size_t i = _localEventsData.size(); i-- > 0;)
    if (_localEventsData[i].isSame(data)) _localEventsData.removeAt(i);
}

// ---- Questions

const GeneralEventManager::Instances& GeneralEventManager::getEventInstances(
    std::string_view eventType) const {
  static const Instances none;
  const auto found = _eventsInstances.find(eventType);
  return found == _eventsInstances.end() ? none : found->second;
}

std::vector<std::string> GeneralEventManager::getAllActiveEventInstances() const {
  std::vector<std::string> active;
  for (const auto& row : CALENDAR) {
    for (const rt::Ref<EventInstance>& instance : getEventInstances(row.eventType))
      if (instance->instanceStateRunning()) active.push_back("event_id:" + idOf(instance->data));
  }
  return active;
}

bool GeneralEventManager::hasCostumeReward(std::string_view eventType) const {
  const Instances& instances = getEventInstances(eventType);
  return std::any_of(instances.begin(), instances.end(), [](const rt::Ref<EventInstance>& instance) {
    return instance->instanceStateRunning() && instance->hasCostumeReward();
  });
}

bool GeneralEventManager::hasAnEventCostumeReward() const {
  return std::any_of(std::begin(WITH_COSTUMES), std::end(WITH_COSTUMES),
                     [this](std::string_view type) { return hasCostumeReward(type); });
}

// The clock may be ahead. Once it's right, such an event runs again, with what was won in it.
void GeneralEventManager::putAside(const rt::Value& entry) {
  const double now = static_cast<double>(TimeFormat::timestamp(_services.clock));
  _aside.push(rt::Value::object(
      {{"since", std::max(now, entry["currentTimeStamp"].number())}, {"entry", entry.clone()}}));
  if (_aside.size() > MOST_ASIDE) _aside.removeAt(0);
}

void GeneralEventManager::bringBack(rt::Value entry) const {
  for (const rt::Value& aside : _aside.items()) {
    if (aside["since"].number() <= TimeFormat::timestamp(_services.clock) || !isSame(entry, aside["entry"]))
      continue;
    for (const auto& [key, value] : aside["entry"].members())
      if (!entry.has(key) && std::ranges::count(SET_BY_CLOCK, key) == 0) entry.set(key, value.clone());
  }
}

void GeneralEventManager::cheatResetEventLocalData() {
  for (auto& [type, instances] : _eventsInstances)
    for (const rt::Ref<EventInstance>& instance : Instances(instances)) killEvent(*instance);
  updateInstances();
  takeConfigs();
}

// ---- What is kept

// Whatever else has changed with an event is written along with it.
void GeneralEventManager::save() {
  if (_services.persistence) _services.persistence->persist();
}

rt::Value GeneralEventManager::persist(std::string_view) {
  return rt::Value::object({{"_localEventsData", _localEventsData}, {"_aside", _aside}});
}

void GeneralEventManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob["_localEventsData"].isList()) _localEventsData = blob["_localEventsData"].clone();
  if (blob["_aside"].isList()) _aside = blob["_aside"].clone();
}

}  // namespace match
