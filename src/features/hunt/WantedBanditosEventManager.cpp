#include "features/hunt/WantedBanditosEventManager.h"

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/events/AddEvent.h"
#include "features/profile/User.h"

namespace match {

WantedBanditosEventManager::WantedBanditosEventManager(const FeatureServices& services,
                                                       GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = Instance::TYPE,
                        .eventConfig = ModelManager::WANTED_BANDITOS_CONFIG,
                        .eventKey = "banditos_",
                        .shownKey = {},
                        .idKey = {}}) {
  events.join<Instance>(services);
  GameQuestions& questions = services.questions;
  questions.banditoLevel.answer(
      *this, [this] { return showBanditoInMap() ? currentEventInstance()->banditosLevelToWin() : 0; });
  questions.moveBandito.answer(*this, [this](int level) {
    if (Instance* hunt = currentEventInstance()) hunt->setBanditosLevelToWin(level);
  });
  questions.currentBandito.answer(*this, [this] {
    const Instance* hunt = currentEventInstance();
    return hunt ? hunt->currentBandito() : std::string();
  });
  // Also while the level is only being built.
  questions.isPlayingBanditoLevel.answer(*this, [this] {
    const Instance* hunt = currentEventInstance();
    const bool isSideMap = _services.questions.inEpicFiestaMap() || LevelDef::inGrulok();
    return hunt && !isSideMap && hunt->banditosLevelToWin() == _services.user.currentLevelId() &&
           (hunt->currentState() == Instance::IN_PROGRESS || hunt->currentState() == Instance::PLAYING_LEVEL);
  });
  questions.offerLastChance.answer(*this,
                                   [this](const GameQuestions::Then& leave) { return askToQuit(leave); });
}

WantedBanditosEventManager* WantedBanditosEventManager::current() {
  return Singleton::instance().features().find<WantedBanditosEventManager>();
}

WantedBanditosEventInstance* WantedBanditosEventManager::currentEventInstance() const {
  return static_cast<Instance*>(_currentEventInstance.get());
}

void WantedBanditosEventManager::updateManager() {
  BaseEventManager::updateManager();
  // On the map nobody plays.
  if (Instance* hunt = currentEventInstance()) hunt->isPlayingBanditoLevel = false;
  followPlayer();
  if (Instance::isEnabled() || !_currentEventInstance) return;
  currentEventInstance()->switchOff();
  removeCurrentEventInstance();
}

void WantedBanditosEventManager::assignCurrentEventInstance(EventInstance& instance) {
  BaseEventManager::assignCurrentEventInstance(instance);
  instance.on<&WantedBanditosEventManager::onExpire>(EventInstance::EVENT_TYPE_EXPIRE, *this);
}

// ---- Where he is

bool WantedBanditosEventManager::currentEventPassable() const {
  const Instance& hunt = *currentEventInstance();
  return hunt.eventExpireServerTime > TimeFormat::timestamp(_services.clock) &&
         (hunt.currentState() == Instance::IN_PROGRESS || hunt.currentState() == Instance::PLAYING_LEVEL);
}

bool WantedBanditosEventManager::showBanditoInMap() const {
  return currentEventActive() && currentEventInstance()->currentState() == Instance::IN_PROGRESS;
}

bool WantedBanditosEventManager::isPlayingBanditoLevel() const {
  return _currentEventInstance && currentEventInstance()->isPlayingBanditoLevel;
}

// Another device may have led the player past him.
void WantedBanditosEventManager::followPlayer() {
  Instance* hunt = currentEventInstance();
  const int newest = _services.user.unlockedLevelIdPure();
  if (hunt && currentEventPassable() && hunt->banditosLevelToWin() < newest &&
      !_services.user.hasWonLastLevel())
    hunt->setBanditosLevelToWin(newest);
}

// Who plays his level may still catch him.
void WantedBanditosEventManager::onExpire() {
  Instance* hunt = currentEventInstance();
  if (!hunt || hunt->currentState() != Instance::IN_PROGRESS) return;
  hunt->setCurrentState(Instance::LOST);
  _services.bus.dispatchEventWith(NotificationType::BANDITO_EVENT_END);
  _services.bus.dispatchEventWith(NotificationType::CLOSE_POPUP);
}

// ---- In a level

void WantedBanditosEventManager::levelStarts(const LevelDef& level) {
  if (currentEventActive()) currentEventInstance()->startLevel(level);
}

void WantedBanditosEventManager::boosterUsed(std::string_view id) {
  if (_currentEventInstance) currentEventInstance()->countBooster(id);
}

void WantedBanditosEventManager::attemptLost(const LevelDef& level, bool) {
  if (_currentEventInstance) currentEventInstance()->loseLevel(level);
}

// From here on the prize waits, whether or not time is up.
void WantedBanditosEventManager::levelWon(const LevelDef& level, int, int) {
  if (_currentEventInstance && currentEventInstance()->winLevel(level))
    _generalEventManager.completeEvent(*_currentEventInstance);
}

// Older releases have kept the hunt here, and one that was won as if it still ran.
void WantedBanditosEventManager::recover(std::string_view key, uint32_t version, const rt::Value& blob) {
  BaseEventManager::recover(key, version, blob);
  const rt::Value& state = blob["_currentEventState"];
  rt::Value hunt = rt::Value::object({{"banditosLevelToWin", blob["_currentLevelToWin"]},
                                      {"currentState", state},
                                      {"currentBandito", blob["_currentBandito"]}});
  if (state.text() == Instance::WON) hunt.set("instanceState", Instance::STATE_COMPLETED);
  _generalEventManager.takeOver(Instance::TYPE, blob["_currentEventID"], std::move(hunt));
}

// ---- For developers

void WantedBanditosEventManager::cheatStartEvent(const rt::Value&) {
  BaseEventManager::cheatStartEvent();
  updateManager();
}

void WantedBanditosEventManager::cheatSetState(Instance::Name state) {
  Instance* hunt = currentEventInstance();
  if (!hunt) return;
  hunt->setCurrentState(state);
  if (state == Instance::WON) _generalEventManager.completeEvent(*hunt);
}

void WantedBanditosEventManager::cheatExpireEvent() {
  cheatSetState(Instance::LOST);
  BaseEventManager::cheatExpireEvent();
}

namespace live {

void hunt(Singleton& game) {
  addEvent<WantedBanditosEventManager>(game);
}

}  // namespace live

}  // namespace match
