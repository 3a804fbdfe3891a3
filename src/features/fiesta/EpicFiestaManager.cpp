#include "features/fiesta/EpicFiestaManager.h"

#include "app/NotificationType.h"
#include "assets/FolderAssetLoader.h"
#include "assets/Layouts.h"
#include "config/InitGameConfig.h"
#include "config/ModelManager.h"
#include "features/events/AddEvent.h"
#include "features/fiesta/EventDoors.h"
#include "features/map/MapElement.h"
#include "features/map/popups/FlowPersistence.h"
#include "features/profile/User.h"
#include "model/level/LevelDictionary.h"
#include "view/LevelBackground.h"

namespace match {
namespace {

constexpr std::string_view USUAL_SCENE = "map_scene_event01", USUAL_LAYOUT = "Episode_event01Layout",
                           USUAL_BACKGROUND = "map_event01";

std::string orUsual(const std::string& styled, bool isThere, std::string_view usual) {
  return isThere ? styled : std::string(usual);
}

}  // namespace

EpicFiestaManager::EpicFiestaManager(const FeatureServices& services, GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = EpicFiestaEventInstance::TYPE,
                        .eventConfig = ModelManager::EPIC_FIESTA_CONFIG,
                        .eventKey = "epic_fiesta_event_",
                        .shownKey = "epicFiestaAlreadyShown",
                        .idKey = "epicFiestaCurrentUniqueId"}) {
  events.join<EpicFiestaEventInstance>(services);
  answerQuestions();
}

void EpicFiestaManager::answerQuestions() {
  GameQuestions& questions = _services.questions;
  questions.inEpicFiestaMap.answer(*this, [this] { return _inEpicFiestaMap; });
  questions.wasInEpicFiesta.answer(*this, [this] { return _wasInEpicFiesta; });
  questions.isEpicFiestaRunning.answer(*this, [this] { return isRunning(); });
  questions.epicFiestaMapEvent.answer(*this, [this] { return _inEpicFiestaMap ? currentEpisode() : 0; });
  questions.epicFiestaEvent.answer(*this, [this] { return currentEpisode(); });
  questions.epicFiestaLevel.answer(*this, [this] { return currentLevel(); });
  questions.epicFiestaLevelCount.answer(
      *this, [this] { return currentEventInstance() ? currentEventInstance()->levelCount() : 0; });
  questions.epicFiestaMainLevel.answer(*this, [this](int level) {
    return currentEventInstance() ? currentEventInstance()->levels()[size_t(level - 1)].integer() : 0;
  });
  questions.addEpicFiestaLevel.answer(*this, [this] { addLevelCount(); });
  questions.leaveEpicFiestaMap.answer(*this, [this] { leave(); });
  questions.hasFailedEpicFiesta.answer(*this, [this] { return _fallenFrom > 0; });
  questions.sideMapLevel.answer(*this, [this]() -> rt::Value {
    if (!_inEpicFiestaMap) return {};
    return LevelDictionary::find(getCurrentLevelId(), ModelManager::EVENT_DICTIONARY);
  });
  questions.eventMap.answer(*this, [this](std::string_view event) {
    return event == MapElement::EPIC_FIESTA_EVENT ? eventMap() : rt::Value();
  });
  questions.askToQuit.answer(*this, [this](const GameQuestions::Then& leave) { return askToQuit(leave); });
  questions.showEventFailure.answer(*this, [this](bool wasLeft) { return showFailure(wasLeft); });
  LevelBackground::currentLevelBackgroundName = [self = rt::Weak<EpicFiestaManager>(this)] {
    return self ? self->levelBackground() : std::string();
  };
}

EpicFiestaManager* EpicFiestaManager::current() {
  return Singleton::instance().features().find<EpicFiestaManager>();
}

EpicFiestaEventInstance* EpicFiestaManager::currentEventInstance() const {
  return static_cast<EpicFiestaEventInstance*>(_currentEventInstance.get());
}

// ---- Which one it is

void EpicFiestaManager::init() {
  EVENT_ENABLED = false;
  ConfigSetting::add({ModelManager::GAME_CONFIG, "epicFiestaEvent", &EVENT_ENABLED});
  BaseEventManager::init();
}

void EpicFiestaManager::updateManager() {
  BaseEventManager::updateManager();
  if (EVENT_ENABLED || !_currentEventInstance) return;
  removeCurrentEventInstance();
  _services.flow.saveData(_names.shownKey, false);
}

void EpicFiestaManager::assignCurrentEventInstance(EventInstance& instance) {
  BaseEventManager::assignCurrentEventInstance(instance);
  makeLevels();
  instance.on<&EpicFiestaManager::onExpire>(EventInstance::EVENT_TYPE_EXPIRE, *this);
  // What an earlier one has left.
  if (currentLevel() == 1) _levelsData = rt::Value::list();
  // The game has ended in one of its levels, and that wasn't won.
  if (_inLevel && !_services.user.openWin().isObject()) resetEventProgress(true);
}

// Copies of the main map's, which no config has: with each change by the server they are gone.
void EpicFiestaManager::makeLevels() {
  if (!_currentEventInstance) return;
  std::vector<int> levels;
  for (const rt::Value& level : currentEventInstance()->levels().items()) levels.push_back(level.integer());
  LevelDictionary::setEventEpisode(ModelManager::EVENT_DICTIONARY, levels, currentEpisode());
}

bool EpicFiestaManager::isRunning() const {
  return _currentEventInstance && _currentEventInstance->instanceStateRunning();
}

int EpicFiestaManager::currentEpisode() const {
  return _currentEventInstance ? rt::toInt(_currentEventInstance->eventStartServerTime) : 0;
}

int EpicFiestaManager::currentLevel() const {
  return _currentEventInstance ? currentEventInstance()->currentLevel() : 1;
}

std::string EpicFiestaManager::getCurrentLevelId() const {
  return LevelDef::id(currentEpisode(), currentLevel());
}

void EpicFiestaManager::setCurrentLevel(int level) {
  if (_currentEventInstance) currentEventInstance()->setCurrentLevel(level);
}

void EpicFiestaManager::cheatStartEvent(const rt::Value&) {
  EVENT_ENABLED = true;
  BaseEventManager::cheatStartEvent();
}

int64_t EpicFiestaManager::getScheduleTime(std::string_view type) {
  return BaseEventManager::getScheduleTime(type, "epic_fiesta_event");
}

// ---- Its map. A style may have pictures of its own, or none.

rt::Value EpicFiestaManager::eventMap() const {
  const EpicFiestaEventInstance* event = currentEventInstance();
  const UiKit& kit = UiKit::instance();
  const std::string scene = event ? event->mapSceneName() : "", layout = event ? event->mapLayoutName() : "",
                    background = event ? event->mapBackgroundName() : "";
  return rt::Value::object(
      {{"scene", orUsual(scene, kit.loader && kit.loader->hasScene(scene), USUAL_SCENE)},
       {"layout", orUsual(layout, Layouts::has(layout), USUAL_LAYOUT)},
       {"background", orUsual(background, bool(kit.assets.getTexture(background)), USUAL_BACKGROUND)},
       {"levels", _levelsData}});
}

std::string EpicFiestaManager::levelBackground() const {
  const FolderAssetLoader* loader = UiKit::instance().loader;
  const std::string name = _currentEventInstance ? currentEventInstance()->levelBackgroundName() : "";
  return loader && loader->hasScene(name) ? name : "";
}

// Back on the main map the player stands at its furthest level.
void EpicFiestaManager::leave() {
  if (std::exchange(_inEpicFiestaMap, false)) _services.user.restoreLevelSet();
}

// ---- In its levels

void EpicFiestaManager::setInLevel(bool isIn) {
  _inLevel = isIn;
  store();
}

void EpicFiestaManager::attemptStarts(const LevelDef& level) {
  if (isOwn(level)) setInLevel(true);
}

// From here on it's won, whatever becomes of the game.
void EpicFiestaManager::bonusStarts(const LevelDef& level, int, int, int) {
  if (isOwn(level)) setInLevel(false);
}

void EpicFiestaManager::reportWin(const LevelDef& level, int score, int stars, int) {
  if (!isOwn(level)) return;
  while (int(_levelsData.size()) < level.game) _levelsData.push(rt::Value::object());
  rt::Value result = _levelsData[size_t(level.game - 1)];
  result.set("stars", stars);
  result.set("score", score);
  setInLevel(false);
}

void EpicFiestaManager::addLevelCount() {
  _fallenFrom = 0;
  setInLevel(false);
  if (!_currentEventInstance) return;
  currentEventInstance()->addCurrentLevel();
  // Its end came first, and nobody else waits for more of it.
  if (_currentEventInstance->unclaimed &&
      _currentEventInstance->instanceState == EventInstance::STATE_EXPIRED)
    _generalEventManager.completeEvent(*_currentEventInstance);
  if (_currentEventInstance->instanceState == EventInstance::STATE_COMPLETED) _wasInEpicFiesta = true;
}

void EpicFiestaManager::resetEventProgress(bool forced) {
  _levelsData = rt::Value::list();
  setInLevel(false);
  _services.user.clearEventObj();
  if (!_currentEventInstance) return;
  const int before = currentLevel();
  currentEventInstance()->resetCurrentLevel();
  if (forced || before == 1) return;
  _fallenFrom = before;
  _services.bus.dispatchEventWith(NotificationType::DROP_POMO);
}

// ---- What is kept

rt::Value EpicFiestaManager::persist(std::string_view key) {
  rt::Value kept = BaseEventManager::persist(key);
  kept.set("_inLevel", _inLevel);
  kept.set("_levelsData", _levelsData);
  return kept;
}

void EpicFiestaManager::recover(std::string_view key, uint32_t version, const rt::Value& blob) {
  BaseEventManager::recover(key, version, blob);
  _inLevel = blob["_inLevel"].boolean();
  if (blob["_levelsData"].isList()) _levelsData = blob["_levelsData"].clone();
}

namespace live {

void fiesta(Singleton& game) {
  game.configUpdateManager().on<&EpicFiestaManager::makeLevels>("complete",
                                                                addEvent<EpicFiestaManager>(game));
}

}  // namespace live

}  // namespace match
