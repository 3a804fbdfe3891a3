#include "features/progression/LevelProgressionEventManager.h"

#include "config/InitGameConfig.h"
#include "config/ModelManager.h"
#include "features/events/AddEvent.h"

namespace match {
namespace {

using Instance = LevelProgressionEventInstance;

rt::Value listOf(const std::vector<int>& numbers) {
  rt::Value list = rt::Value::list();
  for (const int number : numbers) list.push(number);
  return list;
}

// The side maps number their levels from 1, too.
bool isOnMainMap(const LevelDef& level) {
  return level.event == 0 && !LevelDef::inGrulok();
}

}  // namespace

LevelProgressionEventManager::LevelProgressionEventManager(const FeatureServices& services,
                                                           GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = Instance::TYPE,
                        .eventConfig = ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG,
                        .eventKey = "level_progression_event_",
                        .shownKey = "pomoChargeAlreadyShown",
                        .idKey = "pomoChargeCurrentUniqueId"}) {
  events.join<Instance>(services);
  GameQuestions& questions = services.questions;
  questions.levelProgression.answer(*this, [this] { return race(); });
  questions.levelProgressionTime.answer(*this, [this] { return getTimeLeft(); });
  questions.hasCostumeInChest.answer(
      *this, [this](int tier) { return currentEventActive() && currentEventInstance()->hasCostume(tier); });
  questions.showChestReward.answer(*this, [this](int tier) { showRewardPopup(tier); });
}

LevelProgressionEventManager* LevelProgressionEventManager::current() {
  return Singleton::instance().features().find<LevelProgressionEventManager>();
}

LevelProgressionEventInstance* LevelProgressionEventManager::currentEventInstance() const {
  return static_cast<Instance*>(_currentEventInstance.get());
}

void LevelProgressionEventManager::init() {
  EVENT_ENABLED = false;
  ConfigSetting::add({ModelManager::GAME_CONFIG, "levelProgressionEvent", &EVENT_ENABLED});
  BaseEventManager::init();
}

void LevelProgressionEventManager::cheatStartEvent(const rt::Value&) {
  EVENT_ENABLED = true;
  BaseEventManager::cheatStartEvent();
}

void LevelProgressionEventManager::updateManager() {
  BaseEventManager::updateManager();
  if (!EVENT_ENABLED || _services.questions.isPlayingEndOfContent()) removeCurrentEventInstance();
}

bool LevelProgressionEventManager::currentEventPassable() const {
  return currentEventInstance()->possibleToFinish();
}

int LevelProgressionEventManager::topTier() const {
  const std::vector<int> tiers =
      currentEventInstance() ? currentEventInstance()->levelTiers() : std::vector<int>();
  return tiers.empty() ? 0 : tiers.back();
}

rt::Value LevelProgressionEventManager::race() const {
  const Instance* event = currentEventInstance();
  if (!currentEventActive()) return {};
  return rt::Value::object({{"tiers", listOf(event->levelTiers())},
                            {"won", event->levelCount},
                            {"awarded", event->tierCount},
                            {"isAwarding", event->aboutToAward()},
                            {"chests", listOf(event->chestTiers())}});
}

void LevelProgressionEventManager::attemptStarts(const LevelDef& level) {
  if (currentEventActive() && isOnMainMap(level)) currentEventInstance()->noteLevel(level);
}

void LevelProgressionEventManager::levelWon(const LevelDef& level, int, int unlockedBefore) {
  if (_currentEventInstance && isOnMainMap(level))
    currentEventInstance()->tryAddLevelCount(level, unlockedBefore);
}

namespace live {

void progression(Singleton& game) {
  addEvent<LevelProgressionEventManager>(game);
}

}  // namespace live

}  // namespace match
