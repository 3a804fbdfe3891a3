#pragma once

#include <vector>

#include "runtime/core/Random.h"
#include "runtime/effects/ParticleSettings.h"
#include "runtime/motion/FrameClock.h"
#include "runtime/stage/DisplayObject.h"

namespace rt {

// Many small pictures that live briefly: sparks, dust, confetti. It moves only while it is on a frame clock.
// One system can serve many places: each start at a point sends out particles there, while the older ones
// live on. "complete" comes once nothing is sent out any more and the last particle has died; not after a
// stop that clears.
//
//   Ref<ParticleSystem> sparks = make<ParticleSystem>(assets.getPex("sparklePS"), assets.getTexture("star"));
//   sparks->settings().startSize.value = 23;
//   board->addChild(sparks);
//   clock.add(*sparks);
//   sparks->start(1, piece->position());
class ParticleSystem : public DisplayObject, public Animated {
 public:
  // Without a config it has the usual settings, without a texture it shows nothing.
  ParticleSystem(const XmlElement* config, Ref<Texture> texture);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  ParticleSettings& settings() { return _settings; }
  const ParticleSettings& settings() const { return _settings; }

  // From the emitter's place in the settings. Starting again only changes how long it goes on.
  void start();
  void start(double seconds);
  // From a point of the parent's space, beside whatever is sent out elsewhere.
  void start(double seconds, Point point);
  // The living die in their time, unless they are cleared.
  void stop(bool clear = false);
  int particleCount() const { return static_cast<int>(_particles.size()); }

  void advance(double seconds) override;

  // Particles take no room and no touches: they would make their container swell and shrink.
  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  void draw(Painter& painter) override;

 private:
  struct Emission {
    bool atEmitter;  // wherever that is now
    Point point;
    double left;  // seconds
    double next = 0;
  };
  struct Particle {
    Point source, place, velocity;
    double radialAcceleration, tangentialAcceleration;
    double radius, radiusChange, angle, turn;
    double age, lifespan;
    double size, sizeChange, rotation, rotationChange;
    float color[4], colorChange[4];
  };

  void begin(Emission emission);
  void emit(double seconds);
  Particle born(Point source) const;
  void move(Particle& particle, double seconds) const;

  ParticleSettings _settings;
  Ref<Texture> _texture;
  std::vector<Emission> _emissions;
  std::vector<Particle> _particles;
  std::vector<Vertex> _corners;
  bool _running = false;
};

}  // namespace rt
