/*
 * Ages motions, writes their values and makes their calls. An update works in rounds over
 * _running: passTime adds the time and collects what is due, move applies values, and complete
 * makes the final calls; what those calls start is appended and gets the next round. Motions with
 * a target also hang in a table of chains by target address, which finds rivals for the same
 * property. kill only marks a motion dead, because loops may still point to it; sweep reclaims it
 * at the end of the update for create to use again.
 */
#include "runtime/motion/TweenEngine.h"

#include <algorithm>
#include <memory>

#include "runtime/core/Failure.h"

namespace rt {
namespace {

// A chain of very short tweens may run through several links in one update, but not for ever.
constexpr int longestChain = 100;

}  // namespace

void Motion::End::ownerEnded() {
  if (this == &motion.targetEnd) {
    // Must come before the target is cleared, as its address tells which chain to search.
    motion.engine->unlink(motion);
    motion.target = nullptr;
    // Its time was up already, so it stays for complete to make its last call.
    if (motion.due && !motion.dead) return;
  }
  motion.engine->kill(motion);
}

double Motion::length() const {
  if (runs == 0) return std::numeric_limits<double>::infinity();
  // Waits lie only between runs: a delay of 1 and 3 runs of 2 with waits of 0.5 make 1 + 6 + 1 =
  // 8.
  return delay + runs * seconds + (runs - 1) * wait;
}

Motion::Extras& Motion::extra() {
  if (!extras) extras = std::make_unique<Extras>();
  return *extras;
}

double Motion::ratio() const {
  double progress = 1;
  // At the end, an even number of runs there and back has returned to the start.
  bool back = yoyo && runs % 2 == 0;
  if (elapsed < total) {
    double time = std::max(elapsed - delay, 0.0), round = seconds + wait;
    double run = round > 0 ? std::floor(time / round) : 0;
    // With delay 1, seconds 2 and wait 0.5, an elapsed 4 is 3 without the delay: run 1, a quarter
    // done, or 0.75 on a yoyo's way back. During the wait the limit holds it at 1.
    progress = seconds > 0 ? std::min((time - run * round) / seconds, 1.0) : 1;
    back = yoyo && std::fmod(run, 2) == 1;
  }
  if (back) progress = 1 - progress;
  // The ends skip the ease, so they are met without rounding.
  if (progress <= 0 || progress >= 1) return progress;
  if (extras && extras->ease) return extras->ease(progress * seconds, 0, 1, seconds);
  return eased(ease, progress);
}

// Ready for another life. What the calls hold may end other things, and with them other motions, as it goes.
void Motion::clear() {
  // These locals let go at the closing brace, when the fields are already reset.
  Call call = std::move(done);
  std::unique_ptr<Extras> rest = std::move(extras);
  Ref<Timeline> played = std::move(timeline);
  tracks.clear();
  targetEnd.untie();
  ownerEnd.untie();
  serial = 0;
  elapsed = delay = seconds = wait = total = late = 0;
  runs = 1;
  dead = step = paused = backward = yoyo = keeps = besideOthers = again = begun = recorded = due = settled =
      over = false;
}

TweenEngine::~TweenEngine() {
  // Letting go of calls may dispose objects that still have motions here.
  for (const auto& motion : _all) kill(*motion);
  for (const auto& motion : _all) motion->clear();
}

Motion& TweenEngine::create(int make) {
  if (_free.empty()) {
    // Held by pointer, so that growing the list leaves the addresses of motions unchanged.
    _all.push_back(std::make_unique<Motion>());
    _free.push_back(_all.back().get());
  }
  Motion& motion = *_free.back();
  _free.pop_back();
  motion.engine = this;
  motion.serial = ++_serial;
  motion.make = make;
  motion.ease = _usualEase;
  return motion;
}

void TweenEngine::aim(Motion& motion, Object& target) {
  motion.target = &target;
  motion.targetEnd.tieTo(target);
  link(motion);
}

void TweenEngine::start(Motion& motion) {
  motion.total = motion.length();
  if (motion.step) return;
  if (motion.dead) {
    // It never joined _running, where sweep looks for the dead, so it is handed over here.
    _retired.push_back(&motion);
    return;
  }
  // A tween started by a call that came 0.02 seconds late begins 0.02 seconds in, and a chain
  // keeps its time.
  motion.elapsed = std::min(_late, _passed);
  _running.push_back(&motion);
  // Without any duration the values are set at once; the call at the end still waits for an
  // update.
  if (motion.total > 0 || !motion.target) return;
  begin(motion);
  apply(motion);
}

void TweenEngine::begin(Motion& motion) {
  motion.begun = true;
  if (motion.extras && motion.extras->start) {
    call(motion.extras->start, motion.elapsed - motion.delay);
    if (!motion.target || motion.dead) return;
  }
  // A later run of a timeline step keeps its first start values and path, and does not take over
  // again.
  if (motion.recorded) return;
  motion.recorded = true;
  Point start;
  for (Motion::Track& track : motion.tracks) {
    track.start = track.read(*motion.target);
    if (track.role == Motion::Role::pathX) start.x = track.start;
    if (track.role == Motion::Role::pathY) start.y = track.start;
  }
  if (motion.extras && !motion.extras->points.empty()) {
    std::vector<Point> points = motion.extras->points;
    // The way starts where the target stands now; the given points follow.
    points.insert(points.begin(), start);
    motion.extras->path =
        motion.extras->bent ? Path::bent(points[0], points[1], points[2]) : Path::through(std::move(points));
  }
  if (!motion.besideOthers) takeOver(motion);
}

void TweenEngine::takeOver(Motion& newcomer) {
  // Chains hold other targets too, so each motion is compared. The next one is read first, since
  // kill cuts the link.
  for (Motion* other = slot(newcomer.target); other;) {
    Motion& motion = *other;
    other = other->next;
    if (motion.target != newcomer.target || &motion == &newcomer || !motion.isMoving() || motion.due)
      continue;
    bool hit = false, left = false;
    for (Motion::Track& track : motion.tracks) {
      for (const Motion::Track& wanted : newcomer.tracks) {
        if (track.taken || track.key != wanted.key) continue;
        // Only shared properties change hands: a motion of x and alpha that loses x goes on with
        // alpha. One that loses its last track is killed, without its final call.
        track.taken = hit = true;
      }
      left |= !track.taken;
    }
    // A step comes back with the next run of its timeline.
    if (hit && !left && !motion.step) kill(motion);
  }
}

void TweenEngine::apply(Motion& motion) {
  double ratio = motion.ratio();
  bool last = motion.elapsed >= motion.total;
  Point place;
  if (motion.extras && !motion.extras->points.empty()) place = motion.extras->path.at(ratio);
  // A setter may end the target, and everything with it.
  for (size_t i = 0; i < motion.tracks.size() && motion.target; ++i) {
    const Motion::Track& track = motion.tracks[i];
    if (track.taken) continue;
    // At 1 the end is taken as given, since adding the difference to the start could round.
    double value = ratio == 1 ? track.end : track.start + (track.end - track.start) * ratio;
    switch (track.role) {
      case Motion::Role::straight:
        break;
      case Motion::Role::pathX:
        value = place.x;
        break;
      case Motion::Role::pathY:
        value = place.y;
        break;
      case Motion::Role::last:
        // Such a value is written only when the whole motion is over, not at the end of each run.
        if (!last) continue;
        value = track.end;
    }
    track.write(*motion.target, value);
  }
  if (motion.extras && motion.extras->update && !motion.dead) call(motion.extras->update, 0);
}

void TweenEngine::call(const Motion::Call& call, double late) {
  // Outside an update an error goes to whoever made the call. Inside, it is caught, so the other
  // motions still move.
  if (!_busy) {
    call();
    return;
  }
  // Calls can nest, so the outer lateness is put back afterwards.
  double outer = std::exchange(_late, std::max(late, 0.0));
  Failure::guard("a tween", call);
  _late = outer;
}

// An update that ends by an error leaves nothing half done: the next one goes on where it stopped.
struct TweenEngine::Turn {
  explicit Turn(TweenEngine& engine) : engine(engine) { engine._busy = true; }
  ~Turn() {
    // Runs on an error too. _due and _completed are left alone, because the next update resumes
    // from them.
    engine._busy = false;
    engine._late = 0;
    engine._beginning.clear();
  }
  TweenEngine& engine;
};

void TweenEngine::update(double seconds) {
  if (_busy) return;
  Object::Linger linger;
  Turn turn(*this);
  _passed = seconds;
  // Finishes what an interrupted update left due, before new time is added.
  complete();
  size_t from = 0;
  for (int round = 0; round < longestChain && from < _running.size(); ++round) {
    // Calls append to _running while the round works, and nothing is taken out before sweep, so
    // these bounds hold.
    size_t to = _running.size();
    passTime(from, to, seconds, round > 0);
    move(from, to);
    complete();
    from = to;
  }
  sweep();
}

void TweenEngine::advance(int make, double seconds) {
  if (_busy) return;
  _standing = 1 - make;
  update(seconds);
  _standing = -1;
}

// `later`: these were made in this very update, and have the time that was left for them already.
void TweenEngine::passTime(size_t from, size_t to, double seconds, bool later) {
  for (size_t i = from; i < to; ++i) {
    Motion& motion = *_running[i];
    // One without duration that was started in this update has set its values already and waits
    // for the next.
    if (!goesOn(motion) || (later && motion.total <= 0)) continue;
    if (motion.backward) {
      motion.elapsed = std::max(motion.elapsed - seconds, 0.0);
      motion.due = motion.elapsed == 0;
    } else {
      if (!later) motion.elapsed += seconds;
      // The hair lets a sum of frames count as complete when rounding leaves it just short.
      motion.due = motion.elapsed >= motion.total - hair;
      if (motion.due) {
        // With a total of 0.5 and 0.49 elapsed, a frame of 0.016 gives 0.506: 0.006 late, which a
        // follower can inherit.
        motion.late = std::clamp(motion.elapsed - motion.total, 0.0, seconds);
        motion.elapsed = std::max(motion.elapsed, motion.total);
      }
    }
    if (motion.due) _due.push_back(&motion);
  }
}

// First what is under way, then what begins: it finds the others where they are now.
void TweenEngine::move(size_t from, size_t to) {
  for (size_t i = from; i < to; ++i) {
    Motion& motion = *_running[i];
    if (!motion.due && !goesOn(motion)) continue;
    if (motion.timeline) {
      motion.timeline->advance(motion.elapsed);
    } else if (motion.begun) {
      if (!motion.settled && !motion.dead) apply(motion);
    } else if (motion.target && motion.elapsed >= motion.delay - hair) {
      _beginning.push_back(&motion);
      continue;
    }
    // Its last values are written, so complete need not write them again.
    motion.settled = motion.due;
  }
  // The later one takes over what both move, so rounding must not tell apart what begins at one time.
  const auto since = [](const Motion* motion) { return std::round((motion->elapsed - motion->delay) * 1e6); };
  // The one that should have begun first goes first, so the later one takes over. Equal to a
  // millionth of a second, the serial decides.
  std::sort(_beginning.begin(), _beginning.end(), [&](const Motion* a, const Motion* b) {
    return since(a) != since(b) ? since(a) > since(b) : a->serial < b->serial;
  });
  for (size_t i = 0; i < _beginning.size(); ++i) {
    Motion& motion = *_beginning[i];
    // One that began just before may have killed this one or ended its target.
    if (!motion.target || motion.dead) continue;
    begin(motion);
    if (!motion.target || motion.dead) continue;
    apply(motion);
    motion.settled = motion.due;
  }
  _beginning.clear();
}

void TweenEngine::complete() {
  while (_completed < _due.size()) {
    // Counted before the work, so that an error here does not bring the same motion up again.
    Motion& motion = *_due[_completed++];
    if (motion.dead) continue;
    // Only after an error, which cut the moving off.
    if (!motion.settled && motion.target && (motion.begun || !motion.backward)) {
      if (!motion.begun) begin(motion);
      if (motion.target) apply(motion);
    }
    motion.due = motion.settled = false;
    if (motion.backward) {
      finish(motion);
    } else if (motion.again) {
      // The surplus goes into the new run: 1.2 late with runs of 0.5 leaves 0.2. The call is made
      // once, however many runs fitted in.
      motion.elapsed = motion.seconds > 0 ? std::fmod(motion.late, motion.seconds) : 0;
      call(motion.done, motion.elapsed);
    } else {
      // Finished before its call, so the call finds it over. Even when dead, its fields last until
      // sweep.
      finish(motion);
      if (motion.done) call(motion.done, motion.late);
    }
  }
  _due.clear();
  _completed = 0;
}

void TweenEngine::finish(Motion& motion) {
  if (motion.keeps && motion.target) {
    motion.over = true;
    // Drops the overshoot, so that going backwards would start right at the end.
    motion.elapsed = std::min(motion.elapsed, motion.total);
  } else {
    kill(motion);
  }
}

void TweenEngine::kill(Motion& motion) {
  if (motion.dead) return;
  // Set first, so that whatever follows finds it dead and a second kill does nothing.
  motion.dead = _deaths = true;
  unlink(motion);
  motion.target = nullptr;
  motion.targetEnd.untie();
  motion.ownerEnd.untie();
  if (motion.timeline) motion.timeline->left();
}

// For timeline steps, which are not on _running; a motion on that list would be reclaimed twice,
// here and by sweep.
void TweenEngine::retire(Motion& motion) {
  kill(motion);
  _retired.push_back(&motion);
}

void TweenEngine::sweep() {
  if (_deaths) {
    _deaths = false;
    // Closes the gaps and keeps the order of starting.
    size_t left = 0;
    for (Motion* motion : _running) {
      if (motion->dead)
        _retired.push_back(motion);
      else
        _running[left++] = motion;
    }
    _running.resize(left);
  }
  // Clearing may release objects that retire further motions, so this goes on until the list is
  // empty.
  while (!_retired.empty()) {
    Motion& motion = *_retired.back();
    _retired.pop_back();
    motion.clear();
    _free.push_back(&motion);
  }
}

void TweenEngine::killAll(int make) {
  // Steps are not on this list, but killing their timeline's entry stops them.
  for (size_t i = 0; i < _running.size(); ++i) {
    if (_running[i]->make == make) kill(*_running[i]);
  }
  _pauses[make] = 0;
}

void TweenEngine::killTweensOf(const Object& target) {
  // Steps of timelines hang in the chains as well, so they die too and runTo passes them by.
  for (Motion* other = slot(&target); other;) {
    Motion& motion = *other;
    other = other->next;
    if (motion.target == &target) kill(motion);
  }
}

void TweenEngine::killOwnedBy(const Object& owner) {
  for (size_t i = 0; i < _running.size(); ++i) {
    if (_running[i]->ownerEnd.owner() == &owner) kill(*_running[i]);
  }
}

void TweenEngine::killNamed(std::string_view name) {
  for (size_t i = 0; i < _running.size(); ++i) {
    if (_running[i]->extras && _running[i]->extras->name == name) kill(*_running[i]);
  }
}

bool TweenEngine::isTweening(const Object& target) const {
  for (const Motion* motion = _slots[slotIndex(&target)]; motion; motion = motion->next) {
    if (motion->target == &target && motion->isMoving()) return true;
  }
  return false;
}

// The mask needs a number of slots that is a power of two, which the doubling in link preserves.
size_t TweenEngine::slotIndex(const Object* target) const {
  // Objects lie at multiples of 16; the odd factor spreads neighbours.
  return (reinterpret_cast<uintptr_t>(target) / 16 * 0x9E3779B97F4A7C15ull >> 32) & (_slots.size() - 1);
}

void TweenEngine::link(Motion& motion) {
  // Keeps the slots at least as many as the motions, so chains stay short on average.
  if (++_linked > _slots.size()) {
    std::vector<Motion*> old(_slots.size() * 2);
    old.swap(_slots);
    for (Motion* each : old) {
      while (Motion* moved = each) {
        // Step on before the link is overwritten, or the rest of the old chain would be lost.
        each = each->next;
        moved->next = std::exchange(slot(moved->target), moved);
      }
    }
  }
  motion.next = std::exchange(slot(motion.target), &motion);
}

void TweenEngine::unlink(Motion& motion) {
  // Without a target it has left its chain already, and must not be counted off twice.
  if (!motion.target) return;
  // Walks the links rather than the motions, so the head of a chain comes out like any other.
  for (Motion** at = &slot(motion.target); *at; at = &(*at)->next) {
    if (*at != &motion) continue;
    *at = motion.next;
    motion.next = nullptr;
    --_linked;
    return;
  }
}

}  // namespace rt
