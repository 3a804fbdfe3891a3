/*
 * Looks after the trial as a whole: it answers the game's questions about it, passes wins and
 * losses on to the current instance and clears away instances that are over. The results live in
 * the instance; here are only the sword that waits to be shown on the map and whether the
 * introduction was seen. An unlocked level may set the sword waiting, and startSword or a listener
 * takes it, after which -1 stands for none. Progress kept by older releases is translated and
 * handed to the general manager when the state is recovered.
 */
#include "features/trial/FirstTryWinEventManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/events/AddEvent.h"
#include "features/profile/User.h"
#include "model/level/LevelDef.h"

namespace match {
namespace {

const rt::Value& config() {
  return ModelManager::instance().data(ModelManager::FTW_EVENT_CONFIG);
}

}  // namespace

FirstTryWinEventManager::FirstTryWinEventManager(const FeatureServices& services, GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = Instance::TYPE,
                        .eventConfig = ModelManager::FTW_EVENT_CONFIG,
                        .eventKey = "first_try_win_event_",
                        .shownKey = {},
                        .idKey = {}}) {
  events.join<Instance>(services);
  GameQuestions& questions = services.questions;
  questions.nextFirstTryWinLevel.answer(*this, [this] { return nextLevelInFlow(); });
  // The order matters: the instance is asked only once the event is known to be active. A level
  // that was already played is no longer one of the trial here.
  questions.isFirstTryWinLevel.answer(
      *this, [this](int level) { return currentEventActive() && currentEventInstance()->isOpen(level); });
  // 0 stands for none; where the config has no first level, all have them.
  questions.firstFirstTryWinLevel.answer(*this, [] {
    return config()["mapFTWEnabled"].boolean() ? std::max(config()["minLevelMapFTW"].integer(), 1) : 0;
  });
  questions.pendingSwordLevel.answer(*this, [this] { return _pendingSwordAnimationLevel; });
  questions.takeSword.answer(*this, [this] { _pendingSwordAnimationLevel = -1; });
  questions.swordShown.answer(*this, [this] { _showFTUEReady = true; });
  questions.showEventFailure.answer(*this, [this](bool) { return showFailure(); });
  services.bus.on<&FirstTryWinEventManager::onUnlockLevel>(NotificationType::UNLOCK_LEVEL, *this);
}

FirstTryWinEventManager* FirstTryWinEventManager::current() {
  return Singleton::instance().features().find<FirstTryWinEventManager>();
}

// The cast rests on this manager being set up for Instance::TYPE alone. Without a current instance
// the result is null, so callers check first.
FirstTryWinEventInstance* FirstTryWinEventManager::currentEventInstance() const {
  return static_cast<Instance*>(_currentEventInstance.get());
}

// One that is over and has nothing left to give goes.
void FirstTryWinEventManager::updateManager() {
  BaseEventManager::updateManager();
  // Goes through a copy of the list, since killEvent may change the original; the copy's
  // references also keep each instance alive until its turn is over.
  for (const rt::Ref<EventInstance>& each :
       GeneralEventManager::Instances(_generalEventManager.getEventInstances(_names.eventName))) {
    const bool isOver = each->instanceState == EventInstance::STATE_COMPLETED;
    // While a win is still open, no completed instance is removed. The one that the win belongs to
    // becomes the current one again, so that levelWon can still count it.
    if (isOver && _services.user.openWin().isObject()) {
      if (isOfOpenWin(*each)) _currentEventInstance = each.get();
      continue;
    }
    // A completed trial with an unopened chest stays, however long ago it ended.
    if (!isOver || static_cast<Instance&>(*each).getUnclaimedTier() >= 0) continue;
    updatePassedEventIndex(rt::toInt(each->eventStartServerTime));
    _generalEventManager.killEvent(*each);
  }
  // Comes last, so that an instance made current in the loop above is removed too when the config
  // turns the event off.
  if (!config()["enabled"].boolean()) removeCurrentEventInstance();
}

// To be asked only while there is a current instance, as the pointer isn't checked. A trial for
// which no levels could be drawn doesn't pass.
bool FirstTryWinEventManager::currentEventPassable() const {
  return _currentEventInstance->instanceStateRunning() && currentEventInstance()->levels().size() > 0;
}

// Leads on only from a level of the trial on the main map. With levels 12, 7 and 30, a player at
// 12 who has played it is sent to 7; one at a level outside the trial gets 0.
int FirstTryWinEventManager::nextLevelInFlow() const {
  const bool isInFlow = currentEventActive() && !_services.questions.inEpicFiestaMap() &&
                        !LevelDef::inGrulok() &&
                        currentEventInstance()->hasLevel(_services.user.currentLevelId());
  return isInFlow ? currentEventInstance()->getNextLevelToPlay() : 0;
}

// ---- Its levels. Those of side maps have numbers of their own.

void FirstTryWinEventManager::attemptLost(const LevelDef& level, bool) {
  // A loss counts only while the event is active, unlike a win below. Levels outside the trial and
  // second attempts are turned away by countLevel.
  if (level.event == 0 && currentEventActive()) currentEventInstance()->countLevel(level.numericId, false);
}

// Who has begun in time has won in time.
void FirstTryWinEventManager::levelWon(const LevelDef& level, int, int) {
  if (level.event == 0 && _currentEventInstance) currentEventInstance()->countLevel(level.numericId, true);
}

// ---- The sword on the map

void FirstTryWinEventManager::onUnlockLevel() {
  const GameQuestions& questions = _services.questions;
  const int level = _services.user.currentLevelId(), first = questions.firstFirstTryWinLevel();
  // The lower limit holds only while SCORE_REMOVAL_ENABLED is off; a first level of 0 rules the
  // sword out in either case.
  const bool isTooEarly = level < first && !GameConfig::SCORE_REMOVAL_ENABLED;
  if (first == 0 || isTooEarly || questions.inEpicFiestaMap() || LevelDef::inGrulok()) return;
  // The win is looked up for the level before the current one, but the sword waits at the current
  // one: at level 21 the question is about 20, and 21 is noted.
  if (Singleton::instance().gsUser()->getFirstTryWinLevel(level - 1)) _pendingSwordAnimationLevel = level;
}

// Where no button takes it, nobody waits for it.
bool FirstTryWinEventManager::startSword() {
  if (_pendingSwordAnimationLevel < 0) return false;
  _services.bus.dispatchEventWith(NotificationType::FTW_SWORD_ANIMATION_START);
  // A listener that takes the sword during the dispatch leaves -1 behind, and the result is true.
  // If nobody does, the number is still there: it is cleared all the same, and the result is
  // false.
  return std::exchange(_pendingSwordAnimationLevel, -1) < 0;
}

void FirstTryWinEventManager::setShownFTUE() {
  _shownFTUE = true;
  store();
}

// The flag is added to what the base class keeps; recover reads it under the same name.
rt::Value FirstTryWinEventManager::persist(std::string_view key) {
  rt::Value kept = BaseEventManager::persist(key);
  kept.set("_shownFTUE", _shownFTUE);
  return kept;
}

void FirstTryWinEventManager::recover(std::string_view key, uint32_t version, const rt::Value& blob) {
  BaseEventManager::recover(key, version, blob);
  _shownFTUE = blob["_shownFTUE"].boolean();
  readOlder(blob);
}

// Older releases have kept the trial here: its levels, what became of each, and of each chest.
void FirstTryWinEventManager::readOlder(const rt::Value& blob) const {
  rt::Value levels = rt::Value::list(), claimed = rt::Value::list();
  // The list gives the order of play, and the results are looked up by the id as text. Together
  // they become records of the shape that drawLevels makes.
  for (const rt::Value& id : blob["_eventLevelsArr"].items()) {
    const rt::Value& level = blob["_eventLevelsDic"][rt::toText(id)];
    levels.push(rt::Value::object(
        {{"id", id}, {"ftw", level["ftw"].boolean()}, {"attempts", level["attempts"].integer()}}));
  }
  const rt::Value::List& tiers = blob["_currentEventClaimedTiers"].items();
  // The old list has one text for each chest, the new one only the indexes of those claimed: if
  // the first and third say "claimed", the result is 0 and 2.
  for (size_t tier = 0; tier < tiers.size(); ++tier)
    if (tiers[tier].text() == "claimed") claimed.push(static_cast<int>(tier));
  _generalEventManager.takeOver(Instance::TYPE, blob["_currentEventID"],
                                rt::Value::object({{"eventLevels", levels}, {"claimedTiers", claimed}}));
}

namespace live {

void trial(Singleton& game) {
  addEvent<FirstTryWinEventManager>(game);
}

}  // namespace live

}  // namespace match
