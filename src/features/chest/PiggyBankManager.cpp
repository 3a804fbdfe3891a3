#include "features/chest/PiggyBankManager.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/stars/StarManager.h"
#include "features/store/AbstractStoreObject.h"
#include "features/store/StoreTierDef.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// As the ledger knows a chest that was bought; behind it stands the end of its event.
constexpr std::string_view SOLD = "piggy_bank";
constexpr std::string_view ACTIVE_PAYER = "activePayer", LAPSED_PAYER = "lapsedPayer", NON_PAYER = "nonPayer";
// In seconds.
constexpr int FORCED_HALF = 75915, LONG_OVER = 10800000;

// A day such as "2026-02-05", or milliseconds since 1970; answers seconds. Whatever else is written there
// counts for nothing.
double secondsOf(const rt::Value& date) {
  if (date.isNumber()) return std::floor(date.number() / TimeFormat::MILLI_IN_SECOND);
  int year = 0;
  unsigned month = 0, day = 0;
  int read = 0;
  const std::string& text = date.text();
  const bool isDay = std::sscanf(text.c_str(), "%d-%u-%u%n", &year, &month, &day, &read) == 3;
  if (!isDay || text.size() != static_cast<size_t>(read))
    rt::logError("piggyBankConfig: \"", text, "\" isn't a day such as 2026-02-05");
  if (!isDay) return 0;
  const std::chrono::sys_days days =
      std::chrono::year(year) / std::chrono::month(month) / std::chrono::day(day);
  return static_cast<double>(std::chrono::seconds(days.time_since_epoch()).count());
}

const rt::Value& bankConfig() {
  return ModelManager::instance().data(ModelManager::PIGGY_BANK_CONFIG);
}

}  // namespace

PiggyBankManager::PiggyBankManager(const FeatureServices& services, StarsOf starsOf)
    : _services(services), _starsOf(std::move(starsOf)) {
  GameQuestions& questions = services.questions;
  questions.fillPiggyBank.answer(*this,
                                 [this](const GameQuestions::Then& closed) { return showFilling(closed); });
  services.bus.on<&PiggyBankManager::onPaid>(NotificationType::PURCHASE_SUCCESS, *this);
  services.bus.on<&PiggyBankManager::onStarFromAd>(NotificationType::STAR_FROM_AD, *this);
  joinLedger();
}

// It's used up with the payment of its coins, however the game ends. The answer may come late, when another
// chest is there: by the end of its event the player has paid for that one or for an older one.
void PiggyBankManager::joinLedger() {
  _services.ledger.join(SOLD, {[](std::string_view end, double) { return rt::Value(rt::toNumber(end)); },
                               [this](std::string_view, const rt::Value& end) {
                                 if (end.number() <= secondsOf(bankConfig()["startDate"])) return;
                                 _hasPurchasedChest = _isCelebrating = true;
                                 _lastStateShown = REDEEM_POPUP;
                                 store();
                               },
                               {}});
}

PiggyBankManager* PiggyBankManager::current() {
  return Singleton::instance().features().find<PiggyBankManager>();
}

std::span<const Field<PiggyBankManager>> PiggyBankManager::fields() {
  using M = PiggyBankManager;
  static constexpr Field<M> all[] = {
      field<&M::_coinsAmount>("coinsAmount"),       field<&M::_hasSeenIntroPopup>("hasSeenIntroPopup"),
      field<&M::_lastStateShown>("lastStateShown"), field<&M::_hasPurchasedChest>("hasPurchasedChest"),
      field<&M::_eventFinished>("eventFinished"),   field<&M::_eventStarted>("eventStarted"),
      field<&M::_lastPayerType>("lastPayerType"),   field<&M::_filledUntil>("endDate")};
  return all;
}

double PiggyBankManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

std::string_view PiggyBankManager::payerType() const {
  if (!_services.user.isPayer()) return NON_PAYER;
  return _services.user.isActivePayer() ? ACTIVE_PAYER : LAPSED_PAYER;
}

// ---- The event

void PiggyBankManager::init() {
  const double start = secondsOf(bankConfig()["startDate"]), end = secondsOf(bankConfig()["endDate"]);
  _plannedUntil = end;
  // What was collected in an event that is over stays until the next one: the clock may be wrong.
  if (isFromBefore(start)) resetChest();
  if (now() > end) {
    if (_filledUntil > 0 || _lastPayerType.empty()) return;
    _filledUntil = end;
    return store();
  }
  _startDate = start;
  _endDate = end;
  configure();
}

// The server may have planned the next one while the game was open.
void PiggyBankManager::updateManager() {
  if (now() >= _plannedUntil) init();
}

// The save of an older release doesn't say until when it was filled. One that was bought is as old as the
// player's last payment, at least.
bool PiggyBankManager::isFromBefore(double start) const {
  if (_filledUntil > 0) return start >= _filledUntil;
  return _hasPurchasedChest && _services.user.services().record.getLastPurchasedAt("coins") < start;
}

void PiggyBankManager::resetChest() {
  _coinsAmount = 0;
  _hasPurchasedChest = false;
  _lastStateShown.clear();
  _lastPayerType.clear();
  _filledUntil = 0;
  store();
}

void PiggyBankManager::configure() {
  const std::string type(payerType());
  const rt::Value& terms = bankConfig()[type];
  _sku = terms["sku"].text();
  _minValue = terms["minValue"].integer();
  _maxValue = terms["maxValue"].integer();
  _ratio = terms["ratio"];
  _minUnlockedLevel = bankConfig()["minUnlockedLevel"].integer();
  _newLevels = bankConfig()["newLevels"].boolean();
  if (_sku.empty()) return;

  // Who pays now, or no longer, keeps what the levels have brought.
  const int startValue = terms["startValue"].integer();
  if (!_lastPayerType.empty() && _lastPayerType != type)
    _coinsAmount =
        std::max(0, _coinsAmount + startValue - bankConfig()[_lastPayerType]["startValue"].integer());
  else if (_coinsAmount < startValue)
    _coinsAmount += startValue;
  _lastPayerType = type;
  _filledUntil = _endDate;
  store();
  sendTrackingAsNeeded();
}

bool PiggyBankManager::piggyBankActive() const {
  const bool isOn = GameConfig::PIGGY_BANK_ENABLED && !_sku.empty() && _minValue > 0 && _maxValue > 0 &&
                    !_hasPurchasedChest;
  return isOn && _startDate < now() && now() < _endDate &&
         _minUnlockedLevel < _services.user.unlockedLevelId();
}

PiggyBankManager::State PiggyBankManager::chestState() const {
  return isChestFull() ? MAXED_POPUP : gotMinValue() ? NOT_MAXED_POPUP : INTRO_POPUP;
}

double PiggyBankManager::getTimeLeft() const {
  return _endDate - now();
}

// ---- Coins

// They are the chest's with the win itself; afterwards the player sees them fall.
void PiggyBankManager::levelWon(const LevelDef& level, int, int unlockedBefore) {
  _filling.reset();
  const bool counts = level.event == 0 && level.numericId > _minUnlockedLevel &&
                      (!_newLevels || level.numericId == unlockedBefore);
  if (!counts || !piggyBankActive() || isChestFull()) return;
  const int before = _coinsAmount, stars = _starsOf(level);
  addCoinsToChest(stars);
  if (_coinsAmount > before) _filling = {before, stars};
  _hasUpdate = true;
  sendTrackingAsNeeded();
}

int PiggyBankManager::coinsFor(int stars) const {
  return _ratio["star" + std::to_string(stars)].integer();
}

void PiggyBankManager::addCoins(int coins) {
  _coinsAmount = std::min(_coinsAmount + coins, std::max(_coinsAmount, _maxValue));
  store();
}

// It belongs to the last win, whose coins the player is about to see.
void PiggyBankManager::onStarFromAd() {
  if (!_filling) return;
  const int stars = _filling->stars++;
  addCoins(coinsFor(stars + 1) - coinsFor(stars));
}

// Some may lie in it that have fallen since the player has paid.
void PiggyBankManager::onPaid(rt::Event& event) {
  const auto pack = event.data()["storeObject"].instance<AbstractStoreObject>();
  if (!pack || !_isCelebrating || !StoreTierDef::skuEqual(pack->sku, _sku)) return;
  showRedeemed(event.data()["contents"]["coins"].integer());
  sendTrackingAsNeeded();
  storeNow();
}

rt::Ref<AbstractStoreObject> PiggyBankManager::filledPack() const {
  const auto pack = getStoreObject();
  if (!pack) return nullptr;
  pack->data = rt::Value::object({{"coins", _coinsAmount}});
  pack->settles = rt::join(SOLD, ':', rt::numberText(_endDate));
  return pack;
}

bool PiggyBankManager::celebrates(std::string_view sku) {
  return StoreTierDef::skuEqual(sku, _sku) && std::exchange(_isCelebrating, false);
}

// ---- For the analysts

void PiggyBankManager::sendTrackingAsNeeded() {
  std::string_view event;
  char day[16] = "";
  const auto start = static_cast<std::time_t>(_startDate);
  std::strftime(day, sizeof day, "%Y%m%d", std::localtime(&start));
  // Until the next start, also for who has paid meanwhile.
  const std::string_view type = _lastPayerType;
  rt::Value record = rt::Value::object({{"event_id", "star_chest"},
                                        {"sub_event_id", type == ACTIVE_PAYER   ? "payers"
                                                         : type == LAPSED_PAYER ? "standard"
                                                                                : "non_payers"},
                                        {"task_id", day},
                                        {"level_cd", _services.user.unlockedLevelId()},
                                        {"task_req_qty", _maxValue}});
  if (piggyBankActive() && !_eventStarted) {
    _eventStarted = true;
    _eventFinished = false;
    event = "TASK_START";
  }
  if (_endDate > now() && !_eventFinished && std::exchange(_hasUpdate, false)) {
    _eventStarted = false;
    _eventFinished = true;
    event = "TASK_UPDATE";
    record.set("score", _coinsAmount);
  }
  if (event.empty()) return;
  _services.questions.trackEvent(event, record);
  store();
}

// ---- For developers

void PiggyBankManager::forceStartEvent() {
  GameConfig::PIGGY_BANK_ENABLED = true;
  _startDate = now() - FORCED_HALF;
  _endDate = now() + FORCED_HALF;
  _hasPurchasedChest = false;
  configure();
}

void PiggyBankManager::forceExpireEvent() {
  resetChest();
  _endDate = now() - LONG_OVER;
}

void PiggyBankManager::setValues(int minimum, int maximum) {
  _minValue = minimum;
  _maxValue = maximum;
}

void PiggyBankManager::setCoinsAmount(int coins) {
  _coinsAmount = std::clamp(coins, 0, std::max(0, _maxValue));
}

namespace live {

void chest(Singleton& game) {
  const FeatureServices services(game);
  // In a game without points they depend on the attempts, and are known by now.
  const auto starsOf = [&game](const LevelDef& level) {
    return GameConfig::SCORE_REMOVAL_ENABLED ? game.starManager()->starsWonAt(level)
                                             : game.user()->openWin()["stars"].integer();
  };
  services.keep(game.features().add(rt::make<PiggyBankManager>(services, starsOf)));
}

}  // namespace live

}  // namespace match
