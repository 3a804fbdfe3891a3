#include "features/pinata/PinataPartyEventManager.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/events/AddEvent.h"
#include "features/profile/User.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/level/UserUtil.h"

namespace match {

PinataPartyEventManager::PinataPartyEventManager(const FeatureServices& services, GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = PinataPartyInstance::TYPE,
                        .eventConfig = ModelManager::PINATA_PARTY_CONFIG,
                        .eventKey = "pinata_party_event_"}) {
  events.join<PinataPartyInstance>(services);
}

PinataPartyEventManager* PinataPartyEventManager::current() {
  return Singleton::instance().features().find<PinataPartyEventManager>();
}

PinataPartyInstance* PinataPartyEventManager::currentEventInstance() const {
  return static_cast<PinataPartyInstance*>(_currentEventInstance.get());
}

void PinataPartyEventManager::updateManager() {
  BaseEventManager::updateManager();
  if (!GameConfig::PINATA_PARTY_EVENT_ENABLED) removeCurrentEventInstance();
}

void PinataPartyEventManager::boosterUsed(std::string_view id) {
  if (PinataPartyInstance* instance = currentEventInstance()) instance->onBoosterUsed(id);
}

std::string PinataPartyEventManager::levelWithBooster() const {
  User& user = _services.user;
  // It may be over by now.
  if (!_currentEventInstance) return user.unlockedLevel();
  const std::vector<std::string>& wanted = currentEventInstance()->boostersToUse;
  const auto offers = [&](const rt::Value& boosters) {
    return std::any_of(boosters.items().begin(), boosters.items().end(), [&](const rt::Value& booster) {
      return std::find(wanted.begin(), wanted.end(), booster.text()) != wanted.end();
    });
  };
  for (int numericId = user.unlockedLevelIdPure(); numericId > 0; --numericId) {
    LevelLoader::loadLevel(UserUtil::levelIDtoEp(numericId), UserUtil::levelIDtoGame(numericId));
    const rt::Ref<LevelDef> level = LevelDictionary::find(UserUtil::levelNumericToEp(numericId));
    if (level && (offers(level->pregame_boosters) || offers(level->boosters))) return level->id();
  }
  return user.unlockedLevel();
}

std::vector<RewardDef> PinataPartyEventManager::claim(PinataPartyInstance& instance) {
  std::vector<RewardDef> won = instance.claimRewards();
  _generalEventManager.completeEvent(instance);
  return won;
}

namespace live {

void pinata(Singleton& game) {
  addEvent<PinataPartyEventManager>(game);
}

}  // namespace live

}  // namespace match
