#include "animation/AnimationPresets.h"

// How the scenery of the map moves.
namespace match::presets {

void mapParticleFlow(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const AnimationNodes::Flow& flow = nodes.flow;
  motion.toolkit.addSpriteParticleFlow(
      motion.name, *nodes.particleFlow,
      {.emitter = flow.emitter, .texture = flow.texture, .scale = flow.scale});
  rt::ParticleSystem* particles = motion.toolkit.getParticle(motion.name);
  if (particles && flow.variance) particles->settings().emitterVariance = *flow.variance;
}

}  // namespace match::presets
