#include "features/collection/CollectionEventManager.h"

#include "assets/AssetManager.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/events/AddEvent.h"
#include "model/GameObject.h"

namespace match {

CollectionEventManager::CollectionEventManager(const FeatureServices& services, GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = CollectionEventInstance::TYPE,
                        .eventConfig = ModelManager::COLLECTION_EVENT_CONFIG,
                        .eventKey = "collection_event_",
                        .shownKey = "collectionAlreadyShown",
                        .idKey = "collectionCurrentUniqueId"}) {
  events.join<CollectionEventInstance>(services);
  services.questions.isCollected.answer(*this,
                                        [this](const GameObject& piece) { return isCollected(piece); });
  services.questions.isCollectionAnimating.answer(*this, [this] {
    const CollectionEventInstance* instance = currentEventInstance();
    return instance && instance->animatingCollection;
  });
  services.questions.askToQuit.answer(*this,
                                      [this](const GameQuestions::Then& leave) { return askToQuit(leave); });
}

CollectionEventManager* CollectionEventManager::current() {
  return Singleton::instance().features().find<CollectionEventManager>();
}

CollectionEventInstance* CollectionEventManager::currentEventInstance() const {
  return static_cast<CollectionEventInstance*>(_currentEventInstance.get());
}

// Whoever has them all by now has won, whether or not the event goes on.
void CollectionEventManager::updateManager() {
  if (!_currentEventInstance) {
    for (const rt::Ref<EventInstance>& instance :
         GeneralEventManager::Instances(_generalEventManager.getEventInstances(_names.eventName)))
      static_cast<CollectionEventInstance&>(*instance).checkEventProgress();
  }
  BaseEventManager::updateManager();
  if (!GameConfig::COLLECTION_EVENT_ENABLED) removeCurrentEventInstance();
}

// ---- What counts

bool CollectionEventManager::counts() const {
  return _currentEventInstance && _currentEventInstance->shown["event_on"].boolean();
}

bool CollectionEventManager::isCollected(const GameObject& piece) const {
  if (!counts() || LevelDef::inGrulok() || _services.questions.inEpicFiestaMap()) return false;
  const std::string& wanted = currentEventInstance()->gameObjectType;
  return toText(piece.type()) == wanted ||
         (piece.type() == GameObjectType::MATCH_OBJECT && toText(piece.color()) == wanted);
}

void CollectionEventManager::addItemCount(int amount) {
  if (counts()) currentEventInstance()->addItemCount(amount);
}

// What was collected counted at the time, so a win that only the next run of the game hears of counts too.
void CollectionEventManager::levelWon(const LevelDef&, int collected, int) {
  CollectionEventInstance* instance = currentEventInstance();
  if (!instance) return;
  instance->addItemCount(collected);
  // The level began in time.
  if (instance->isGoalReached() && instance->instanceState == EventInstance::STATE_EXPIRED)
    _generalEventManager.completeEvent(*instance);
}

void CollectionEventManager::checkCurrentLevelProgress() {
  if (CollectionEventInstance* instance = currentEventInstance()) instance->checkEventProgress();
}

bool CollectionEventManager::currentEventComplete() const {
  return _currentEventInstance && _currentEventInstance->instanceState == EventInstance::STATE_COMPLETED;
}

void CollectionEventManager::endFlight() {
  CollectionEventInstance* instance = currentEventInstance();
  if (!instance) return;
  instance->animatingCollection = false;
  instance->lastAmountCollected = instance->amountOver = 0;
}

void CollectionEventManager::claim(CollectionEventInstance& instance) {
  const double start = instance.eventStartServerTime;
  instance.claimRewards();
  updatePassedEventIndex(start);
}

namespace live {

void collection(Singleton& game) {
  addEvent<CollectionEventManager>(game);
}

}  // namespace live

}  // namespace match
