/*
 * Lets callers describe what is to move and hands that to the shared TweenEngine to run.
 * Tweens::tween takes a Motion from the engine, the TweenMaker fills in its tracks, ease and
 * calls, and the maker's destructor starts it, so it isn't started before the chain has ended.
 * Delayed calls need no maker and are started directly. A Tween is a light handle that looks on
 * each use whether its Motion is still the one it was made for. Two Tweens may share one engine,
 * told apart there by a make of 0 or 1.
 */
#include "runtime/motion/Tweens.h"

#include <memory>

#include "runtime/core/Log.h"
#include "runtime/motion/TweenEngine.h"

namespace rt {
namespace {

// Null for an unknown name, for a property that is no number and for one that can't be set, so
// that callers need one test only.
const Class::Property* numberOf(const Object& target, std::string_view name) {
  const Class::Property* property = target.classInfo().property(name);
  return property && property->number && property->setNumber ? property : nullptr;
}

}  // namespace

Tween::Tween(Motion& motion) : _motion(&motion), _serial(motion.serial) {}

// Motions are used again, so the pointer alone could reach a later tween. The handle counts only
// while the serial it copied still matches and the motion isn't dead.
Motion* Tween::motion() const {
  return _motion && _motion->serial == _serial && !_motion->dead ? _motion : nullptr;
}

void Tween::kill() {
  if (Motion* motion = this->motion()) motion->engine->kill(*motion);
}

// A flag, not a count as in Tweens::pause: one resume ends several pauses.
void Tween::pause() {
  if (Motion* motion = this->motion()) motion->paused = true;
}

void Tween::resume() {
  if (Motion* motion = this->motion()) motion->paused = false;
}

void Tween::reverse() {
  Motion* motion = this->motion();
  // An endless motion, with runs 0, is left as it is. Clearing `over` below lets a kept motion
  // leave its end again, since the engine's goesOn refuses one that is over.
  if (!motion || motion->runs == 0) return;
  motion->backward = true;
  motion->over = false;
}

// A kept motion at its end is over but not dead: inactive here, yet reverse still reaches it.
bool Tween::isActive() const {
  const Motion* motion = this->motion();
  return motion && !motion->over;
}

// Starting may set values at once, as with 0 seconds and no delay. A destructor is noexcept by
// default, so without noexcept(false) an exception from a setter would end the program.
TweenMaker::~TweenMaker() noexcept(false) {
  if (_motion) _motion->engine->start(*_motion);
}

// Runs while the maker still lives, so the handle is taken before the motion starts.
TweenMaker::operator Tween() const {
  return _motion ? Tween(*_motion) : Tween();
}

TweenMaker& TweenMaker::add(std::string_view name, double value, bool relative, bool last) {
  if (!_motion || !_motion->target) return *this;
  const Object& target = *_motion->target;
  if (name == "scale" && numberOf(target, "scaleX") && numberOf(target, "scaleY")) {
    // So that another tween of one axis takes over just that one.
    return add("scaleX", value, relative, last).add("scaleY", value, relative, last);
  }
  const Class::Property* property = numberOf(target, name);
  if (!property) {
    logWarning("a ", target.classInfo().name(), " has no number \"", name, "\" to tween");
    return *this;
  }
  // The property's address is the key by which tracks of the same property are recognized.
  Motion::Track track{reinterpret_cast<uintptr_t>(property), property->number, property->setNumber, nullptr};
  // A relative end is fixed now, not when the motion begins: with x at 100, by("x", 20) ends at
  // 120, even if x changes during the delay.
  track.end = relative ? property->number(target) + value : value;
  if (last) track.role = Motion::Role::last;
  _motion->tracks.push_back(std::move(track));
  return *this;
}

TweenMaker& TweenMaker::to(std::string_view property, double end) {
  return add(property, end, false, false);
}
TweenMaker& TweenMaker::by(std::string_view property, double change) {
  return add(property, change, true, false);
}
TweenMaker& TweenMaker::atEnd(std::string_view property, double value) {
  return add(property, value, false, true);
}

TweenMaker& TweenMaker::to(std::string_view name, Getter get, Setter set, double end) {
  if (!_motion) return *this;
  // Here the key is the hash of the name, so equal names give equal keys. The plain function
  // pointers stay null because Track uses `own` whenever it is set.
  Motion::Track track{std::hash<std::string_view>()(name), nullptr, nullptr,
                      std::make_unique<Motion::Accessors>(Motion::Accessors{std::move(get), std::move(set)})};
  track.end = end;
  _motion->tracks.push_back(std::move(track));
  return *this;
}

TweenMaker& TweenMaker::through(std::vector<Point> points) {
  if (!_motion || points.empty()) return *this;
  // Tracks added earlier keep their role: with two of them already there, x becomes track 2 and y
  // track 3.
  size_t first = _motion->tracks.size();
  to("x", points.back().x).to("y", points.back().y);
  for (size_t i = first; i < _motion->tracks.size(); ++i) {
    _motion->tracks[i].role = i == first ? Motion::Role::pathX : Motion::Role::pathY;
  }
  _motion->extra().points = std::move(points);
  return *this;
}

// Stored as two points, the control first and the end last, so that through takes its end values
// from `end`.
TweenMaker& TweenMaker::bent(Point control, Point end) {
  through({control, end});
  if (_motion) _motion->extra().bent = true;
  return *this;
}

TweenMaker& TweenMaker::ease(Ease ease) {
  if (_motion) _motion->ease = ease;
  return *this;
}

TweenMaker& TweenMaker::ease(EaseFunction ease) {
  // An empty function is ignored, and the ease set before stays.
  if (_motion && ease) _motion->extra().ease = std::move(ease);
  return *this;
}

TweenMaker& TweenMaker::ease(std::string_view name) {
  return ease(findEase(name));
}

TweenMaker& TweenMaker::delay(double seconds) {
  if (_motion) _motion->delay = std::max(seconds, 0.0);
  return *this;
}

TweenMaker& TweenMaker::repeat(int times, double wait) {
  if (!_motion) return *this;
  // Runs count the first pass too: repeat(2) gives 3 and repeat(0) gives 1, while a negative
  // number gives 0, which stands for ever.
  _motion->runs = times < 0 ? 0 : times + 1;
  _motion->wait = std::max(wait, 0.0);
  return *this;
}

TweenMaker& TweenMaker::yoyo() {
  if (_motion) _motion->yoyo = true;
  return *this;
}

TweenMaker& TweenMaker::besideOthers() {
  if (_motion) _motion->besideOthers = true;
  return *this;
}

TweenMaker& TweenMaker::keep() {
  if (_motion) _motion->keeps = true;
  return *this;
}

TweenMaker& TweenMaker::onStart(Call call) {
  if (_motion) _motion->extra().start = std::move(call);
  return *this;
}

TweenMaker& TweenMaker::onUpdate(Call call) {
  if (_motion) _motion->extra().update = std::move(call);
  return *this;
}

TweenMaker& TweenMaker::then(Call call) {
  if (_motion) _motion->done = std::move(call);
  return *this;
}

TweenMaker& TweenMaker::owner(Object& owner) {
  if (!_motion) return *this;
  // A disposed owner isn't tied to the motion; the motion is killed right here.
  if (owner.isDisposed()) {
    _motion->engine->kill(*_motion);
  } else {
    _motion->ownerEnd.tieTo(owner);
  }
  return *this;
}

TweenMaker& TweenMaker::name(std::string name) {
  if (_motion) _motion->extra().name = std::move(name);
  return *this;
}

Tweens::Tweens(Ease usualEase) : _engine(std::make_shared<TweenEngine>(usualEase)), _make(0) {}

// Shares the sibling's engine and takes the make that is left: 1 beside 0, or 0 beside 1.
Tweens::Tweens(Tweens* sibling) : _engine(sibling->_engine), _make(1 - sibling->_make) {}

// The engine lives on while a sibling holds it, so this make's motions must be ended and freed
// here; the other make goes on.
Tweens::~Tweens() {
  _engine->killAll(_make);
  _engine->sweep();
}

TweenMaker Tweens::tween(Object& target, double seconds) {
  // A maker without a motion accepts the whole chain and does nothing, so callers needn't test the
  // target first.
  if (target.isDisposed()) return TweenMaker(nullptr);
  Motion& motion = _engine->create(_make);
  motion.seconds = std::max(seconds, 0.0);
  _engine->aim(motion, target);
  return TweenMaker(&motion);
}

Tween Tweens::after(double seconds, Object& owner, Call call) {
  if (owner.isDisposed()) return {};
  Motion& motion = _engine->create(_make);
  motion.seconds = std::max(seconds, 0.0);
  motion.done = std::move(call);
  // Call and owner are in place before the start, since no maker follows to add them.
  motion.ownerEnd.tieTo(owner);
  _engine->start(motion);
  return Tween(motion);
}

Tween Tweens::every(double seconds, Object& owner, Call call) {
  Tween tween = after(seconds, owner, std::move(call));
  // Setting this after the start is early enough, because the call comes at the next update at the
  // earliest. With a disposed owner the handle is empty and there is no motion to mark.
  if (tween) tween._motion->again = true;
  return tween;
}

Ref<Timeline> Tweens::timeline(Object& owner) {
  return make<Timeline>(_engine, _make, owner);
}

void Tweens::pause() {
  _engine->pause(_make);
}
void Tweens::resume() {
  _engine->resume(_make);
}
bool Tweens::isPaused() const {
  return _engine->isPaused(_make);
}
void Tweens::killAll() {
  _engine->killAll(_make);
}

void Tweens::killEverything() {
  _engine->killAll(0);
  _engine->killAll(1);
}

void Tweens::killTweensOf(const Object& target) {
  _engine->killTweensOf(target);
}
void Tweens::killOwnedBy(const Object& owner) {
  _engine->killOwnedBy(owner);
}
void Tweens::killNamed(std::string_view name) {
  _engine->killNamed(name);
}
bool Tweens::isTweening(const Object& target) const {
  return _engine->isTweening(target);
}
void Tweens::update(double seconds) {
  _engine->update(seconds);
}

void Tweens::advance(double seconds) {
  _engine->advance(_make, seconds);
}

}  // namespace rt
