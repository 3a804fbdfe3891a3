#pragma once

#include "runtime/core/Xml.h"
#include "runtime/render/Painter.h"

namespace rt {

// What an emitter sends out, and how that lives. Lengths are units of the particle system, times are seconds,
// angles are clockwise radians from the right. Everything may be changed while the system runs; what is alive
// keeps what it was born with.
struct ParticleSettings {
  // A particle's own value strays from `value` by up to `variance` either way.
  struct Varied {
    double value = 0, variance = 0;
  };
  // From 0 to 1; what a particle gets is kept within that.
  struct Color {
    double red = 1, green = 1, blue = 1, alpha = 1;
  };

  // Particles circle their source on a changing radius instead of flying off.
  bool orbits = false;
  int maxParticles = 50;    // alive at a time; 1 at least
  double emissionRate = 0;  // a second; 0 sends as many as keep the maximum alive
  double duration = -1;     // how long a start without a time emits, below 0 until it's stopped
  Point emitter, emitterVariance;

  Varied lifespan{1, 0};
  Varied startSize{20, 0}, endSize{0, 0};
  Varied startRotation, endRotation;
  Color startColor, startColorVariance{0, 0, 0, 0};
  Color endColor, endColorVariance{0, 0, 0, 0};

  // For those that fly. The accelerations pull away from the source and around it.
  Varied emitAngle, speed;
  Point gravity;
  Varied radialAcceleration, tangentialAcceleration;

  // For those that circle; `turn` is radians a second.
  Varied startRadius, endRadius, turn;

  // Of a new system, which has its own from then on.
  BlendMode blendMode = BlendMode::normal;

  // From an element of the particle file. What it doesn't say stays as above.
  static ParticleSettings from(const XmlElement& config);
};

}  // namespace rt
