/*
 * Runs calls when their time on the clock has come. One kind is an entry tied to an owner, made by
 * `add`; the other is a Timer, which is listed here only while it runs. `update` handles the
 * entries first, then the timers. Calls may cancel or stop others meanwhile, so that only marks an
 * entry or empties a slot, and `update` clears these away at its end.
 */
#include "runtime/core/Timers.h"

#include <algorithm>

#include "runtime/core/Failure.h"

namespace rt {
namespace {

// Readings of the clock are sums of fractions: a call due "now" may look a hair early.
constexpr double hair = 1e-9;

// Beats that a long frame has swallowed are gone; the next one comes after a full period.
double nextBeat(double due, double period, double now) {
  // `now` comes with the hair already added, so it is taken off again. With a period of 0.5, a
  // beat due at 1.0 and seen at 1.2 is followed by one at 1.5; seen at 3.2, by one at 3.7.
  return due + period > now ? due + period : now - hair + period;
}

}  // namespace

struct Timers::Entry : Tie {
  Id id = 0;
  double due = 0;
  double period = 0;
  bool repeats = false;
  bool ended = false;
  Call call;

  void ownerEnded() override { ended = true; }
};

Timer::Timer(Timers& timers, double seconds, int count, Call call)
    : _timers(timers), _period(seconds), _count(count), _call(std::move(call)) {}

Timer::~Timer() {
  stop();
}

void Timer::start() {
  if (_running || isDisposed()) return;
  _running = true;
  _due = _timers.clock().seconds() + _period;
  _timers._timers.push_back(this);
}

void Timer::stop() {
  if (!_running) return;
  _running = false;
  auto& running = _timers._timers;
  std::replace(running.begin(), running.end(), this, static_cast<Timer*>(nullptr));
}

void Timer::reset() {
  stop();
  _fired = 0;
}

void Timer::onDispose() {
  stop();
  Object::onDispose();
}

Timers::Timers(Clock& clock) : _clock(clock) {}

Timers::~Timers() {
  // Some may outlive this.
  for (Timer* timer : _timers) {
    // Their `stop` then returns before it touches the list that is gone.
    if (timer) timer->_running = false;
  }
}

Timers::Id Timers::add(double seconds, bool repeats, Object& owner, Call call) {
  if (owner.isDisposed()) return 0;
  auto entry = std::make_shared<Entry>();
  entry->id = ++_last;
  entry->due = _clock.seconds() + std::max(seconds, 0.0);
  entry->period = seconds;
  entry->repeats = repeats;
  entry->call = std::move(call);
  entry->tieTo(owner);
  _entries.push_back(std::move(entry));
  return _last;
}

Timers::Id Timers::after(double seconds, Object& owner, Call call) {
  return add(seconds, false, owner, std::move(call));
}

Timers::Id Timers::every(double seconds, Object& owner, Call call) {
  return add(seconds, true, owner, std::move(call));
}

void Timers::cancel(Id id) {
  for (const auto& entry : _entries) {
    if (entry->id != id) continue;
    entry->ended = true;
    entry->untie();
    return;
  }
}

void Timers::update() {
  double now = _clock.seconds() + hair;
  // Holding the entries by shared pointer lets a call add new ones, which may move `_entries`, and
  // keeps the new ones out of this turn.
  std::vector<std::shared_ptr<Entry>> due;
  for (const auto& entry : _entries) {
    if (!entry->ended && entry->due <= now) due.push_back(entry);
  }
  std::stable_sort(due.begin(), due.end(), [](const auto& a, const auto& b) { return a->due < b->due; });
  for (const auto& entry : due) {
    if (entry->ended) continue;
    // Taken before `untie`, so that the owner outlasts the call.
    Ref<Object> keep(entry->owner());
    if (entry->repeats) {
      entry->due = nextBeat(entry->due, entry->period, now);
    } else {
      entry->ended = true;
      entry->untie();
    }
    Failure::guard("a timer", entry->call);
  }
  _entries.erase(
      std::remove_if(_entries.begin(), _entries.end(), [](const auto& entry) { return entry->ended; }),
      _entries.end());

  // A timer may stop itself or others, and new ones wait for the next frame.
  for (size_t i = 0, count = _timers.size(); i < count; ++i) {
    // Held for the turn, as the call may drop the last other reference to its own timer.
    Ref<Timer> timer(_timers[i]);
    if (!timer || !timer->_running || timer->_due > now) continue;
    timer->_due = nextBeat(timer->_due, timer->_period, now);
    ++timer->_fired;
    // Stopping before the last call lets that call start the timer again.
    if (timer->_count > 0 && timer->_fired >= timer->_count) timer->stop();
    Failure::guard("a timer", timer->_call);
  }
  _timers.erase(std::remove(_timers.begin(), _timers.end(), nullptr), _timers.end());
}

}  // namespace rt
