// The player's coins, rows of wins, age, consent, and what they have been shown.

#include <cmath>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"

namespace match {
namespace {

constexpr std::string_view COINS = "coins", PURCHASED_AT = "purchasedAt";
constexpr int ACTIVE_PAYER_DAYS = 30;

int thresholdOf(const rt::Value& reward) {
  return rt::toInt(rt::toNumber(reward["streak_threshold"]));
}

}  // namespace

// ---- Coins

void User::announceCoins() {
  const rt::Value data = rt::Value::object({{"lollipops", _lollipops}});
  _services.bus.dispatchEventWith(NotificationType::LOLLIPOPS_CHANGE, false, data);
  _services.bus.dispatchEventWith(NotificationType::LOLLIPOPS_UPDATE_HUD, false, data);
}

// Less than nothing would read as "never granted" and bring the first coins again.
void User::setLollipops(int coins) {
  if (coins < 0) rt::logError("the player has ", _lollipops, " coins and was to pay ", _lollipops - coins);
  coins = std::max(0, coins);
  if (std::exchange(_lollipops, coins) != coins) announceCoins();
  store();
}

void User::joinLedger(GrantLedger& ledger) {
  ledger.join(COINS, {[this](std::string_view, double amount) {
                        const int balance = std::max(0, _lollipops) + static_cast<int>(amount);
                        return balance < 0 ? rt::Value() : rt::Value(balance);
                      },
                      [this](std::string_view, const rt::Value& balance) {
                        _lollipops = balance.integer();
                        store();
                      },
                      [this](std::string_view, double amount, std::string_view how) {
                        const int coins = static_cast<int>(amount);
                        if (how == "purchase")
                          _services.record.purchaseConsumable(COINS, coins, currentLevelIndex());
                        if (how == "spend")
                          _services.record.spendConsumable(COINS, -coins, currentLevelIndex());
                        if (how == "earn") _services.record.earnConsumable(COINS, coins, currentLevelIndex());
                        announceCoins();
                      }});
}

void User::grantFirstCoins(std::string_view item, bool isFirstLaunch) {
  _lollipops = GameConfig::LOLLIPOPS;
  const std::string balance = std::to_string(_lollipops);
  rt::Value bonus = rt::Value::object({{"item_id", item},
                                       {"currency_cd", COINS},
                                       {"amount", balance},
                                       {"level_cd", unlockedLevelId()},
                                       {"room_id", currentLevelId()},
                                       {"hc_bal", balance}});
  if (isFirstLaunch) {
    GameConfig::FIRST_LAUNCH = true;
    bonus.set("item_qty", 1);
    bonus.set("source", item);
  }
  _services.questions.trackEvent("GAME_BONUS", bonus);
}

void User::addCurrency(std::string_view type, int amount) {
  if (_lollipops < 0) grantFirstCoins("initial_coins", false);
  setLollipops(_lollipops + amount);
  const GSUser& record = _services.record;
  if (type == "purchase") {
    record.purchaseConsumable(COINS, amount, currentLevelIndex());
    storeNow();
  }
  if (type == "earn") record.earnConsumable(COINS, amount, currentLevelIndex());
  if (type == "spend") record.spendConsumable(COINS, -amount, currentLevelIndex());
}

void User::removeCurrency(int amount) {
  setLollipops(_lollipops - amount);
  _services.record.spendConsumable(COINS, amount, currentLevelIndex());
}

// ---- Boosters

void User::boostAdded(const rt::Value& parameters) {
  const std::string type = parameters["type"].text();
  if (type != "booster" && type != "pregame_booster") return;
  _services.questions.addBooster(type, parameters["id"].text(), fieldValue<int>(parameters["number"]));
}

void User::adjustBooster(std::string_view type, std::string_view name, int adjust, int cost) {
  if (cost == 0 && adjust < 0 && _services.questions.isBoosterUnlimited(name)) return;
  _services.questions.addBooster(type, name, adjust);
}

void User::setTutorialBooster(std::string_view type, std::string_view name, int amount) {
  _services.questions.setTutorialBooster(type, name, amount);
}

void User::addSeenStorableBooster(std::string_view type) {
  std::vector<std::string>& seen = _seenStorableBoosters;
  if (std::find(seen.begin(), seen.end(), type) == seen.end()) seen.emplace_back(type);
}

// ---- Wins in a row. The side maps have no part in them.

void User::incrementStreak(bool showSuccess) {
  const GameQuestions& questions = _services.questions;
  if (map() != Map::MAIN || questions.wasInEpicFiesta()) return;
  const int before = _currentStreak++;
  questions.setPreviousStreak(before);
  if (GameConfig::STREAKS_ENABLED) reportStreak(before, showSuccess);
  store();
}

void User::reportStreak(int before, bool showSuccess) const {
  const GameQuestions& questions = _services.questions;
  const rt::Value rewards = questions.streakRewards();
  const rt::Value::List& tiers = rewards.items();
  auto isReached = [&](const rt::Value& tier) {
    return before < thresholdOf(tier) && thresholdOf(tier) <= _currentStreak;
  };
  const bool isFirst = _currentStreak == 1;
  if (isFirst) questions.trackStreakStart();
  if (showSuccess && !tiers.empty() && _currentStreak <= thresholdOf(tiers.back()))
    questions.showStreakSuccess();
  if (isFirst || std::none_of(tiers.begin(), tiers.end(), isReached)) return;
  if (!isReached(tiers.back())) questions.trackStreakStart();
  questions.trackStreakUpdate("complete", true);
}

void User::resetStreak(bool withEvent) {
  if (map() != Map::MAIN || _currentStreak <= 0) return;
  const GameQuestions& questions = _services.questions;
  questions.setPreviousStreak(_currentStreak);
  questions.refillStreakRetries();
  _currentStreak = 0;
  if (questions.isStreakEventActive()) questions.showStreakFailure();
  store();
  if (!withEvent) return;
  questions.trackStreakUpdate("LOSE", false);
  questions.trackStreakStart();
}

// ---- Age and payers

// Children are sent nothing. Everybody else decides for themselves, so only who was a child is turned on
// again.
void User::setUserAge(int age) {
  const bool wasChild = hasEnteredAge() && isChild();
  if (age != 0) _userAge = age;
  store();
  if (!hasEnteredAge()) return;
  _services.questions.restartAds();
  if (isChild() || wasChild) _services.questions.setNotificationsDisabled(isChild());
}

bool User::isPayer() const {
  const std::string since = GSUser::getIdentifier(PURCHASED_AT);
  return !GameConfig::MASK_PAYER && !since.empty() && since != "0";
}

void User::checkOldPurchases() const {
  const std::string known = GSUser::getIdentifier(PURCHASED_AT);
  if (_services.record.getPurchaseCount(COINS) == 0) {
    if (known.empty()) GSUser::setIdentifier(PURCHASED_AT, "0");
  } else if (known.empty() || known == "0") {
    becomePayer();
  }
}

void User::becomePayer() const {
  GSUser::setIdentifier(PURCHASED_AT,
                        rt::numberText(static_cast<double>(_services.clock.epochMilliseconds()) / 1000));
}

bool User::isActivePayer() const {
  const int bought = TimeFormat::getTimeInDays(_services.record.getLastPurchasedAt(COINS));
  const int days = TimeFormat::getTimeInDays(TimeFormat::timestamp(_services.clock)) - bought;
  return days >= 0 && days <= ACTIVE_PAYER_DAYS;
}

void User::setSocial(bool& own, int& shared, bool value) {
  own = value;
  store();
  shared = value;
  syncStats();
  _services.questions.syncSocialSession();
}

// ---- Messages and what was shown

// Whoever hands over a gift forgets it.
void User::addMessage(const UserMessageVO& message) {
  _user_messages[message.id] = message;
  storeNow();
  _services.questions.updateInbox();
}

void User::removeMessage(const std::string& id) {
  _user_messages.erase(id);
  store();
}

void User::clearEpicFiestaTutorialLevels() {
  _epicFiestaTutorials.clear();
  store();
}

bool User::checkHardLevelPlayed(int levelId) const {
  return std::find(_hardLevelsPlayed.begin(), _hardLevelsPlayed.end(), levelId) != _hardLevelsPlayed.end();
}

void User::incrementNotificationVolume(std::string_view id) {
  user_stats.notifs_volume.set(id, getNotificationVolume(id) + 1);
}

}  // namespace match
