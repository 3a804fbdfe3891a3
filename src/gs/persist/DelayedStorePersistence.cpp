/*
 * Gathers requests to persist and writes them together from a timer without delay. A request puts
 * its key in _waiting or sets _isAllWaiting, which makes single keys needless; writeWaiting then
 * does the work for the timer, for saveNow and for hurry.
 */
#include "gs/persist/DelayedStorePersistence.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& DelayedStorePersistence::type() {
  static const rt::Class& type =
      service<DelayedStorePersistence, Store, SystemServices>("com.orvo.gs.persist.DelayedStorePersistence");
  return type;
}
RT_CLASS(DelayedStorePersistence)

void DelayedStorePersistence::onCreated() {
  StorePersistence::onCreated();
  for (SystemEvent::Name leaving : SystemEvent::LEAVING) {
    _system->on<&DelayedStorePersistence::saveNow>(leaving, *this);
  }
}

void DelayedStorePersistence::persist() {
  if (std::exchange(_isAllWaiting, true)) return;
  _waiting.clear();
  setTimer();
}

void DelayedStorePersistence::persist(std::string_view key) {
  if (_isAllWaiting) return;
  requireRegistered(key);
  if (_waiting.emplace(key).second) setTimer();
}

bool DelayedStorePersistence::saveNow() {
  // Objects may ask for one another; two that never stop don't hold the game.
  constexpr int most = 4;
  bool isDone = true;
  // writeWaiting stands before isDone, so a failed round doesn't keep the next one from being
  // written.
  for (int i = 0; i < most && (_isAllWaiting || !_waiting.empty()); ++i) isDone = writeWaiting() && isDone;
  return StorePersistence::saveNow() && isDone;
}

void DelayedStorePersistence::hurry() {
  writeWaiting();
  StorePersistence::hurry();
}

void DelayedStorePersistence::setTimer() {
  if (_timer) return;
  _timer = _system->setTimeout(*this, 0, [this] {
    // Zero before the writing starts, or setTimer would refuse a new timer for keys that are added
    // meanwhile.
    _timer = 0;
    writeWaiting();
  });
}

// A key waits until it is written: what its object asks for meanwhile is done with that.
bool DelayedStorePersistence::writeWaiting() {
  if (_isAllWaiting) {
    const bool isDone = writeAll();
    // Falls only after writeAll, so single keys asked for while it runs are ignored.
    _isAllWaiting = false;
    return isDone;
  }
  bool isDone = true;
  // A copy, because write may lead to persist, which adds to _waiting while the loop runs.
  const auto due = _waiting;
  for (const std::string& key : due) {
    isDone = write(key) && isDone;
    _waiting.erase(key);
  }
  if (!_waiting.empty()) setTimer();
  return isDone;
}

}  // namespace gs
