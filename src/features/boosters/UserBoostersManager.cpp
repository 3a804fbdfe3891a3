/*
 * Keeps how many boosters the player owns, in one list for use during a level and one for use
 * before it. Most changes pass through addBooster(), which checks the limits, sets the new amount,
 * stores it and then tells listeners and the records. The ledger takes the same steps through
 * separate callbacks, with the new balance worked out before it is set. The medal is the exception
 * on both ways: it is awarded through a question and never counted in a list.
 */
#include "features/boosters/UserBoostersManager.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

constexpr std::string_view BOOSTER = "booster", PREGAME_BOOSTER = "pregame_booster";

// Which is worn rather than counted.
bool isMedal(std::string_view type, std::string_view name) {
  return type == PREGAME_BOOSTER && name == BoosterType::MEDAL_OF_EVERLASTING_LIFE;
}

// Without a number as its end the medal is never over. An end equal to the present second already
// counts as over.
bool isMedalOver(const User& user) {
  const rt::Value& end =
      ModelManager::instance().data(ModelManager::MEDAL_OF_EVERLASTING_LIFE_CONFIG)["endTime"];
  return end.isNumber() && end.number() <= static_cast<double>(TimeFormat::timestamp(user.services().clock));
}

}  // namespace

void UserBoostersManager::onCreated() {
  GameQuestions& questions = _services.questions;
  questions.boosters.answer(*this, [this] { return _boosters; });
  questions.pregameBoosters.answer(*this, [this] { return _pregameBoosters; });
  questions.addBooster.answer(*this, [this](std::string_view type, std::string_view name, int amount) {
    addBooster(type, name, amount);
  });
  questions.setTutorialBooster.answer(*this, [this](std::string_view type, std::string_view name,
                                                    int amount) { setTutorialBooster(type, name, amount); });
}

// The one place that maps a type to its list. Null means an unknown type, and callers use that as
// their check.
const rt::Value* UserBoostersManager::stock(std::string_view type) const {
  if (type == BOOSTER) return &_boosters;
  return type == PREGAME_BOOSTER ? &_pregameBoosters : nullptr;
}

rt::Value* UserBoostersManager::stock(std::string_view type) {
  // Casting const away is allowed because this overload runs on a manager that isn't const. It
  // keeps the mapping in a single place.
  return const_cast<rt::Value*>(std::as_const(*this).stock(type));
}

int UserBoostersManager::getBooster(std::string_view type, std::string_view boosterName) const {
  const rt::Value* owned = stock(type);
  return owned ? (*owned)[boosterName].integer() : 0;
}

bool UserBoostersManager::hasRoomFor(std::string_view type, std::string_view boosterName, int amount) const {
  // With 3 owned, taking 3 leaves 0 and is fine, while taking 4 would give -1 and is refused. The
  // upper limit is checked only when the amount isn't negative, so a stock above MAX_AMOUNT can
  // still be spent.
  const int after = getBooster(type, boosterName) + amount;
  return stock(type) && (amount < 0 ? after >= 0 : after <= MAX_AMOUNT);
}

bool UserBoostersManager::addBooster(std::string_view type, std::string_view boosterName, int amount,
                                     bool purchaseOverride) {
  if (!stock(type)) return false;
  // Handled before the limits, as the medal has no amount; the one passed in is ignored.
  if (isMedal(type, boosterName)) {
    _services.questions.awardMedal();
    return true;
  }
  if (!hasRoomFor(type, boosterName, amount)) {
    rt::logWarning("the player has ", getBooster(type, boosterName), " of ", boosterName, ", so ", amount,
                   " can't be added");
    return false;
  }
  // Set and stored before tell(), so listeners are sent the new amounts.
  stock(type)->set(boosterName, getBooster(type, boosterName) + amount);
  store();
  // A gain is reported as a purchase unless the caller overrides that; a loss never is.
  tell(type, boosterName, amount, amount > 0 && !purchaseOverride);
  return true;
}

void UserBoostersManager::tell(std::string_view type, std::string_view boosterName, int amount,
                               bool isPurchase) {
  _services.bus.dispatchEventWith(NotificationType::BOOSTERS_CHANGE, false,
                                  rt::Value::object({{"boosters", _boosters},
                                                     {"pregame_boosters", _pregameBoosters},
                                                     {"type", type},
                                                     {"boost", boosterName},
                                                     {"purchased", isPurchase}}));
  const int level = _services.user.currentLevelIndex();
  if (isPurchase) {
    _services.record.purchaseConsumable(boosterName, amount, level);
    Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  }
  // Spending arrives as a negative amount and is recorded as a positive one: -2 becomes 2.
  if (amount < 0) _services.record.spendConsumable(boosterName, -amount, level, true);
}

void UserBoostersManager::setTutorialBooster(std::string_view type, std::string_view boosterName,
                                             int amount) {
  const std::string tutorial = _services.questions.tutorialId();
  // The mark belongs to the tutorial, not to the booster, so a second booster within the same
  // tutorial gives nothing.
  if (_tutorialsIDDone[tutorial]) return;
  // Marked before the booster is added, so that the store() in addBooster() saves the mark
  // together with the new amount.
  _tutorialsIDDone.set(tutorial, true);
  addBooster(type, boosterName, amount);
  _services.questions.trackEvent(
      "GAME_ITEMUNLOCK", rt::Value::object({{"type", type}, {"item_id", boosterName}, {"item_qty", amount}}));
}

void UserBoostersManager::setBoosters(const rt::Value& boosters, const rt::Value& pregameBoosters) {
  // Cloned, so that later changes to the counts don't reach the caller's values. Both lists are
  // replaced without a check of limits and without telling listeners.
  _boosters = boosters.clone();
  _pregameBoosters = pregameBoosters.clone();
  store();
}

void UserBoostersManager::joinLedger(GrantLedger& ledger) {
  for (const std::string_view type : {BOOSTER, PREGAME_BOOSTER}) {
    ledger.join(type, {[this, type](std::string_view name, double amount) {
                         const int added = static_cast<int>(amount);
                         // The medal can be granted only while the feature is on, somebody answers
                         // awardMedal and its end hasn't passed.
                         const bool canAward = GameConfig::MEDAL_OF_EVERLASTING_LIFE &&
                                               _services.questions.awardMedal.isAnswered() &&
                                               !isMedalOver(_services.user);
                         if (isMedal(type, name)) return canAward && added > 0 ? rt::Value(1) : rt::Value();
                         // Gives the new balance, not the difference: 3 owned and 2 granted make
                         // 5. The next callback sets that 5, so running it again changes nothing.
                         // An empty value means that the grant can't be made.
                         return hasRoomFor(type, name, added) ? rt::Value(getBooster(type, name) + added)
                                                              : rt::Value();
                       },
                       [this, type](std::string_view name, const rt::Value& balance) {
                         // The balance of 1 from above isn't written anywhere for a medal;
                         // awarding it is the whole step.
                         if (isMedal(type, name)) return _services.questions.awardMedal();
                         stock(type)->set(name, balance);
                         store();
                       },
                       [this, type](std::string_view name, double amount, std::string_view) {
                         // Grants from the ledger are always announced as purchases, unlike those
                         // of addBooster() with its override.
                         if (!isMedal(type, name)) tell(type, name, static_cast<int>(amount), true);
                       },
                       // Some packs have one in both lists.
                       [this, type](std::string_view name) {
                         // Looks at the booster's own kind instead of the type it is listed under,
                         // so a pregame booster is known under "booster" as well.
                         return isMedal(type, name) || stock(BoosterType::boosterKind(name));
                       }});
  }
}

rt::Value UserBoostersManager::persist(std::string_view) {
  return rt::Value::object({{"boosters", _boosters},
                            {"pregame_boosters", _pregameBoosters},
                            {"tutorialsIDDone", _tutorialsIDDone}});
}

void UserBoostersManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // A key that holds no object leaves the present list as it is, so a save without one of them
  // doesn't wipe it.
  for (const auto& [key, mine] : {std::pair("boosters", &_boosters),
                                  {"pregame_boosters", &_pregameBoosters},
                                  {"tutorialsIDDone", &_tutorialsIDDone}})
    if (blob[key].isObject()) *mine = blob[key].clone();
}

}  // namespace match
