/*
 * Keeps a start and an end for each booster that is free for a time, and tells the game while the
 * time runs and when it is over. Time comes in through onAcquired() or the ledger; both work out a
 * new end with extended() and write it with setEnd(), which starts the ticker. The ticker's
 * onTick() compares the ends with the clock, sets isOver and sends the notifications. An entry
 * that ran out stays in _times, so being in the map does not mean that a booster is free.
 */
#include "features/boosters/UnlimitedBoosterManager.h"

#include <algorithm>
#include <iterator>

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/rewards/GivenTime.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

// Ties the id of the free time to the booster that it makes free and to the notification that
// refreshes its timer.
struct Kind {
  std::string_view id, booster, update;
};
constexpr Kind KINDS[] = {
    {BoosterType::UNLIMITED_RAINBOW, BoosterType::RAINBOW, NotificationType::UPDATE_RAINBOW_TIMER},
    {BoosterType::UNLIMITED_PLUS_MOVES, BoosterType::PLUS_EXTRA_MOVES,
     NotificationType::UPDATE_PLUS_MOVES_TIMER},
    {BoosterType::UNLIMITED_BOMB, BoosterType::GENERIC_BOMB_BREAKER, NotificationType::UPDATE_BOMB_TIMER}};

// Finds a kind by either of its two ids. Other keys give null, which callers check before they use
// the result.
const Kind* kindOf(std::string_view key) {
  const auto found = std::find_if(std::begin(KINDS), std::end(KINDS),
                                  [&](const Kind& kind) { return kind.id == key || kind.booster == key; });
  return found == std::end(KINDS) ? nullptr : found;
}

}  // namespace

void UnlimitedBoosterManager::onCreated() {
  // Only created here. It starts once there is a time to watch, in setEnd() or recover().
  _ticker = rt::make<rt::Timer>(_services.timers, 1, 0, [this] { onTick(); });
  GameQuestions& questions = _services.questions;
  questions.isBoosterUnlimited.answer(
      *this, [this](std::string_view key) { return kindOf(key) && isRunning(kindOf(key)->id); });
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

// Goes by the flag, not by the clock, so a booster counts as running until onTick() has noticed
// its end. isBoosterActive() looks at the clock as well.
bool UnlimitedBoosterManager::isRunning(std::string_view id) const {
  const auto time = _times.find(id);
  return time != _times.end() && !time->second.isOver;
}

bool UnlimitedBoosterManager::isThereAnyUnlimitedBoosterActive() const {
  return std::any_of(std::begin(KINDS), std::end(KINDS),
                     [&](const Kind& kind) { return isRunning(kind.id); });
}

bool UnlimitedBoosterManager::isBoosterActive(std::string_view boosterKey) const {
  // isRunning() has to be asked first, since it proves that the entry exists before it is
  // dereferenced.
  return isRunning(boosterKey) && now() <= _times.find(boosterKey)->second.end;
}

bool UnlimitedBoosterManager::isAnActiveUnlimitedBooster(std::string_view key) const {
  // Wants the ordinary booster's id; the unlimited id gives false even while its time runs.
  return kindOf(key) && kindOf(key)->booster == key && isRunning(kindOf(key)->id);
}

int UnlimitedBoosterManager::getTimeLeft(std::string_view key) const {
  const Kind* kind = kindOf(key);
  const auto time = kind ? _times.find(kind->id) : _times.end();
  // Whole seconds, rounded down and never below 0. With half a second left this is 0, and onTick()
  // takes that as the end.
  return time == _times.end() ? 0 : std::max(0, static_cast<int>(time->second.end - now()));
}

void UnlimitedBoosterManager::tutorialSeenSetViewed() {
  _tutorialSeen = true;
  store();
}

double UnlimitedBoosterManager::extended(std::string_view id, double seconds) const {
  // Without an active time the seconds count from now: 3600 granted at 1000 end at 4600. Otherwise
  // they are added to the end that endOfGiven() returns, so what is left isn't lost. This reads
  // the old entry and therefore has to run before setEnd() replaces it.
  if (!isBoosterActive(id)) return now() + seconds;
  const Time& time = _times.find(id)->second;
  return endOfGiven(now(), time.start, time.end) + seconds;
}

void UnlimitedBoosterManager::setEnd(std::string_view id, double end) {
  // Replaces the whole entry: the start becomes now and isOver goes back to false, so a booster
  // that had run out is free again.
  _times.insert_or_assign(std::string(id), Time{now(), end});
  _ticker->start();
  store();
}

void UnlimitedBoosterManager::onAcquired(rt::Event& event) {
  const std::string id = event.data()["boosterName"].text();
  if (isAnUnlimitedBooster(id)) setEnd(id, extended(id, event.data()["amount"].number()));
}

// Reports the purchase for tracking and adds no time itself.
void UnlimitedBoosterManager::onBought(rt::Event& event) {
  const rt::Value& bought = event.data();
  _services.questions.trackEvent("GAME_BONUS",
                                 rt::Value::object({{"level_cd", User::current()->unlockedLevelId()},
                                                    {"item_id", bought["boosterName"]},
                                                    {"item_qty", std::to_string(bought["amount"].integer())},
                                                    {"bundle_id", bought["bundle_id"]}}));
}

// Before its time only developers end one.
void UnlimitedBoosterManager::onExpired(rt::Event& event) {
  const Kind* kind = kindOf(event.data().text());
  // onTick() sends this same notification when a time runs out by itself. Then no time is left and
  // the entry stays, marked as over. Past this check there is time left, so the entry exists and
  // can be erased.
  if (!kind || getTimeLeft(kind->id) == 0) return;
  _times.erase(_times.find(kind->id));
  store();
  _services.bus.dispatchEventWith(NotificationType::SHOW_PREVIOUS_BOOSTER, false, kind->booster);
}

// Whoever shows the time left hears of the last second too.
void UnlimitedBoosterManager::onTick() {
  for (const Kind& kind : KINDS) {
    const auto found = _times.find(kind.id);
    if (found == _times.end()) continue;
    Time& time = found->second;
    // The old flag is read before the new one is set, since the two together tell whether the end
    // has come just now. An entry that was over can run again here if the clock has been set back.
    const bool wasOver = time.isOver, hasMoved = keepGivenTime(now(), time.start, time.end);
    time.isOver = getTimeLeft(kind.id) == 0;
    // Saved only when something changed, not on every tick.
    if (hasMoved || time.isOver != wasOver) store();
    // Silent once the end has been told. On the tick where the time runs out wasOver is still
    // false, so both notifications of the end and a last update go out.
    if (time.isOver && wasOver) continue;
    if (time.isOver) {
      _services.bus.dispatchEventWith(NotificationType::SHOW_PREVIOUS_BOOSTER, false, kind.booster);
      _services.bus.dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_EXPIRED, false, kind.id);
    }
    _services.bus.dispatchEventWith(kind.update);
  }
}

void UnlimitedBoosterManager::joinLedger(GrantLedger& ledger) {
  ledger.join("unlimited_booster",
              {[this](std::string_view id, double seconds) {
                 // Works out the absolute end without changing anything; the callback below writes
                 // it. Writing the same end twice therefore adds no time twice. An id that isn't
                 // an unlimited one gives an empty value.
                 return isAnUnlimitedBooster(id) ? rt::Value(extended(id, seconds)) : rt::Value();
               },
               [this](std::string_view id, const rt::Value& end) { setEnd(id, end.number()); },
               {}});
}

rt::Value UnlimitedBoosterManager::persist(std::string_view) {
  // Entries are split into two lists by isOver, while the starts of both go into one.
  rt::Value running = rt::Value::object(), over = rt::Value::object(), starts = rt::Value::object();
  for (const auto& [id, time] : _times) {
    (time.isOver ? over : running).set(id, time.end);
    starts.set(id, time.start);
  }
  return rt::Value::object({{"activeBoosters", running},
                            {"endedBoosters", over},
                            {"givenAt", starts},
                            {"tutorialSeen", _tutorialSeen}});
}

void UnlimitedBoosterManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _tutorialSeen = blob["tutorialSeen"].boolean();
  // The active list is read last, so an id that stands in both ends up running.
  for (const char* list : {"endedBoosters", "activeBoosters"})
    for (const auto& [id, end] : blob[list].members())
      if (isAnUnlimitedBooster(id) && end.isNumber())
        _times.insert_or_assign(
            id, Time{blob["givenAt"][id].number(), end.number(), std::string_view(list) == "endedBoosters"});
  // Starts even if all entries are over, because onTick() is what finds out that one has time left
  // after all.
  if (!_times.empty()) _ticker->start();
}

}  // namespace match
