#include "features/lives/LifeManager.h"

#include <algorithm>
#include <cstdlib>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"

namespace match {
namespace {

constexpr int DEV_MAX_LIFE = 5, DEV_REPLENISH_TIME = 300;

const rt::Value& ownAds() {
  return ModelManager::instance().data(ModelManager::ADS_OOL_CONFIG);
}

// What holds for every ad, unless those for lives say otherwise.
int adSetting(std::string_view key) {
  const rt::Value& own = ownAds()[key];
  return (own.isNone() ? ModelManager::instance().data(ModelManager::ADS_GENERAL_CONFIG)[key] : own)
      .integer();
}

}  // namespace

std::span<const Field<LifeManager>> LifeManager::fields() {
  using L = LifeManager;
  static constexpr Field<L> all[] = {
      field<&L::_numLife>("numLife"),
      field<&L::_isLifeInPlay>("_life_in_play"),
      field<&L::_lastReplenishTimestamp>("lastReplenishTimestamp"),
      field<&L::_videoAdTimeStamp>("_video_ad_timestamp"),
      field<&L::_currVideoAdLives>("_curr_video_ad_lives"),
      field<&L::_infinite_given_at>("_infinite_given_at"),
      field<&L::_infinite_expires_at>("_infinite_expires_at"),
      field<&L::_isInfiniteOver>("_infinite_over"),
      field<&L::_infinite_purchased_at>("_infinite_purchased_at"),
      field<&L::_infinite_purchased>("_infinite_purchased"),
      field<&L::_infinite_won>("_infinite_won"),
      field<&L::_infinite_gift>("_infinite_gift"),
      field<&L::_currInfiniteTier>("currInfiniteTier"),
      field<&L::_activeFirst>("activeFirst"),
  };
  return all;
}

void LifeManager::init(int maxNumLife, int replenishTime) {
  _maxNumLife = std::max(1, GameConfig::CHEAT_MODE ? DEV_MAX_LIFE : maxNumLife);
  _replenishTime = std::max(1, GameConfig::CHEAT_MODE ? DEV_REPLENISH_TIME : replenishTime);
  _numLife = std::clamp(_numLife, 0, _maxNumLife);
  _lastReplenishTimestamp = std::max(0.0, _lastReplenishTimestamp);
  // The game has ended in a level. It's lost, unless the win only has still to be told.
  _isLifeInPlay = _isLifeInPlay && _services.user.openWin().isObject();
  _seen = now();
  refill();
  store();
  _services.timers.every(1, *this, [this] { onTick(); });
  _services.bus.on<&LifeManager::onRequestStartGame>(NotificationType::REQUEST_START_GAME, *this);
  // However a level is left, its life doesn't keep a place any more.
  _services.bus.on<&LifeManager::endLifeInPlay>(NotificationType::EXIT_GAME, *this);
  // The player is back.
  _services.bus.on<&LifeManager::onTick>(NotificationType::APP_BACKGROUND_STATUS, *this);
  GameCommandDispatcher::instance().on<&LifeManager::changed>(NotificationType::SET_LIFE, *this);
  GameQuestions& questions = _services.questions;
  questions.bonusLivesTime.answer(*this, [this](int tier) {
    return infiniteAvailable()
               ? static_cast<int>(getInfiniteTime(std::max(0, tier)) * TimeFormat::HOUR_IN_SECOND)
               : 0;
  });
  questions.missingLives.answer(*this, [this] { return isFree() ? 0 : std::max(0, _maxNumLife - _numLife); });
}

double LifeManager::now() const {
  return TimeFormat::timestamp(_services.timers.clock());
}

// ---- By the clock

// Time that is free brings no life nearer, and a clock that was set back moves none away.
void LifeManager::refill() {
  const double time = now(), passed = time - std::exchange(_seen, time);
  if (passed < 0 || isFree()) _lastReplenishTimestamp += passed;
  if (_lastReplenishTimestamp > time || isFull()) _lastReplenishTimestamp = time;
  const int gained = static_cast<int>((time - _lastReplenishTimestamp) / _replenishTime);
  if (gained <= 0) return;
  _lastReplenishTimestamp += gained * _replenishTime;
  const bool isOver = gained > _maxNumLife - _numLife;
  _numLife = isOver ? _maxNumLife - (_isLifeInPlay ? 1 : 0) : _numLife + gained;
  if (isOver) _isLastInPlay = _isLifeInPlay;
  store();
  _events->dispatchEventWith(LIFE_CHANGED_ON_TIMER, false, _numLife);
}

void LifeManager::onTick() {
  refill();
  if (!infiniteActive() || !happyHourActive()) {
    _activeFirst = 0;
  } else if (_activeFirst == 0) {
    _activeFirst = UL_ACTIVE_FIRST;
    _services.questions.lowerPopupFlowFlag("OfferUnlimitedShown");
  }
  _events->dispatchEventWith(CHANGE);
}

int LifeManager::timeToSpawn() const {
  return _replenishTime - std::max(0, static_cast<int>(now() - _lastReplenishTimestamp)) % _replenishTime;
}

std::string LifeManager::timeToSpawnFormatted() {
  if (isFull() || isFree()) return std::string(EMPTY_TIMER_STRING);
  return TimeFormat::formatTime(timeToSpawn(), TimeFormat::MINUTES, true);
}

int LifeManager::timeToFullReSpawn() {
  const bool isHappyHour = happyHourActive();
  if (isFull() || (infiniteActive() && !isHappyHour)) return 0;
  return (_maxNumLife - _numLife - 1) * _replenishTime + timeToSpawn() + (isHappyHour ? freeTimeLeft() : 0);
}

// ---- Coming and going

int LifeManager::numLife() {
  return infiniteActive() && !happyHourActive() ? UNLIMITED : _numLife;
}

void LifeManager::changed() {
  store();
  _services.questions.scheduleLifeNotification();
  _events->dispatchEventWith(CHANGE);
}

void LifeManager::setNumLife(int lives) {
  refill();
  _numLife = std::max(0, lives);
  changed();
}

void LifeManager::addALife(int amount) {
  if (!isFree() && !isLifeAtMax()) setNumLife(_numLife + std::min(_maxNumLife - _numLife, std::abs(amount)));
}

void LifeManager::firstMoveMade(bool byPlayer) {
  refill();
  if (!byPlayer || _isLifeInPlay || isFree() || LevelDef::inGrulok() || _numLife == 0) return;
  _isLastInPlay = isLifeAtMax();
  --_numLife;
  _isLifeInPlay = true;
  if (_numLife == 0) _services.questions.countOutOfLives();
  changed();
}

// Also where a happy hour has begun meanwhile: the life was paid before. The duel takes none, and its wins
// bring one.
void LifeManager::lifeReturned() {
  refill();
  const bool isGift = LevelDef::inGrulok() && !isFree();
  _isLastInPlay = false;
  if (!std::exchange(_isLifeInPlay, false) && !isGift) return;
  _numLife = std::min(_numLife + 1, _maxNumLife);
  changed();
}

// Behind the fiesta's first level, one that is left before the first move costs a life too.
void LifeManager::attemptLost(const LevelDef& level, bool moved) {
  if (!moved && level.game > 1 && _services.questions.inEpicFiestaMap())
    firstMoveMade(!_services.flags.aiMode);
  endLifeInPlay();
}

void LifeManager::endLifeInPlay() {
  refill();
  _isLastInPlay = false;
  if (std::exchange(_isLifeInPlay, false)) changed();
}

// Whether a level may begin.
void LifeManager::onRequestStartGame() {
  const SessionFlagsVO& flags = _services.flags;
  using Type = NotificationType;
  if (flags.aiMode && !flags.soakingAllLevels) return _services.bus.dispatchEventWith(Type::START_GAME);
  refill();
  const bool mayStart = _numLife > 0 || isFree() || LevelDef::inGrulok() || flags.aiMode;
  _services.bus.dispatchEventWith(mayStart ? Type::START_PREGAME_POPUP : Type::OUT_OF_LIFE);
}

// ---- For videos

bool LifeManager::areVideosSpent() const {
  const int most = ownAds()["active"].integer() == 1 ? adSetting("timesToShow") : 0;
  return most >= 0 && _currVideoAdLives >= most;
}

bool LifeManager::adVideoLivesAllowed() {
  const double passed = now() - _videoAdTimeStamp;
  if (_videoAdTimeStamp != 1 && (passed < 0 || passed > adSetting("coolDown"))) {
    _currVideoAdLives = 0;
    _videoAdTimeStamp = 1;
    store();
  }
  return _numLife == 0 && !areVideosSpent() && adSetting("livesReward") > 0 &&
         _services.user.unlockedLevelIdPure() >= adSetting("minLevelUnlocked") &&
         _services.questions.canShowAdPayerProbability(adSetting("payerProbability"),
                                                       adSetting("nonPayerProbability"));
}

void LifeManager::addALifeFromVideo() {
  if (isFree() || isLifeAtMax() || areVideosSpent()) return;
  ++_currVideoAdLives;
  if (_videoAdTimeStamp == 1) _videoAdTimeStamp = now();
  store();
  const std::string video =
      rt::join("video/", _services.timers.clock().epochMilliseconds(), '-', _currVideoAdLives);
  _ledger->pay(video, rt::Value::object({{"life", adSetting("livesReward")}}));
}

}  // namespace match
