#pragma once

#include <string>
#include <string_view>

#include "assets/AssetManager.h"
#include "runtime/stage/MovieClip.h"

namespace match {

// A clip out of the cache, with the number of those who have it.
class CachedAnimation : public rt::Object {
 public:
  CachedAnimation(std::string name, double fps, rt::Ref<rt::MovieClip> clip);

  const std::string animationName;
  const double fps;
  const rt::Ref<rt::MovieClip> clip;
  int32_t lastAccessed = 0;
  int refCount() const { return _refCount; }
  void incRefCount() { ++_refCount; }
  void decRefCount() { --_refCount; }

 private:
  int _refCount = 0;
};

// Lends frame-by-frame clips and lends them again once they are back. Between levels those that nobody has
// are thrown away.
class AnimationCache : public rt::Object {
 public:
  explicit AnimationCache(AssetManager& assets);

  rt::Ref<CachedAnimation> getAnimation(std::string_view name, double fps);
  void returnAnimation(CachedAnimation& animation);
  bool hasAnimation(std::string_view name, double fps) const;
  void ejectEligableEntries();
};

}  // namespace match
