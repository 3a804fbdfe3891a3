#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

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
  int refCount() const { return _refCount; }
  void incRefCount() { ++_refCount; }
  void decRefCount() { --_refCount; }

 private:
  int _refCount = 0;
};

// Lends frame-by-frame clips and lends them again once they are back. Whoever borrows one puts it on the
// stage and on a clock, and takes it off both before it returns it. Between levels those that nobody has are
// thrown away.
class AnimationCache : public rt::Object {
 public:
  explicit AnimationCache(AssetManager& assets) : _assetManager(assets) {}

  // All textures whose names begin so are its frames.
  rt::Ref<CachedAnimation> getAnimation(std::string_view name, double fps);
  void returnAnimation(CachedAnimation& animation) { animation.decRefCount(); }
  // Whether it was ever asked for.
  bool hasAnimation(std::string_view name, double fps) const;
  void ejectEligableEntries();

 private:
  using Entries = std::vector<rt::Ref<CachedAnimation>>;
  using Textures = std::vector<rt::Ref<rt::Texture>>;

  rt::Ref<CachedAnimation> create(std::string_view name, double fps);

  AssetManager& _assetManager;
  std::map<std::string, std::map<double, Entries>, std::less<>> _cache;
  std::map<std::string, Textures, std::less<>> _textureCache;
};

}  // namespace match
