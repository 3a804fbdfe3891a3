// Times in which lives cost nothing.

#include <algorithm>
#include <cmath>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/rewards/GivenTime.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr int DEFAULT_DEV_UL_TIME = 3600;

// By tier: where "gameConfig" has its hours, and how many there are without.
constexpr struct {
  std::string_view key;
  double hours;
} TIMES[] = {{"infiniteTime", 24},
             {"infiniteTimeTier1", 2},
             {"infiniteTimeTier2", 2},
             {"infiniteTimeTier3", 2},
             {"infiniteTimeTier4", 2},
             {"infiniteTimeTierMysteryBox", 0.5},
             {"infiniteTimeTierSocialReferral", 1},
             {"infiniteTimeTierHardWager", 1}};

double gameSetting(std::string_view key, double otherwise) {
  const rt::Value& value = ModelManager::instance().data(ModelManager::GAME_CONFIG)[key];
  return value.isNone() ? otherwise : rt::toNumber(value);
}

constexpr std::string_view TIER = "tier";

// Of "tier2", and of "won_tier7".
std::optional<int> tierOf(std::string_view name) {
  const size_t at = name.find(TIER);
  if (at == std::string_view::npos) return std::nullopt;
  return static_cast<int>(rt::leadingNumber(name.substr(at + TIER.size())).value_or(0));
}

std::string clockText(double seconds) {
  return TimeFormat::formatTime(seconds, TimeFormat::HOURS, false, true);
}

}  // namespace

double LifeManager::nowInMilliseconds() const {
  return static_cast<double>(_services.timers.clock().epochMilliseconds());
}

// ---- Unlimited lives

// When they end, all lives are there.
bool LifeManager::infiniteActive() {
  const double time = nowInMilliseconds();
  if (keepGivenTime(time, _infinite_given_at, _infinite_expires_at)) store();
  if (time < _infinite_expires_at) return true;
  const bool wereThere = _infinite_purchased || _infinite_won || _infinite_gift;
  if (wereThere && !std::exchange(_isInfiniteOver, true)) {
    _numLife = _maxNumLife;
    store();
  }
  return false;
}

void LifeManager::clearInfinite() {
  _infinite_purchased = _infinite_won = _infinite_gift = _isInfiniteOver = false;
  _infinite_given_at = _infinite_expires_at = 1;
}

void LifeManager::infiniteWipe() {
  clearInfinite();
  _infinite_purchased_at = 1;
  _numLife = _maxNumLife;
  changed();
}

double LifeManager::extended(Duration time) const {
  const double now = nowInMilliseconds();
  return std::max(now, endOfGiven(now, _infinite_given_at, _infinite_expires_at)) +
         static_cast<double>(time.count());
}

void LifeManager::keepInfinite(InfiniteType type, int tier, double end) {
  const double time = nowInMilliseconds();
  if (time >= _infinite_expires_at) clearInfinite();
  _isInfiniteOver = false;
  (type == InfiniteType::EVENT      ? _infinite_won
   : type == InfiniteType::PURCHASE ? _infinite_purchased
                                    : _infinite_gift) = true;
  _currInfiniteTier = tier;
  _infinite_given_at = time;
  _infinite_expires_at = end;
  if (happyHourActive()) _activeFirst = HH_ACTIVE_FIRST;
  store();
}

void LifeManager::infiniteBegun(InfiniteType type) {
  if (type == InfiniteType::PURCHASE) _infinite_purchased_at = nowInMilliseconds();
  _services.questions.lowerPopupFlowFlag("OfferUnlimitedShown");
  changed();
}

void LifeManager::infiniteCustomStart(InfiniteType type, Duration time) {
  keepInfinite(type, INFINITE_LIVES_CUSTOM_TIER, extended(time));
  infiniteBegun(type);
}

double LifeManager::infiniteHoursLeft() const {
  const double hours =
      (_infinite_expires_at - nowInMilliseconds()) / TimeFormat::MILLI_IN_SECOND / TimeFormat::HOUR_IN_SECOND;
  return std::max(0.0, std::ceil(hours * 2) / 2);
}

double LifeManager::getInfiniteTime(int tier) const {
  const auto& row = TIMES[std::clamp(tier, 0, int(std::size(TIMES)) - 1)];
  return gameSetting(row.key, row.hours);
}

bool LifeManager::infiniteAvailable() const {
  const double cooldown = gameSetting("infiniteCooldown", 7.0 * TimeFormat::SECOND_IN_A_DAY);
  const bool isOffered = GameConfig::CHEAT_MODE || gameSetting("infinitePurchasable", 0) != 0;
  const bool isBeginner = _services.user.unlockedLevelId() <= FTUE_MIN_LEVEL &&
                          !_services.questions.inEpicFiestaMap() && !LevelDef::inGrulok();
  return isOffered && !isBeginner &&
         nowInMilliseconds() > _infinite_purchased_at + cooldown * TimeFormat::MILLI_IN_SECOND;
}

bool LifeManager::canShowInfinitePopup() {
  return (infiniteActive() && (_infinite_purchased || _infinite_won)) || happyHourActive();
}

std::string LifeManager::timeLeftForInfinite() {
  if (!infiniteActive()) return std::string(EMPTY_TIMER_STRING);
  return clockText((_infinite_expires_at - nowInMilliseconds()) / TimeFormat::MILLI_IN_SECOND);
}

void LifeManager::joinLedger(GrantLedger& ledger) {
  _ledger = &ledger;
  ledger.join("life", {[this](std::string_view, double amount) {
                         const int added = static_cast<int>(std::min<double>(amount, _maxNumLife));
                         return rt::Value(std::max(_numLife, std::min(_numLife + added, _maxNumLife)));
                       },
                       [this](std::string_view, const rt::Value& balance) {
                         _numLife = balance.integer();
                         store();
                       },
                       [this](std::string_view, double, std::string_view) { changed(); }});
  const auto typeOf = [](std::string_view name) {
    return name == "gift"                               ? InfiniteType::GIFT
           : name == "bought" || name.starts_with(TIER) ? InfiniteType::PURCHASE
                                                        : InfiniteType::EVENT;
  };
  ledger.join("unlimited_lives",
              {[this](std::string_view, double seconds) {
                 return rt::Value(
                     extended(std::chrono::duration_cast<Duration>(std::chrono::duration<double>(seconds))));
               },
               [this, typeOf](std::string_view name, const rt::Value& end) {
                 keepInfinite(typeOf(name), tierOf(name).value_or(INFINITE_LIVES_CUSTOM_TIER), end.number());
               },
               [this, typeOf](std::string_view name, double, std::string_view how) {
                 infiniteBegun(how == "earn" ? typeOf(name) : InfiniteType::PURCHASE);
               }});
}

// ---- Happy hours

std::optional<double> LifeManager::happyHourEnd() const {
  const double time = now();
  if (time <= _happyHourOverrideEnd) return _happyHourOverrideEnd;
  const rt::Value& list = ModelManager::instance().data(ModelManager::HAPPY_HOUR_CONFIG)["eventList"];
  for (const rt::Value& event : list.items()) {
    const double start = event["happyHourStart"].number(), end = event["happyHourEnd"].number();
    if (start > 0 && start <= time && time <= end) return end;
  }
  return std::nullopt;
}

bool LifeManager::happyHourActive() const {
  return happyHourEnd() &&
         (_services.user.unlockedLevelId() > FTUE_MIN_LEVEL || _services.questions.inEpicFiestaMap());
}

// Both may run; the later end counts.
int LifeManager::freeTimeLeft() {
  const double end = std::max(happyHourEnd().value_or(0), _infinite_expires_at / TimeFormat::MILLI_IN_SECOND);
  return std::max(0, static_cast<int>(end - now()));
}

std::string LifeManager::timeLeftForHappyHour() {
  return happyHourActive() ? clockText(freeTimeLeft()) : std::string(EMPTY_TIMER_STRING);
}

int LifeManager::roundedTimeLeftForHappyHour() {
  return happyHourActive() ? std::max(1, freeTimeLeft() / TimeFormat::HOUR_IN_SECOND) : 0;
}

void LifeManager::startUnlimitedLivesEvent() {
  _happyHourOverrideEnd = now() + DEFAULT_DEV_UL_TIME;
}

}  // namespace match
