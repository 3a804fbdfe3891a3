#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "assets/AssetManager.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "runtime/effects/SkeletonLibrary.h"
#include "runtime/motion/FrameClock.h"

namespace match {

// The figures with skeletons (see runtime/effects/README.md), and the clock by which they all move. What a
// figure needs is fetched by name just before it is shown:
//
//   manager.queueEmbedSkeleton("VLRChests2");
//   manager.queueAtlas("VLRChests2");
//   auto chest = rt::make<DragonBoneObject>("Chests");
//   chest->play("GoldChest_day7", 1);
class DragonBoneAnimationManager : public rt::Object, public rt::Animated {
 public:
  DragonBoneAnimationManager(rt::FrameClock& frames, const DynamicEmbeddedAssets& data, AssetManager& assets);
  // The one that there is; none when there is none.
  static DragonBoneAnimationManager* current() { return _current.get(); }

  void startClock() { _frames.add(*this); }
  void stopClock() { _frames.remove(*this); }
  void advanceTime(double seconds);

  // Each at once and only once. What isn't there leaves no trace.
  void queueEmbedSkeleton(const std::string& name) { _factory.loadSkeleton(name); }
  void queueAtlas(const std::string& name) { _factory.loadAtlas(name); }
  void unloadSkeleton(const std::string& name) { _factory.unloadSkeleton(name); }
  void unloadAtlas(const std::string& name) { _factory.unloadAtlas(name); }
  // Figures that are still shown stand still from now on.
  void unloadAll();

  // An unknown name gives one that shows nothing, but begins and ends like any other.
  rt::Ref<rt::Armature> createArmature(std::string_view name) const { return _factory.create(name); }
  void addArmatureToClock(rt::Armature& armature) { _clock->add(armature); }
  void removeArmatureFromClock(const rt::Armature& armature) { _clock->remove(armature); }
  bool addedToClock(const rt::Armature& armature) const { return _clock->has(armature); }

 private:
  void advance(double seconds) override { advanceTime(seconds); }

  static inline rt::Weak<DragonBoneAnimationManager> _current;

  rt::FrameClock& _frames;
  rt::SkeletonLibrary _factory;
  std::shared_ptr<rt::FrameClock> _clock = std::make_shared<rt::FrameClock>();
};

}  // namespace match
