/*
 * Plays a sorted list of steps and calls against one clock. play puts a single motion without a
 * target into the engine; the engine ages it and hands its time to advance, which picks the run
 * and lets runTo bring the items up to that time. The steps are motions too, but they are not on
 * the engine's running list, so the timeline begins and applies them itself. Whatever a call does
 * to the timeline shows in _plays, which runTo compares after each step outwards.
 */
#include "runtime/motion/Timeline.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "runtime/motion/TweenEngine.h"

namespace rt {

Timeline::Timeline(std::shared_ptr<TweenEngine> engine, int make, Object& owner)
    : _engine(std::move(engine)), _make(make), _owner(*this) {
  if (!owner.isDisposed()) _owner.tieTo(owner);
}

Timeline::~Timeline() = default;

void Timeline::onDispose() {
  stop();
  // Tells a runTo further up the stack that its items are gone.
  ++_plays;
  for (Item& item : _items) {
    if (item.step) _engine->retire(*item.step);
  }
  // Their calls may hold what ends with them.
  std::shared_ptr<Call> then = std::move(_then);
  // Moved into locals, so that the calls are let go when the timeline is already empty.
  std::vector<Item> items = std::move(_items);
  _items.clear();
  _owner.untie();
  Object::onDispose();
}

void Timeline::insert(Item item) {
  if (isDisposed() || !_owner.owner()) return;
  // Items with the same start stay in the order they were added.
  auto place = std::upper_bound(_items.begin(), _items.end(), item.start,
                                [](double start, const Item& each) { return start < each.start; });
  _items.insert(place, std::move(item));
}

TweenMaker Timeline::tweenAt(double start, Object& target, double seconds) {
  if (isDisposed() || !_owner.owner() || target.isDisposed()) return TweenMaker(nullptr);
  Motion& step = _engine->create(_make);
  // Marks it as a step, so that the engine works out its total but does not run it by itself.
  step.step = true;
  step.seconds = std::max(seconds, 0.0);
  _engine->aim(step, target);
  insert({start, &step, nullptr});
  return TweenMaker(&step);
}

TweenMaker Timeline::tween(Object& target, double seconds) {
  return tweenAt(duration(), target, seconds);
}

Timeline& Timeline::wait(double seconds) {
  // Keeps the pause even with nothing behind it: after 0.4 seconds of tweens, wait(1) makes the
  // duration 1.4, and the next tween starts there.
  _end = duration() + std::max(seconds, 0.0);
  return *this;
}

Timeline& Timeline::callAt(double time, Call call) {
  insert({time, nullptr, std::make_shared<Call>(std::move(call))});
  return *this;
}

Timeline& Timeline::call(Call call) {
  return callAt(duration(), std::move(call));
}

Timeline& Timeline::show(Object& target, double seconds) {
  tween(target, seconds).atEnd("visible", 1);
  return *this;
}

Timeline& Timeline::hide(Object& target, double seconds) {
  tween(target, seconds).atEnd("visible", 0);
  return *this;
}

Timeline& Timeline::repeat(int times) {
  _runs = times < 0 ? 0 : times + 1;
  return *this;
}

Timeline& Timeline::then(Call call) {
  _then = std::make_shared<Call>(std::move(call));
  return *this;
}

double Timeline::duration() const {
  // An endless step makes this infinite.
  double end = _end;
  for (const Item& item : _items) end = std::max(end, item.start + (item.step ? item.step->length() : 0));
  return end;
}

void Timeline::play() {
  if (isDisposed() || !_owner.owner() || _entry) return;
  rewind();
  _round = 0;
  ++_plays;
  // Fixed for this play; advance divides by it to find the run.
  _length = duration();
  _entry = &_engine->create(_make);
  _entry->timeline = this;
  _entry->seconds = _length;
  _entry->runs = _runs;
  _entry->done = [this] { finished(); };
  _engine->start(*_entry);
}

void Timeline::finished() {
  // The copy keeps the call alive even if it replaces itself or disposes the timeline.
  if (std::shared_ptr<Call> then = _then) (*then)();
}

void Timeline::pause() {
  if (_entry) _entry->paused = true;
}

void Timeline::resume() {
  if (_entry) _entry->paused = false;
}

void Timeline::stop() {
  if (_entry) _engine->kill(*_entry);
}

// Reached through the engine's kill, however the play came to end.
void Timeline::left() {
  _entry = nullptr;
  ++_plays;
  for (Item& item : _items) {
    if (item.step) item.step->over = true;
  }
}

void Timeline::jumpToEnd(bool withCalls) {
  if (isDisposed()) return;
  Object::Linger linger;
  stop();
  _quiet = !withCalls;
  _length = duration();
  // Items that are over already are passed by, so their calls do not run twice. If a call restarts
  // the timeline, the new play must not be ended by left.
  bool whole = runTo(_length, 0);
  _quiet = false;
  if (whole) left();
  if (whole && withCalls) finished();
}

void Timeline::advance(double elapsed) {
  double round = _length > 0 ? std::floor(elapsed / _length + hair) : 0;
  // With 3 runs of 2 seconds, 6 seconds would be run 3; held to run 2, it is the end of the last
  // one.
  if (_runs > 0) round = std::min(round, _runs - 1.0);
  if (round > _round) {
    // Runs that a long frame swallowed whole are left out.
    if (!runTo(_length, elapsed - (_round + 1) * _length)) return;
    rewind();
    _round = round;
  }
  double time = elapsed - round * _length;
  runTo(std::min(time, _length), std::max(time - _length, 0.0));
}

bool Timeline::runTo(double time, double late) {
  // After a change of _plays the items may be gone, so each check comes before they are touched
  // again.
  unsigned play = _plays;
  for (size_t i = 0; i < _items.size() && _items[i].start <= time + hair; ++i) {
    Item& item = _items[i];
    if (item.over) continue;
    double since = time - item.start;
    if (!item.step) {
      item.over = true;
      std::shared_ptr<Call> call = item.call;
      if (!_quiet) _engine->call(*call, late + since);
      if (_plays != play) return false;
      continue;
    }
    Motion& step = *item.step;
    if (step.dead || since < step.delay - hair) continue;
    // Noted on the item before any setter or call runs, so it is not played twice in this run.
    bool last = item.over = since >= step.total - hair;
    step.elapsed = last ? step.total : since;
    step.over = false;
    if (!step.begun) _engine->begin(step);
    if (_plays != play) return false;
    if (step.target) _engine->apply(step);
    if (_plays != play) return false;
    if (!last) continue;
    step.over = true;
    if (step.done && !_quiet) _engine->call(step.done, late + since - step.total);
    if (_plays != play) return false;
  }
  return true;
}

void Timeline::rewind() {
  // Backwards, so that the earliest step has the last word: after 0 to 10 and 10 to 20, first 10
  // is written, then 0. A setter may empty the list, hence the second test.
  for (size_t i = _items.size(); i-- > 0 && i < _items.size();) {
    _items[i].over = false;
    if (!_items[i].step) continue;
    Motion& step = *_items[i].step;
    for (Motion::Track& track : step.tracks) {
      if (step.begun && step.target && !track.taken) track.write(*step.target, track.start);
      track.taken = false;
    }
    // recorded stays set, so the next run keeps the start values of the first.
    step.begun = false;
  }
}

}  // namespace rt
