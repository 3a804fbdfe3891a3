/*
 * Lends clips from a pool sorted by name and frame rate, and makes a new one when all of that kind
 * are out. The count on an entry tells whether it is lent or idle.
 */
#include "animation/AnimationCache.h"

#include <algorithm>

namespace match {

CachedAnimation::CachedAnimation(std::string name, double fps, rt::Ref<rt::MovieClip> clip)
    : animationName(std::move(name)), fps(fps), clip(std::move(clip)) {}

rt::Ref<CachedAnimation> AnimationCache::getAnimation(std::string_view name, double fps) {
  Entries& entries = _cache[std::string(name)][fps];
  auto idle = std::find_if(entries.begin(), entries.end(),
                           [](const rt::Ref<CachedAnimation>& entry) { return entry->refCount() == 0; });
  const rt::Ref<CachedAnimation> lent =
      idle != entries.end() ? *idle : entries.emplace_back(create(name, fps));
  lent->incRefCount();
  return lent;
}

rt::Ref<CachedAnimation> AnimationCache::create(std::string_view name, double fps) {
  auto [known, isNew] = _textureCache.try_emplace(std::string(name));
  // One lookup serves all frame rates of a name until the next ejection.
  if (isNew) known->second = _assetManager.getTextures(name);
  return rt::make<CachedAnimation>(std::string(name), fps, rt::make<rt::MovieClip>(known->second, fps));
}

bool AnimationCache::hasAnimation(std::string_view name, double fps) const {
  auto rates = _cache.find(name);
  // An emptied list still counts, because ejecting removes clips but leaves their keys.
  return rates != _cache.end() && rates->second.contains(fps);
}

void AnimationCache::ejectEligableEntries() {
  for (auto& [name, rates] : _cache) {
    for (auto& [fps, entries] : rates) {
      std::erase_if(entries, [](const rt::Ref<CachedAnimation>& entry) {
        if (entry->refCount() > 0) return false;
        entry->clip->dispose();
        return true;
      });
    }
  }
  // Clips still lent keep playing; the next new clip asks the asset manager for its textures
  // again.
  _textureCache.clear();
}

}  // namespace match
