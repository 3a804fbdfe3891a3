/*
 * Keeps timelines, particle systems and repeating routines in three registries by name, and ends
 * them by taking them out first and disposing them afterwards. Delayed work goes through the
 * engine's frame clock, each call tied to an owner such as the container, the particles or a
 * routine's token, so that it ends with that owner. Pictures shown in turn are first planned as a
 * list of moments and then handed to the clock. Entries whose objects are already disposed stay
 * until the next addition to their registry sweeps them out.
 */
#include "animation/AnimationToolkit.h"

#include <cmath>

#include "animation/MotionSteps.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "config/GameConfig.h"

namespace match {
namespace {

// An empty list counts as over, so a name without timelines goes at the next sweep.
bool isOver(const AnimationToolkit::TimeLines& timelines) {
  return std::all_of(timelines.begin(), timelines.end(),
                     [](const auto& timeline) { return timeline->isDisposed(); });
}

bool isOver(const rt::Ref<rt::ParticleSystem>& particles) {
  return particles->isDisposed();
}

// Most names are never ended by anyone: what they stood for has gone with its picture.
template <class Registry>
void dropEnded(Registry& registry) {
  std::erase_if(registry, [](const auto& entry) { return isOver(entry.second); });
}

// Takes it out first: what ends may start something new under the same name.
template <class Registry>
auto take(Registry& registry, std::string_view name) {
  // An unknown name gives an empty value, which callers can treat as nothing to end. A found one
  // is owned by the result, so it outlives its entry while it is being disposed.
  typename Registry::mapped_type taken{};
  if (auto found = registry.find(name); found != registry.end()) {
    taken = std::move(found->second);
    registry.erase(found);
  }
  return taken;
}

// The address tells living objects apart and lets the bounce be found again from the target alone,
// without a stored name.
std::string bounceName(const rt::DisplayObject& target) {
  return "bounceDown" + std::to_string(reinterpret_cast<uintptr_t>(&target));
}

// An index outside the children, such as -1, hides them all.
void showFrame(rt::Container& frames, int shown) {
  for (int i = 0; i < frames.childCount(); ++i) frames.childAt(i)->setVisible(i == shown);
}

// From a moment on, in seconds, one frame shows; none when it is below 0.
struct Showing {
  double time;
  int frame;
};

// Three frames with a delay of 0.1 show at 0, 0.1 and 0.2; without hold, all are hidden at 0.3.
std::vector<Showing> forward(int count, bool hold, double delay) {
  std::vector<Showing> showings;
  for (int i = 0; i < count; ++i) showings.push_back({delay * i, i});
  if (!hold) showings.push_back({delay * count, -1});
  return showings;
}

std::vector<Showing> backward(int count, bool hold, double delay, double from) {
  std::vector<Showing> showings = {{from, count - 1}};
  for (int i = count - 2; i >= 0; --i) showings.push_back({from + delay * (count - i), i});
  if (!hold) showings.push_back({from + delay * (count + 1), -1});
  return showings;
}

void show(rt::FrameClock& clock, rt::Container& frames, const std::vector<Showing>& showings) {
  // Also keeps out the plans for no children at all, in which the count gives no usable frame.
  if (frames.childCount() < 2) return;
  for (const auto& [time, frame] : showings) {
    // What is due now is shown within this call, so the first picture doesn't wait for the clock.
    if (time <= 0) {
      showFrame(frames, frame);
    } else {
      clock.after(time, frames, [&frames, frame = frame] { showFrame(frames, frame); });
    }
  }
}

// The object owns the call, so nothing is left to do if it is disposed earlier.
void disposeAfter(rt::FrameClock& clock, double seconds, rt::Object& object) {
  clock.after(seconds, object, [&object] { object.dispose(); });
}

// Particles take no room, so the middle stays where it is.
void place(const rt::Ref<rt::ParticleSystem>& particles, rt::Container& container, bool centre, int index) {
  // Measured before the particles are added. A negative index puts them before all other children.
  const rt::Point middle = container.bounds(&container).centre();
  if (centre) particles->setPosition(middle.x, middle.y);
  container.addChildAt(particles, index < 0 ? container.childCount() : index);
}

// How long the last particle may be on its way.
double lifeOf(const rt::ParticleSystem& particles) {
  return particles.settings().lifespan.value + particles.settings().lifespan.variance;
}

}  // namespace

AnimationToolkit::AnimationToolkit(rt::Engine& engine, AssetManager& assets)
    : _engine(engine), _assets(assets) {}

// Takes the first entry anew each time instead of walking the map, since disposing may change the
// registries. The name passed on is a view of the key about to be erased; it is read only before
// that.
void AnimationToolkit::onDispose() {
  while (!_activeTimeLines.empty()) killTimeLines(_activeTimeLines.begin()->first);
  while (!_activeParticles.empty()) killParticle(_activeParticles.begin()->first);
  while (!_activeFrameRoutines.empty()) removeFrameRoutine(_activeFrameRoutines.begin()->first);
  rt::Object::onDispose();
}

void AnimationToolkit::addTimeLines(const std::string& name, TimeLines timelines) {
  // The former timelines end before the new ones are stored, or they would be lost here without
  // being disposed.
  killTimeLines(name);
  dropEnded(_activeTimeLines);
  // The sweep and the ending by name both use each timeline without a check, so no null may get
  // into the registry.
  std::erase(timelines, nullptr);
  _activeTimeLines[name] = std::move(timelines);
}

const AnimationToolkit::TimeLines& AnimationToolkit::getActiveTimelines(std::string_view name) const {
  static const TimeLines none;
  const auto found = _activeTimeLines.find(name);
  return found == _activeTimeLines.end() ? none : found->second;
}

void AnimationToolkit::killTimeLines(std::string_view name) {
  for (const auto& timeline : take(_activeTimeLines, name)) timeline->dispose();
}

void AnimationToolkit::setTimelinesToEnd(std::string_view name, bool suppressEvents) {
  // A copy, because events sent on the way to the end may add or end names and so change the
  // registry.
  const TimeLines timelines = getActiveTimelines(name);
  for (const auto& timeline : timelines) timeline->jumpToEnd(!suppressEvents);
}

void AnimationToolkit::setAnimationToEnd(const Names& names, bool suppressEvents) {
  // Walks a copy of the names: an event may empty or extend the caller's own list meanwhile.
  for (const std::string& name : Names(names)) setTimelinesToEnd(name, suppressEvents);
}

void AnimationToolkit::addFrameRoutine(const std::string& name) {
  // The token is a bare object that serves as owner of clock calls. A name already present keeps
  // its token, so calls waiting on it go on.
  _activeFrameRoutines.try_emplace(name, rt::make<rt::Object>());
}

void AnimationToolkit::removeFrameRoutine(std::string_view name) {
  if (const rt::Ref<rt::Object> routine = take(_activeFrameRoutines, name)) routine->dispose();
}

rt::ParticleSystem* AnimationToolkit::getParticle(std::string_view name) const {
  const auto found = _activeParticles.find(name);
  // A system that has run out may still be registered, but counts as absent.
  return found == _activeParticles.end() || isOver(found->second) ? nullptr : found->second.get();
}

void AnimationToolkit::killParticle(std::string_view name) {
  if (rt::Ref<rt::ParticleSystem> particles = take(_activeParticles, name)) particles->dispose();
}

void AnimationToolkit::disposeAnimations(Names& names) {
  // The list is emptied before anything ends, so names that the caller adds during the loop are
  // kept for the next time.
  for (const std::string& name : std::exchange(names, {})) {
    killTimeLines(name);
    killParticle(name);
    removeFrameRoutine(name);
  }
}

std::string AnimationToolkit::animId() {
  // One counter for all toolkits, so a name from one can't meet a name from another.
  static int last = 0;
  return std::to_string(++last);
}

rt::Random& AnimationToolkit::chance() {
  static rt::Random chance;
  return chance;
}

double AnimationToolkit::randRange(double min, double max) {
  // Adds whole steps to the lower bound, so the result is whole only if that bound is. Between 1
  // and 3, a chance of 0.5 gives floor(1.5) + 1 = 2.
  return std::floor(chance().unit() * (max - min + 1)) + min;
}

void AnimationToolkit::offsetTimelineAnimations(const TimeLines& timelines, double milliseconds) {
  for (size_t i = 0; i < timelines.size(); ++i) {
    rt::Timeline& timeline = *timelines[i];
    if (i == 0) {
      timeline.play();
    } else {
      // The clock counts in seconds. With 200 milliseconds the third timeline starts after 0.4.
      // Each wait belongs to its own timeline and ends with it.
      _engine.frames.after(milliseconds / 1000 * static_cast<double>(i), timeline,
                           [&timeline] { timeline.play(); });
    }
  }
}

// Plays one round and lets its end start the next, instead of repeating one timeline, so that the
// first round can have its own delay and pace. Later rounds wait 2 and take 0.1 for each of six
// steps, which makes 2.6 in all.
void AnimationToolkit::bounceDown(rt::DisplayObject& target, double timeStep, double delay, double baseScaleX,
                                  double baseScaleY) {
  // High and wide go against each other, and the swings get smaller. The last row is the base
  // scale, so each round ends in the shape it should rest in.
  constexpr struct {
    double high, wide;
  } squashes[] = {{1.1, 0.85}, {0.9, 1.2}, {1.05, 0.9}, {0.95, 1.1}, {1.02, 0.95}, {1, 1}};
  if (!GameConfig::BUTTON_SHAKE) return;
  // Squashes around the middle, so the button stays in its place.
  DisplayUtils::movePivotToCenter(target);
  const rt::Ref<rt::Timeline> timeline = _engine.plain.timeline(target);
  MotionSteps steps(*timeline, target);
  steps.pause(delay);
  for (const auto& squash : squashes) {
    steps.to({{"scaleX", baseScaleX * squash.wide}, {"scaleY", baseScaleY * squash.high}}, timeStep);
  }
  steps.then([=, this, &target] { bounceDown(target, 0.1, 2, baseScaleX, baseScaleY); });
  // Each round takes the name over from the one before, so a target has one bounce at a time.
  addTimeLines(bounceName(target), {timeline});
  timeline->play();
}

// It gets its shape back: the next bounce may take that for its base.
void AnimationToolkit::killButtonBounceAnimation(rt::DisplayObject& target) {
  // Events stay suppressed here: the callback at the end would otherwise start another round.
  setTimelinesToEnd(bounceName(target));
  killTimeLines(bounceName(target));
}

void AnimationToolkit::hideFrames(rt::Container& frames) {
  showFrame(frames, -1);
}

void AnimationToolkit::animateFrames(rt::Container& frames, bool hold, double delay) {
  show(_engine.frames, frames, forward(frames.childCount(), hold, delay / 1000));
}

void AnimationToolkit::animateFramesReverse(rt::Container& frames, bool hold, double delay) {
  show(_engine.frames, frames, backward(frames.childCount(), hold, delay / 1000, 0));
}

void AnimationToolkit::animateFramesPingPong(rt::Container& frames, bool hold, double delay,
                                             double holdTime) {
  const int count = frames.childCount();
  // Held, so that the pictures don't vanish before the way back. With three frames, a delay of 40
  // and no hold time, they show at 0, 0.04 and 0.08; the way back starts at 0.08 with the last
  // frame again and hides all at 0.24.
  show(_engine.frames, frames, forward(count, true, delay / 1000));
  show(_engine.frames, frames, backward(count, hold, delay / 1000, (delay * (count - 1) + holdTime) / 1000));
}

void AnimationToolkit::characterBlink(std::vector<rt::Ref<rt::Container>> eyes, const std::string& name,
                                      double frequency) {
  // Each round drops the eyes that have gone since the last one. When none are left, or the
  // routine was removed, no further blink is planned.
  std::erase_if(eyes, [](const auto& eye) { return !eye || eye->isDisposed(); });
  const auto routine = _activeFrameRoutines.find(name);
  if (eyes.empty() || routine == _activeFrameRoutines.end()) return;
  for (const auto& eye : eyes) animateFramesPingPong(*eye, false, 40, 0);
  // A greater frequency means longer waits: 1 gives 1 to 8 seconds, 0.5 gives 0.5 to 4. The
  // routine owns the wait, so removing it stops the chain.
  _engine.frames.after(randRange(1000 * frequency, 8000 * frequency) / 1000, *routine->second,
                       [=, this] { characterBlink(eyes, name, frequency); });
}

void AnimationToolkit::animateSpriteFrames(rt::Container& frames, double frameDelay, int resetFrame,
                                           Call complete) {
  const int count = frames.childCount();
  // Here the callback isn't called either.
  if (count < 2) return;
  show(_engine.frames, frames, forward(count, true, frameDelay));
  // The last picture gets its full time too: four frames at 0.1 are complete at 0.4. The callback
  // comes before the reset frame is shown.
  _engine.frames.after(frameDelay * count, frames, [&frames, count, resetFrame, complete] {
    if (complete) complete();
    if (resetFrame < count) showFrame(frames, resetFrame);
  });
}

// Registers the particles and puts them on the clock, but neither on the stage nor in motion; that
// is left to the caller. Whatever had the name is ended even when the emitter or picture is
// missing and the result is null.
rt::Ref<rt::ParticleSystem> AnimationToolkit::makeParticles(const std::string& name, std::string_view emitter,
                                                            std::string_view texture, double scale) {
  killParticle(name);
  const rt::XmlElement* config = _assets.getPex(emitter);
  const rt::Ref<rt::Texture> picture = _assets.getTexture(texture);
  if (!config || !picture) return nullptr;
  dropEnded(_activeParticles);
  const auto particles = rt::make<rt::ParticleSystem>(config, picture);
  _activeParticles[name] = particles;
  particles->setScale(scale);
  _engine.frames.add(*particles);
  return particles;
}

void AnimationToolkit::addSpriteParticleBurst(const std::string& name, rt::Container& container,
                                              const Burst& burst) {
  const double emission = burst.duration * burst.delayFactor;
  // The floor of five emissions also serves as the end when no particles could be made, so the
  // container is still disposed on time. With an emission of 0.1 and a longest life of 1, the end
  // is at 1.1 and not 0.5.
  double end = 5 * emission;
  if (const auto particles = makeParticles(name, burst.emitter, burst.texture, burst.scale)) {
    place(particles, container, burst.centre, -1);
    // Without play the caller must start them, and the time until they are disposed already runs.
    if (burst.play) particles->start(emission);
    end = std::max(end, emission + lifeOf(*particles));
    disposeAfter(_engine.frames, end, *particles);
  }
  // Counts from the bare duration, without the delay factor.
  if (burst.callback) _engine.frames.after(burst.duration, container, burst.callback);
  if (burst.disposeContainer) disposeAfter(_engine.frames, end, container);
}

void AnimationToolkit::addSpriteParticleFlow(const std::string& name, rt::Container& container,
                                             const Flow& flow) {
  const auto particles = makeParticles(name, flow.emitter, flow.texture, flow.scale);
  if (!particles) return;
  particles->setAlpha(flow.alpha);
  place(particles, container, flow.centre, flow.childIndex);
  // A negative time stands for a flow without end.
  if (flow.play) particles->start(-1);
}

rt::Ref<rt::ParticleSystem> AnimationToolkit::makeParticleFlow(const std::string& name,
                                                               std::string_view emitter,
                                                               std::string_view texture,
                                                               const ColorTint& color, rt::Point place,
                                                               double scale, bool play) {
  const auto particles = makeParticles(name, emitter, texture, scale);
  if (!particles) return nullptr;
  // Coloured before the start, so that the first particles have the tint too.
  setParticlesColor(*particles, color);
  particles->setPosition(place.x, place.y);
  if (play) particles->start(-1);
  return particles;
}

// The alpha values stay, so the emitter's own fading is kept. The colour variances go to zero, so
// that each particle has exactly this tint.
void AnimationToolkit::setParticlesColor(rt::ParticleSystem& particles, const ColorTint& color) {
  rt::ParticleSettings& settings = particles.settings();
  for (rt::ParticleSettings::Color* each : {&settings.startColor, &settings.endColor})
    *each = {color.r, color.g, color.b, each->alpha};
  for (rt::ParticleSettings::Color* each : {&settings.startColorVariance, &settings.endColorVariance})
    *each = {0, 0, 0, each->alpha};
}

// These particles are in no registry, so they can't be ended by name; they go with the timer below
// or when somebody disposes them.
rt::Ref<rt::ParticleSystem> AnimationToolkit::addParticleEffect(rt::Container& parent,
                                                                const Confetti& confetti) {
  const auto particles = rt::make<rt::ParticleSystem>(_assets.getPex(ParticleName::confettiExplodePS),
                                                      _assets.getTexture(ParticleName::confetti));
  rt::ParticleSettings& settings = particles->settings();
  settings.emitterVariance = confetti.spread;
  settings.emissionRate = 200;
  settings.startSize.value = confetti.startSize;
  settings.endSize.value = confetti.endSize;
  settings.speed.value = confetti.speed;
  settings.radialAcceleration.value = confetti.radialAcceleration;
  settings.startColor = settings.endColor = confetti.color;
  // Spreads the three colours but not the alpha. Otherwise the emitter's own variance stays.
  if (confetti.colorVariance) settings.startColorVariance = settings.endColorVariance = {0.5, 0.5, 0.5, 0};
  particles->setScale(1.4);
  particles->setPosition(confetti.place.x, confetti.place.y);
  _engine.frames.add(*particles);
  parent.addChildAt(particles, 0);
  constexpr double emission = 0.4;
  particles->start(emission);
  disposeAfter(_engine.frames, emission + lifeOf(*particles), *particles);
  return particles;
}

rt::Ref<rt::ParticleSystem> AnimationToolkit::addStars(rt::Container& parent, rt::Point place, double scale) {
  constexpr double emission = 0.1;
  const auto stars =
      makeParticles(animId(), ParticleName::starsPopupPS_pex, ParticleName::starPopupPS, scale);
  if (!stars) return nullptr;
  stars->setPosition(place.x, place.y);
  parent.addChild(stars);
  stars->start(emission);
  // The last star may leave at the end of the emission, so its longest life is added to that.
  disposeAfter(_engine.frames, emission + lifeOf(*stars), *stars);
  return stars;
}

}  // namespace match
