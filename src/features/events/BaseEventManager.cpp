#include "features/events/BaseEventManager.h"

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/map/popups/FlowPersistence.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"

namespace match {
namespace {

constexpr int WEEK = 604800, HOUR = 3600;
constexpr int64_t NEVER = -1;
// Marks that are kept. Players who come back after months pass that many in one moment, which is one mark.
constexpr size_t MOST_PASSED = 10;

}  // namespace

BaseEventManager::BaseEventManager(const FeatureServices& services, GeneralEventManager& events,
                                   const Names& names)
    : _services(services), _generalEventManager(events), _names(names) {}

void BaseEventManager::keepIn(gs::Persistence& persistence) {
  _persistence = &persistence;
  persistence.registerSource(*this);
}

void BaseEventManager::store() {
  if (_persistence) _persistence->persist(*this);
}

void BaseEventManager::init() {
  updateManager();
}

void BaseEventManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _passed.clear();
  for (const rt::Value& mark : blob["_passed"].items())
    _passed.push_back({mark["since"].number(), mark["index"].number()});
  // Nothing passes before it has begun.
  if (const double index = rt::toNumber(blob["_currentEvent"]); _passed.empty() && index > 0)
    _passed.push_back({index, index});
  if (const rt::Value& level = blob["_currentLevel"]) _currentLevel = level.integer();
}

rt::Value BaseEventManager::persist(std::string_view) {
  rt::Value passed = rt::Value::list();
  for (const Passed& mark : _passed)
    passed.push(rt::Value::object({{"since", mark.since}, {"index", mark.index}}));
  return rt::Value::object(
      {{"_currentEvent", passedEventIndex()}, {"_passed", passed}, {"_currentLevel", _currentLevel}});
}

double BaseEventManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

// ---- Which occurrence it is

// The last one that runs stays bound, and is set up again each time. One that has ended since the last run
// waits for the win that was cut off then.
void BaseEventManager::updateManager() {
  if (_currentEventInstance && !_currentEventInstance->instanceStateRunning()) removeCurrentEventInstance();
  const double passed = passedEventIndex();
  EventInstance* ended = nullptr;
  for (const rt::Ref<EventInstance>& instance :
       GeneralEventManager::Instances(_generalEventManager.getEventInstances(_names.eventName))) {
    if (instance->instanceStateRunning()) {
      if (instance->eventStartServerTime > passed && !instance->isClaimed())
        assignCurrentEventInstance(*instance);
      else
        _generalEventManager.killEvent(*instance);
    } else if (instance->instanceState == EventInstance::STATE_EXPIRED) {
      if (isOfOpenWin(*instance)) ended = instance.get();
      if (_services.user.openWin().isObject()) continue;
      updatePassedEventIndex(instance->eventStartServerTime);
      _generalEventManager.killEvent(*instance);
    }
  }
  if (ended) _currentEventInstance = ended;
}

// Older releases didn't keep when the level began; then it's the one that runs, or else the last one.
bool BaseEventManager::isOfOpenWin(const EventInstance& instance) const {
  const rt::Value& win = _services.user.openWin();
  if (!win.isObject()) return false;
  if (!win.has("beganAt")) return !nextInstance() || !nextInstance()->instanceStateRunning();
  const double beganAt = win["beganAt"].number();
  return instance.eventStartServerTime <= beganAt && beganAt < instance.eventExpireServerTime;
}

void BaseEventManager::assignCurrentEventInstance(EventInstance& instance) {
  _currentEventInstance = &instance;
  instance.setupNewEvent();
}

double BaseEventManager::passedEventIndex() const {
  const auto last = std::find_if(_passed.rbegin(), _passed.rend(),
                                 [now = now()](const Passed& mark) { return mark.since <= now; });
  return last == _passed.rend() ? 0 : last->index;
}

void BaseEventManager::updatePassedEventIndex(double index, bool force) {
  if (index <= passedEventIndex() && !force) return;
  std::erase_if(_passed, [now = now()](const Passed& mark) { return mark.since >= now; });
  _passed.push_back({now(), index});
  if (_passed.size() > MOST_PASSED) _passed.erase(_passed.begin());
  store();
}

// ---- Questions

int BaseEventManager::getTimeLeft() const {
  return _currentEventInstance ? rt::toInt(_currentEventInstance->timeLeft()) : 0;
}

double BaseEventManager::getTimeEnd() const {
  return _currentEventInstance ? _currentEventInstance->eventExpireServerTime : 0;
}

std::vector<RewardDef> BaseEventManager::currentEventRewards() {
  return _currentEventInstance ? _currentEventInstance->getRewardsArray() : std::vector<RewardDef>();
}

void BaseEventManager::eventOnClicked() {
  _services.user.setCurrentLevel(EndOfContentManager::newestLevel(_services.user));
  _services.bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

// ---- Prizes

void BaseEventManager::claimRewards() {
  User& user = _services.user;
  _services.questions.trackEvent("GAME_BONUS",
                                 rt::Value::object({{"currency_cd", ""},
                                                    {"amount", ""},
                                                    {"level_cd", user.unlockedLevelId()},
                                                    {"room_id", getLevelForTracking()},
                                                    {"hc_bal", std::to_string(user.lollipops())},
                                                    {"round_id", _services.rewards.roundId()}}));
  finishClaim();
  store();
}

void BaseEventManager::finishClaim() {
  _services.bus.dispatchEventWith(NotificationType::EVENT_COMPLETE);
}

// ---- What most types do alike

std::optional<EventRow> BaseEventManager::rowOf(std::string type, std::string picture, std::string titleKey,
                                                std::function<void()> popup) {
  using Status = EventRow::Status;
  if (!_currentEventInstance || !_currentEventInstance->instanceStateRunning()) return {};
  const EventInstance::Name status = _currentEventInstance->getCurrentEventStatusForSocialPanel();
  EventRow row;
  row.type = std::move(type);
  row.smallBgName = std::move(picture);
  row.titleTextKey = std::move(titleKey);
  row.status = status == EventInstance::SOCIAL_PANEL_STATE_UNCLAIMED_EVENT ? Status::UNCLAIMED
               : status == EventInstance::SOCIAL_PANEL_STATE_NEW_EVENT     ? Status::NEW_EVENT
                                                                           : Status::IN_PROGRESS;
  row.closeOnClick = true;
  row.closeCallback = [this, popup = std::move(popup)] {
    if (currentEventActive()) popup();
  };
  row.getTimeLeft = [this] { return getTimeLeft(); };
  return row;
}

EventInstance* BaseEventManager::takeCompleted() {
  for (const rt::Ref<EventInstance>& each : _generalEventManager.getEventInstances(_names.eventName)) {
    if (each->instanceState != EventInstance::STATE_COMPLETED || each->shown["complete_rewards"].boolean())
      continue;
    each->shown.set("complete_rewards", true);
    return each.get();
  }
  return nullptr;
}

std::string BaseEventManager::uniqueId() const {
  return rt::join(passedEventIndex(), '_', _currentEventInstance->eventStartServerTime);
}

bool BaseEventManager::wasIntroShown() const {
  if (!_currentEventInstance) return false;
  const rt::Value& saved = _services.flow.savedData();
  return saved[_names.idKey].text() == uniqueId() && saved[_names.shownKey].boolean();
}

void BaseEventManager::rememberIntro() {
  if (!_currentEventInstance) return;
  _currentEventInstance->shown.set("event_on", true);
  _services.flow.saveData(_names.idKey, uniqueId());
  _services.flow.saveData(_names.shownKey, true);
}

const EventInstance* BaseEventManager::nextInstance() const {
  const EventInstance* next = nullptr;
  for (const rt::Ref<EventInstance>& instance : _generalEventManager.getEventInstances(_names.eventName)) {
    const bool counts =
        instance->instanceState == EventInstance::STATE_WAITING || instance->instanceStateRunning();
    if (counts && (!next || instance->eventStartServerTime < next->eventStartServerTime))
      next = instance.get();
  }
  return next;
}

int64_t BaseEventManager::getScheduleTime(std::string_view type, std::string_view prefix) const {
  const EventInstance* next = nextInstance();
  if (!next || !type.starts_with(prefix)) return NEVER;
  const auto in = [this](double time) {
    const double seconds = time - now();
    return seconds > 0 ? static_cast<int64_t>(seconds) * 1000 : NEVER;
  };
  const std::string_view when = type.substr(prefix.size());
  if (when == "_on") return in(next->eventStartServerTime);
  for (const int hours : {24, 12, 2})
    if (when == '_' + std::to_string(hours)) return in(next->eventExpireServerTime - hours * HOUR);
  return NEVER;
}

// ---- For developers

void BaseEventManager::cheatStartEvent(const rt::Value& customEventData) {
  const rt::Value& list = ModelManager::instance().getModel(_names.eventConfig)->objects()["eventList"];
  if (list.size() == 0) return;
  rt::Value entry = list[0].clone();
  entry.set("eventStartServerTime", now());
  entry.set("eventExpireServerTime", now() + WEEK);
  entry.set("manuallyMade", true);
  for (const auto& [key, value] : customEventData.members()) entry.set(key, value);
  _generalEventManager.addEventData(entry);
}

void BaseEventManager::cheatCompleteEvent() {
  if (_currentEventInstance) _generalEventManager.completeEvent(*_currentEventInstance);
}

void BaseEventManager::cheatExpireEvent() {
  if (_currentEventInstance) _generalEventManager.expireEvent(*_currentEventInstance);
}

void BaseEventManager::cheatResetEvent() {
  if (_currentEventInstance) _currentEventInstance->resetEvent();
}

}  // namespace match
