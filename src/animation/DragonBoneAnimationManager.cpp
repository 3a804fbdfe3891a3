/*
 * Drives the skeleton figures: each frame's time is passed on to a clock of its own, on which the
 * armatures are registered.
 */
#include "animation/DragonBoneAnimationManager.h"

namespace match {

DragonBoneAnimationManager::DragonBoneAnimationManager(rt::FrameClock& frames,
                                                       const DynamicEmbeddedAssets& data,
                                                       AssetManager& assets)
    : _frames(frames),
      _factory([&data](const std::string& name) { return data.data(name); },
               [&assets](const std::string& name) { return assets.getTexture(name); }) {
  _current = this;
  startClock();
}

void DragonBoneAnimationManager::advanceTime(double seconds) {
  // Whoever hears of an animation's end may unload everything.
  const std::shared_ptr<rt::FrameClock> clock = _clock;
  clock->advance(seconds);
}

void DragonBoneAnimationManager::unloadAll() {
  // A new clock instead of an emptied one leaves a running advanceTime() its old clock to finish
  // on.
  _clock = std::make_shared<rt::FrameClock>();
  _factory.unloadAll();
}

}  // namespace match
