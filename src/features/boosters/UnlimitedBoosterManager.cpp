#include "features/boosters/UnlimitedBoosterManager.h"

#include <algorithm>
#include <vector>

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

struct Kind {
  std::string_view id, booster, update;
};
constexpr Kind KINDS[] = {
    {BoosterType::UNLIMITED_RAINBOW, BoosterType::RAINBOW, NotificationType::UPDATE_RAINBOW_TIMER},
    {BoosterType::UNLIMITED_PLUS_MOVES, BoosterType::PLUS_EXTRA_MOVES,
     NotificationType::UPDATE_PLUS_MOVES_TIMER},
    {BoosterType::UNLIMITED_BOMB, BoosterType::GENERIC_BOMB_BREAKER, NotificationType::UPDATE_BOMB_TIMER}};

const Kind* kindOf(std::string_view key) {
  const auto found = std::find_if(std::begin(KINDS), std::end(KINDS),
                                  [&](const Kind& kind) { return kind.id == key || kind.booster == key; });
  return found == std::end(KINDS) ? nullptr : found;
}

}  // namespace

void UnlimitedBoosterManager::onCreated() {
  _ticker = rt::make<rt::Timer>(_services.timers, 1, 0, [this] { onTick(); });
  GameQuestions& questions = _services.questions;
  questions.isBoosterUnlimited.answer(
      *this, [this](std::string_view key) { return kindOf(key) && _ends.count(kindOf(key)->id) > 0; });
  questions.unlimitedBoosterTime.answer(*this, [this](std::string_view key) { return getTimeLeft(key); });
  _services.bus.on<&UnlimitedBoosterManager::onAcquired>(NotificationType::ON_UNLIMITED_BOOSTER_ACQUIRED,
                                                         *this);
  _services.bus.on<&UnlimitedBoosterManager::onBought>(NotificationType::ULB_TRACK_PURCHASE, *this);
  _services.bus.on<&UnlimitedBoosterManager::onExpired>(NotificationType::ON_UNLIMITED_BOOSTER_EXPIRED,
                                                        *this);
}

double UnlimitedBoosterManager::now() const {
  return TimeFormat::timestamp(_services.timers.clock());
}

bool UnlimitedBoosterManager::isAnUnlimitedBooster(std::string_view key) {
  return kindOf(key) && kindOf(key)->id == key;
}

bool UnlimitedBoosterManager::isBoosterActive(std::string_view boosterKey) const {
  const auto end = _ends.find(boosterKey);
  return end != _ends.end() && now() <= end->second;
}

bool UnlimitedBoosterManager::isAnActiveUnlimitedBooster(std::string_view key) const {
  return kindOf(key) && kindOf(key)->booster == key && _ends.count(kindOf(key)->id) > 0;
}

int UnlimitedBoosterManager::getTimeLeft(std::string_view key) const {
  const Kind* kind = kindOf(key);
  const auto end = kind ? _ends.find(kind->id) : _ends.end();
  return end == _ends.end() ? 0 : std::max(0, static_cast<int>(end->second - now()));
}

void UnlimitedBoosterManager::tutorialSeenSetViewed() {
  _tutorialSeen = true;
  store();
}

double UnlimitedBoosterManager::extended(std::string_view id, double seconds) const {
  return (isBoosterActive(id) ? _ends.find(id)->second : now()) + seconds;
}

void UnlimitedBoosterManager::setEnd(std::string_view id, double end) {
  _ends.insert_or_assign(std::string(id), end);
  _ticker->start();
  store();
}

void UnlimitedBoosterManager::onAcquired(rt::Event& event) {
  const std::string id = event.data()["boosterName"].text();
  if (isAnUnlimitedBooster(id)) setEnd(id, extended(id, event.data()["amount"].number()));
}

// Developers may end one before its time.
void UnlimitedBoosterManager::onExpired(rt::Event& event) {
  const auto end = _ends.find(event.data().text());
  if (end == _ends.end()) return;
  _ends.erase(end);
  store();
}

void UnlimitedBoosterManager::onBought(rt::Event& event) {
  const rt::Value& bought = event.data();
  _services.questions.trackEvent("GAME_BONUS",
                                 rt::Value::object({{"level_cd", User::current()->unlockedLevelId()},
                                                    {"item_id", bought["boosterName"]},
                                                    {"item_qty", std::to_string(bought["amount"].integer())},
                                                    {"bundle_id", bought["bundle_id"]}}));
}

// Whoever shows the time left hears of the last second too.
void UnlimitedBoosterManager::onTick() {
  std::vector<const Kind*> running;
  for (const Kind& kind : KINDS)
    if (_ends.count(kind.id)) running.push_back(&kind);
  for (const Kind* kind : running) {
    if (getTimeLeft(kind->id) == 0) {
      _ends.erase(_ends.find(kind->id));
      store();
      _services.bus.dispatchEventWith(NotificationType::SHOW_PREVIOUS_BOOSTER, false, kind->booster);
      _services.bus.dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_EXPIRED, false, kind->id);
    }
    _services.bus.dispatchEventWith(kind->update);
  }
  if (_ends.empty()) _ticker->stop();
}

void UnlimitedBoosterManager::joinLedger(GrantLedger& ledger) {
  ledger.join("unlimited_booster",
              {[this](std::string_view id, double seconds) {
                 return isAnUnlimitedBooster(id) ? rt::Value(extended(id, seconds)) : rt::Value();
               },
               [this](std::string_view id, const rt::Value& end) { setEnd(id, end.number()); },
               {}});
}

rt::Value UnlimitedBoosterManager::persist(std::string_view) {
  rt::Value ends = rt::Value::object();
  for (const auto& [id, end] : _ends) ends.set(id, end);
  return rt::Value::object({{"activeBoosters", ends}, {"tutorialSeen", _tutorialSeen}});
}

void UnlimitedBoosterManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _tutorialSeen = blob["tutorialSeen"].boolean();
  for (const auto& [id, end] : blob["activeBoosters"].members())
    if (isAnUnlimitedBooster(id) && end.isNumber()) _ends.insert_or_assign(id, end.number());
  if (!_ends.empty()) _ticker->start();
}

}  // namespace match
