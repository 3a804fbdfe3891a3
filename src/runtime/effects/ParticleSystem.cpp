/*
 * Sends out, moves and draws short-lived particles. The `start` calls add an emission or change
 * the one at the emitter, and `advance` then does a frame's work: it ages the living, removes the
 * dead, lets `emit` bear new ones and reports "complete" when emissions and particles have both
 * run out. `born` fixes a particle's random values and its changes per second, which `move` then
 * applies. `orbits` and gravity are read at each move, so changing them also reaches the living.
 * `draw` turns the particles into one batch of quads.
 */
#include "runtime/effects/ParticleSystem.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace rt {
namespace {

// Lifespans are divided by, so they mustn't come near zero.
constexpr double shortestLife = 0.01;
// More would take longer than a frame, whatever a file asks for.
constexpr int mostAlive = 10000;
// Taking a frame's seconds from infinity leaves infinity, so such an emission never runs out by
// itself.
constexpr double forEver = std::numeric_limits<double>::infinity();

// One generator serves all systems. Without variance no random number is drawn.
double stray(double value, double variance) {
  static Random random;
  return variance == 0 ? value : value + random.between(-variance, variance);
}

double stray(const ParticleSettings::Varied& varied) {
  return stray(varied.value, varied.variance);
}

// The half rounds to the nearest step: 0.5 gives 128. The clamp catches sums that rounding has
// pushed slightly outside 0 to 1.
uint32_t byte(float part) {
  return static_cast<uint32_t>(std::clamp(part, 0.f, 1.f) * 255 + 0.5f);
}

}  // namespace

const Class& ParticleSystem::type() {
  static const Class& type = Class::define<ParticleSystem>("ParticleSystem", DisplayObject::type());
  return type;
}
RT_CLASS(ParticleSystem)

ParticleSystem::ParticleSystem(const XmlElement* config, Ref<Texture> texture)
    : _texture(std::move(texture)) {
  if (config) _settings = ParticleSettings::from(*config);
  setBlendMode(_settings.blendMode);
}

void ParticleSystem::start() {
  start(_settings.duration);
}

void ParticleSystem::start(double seconds) {
  // There is at most one emission at the emitter. Starting again replaces its remaining time,
  // rather than adding to it, and leaves its rhythm alone.
  auto same =
      std::find_if(_emissions.begin(), _emissions.end(), [](const Emission& each) { return each.atEmitter; });
  if (same == _emissions.end()) {
    begin({true, {}, seconds});
  } else {
    same->left = seconds < 0 ? forEver : seconds;
  }
}

void ParticleSystem::start(double seconds, Point point) {
  // The point is brought into the system's own space once, at the start; if the system moves
  // later, the place moves with it.
  begin({false, matrix().inverted().apply(point), seconds});
}

// Time below zero means without end. A start of 0 seconds sends out nothing, but still leads to
// "complete" at the next advance if no particle is alive.
void ParticleSystem::begin(Emission emission) {
  if (isDisposed()) return;
  if (emission.left < 0) emission.left = forEver;
  _emissions.push_back(emission);
  _running = true;
}

void ParticleSystem::stop(bool clear) {
  _emissions.clear();
  // Without clearing, `_running` stays set so that `advance` can see the living to their end and
  // then report "complete".
  if (!clear) return;
  _particles.clear();
  _running = false;
}

void ParticleSystem::advance(double seconds) {
  if (!_running || seconds <= 0) return;
  // The old ones move before `emit` runs, because newborns are already brought to the end of this
  // frame there and would move twice.
  for (Particle& particle : _particles) move(particle, seconds);
  // Ages are sums of many frames and may miss the lifespan by a rounding error, hence the
  // tolerance. Removing the dead before `emit` makes room for new ones.
  std::erase_if(_particles,
                [](const Particle& particle) { return particle.age >= particle.lifespan - 1e-9; });
  emit(seconds);
  std::erase_if(_emissions, [](const Emission& emission) { return emission.left <= 0; });
  if (!_emissions.empty() || !_particles.empty()) return;
  // Cleared before the event goes out, so that a listener may start the system again.
  _running = false;
  dispatchEventWith("complete");
}

// Each particle starts at its own moment within the frame, so that a slow frame shows no clumps. The places
// take turns: when there is no room for all, each of them still gets its share.
void ParticleSystem::emit(double seconds) {
  const size_t most = static_cast<size_t>(std::clamp(_settings.maxParticles, 1, mostAlive));
  // Without a rate, the maximum is spread over one mean lifespan: 50 alive for 2 seconds means 25
  // a second.
  const double rate = _settings.emissionRate > 0
                          ? _settings.emissionRate
                          : static_cast<double>(most) / std::max(_settings.lifespan.value, shortestLife);
  // One round bears at most one particle for each emission; rounds go on until one bears none.
  for (bool goesOn = true; goesOn;) {
    goesOn = false;
    for (Emission& emission : _emissions) {
      const double end = std::min(seconds, emission.left);
      if (emission.next >= end) continue;
      // Births that find no room are dropped, not saved up, so no burst follows when room appears.
      if (_particles.size() >= most) {
        emission.next = end;
        continue;
      }
      _particles.push_back(born(emission.atEmitter ? _settings.emitter : emission.point));
      // A newborn catches up on the rest of the frame. In a frame of 0.1 seconds at 20 a second,
      // births fall at 0 and 0.05 and move on by 0.1 and 0.05.
      move(_particles.back(), seconds - emission.next);
      emission.next += 1 / rate;
      goesOn = true;
    }
  }
  for (Emission& emission : _emissions) {
    // `next` counts from the start of a frame. At 50 a second and frames of 0.016, the birth due
    // at 0.02 is due at 0.004 of the next frame, so the rate doesn't hang on frame length.
    emission.next -= seconds;
    emission.left -= seconds;
  }
}

ParticleSystem::Particle ParticleSystem::born(Point source) const {
  const ParticleSettings& from = _settings;
  Particle particle{};
  particle.source = source;
  // The place strays but the source doesn't; the pull of the accelerations is measured from the
  // source.
  particle.place = {stray(source.x, from.emitterVariance.x), stray(source.y, from.emitterVariance.y)};
  // Needed first: the changes below are divided by it.
  particle.lifespan = std::max(stray(from.lifespan), shortestLife);
  particle.angle = stray(from.emitAngle);
  double speed = stray(from.speed);
  particle.velocity = Point{std::cos(particle.angle), std::sin(particle.angle)} * speed;
  particle.radialAcceleration = stray(from.radialAcceleration);
  particle.tangentialAcceleration = stray(from.tangentialAcceleration);
  particle.radius = stray(from.startRadius);
  particle.radiusChange = (stray(from.endRadius) - particle.radius) / particle.lifespan;
  particle.turn = stray(from.turn);
  particle.size = std::max(stray(from.startSize), 0.0);
  // Changes are per second and even over the life: from 20 to 0 in 2 seconds is -10.
  particle.sizeChange = (std::max(stray(from.endSize), 0.0) - particle.size) / particle.lifespan;
  particle.rotation = stray(from.startRotation);
  particle.rotationChange = (stray(from.endRotation) - particle.rotation) / particle.lifespan;
  // The order is the one `draw` reads: red, green, blue, alpha.
  double ParticleSettings::Color::*parts[] = {&ParticleSettings::Color::red, &ParticleSettings::Color::green,
                                              &ParticleSettings::Color::blue,
                                              &ParticleSettings::Color::alpha};
  for (int i = 0; i < 4; ++i) {
    double start = std::clamp(stray(from.startColor.*parts[i], from.startColorVariance.*parts[i]), 0.0, 1.0);
    double end = std::clamp(stray(from.endColor.*parts[i], from.endColorVariance.*parts[i]), 0.0, 1.0);
    particle.color[i] = static_cast<float>(start);
    particle.colorChange[i] = static_cast<float>((end - start) / particle.lifespan);
  }
  return particle;
}

void ParticleSystem::move(Particle& particle, double seconds) const {
  // Never beyond the end of its life, so size, rotation and colour stop at their end values.
  seconds = std::min(seconds, particle.lifespan - particle.age);
  particle.age += seconds;
  particle.size += particle.sizeChange * seconds;
  particle.rotation += particle.rotationChange * seconds;
  for (int i = 0; i < 4; ++i) particle.color[i] += particle.colorChange[i] * static_cast<float>(seconds);

  if (_settings.orbits) {
    particle.angle += particle.turn * seconds;
    particle.radius += particle.radiusChange * seconds;
    // The angle points from the particle to its source: angle 0 and radius 10 put it 10 to the
    // left. The place is made anew each time, so the emitter's variance doesn't show here.
    particle.place =
        particle.source - Point{std::cos(particle.angle), std::sin(particle.angle)} * particle.radius;
    return;
  }
  Point away = particle.place - particle.source;
  // The lower limit avoids a division by zero for a particle right on its source.
  away = away * (1 / std::max(away.length(), 0.01));
  Point around{-away.y, away.x};
  Point pull =
      away * particle.radialAcceleration + around * particle.tangentialAcceleration + _settings.gravity;
  particle.velocity = particle.velocity + pull * seconds;
  // Uses the velocity just changed, so the order of these two lines affects the path.
  particle.place = particle.place + particle.velocity * seconds;
}

Rect ParticleSystem::bounds(const DisplayObject* space) const {
  Point place = matrixTo(space).apply({});
  return {place.x, place.y, 0, 0};
}

void ParticleSystem::draw(Painter& painter) {
  if (!_texture || _texture->isDisposed() || _particles.empty() || _texture->width() <= 0) return;
  // The texture's pixels as seen from the middle of its frame, which is as wide as the particle's size.
  const Rect& pixels = _texture->trimmed();
  // Corners are in parts of the texture's width: untrimmed, left and right are -0.5 and 0.5, and a
  // size of 20 makes the quad 20 wide. Height uses the same scale, which keeps the proportions.
  double scale = 1 / _texture->width();
  double left = (pixels.x - _texture->width() / 2) * scale, right = left + pixels.width * scale;
  double top = (pixels.y - _texture->height() / 2) * scale, bottom = top + pixels.height * scale;
  const Point corners[] = {{left, top}, {right, top}, {left, bottom}, {right, bottom}};
  const Point* onPage = _texture->corners();

  _corners.clear();
  for (const Particle& particle : _particles) {
    // Size is already in both factors; the unrotated case saves the trigonometry.
    double cosine = particle.rotation == 0 ? particle.size : std::cos(particle.rotation) * particle.size;
    double sine = particle.rotation == 0 ? 0 : std::sin(particle.rotation) * particle.size;
    uint32_t color = byte(particle.color[0]) << 16 | byte(particle.color[1]) << 8 | byte(particle.color[2]);
    for (int i = 0; i < 4; ++i) {
      _corners.push_back({static_cast<float>(particle.place.x + corners[i].x * cosine - corners[i].y * sine),
                          static_cast<float>(particle.place.y + corners[i].x * sine + corners[i].y * cosine),
                          static_cast<float>(onPage[i].x), static_cast<float>(onPage[i].y), color,
                          std::clamp(particle.color[3], 0.f, 1.f)});
    }
  }
  painter.quads(_texture.get(), _corners.data(), particleCount());
}

}  // namespace rt
