/*
 * Decides from the config and the saved fields whether the player has a medal, and leads it
 * through being worn, applied and used up. Other features reach it through the questions answered
 * in the constructor. isAvailable(), isOnCooldown() and remainingTime() bring the state up to date
 * as they read it, so asking can change it. After loading, init() has to set _endTime before
 * isAvailable() is asked: with 0 there the time left is negative and an active medal is dropped.
 */
#include "features/medal/MOELManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "model/level/UserUtil.h"
#include "model/types/BoosterType.h"

namespace match {
const rt::Value& MOELManager::config() {
  return ModelManager::instance().data(ModelManager::MEDAL_OF_EVERLASTING_LIFE_CONFIG);
}

MOELManager::MOELManager(const FeatureServices& services) : _services(services) {
  answer();
}

MOELManager* MOELManager::current() {
  return Singleton::instance().features().find<MOELManager>();
}

std::span<const Field<MOELManager>> MOELManager::fields() {
  using M = MOELManager;
  // The times, _isMultiple and _isWorn aren't listed, so they start from their defaults and init()
  // reads the terms from the config again.
  static constexpr Field<M> all[] = {
      field<&M::_active>("active"),         field<&M::_cooldownStartTime>("cooldownStartTime"),
      field<&M::_onCooldown>("onCooldown"), field<&M::_inTutorial>("inTutorial"),
      field<&M::_eventEnded>("eventEnded"), field<&M::_eventId>("eventId")};
  return all;
}

void MOELManager::answer() {
  GameQuestions& questions = _services.questions;
  questions.awardMedal.answer(*this, [this] { award(); });
  // Cut to whole seconds; 0 stands for no medal. While it rests this is the time until it has
  // rested, if that is sooner than the end.
  questions.medalTime.answer(*this, [this] { return isAvailable() ? static_cast<int>(remainingTime()) : 0; });
  questions.isMedalOnCooldown.answer(*this, [this] { return isOnCooldown(); });
  questions.isMedalOffered.answer(
      *this, [this](int level) { return isAvailable() && isAboveMinLevel() && level == newestLevelId(); });
  questions.isMedalLocked.answer(*this,
                                 [&questions](int level) { return questions.hasLevelTutorial(level); });
  questions.isMedalWorn.answer(*this, [this] { return _isWorn; });
  questions.tapMedal.answer(*this, [this] { onTap(); });
  questions.takeOffMedal.answer(*this, [this] { _isWorn = false; });
  questions.consumeMedal.answer(*this, [this] { endLevel(); });
}

double MOELManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

// ---- Whether there is one

void MOELManager::init() {
  const rt::Value& terms = config();
  _startTime = terms["startTime"].number();
  _endTime = terms["endTime"].number();
  _isMultiple = terms["multiple_medals"].boolean();
  const bool isFor = terms[_services.user.isPayer() ? "payer" : "nonPayer"].boolean();
  // The terms are already set here, so a medal from an earlier run gets its end time even when
  // nothing new is awarded. Both bounds are exclusive.
  if (!isFor || now() <= _startTime || now() >= _endTime) return;
  const std::string id = rt::toText(terms["eventId"]);
  if (_isMultiple) return award();
  // The same id means that this event has already given its medal, so one that was used up doesn't
  // come back. With multiple medals the id isn't looked at.
  if (_eventId == id) return;
  _eventId = id;
  _eventEnded = false;
  award();
}

// Its weeks may begin while the game is open.
void MOELManager::updateManager() {
  _isSeenHere = false;
  if (!isAvailable()) init();
}

void MOELManager::award() {
  if (!GameConfig::MEDAL_OF_EVERLASTING_LIFE) return;
  _active = true;
  store();
}

bool MOELManager::isAvailable() {
  // With exactly 0 seconds left it is still there. A single medal is also over once it was used.
  const bool isOver = remainingTime() < 0 || (!_isMultiple && _eventEnded);
  if (_active && isOver) _active = _isWorn = false;
  return GameConfig::MEDAL_OF_EVERLASTING_LIFE && _active;
}

bool MOELManager::isAboveMinLevel() const {
  // The level itself isn't enough: with a minLevel of 20 it begins at 21.
  return _services.user.getLevel() > config()["minLevel"].integer();
}

// The one that the game leads to, also once all are won.
int MOELManager::newestLevelId() const {
  User& user = _services.user;
  const std::string newest = EndOfContentManager::newestLevel(user);
  // The index is one less than the id, so index 40 gives level 41.
  return newest == user.unlockedLevel() ? user.unlockedLevelId() : UserUtil::levelStrToLevelIndex(newest) + 1;
}

bool MOELManager::isHeldBack() const {
  return _services.questions.hasLevelTutorial(newestLevelId());
}

double MOELManager::remainingTime() {
  const double left = _endTime - now();
  // Asked first, because it may correct _cooldownStartTime, which the next line needs. With 500
  // seconds to the end and 100 of a 300 second cooldown gone, the result is min(500, 200) = 200.
  if (!isOnCooldown()) return left;
  return std::min(left, _cooldownStartTime + config()["cooldown"].integer() - now());
}

// A clock that was ahead doesn't make it longer.
bool MOELManager::isOnCooldown() {
  // If the start was saved as 1000 and the clock now says 400, the start becomes 400 and the rest
  // lasts one full cooldown from now.
  _cooldownStartTime = std::min(_cooldownStartTime, now());
  if (now() - _cooldownStartTime >= config()["cooldown"].integer()) _onCooldown = false;
  return _onCooldown;
}

// ---- How it's used

void MOELManager::onTap() {
  track(TrackingManager::APP_ITEM_CLICKED,
        rt::Value::object({{"age_id", _services.user.get_user_age_filtered()}}));
  // While it's being explained a tap can only put it on; later each tap switches it.
  _isWorn = _inTutorial || !_isWorn;
  _services.bus.dispatchEventWith(NotificationType::MOEL_TUTORIAL_NEXT);
}

void MOELManager::firstMoveMade(bool) {
  if (_isApplied) consume();
}

void MOELManager::attemptLost(const LevelDef&, bool) {
  // Outside the tutorial the first move has already consumed it.
  if (_inTutorial) endLevel();
}

void MOELManager::endLevel() {
  // Reading and clearing in one step makes a second call do nothing, as does a call after
  // consume() has used the medal up. One applied but left without a move is still consumed here.
  if (!std::exchange(_isApplied, false)) return;
  if (!_inTutorial) return consume();
  _inTutorial = false;
  store();
}

void MOELManager::consume() {
  // In the tutorial the use is only tracked, and _isApplied stays set so that endLevel() can still
  // end the tutorial. Otherwise a single medal is over for this event, while one of multiple
  // rests.
  if (!_inTutorial) {
    _isApplied = _isWorn = false;
    _onCooldown = true;
    _cooldownStartTime = now();
    _eventEnded = !_isMultiple;
  }
  const User& user = _services.user;
  track(TrackingManager::GAME_BONUS,
        rt::Value::object({{"bundle_id", BoosterType::MEDAL_OF_EVERLASTING_LIFE},
                           {"item_qty", 1},
                           {"item_bal", 1},
                           {"currency_cd", ""},
                           {"hc_bal", user.lollipops()},
                           {"duration", rt::numberText(_endTime - _startTime)}}));
  store();
}

void MOELManager::track(std::string_view event, const rt::Value& more) const {
  rt::Value record = rt::Value::object({{"client_id", GSUser::clientId()},
                                        {"item_id", BoosterType::MEDAL_OF_EVERLASTING_LIFE},
                                        {"level_cd", _services.user.unlockedLevelId()},
                                        {"room_id", _services.user.currentLevel()}});
  for (const auto& [key, value] : more.members()) record.set(key, value);
  _services.questions.trackEvent(event, record);
}

// ---- For developers

void MOELManager::reset() {
  _inTutorial = true;
  _onCooldown = false;
  store();
}

void MOELManager::startEvent(int seconds, bool isMultiple) {
  // Comes first, since award() does nothing without it. The times set here hold while the medal is
  // available, because updateManager() calls init() only when it isn't.
  GameConfig::MEDAL_OF_EVERLASTING_LIFE = true;
  _startTime = now();
  _endTime = now() + seconds;
  _isMultiple = isMultiple;
  _eventEnded = _onCooldown = false;
  award();
}

namespace live {

void medal(Singleton& game) {
  const FeatureServices services(game);
  services.keep(game.features().add(rt::make<MOELManager>(services)));
}

}  // namespace live

}  // namespace match
