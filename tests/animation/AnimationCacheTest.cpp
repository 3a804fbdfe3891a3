/*
 * Checks how the animation cache lends out clips: a clip in use is not shared, a returned one is
 * lent again, and ejecting drops idle clips only.
 */
#include "animation/AnimationCache.h"

#include <gtest/gtest.h>

#include "support/TestFolder.h"

namespace match {
namespace {

TEST(AnimationCache, LendsAClipAgainOnceItIsBack) {
  rt::TestFolder folder;
  rt::Folder content{folder.path()};
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::EventDispatcher bus;
  AssetManager assets{content, timers, bus};
  for (const char* name : {"spoon_1", "spoon_2", "glove"})
    assets.addTexture(name, rt::Texture::fromColor(4, 4, 0xFFFFFF));
  const auto cache = rt::make<AnimationCache>(assets);

  EXPECT_FALSE(cache->hasAnimation("spoon", 30));
  const rt::Ref<CachedAnimation> first = cache->getAnimation("spoon", 30);
  const rt::Ref<CachedAnimation> second = cache->getAnimation("spoon", 30);
  // Two frames, so "glove" was not taken for a part of "spoon".
  EXPECT_EQ(first->clip->frameCount(), 2);
  EXPECT_NE(first, second);
  // Another frame rate means another animation, even with the same pictures.
  EXPECT_NE(cache->getAnimation("spoon", 24), first);
  cache->returnAnimation(*second);
  EXPECT_EQ(cache->getAnimation("spoon", 30), second);

  // Only what nobody has goes, and its pictures are looked up afresh.
  cache->returnAnimation(*second);
  assets.addTexture("spoon_3", rt::Texture::fromColor(4, 4, 0xFFFFFF));
  cache->ejectEligableEntries();
  EXPECT_FALSE(first->clip->isDisposed());
  EXPECT_TRUE(second->clip->isDisposed());
  // The first clip is still lent out, so its entry outlives the ejection.
  EXPECT_TRUE(cache->hasAnimation("spoon", 30));
  // The clip made now counts the third picture too, which was added after the others were built.
  EXPECT_EQ(cache->getAnimation("spoon", 30)->clip->frameCount(), 3);
}

}  // namespace
}  // namespace match
