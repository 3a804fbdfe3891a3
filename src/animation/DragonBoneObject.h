#pragma once

#include <string_view>

#include "animation/DragonBoneAnimationManager.h"
#include "runtime/stage/Container.h"

namespace match {

// A figure with a skeleton on the stage, out of reach of fingers. It stands at rest until it is first played.
// Who waits for the end of an animation, or for a moment in it, listens to "complete" and "soundEvent" of its
// armature.
class DragonBoneObject : public rt::Container {
 public:
  explicit DragonBoneObject(std::string_view armatureName = {});

  void loadArmature(std::string_view name);
  // A count of -1 plays as often as the animation itself says, 0 for ever.
  void play(std::string_view animation, int playCount = -1) { playByTime(animation, 0, -1, playCount); }
  // In seconds. A duration of 0 holds the pose, one below 0 goes on to the end.
  void playByTime(std::string_view animation, double position = 0, double duration = -1, int playCount = -1);
  // Hidden it stands still, and goes on from there when it's shown again.
  void setVisible(bool visible) override;
  // None before the first one was loaded.
  rt::Armature* armature() const { return _armature.get(); }

 private:
  const rt::Weak<DragonBoneAnimationManager> _dbManager{DragonBoneAnimationManager::current()};
  rt::Ref<rt::Armature> _armature;
};

}  // namespace match
