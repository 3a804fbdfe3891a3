/*
 * Checks once a second whether a player without keys is due a new one. The time is set when a key
 * is spent and kept in the save, so the wait goes on while the game is closed.
 */
#include "features/tower/MysteryTowerMenuTimer.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/tower/MysteryTowerManager.h"
#include "features/tracking/TrackingManager.h"

namespace match {
namespace {

constexpr int WAIT = 24 * TimeFormat::HOUR_IN_SECOND;

}  // namespace

std::span<const Field<MysteryTowerMenuTimer>> MysteryTowerMenuTimer::fields() {
  static constexpr Field<MysteryTowerMenuTimer> all[] = {
      field<&MysteryTowerMenuTimer::_finalTime>("finalTime")};
  return all;
}

void MysteryTowerMenuTimer::init() {
  // Runs again with updateManager(), so a tower that opens later still gets its timer, and a
  // running one no second.
  if (_isRunning || !_services.tower.enabled()) return;
  _isRunning = true;
  // With nothing saved _finalTime is 0, so this is long overdue. The wait begins anew even if the
  // player had a key and got none.
  if (getTimeLeft() <= 0) {
    if (_services.tower.currentKeys() < 1) giveKey();
    restart();
  }
  _services.bus.on<&MysteryTowerMenuTimer::restart>(NotificationType::MYSTERY_TOWER_CONSUME_KEY, *this);
  _services.timers.every(1, *this, [this] { onTimer(); });
}

double MysteryTowerMenuTimer::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.timers.clock()));
}

// The clock may have been ahead when the time was set.
double MysteryTowerMenuTimer::getTimeLeft() const {
  // If the clock was three days ahead, this still says 86400 at most.
  return std::min<double>(_finalTime - now(), WAIT);
}

void MysteryTowerMenuTimer::restart() {
  _finalTime = now() + WAIT;
  store();
}

void MysteryTowerMenuTimer::onTimer() {
  if (_finalTime > now() + WAIT) restart();
  // No restart is needed here: with the key the count is 1, which stops further gifts, and
  // spending it sets a new time.
  if (_services.tower.currentKeys() < 1 && getTimeLeft() <= 0) giveKey();
}

void MysteryTowerMenuTimer::giveKey() {
  _services.tower.earnKeys(1);
  _services.questions.trackEvent(TrackingManager::GAME_BONUS,
                                 rt::Value::object({{"bundle_id", "mystery_tower_key"},
                                                    {"item_id", "mystery_tower_key"},
                                                    {"item_qty", 1},
                                                    {"item_bal", _services.tower.currentKeys()},
                                                    {"source", "mystery_tower"}}));
}

}  // namespace match
