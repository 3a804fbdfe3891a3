#include "features/streak/StreakManager.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/ads/AdFeatureManager.h"
#include "features/events/GeneralEventManager.h"
#include "features/harness/IntegrationTestManager.h"
#include "features/map/popups/FlowPersistence.h"
#include "features/profile/User.h"

namespace match {
namespace {

constexpr int HOUR = 3600;

const rt::Value& config() {
  return ModelManager::instance().getModel(ModelManager::STREAK_REWARD_CONFIG)->objects();
}

// The event may be over only by a clock that is ahead. Once that's right, the row goes on.
void keepOverWrongClock(const FeatureServices& services, const EventInstance* event, double now) {
  constexpr std::string_view KEPT = "streakAtEnd";
  User& user = services.user;
  const rt::Value kept = services.flow.savedData()[KEPT];
  if (!event && user.currentStreak() > 0) {
    services.flow.saveData(KEPT, rt::Value::object({{"since", now}, {"wins", user.currentStreak()}}));
  } else if (event && kept) {
    if (kept["since"].number() > now && user.currentStreak() == 0)
      user.setCurrentStreak(kept["wins"].integer());
    services.flow.saveData(KEPT, nullptr);
  }
}

}  // namespace

StreakManager::StreakManager(const FeatureServices& services, GeneralEventManager& events)
    : BaseEventManager(services, events,
                       {.key = KEY,
                        .eventName = TYPE,
                        .eventConfig = ModelManager::STREAK_REWARD_CONFIG,
                        .eventKey = "sombrero_bonus_event_",
                        .shownKey = "streakAlreadyShown",
                        .idKey = "streakCurrentUniqueId"}) {
  answerQuestions();
}

void StreakManager::answerQuestions() {
  GameQuestions& questions = _services.questions;
  questions.setPreviousStreak.answer(*this, [this](int streak) { _previousStreak = streak; });
  questions.streakRewards.answer(*this, [this] { return tiers(); });
  questions.streakBonus.answer(*this, [this] { return getCurrentRewards(); });
  questions.streakTier.answer(*this, [this] { return seenTier(); });
  questions.isStreakEventActive.answer(*this, [this] { return streakEventActive(); });
  questions.isStreakActive.answer(*this, [this] { return streakActive(); });
  questions.showStreakSuccess.answer(*this, [this] { _showSuccess = true; });
  questions.showStreakFailure.answer(*this, [this] { _showFailure = true; });
  questions.refillStreakRetries.answer(*this, [this] {
    if (config()["shouldResetOnLose"]) _retries = config()["scratchRetries"].integer();
  });
  questions.canSaveStreakByAd.answer(*this, [this] { return canWatchAd(); });
  questions.offerToSaveStreak.answer(*this, [this] { _isLossWaiting = true; });
  questions.trackStreakStart.answer(*this, [this] { sendStartTrackingEvent(); });
  questions.trackStreakUpdate.answer(
      *this, [this](std::string_view result, bool tierUp) { sendUpdateTrackingEvent(result, tierUp); });
  questions.trackStreakReward.answer(*this, [this](std::string_view item) { trackStreakReward(item); });
}

void StreakManager::init() {
  _retries = config()["scratchRetries"].integer();
  const char* whoPays = _services.user.isPayer() ? "payerProbability" : "nonPayerProbability";
  if (!config()[whoPays]) GameConfig::SCRATCH_A_LOSS_STREAK_ENABLED = false;
  BaseEventManager::init();
}

void StreakManager::updateManager() {
  if (IntegrationTestManager::INTEGRATION_TEST_ENABLED) return;
  BaseEventManager::updateManager();
  if (!GameConfig::STREAKS_ENABLED) return removeCurrentEventInstance();
  keepOverWrongClock(_services, _currentEventInstance.get(), now());
  if (!_currentEventInstance) {
    _services.user.resetStreak();
    _eventStartCount.clear();
  }
  // Whoever still has the offer before them hasn't lost yet, and whose win was cut off hasn't at all.
  if (_shouldReset && !_isLossWaiting && !_services.user.openWin().isObject()) loseStreak();
}

// ---- The row and its steps

bool StreakManager::isRunning() const {
  return GameConfig::STREAKS_ENABLED && _currentEventInstance &&
         _currentEventInstance->instanceStateRunning();
}

bool StreakManager::streakEventActive() const {
  return isRunning() && _services.user.unlockedLevelIdPure() > _currentEventInstance->levelMustPass;
}

bool StreakManager::streakActive() const {
  return streakEventActive() && _services.user.currentStreak() > 0;
}

rt::Value StreakManager::tiers() const {
  return _currentEventInstance && _currentEventInstance->rewards.isList() ? _currentEventInstance->rewards
                                                                          : rt::Value::list();
}

std::vector<int> StreakManager::thresholds() const {
  std::vector<int> all;
  for (const rt::Value& tier : tiers().items()) all.push_back(tier["streak_threshold"].integer());
  return all;
}

int StreakManager::tierOf(int streak) const {
  if (!isRunning()) return 0;
  const std::vector<int> all = thresholds();
  return static_cast<int>(
      std::count_if(all.begin(), all.end(), [streak](int threshold) { return threshold <= streak; }));
}

int StreakManager::getStreakTier() const {
  return tierOf(_services.user.currentStreak());
}

int StreakManager::seenTier() const {
  return _showSuccess ? tierOf(_previousStreak) : getStreakTier();
}

rt::Value StreakManager::getCurrentRewards() const {
  rt::Value bonus = rt::Value::list();
  const bool isSideMap = _services.questions.inEpicFiestaMap() || LevelDef::inGrulok();
  const int tier = getStreakTier();
  if (isSideMap || _isLossWaiting || !streakEventActive() || tier == 0) return bonus;
  for (const rt::Value& booster : tiers()[static_cast<size_t>(tier) - 1]["bonus"].items()) {
    rt::Value copy = booster.clone();
    copy.set("source", TYPE);
    bonus.push(copy);
  }
  return bonus;
}

// ---- Lost levels

void StreakManager::setResetFlag(bool value) {
  if (!GameConfig::STREAKS_ENABLED || _shouldReset == value) return;
  _shouldReset = value;
  store();
}

void StreakManager::firstMoveMade(bool byPlayer) {
  if (byPlayer && !_services.questions.inEpicFiestaMap() && !LevelDef::inGrulok()) setResetFlag(true);
}

// The profile has heard of it before, and has ended the row or kept it for the offer.
void StreakManager::attemptLost(const LevelDef&, bool) {
  setResetFlag(_isLossWaiting);
}

// Nobody was asked, and the player goes on.
void StreakManager::attemptStarts(const LevelDef&) {
  if (_isLossWaiting) loseStreak();
}

void StreakManager::loseStreak() {
  _isLossWaiting = false;
  _services.user.resetStreak(true);
  setResetFlag(false);
}

bool StreakManager::canWatchAd() const {
  return GameConfig::SCRATCH_A_LOSS_STREAK_ENABLED && _currentEventInstance && _retries > 0 && isOnline() &&
         _services.questions.isVideoReady(AdFeatureManager::SCRATCH_A_LOSS_ZONE);
}

// The player has paid for it with a video.
void StreakManager::saveStreak() {
  --_retries;
  _isLossWaiting = false;
  setResetFlag(false);
  _services.user.storeNow();
}

void StreakManager::giveUpStreak() {
  _isLossWaiting = false;
  _services.user.resetStreak();
  setResetFlag(false);
}

// ---- Reminders

int64_t StreakManager::getScheduleTime(std::string_view type) {
  const EventInstance* next = nextInstance();
  if (!next) return -1;
  const double wait = type == "streak_event_1"   ? next->eventStartServerTime + HOUR - now()
                      : type == "streak_event_2" ? next->eventExpireServerTime - 2 * HOUR - now()
                                                 : 0;
  return wait > 0 ? static_cast<int64_t>(wait) * 1000 : -1;
}

// ---- What analysts are told

int StreakManager::levelsTo(int tier) const {
  const std::vector<int> all = thresholds();
  if (tier >= static_cast<int>(all.size())) return 0;
  return all[size_t(tier)] - (tier > 0 ? all[size_t(tier) - 1] : 0);
}

rt::Value StreakManager::taskRecord(int tier) {
  _eventStartCount.resize(thresholds().size() + 1);
  return rt::Value::object(
      {{"event_id", "sombrero_bonus"},
       {"team_id", ""},
       {"sub_event_id", rt::join(_names.eventKey, _currentEventInstance->eventStartServerTime)},
       {"task_id", rt::join("tier_", tier)},
       {"task_assig_qty", _eventStartCount[size_t(tier)]},
       {"task_req_qty", levelsTo(tier)},
       {"level_cd", _services.user.unlockedLevelId()}});
}

void StreakManager::sendStartTrackingEvent() {
  if (!streakEventActive()) return;
  const int tier = getStreakTier();
  _eventStartCount.resize(thresholds().size() + 1);
  ++_eventStartCount[size_t(tier)];
  _services.questions.trackEvent("TASK_START", taskRecord(tier));
  store();
}

void StreakManager::sendUpdateTrackingEvent(std::string_view resultType, bool tierUp) {
  if (!streakEventActive()) return;
  const int tier = getStreakTier(), needed = levelsTo(tier);
  const int before = tier > 1 ? thresholds()[size_t(tier) - 2] : 0;
  rt::Value record = taskRecord(tier);
  record.set("tot_tim", now() - _lastUpdateTimestamp);
  record.set("result_type", resultType);
  // Behind the last step there is nothing left to reach.
  record.set("comp_rate", needed > 0 ? double(_services.user.currentStreak() - before) / needed : 1.0);
  _services.questions.trackEvent("TASK_UPDATE", record);
  if (tierUp) _lastUpdateTimestamp = now();
  store();
}

void StreakManager::trackStreakReward(std::string_view item) const {
  const std::string id = rt::join(_names.eventKey, item);
  _services.questions.trackEvent("GAME_BONUS", rt::Value::object({{"currency_cd", ""},
                                                                  {"bundle_id", id},
                                                                  {"item_id", id},
                                                                  {"item_qty", 1},
                                                                  {"item_bal", 1},
                                                                  {"source", _names.eventKey}}));
}

void StreakManager::cheatStartEvent(const rt::Value& customEventData) {
  _services.user.resetStreak();
  GameConfig::STREAKS_ENABLED = true;
  BaseEventManager::cheatStartEvent(customEventData);
}

// ---- What is kept

rt::Value StreakManager::persist(std::string_view) {
  if (!GameConfig::STREAKS_ENABLED) return rt::Value::object();
  rt::Value counts = nullptr;
  if (!_eventStartCount.empty()) {
    counts = rt::Value::list();
    for (const int count : _eventStartCount) counts.push(count);
  }
  return rt::Value::object({{"_lastUpdateTimestamp", _lastUpdateTimestamp},
                            {"_showTutorial", true},
                            {"_eventStartCount", counts},
                            {"_shouldReset", _shouldReset},
                            {"_previousStreak", _previousStreak}});
}

void StreakManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (const rt::Value& time = blob["_lastUpdateTimestamp"]) _lastUpdateTimestamp = rt::toNumber(time);
  if (const rt::Value& streak = blob["_previousStreak"]) _previousStreak = streak.integer();
  _shouldReset = blob["_shouldReset"].boolean();
  _eventStartCount.clear();
  for (const rt::Value& count : blob["_eventStartCount"].items()) _eventStartCount.push_back(count.integer());
}

}  // namespace match
