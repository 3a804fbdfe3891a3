/*
 * Plays skeleton animations from the game's data and writes down the sounds and endings that are
 * heard, first in sight, then hidden, then unloaded, then with an unknown armature. Events come
 * from the armature, so listeners hang on that and not on the object around it.
 */
#include <gtest/gtest.h>

#include "animation/DragonBoneObject.h"
#include "runtime/engine/Engine.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// The chests that ship, without a picture: what counts is when things happen.
TEST(DragonBone, MovesWhileItIsSeenAndLoaded) {
  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  const DynamicEmbeddedAssets data(engine.system.content);
  rt::EventDispatcher bus;
  const auto assets = rt::make<AssetManager>(engine.system.content, engine.timers, bus);
  const auto manager = rt::make<DragonBoneAnimationManager>(engine.frames, data, *assets);
  const auto pass = [&](double seconds) {
    for (; seconds > 0; seconds -= 0.05) engine.frames.advance(0.05);
  };

  manager->queueEmbedSkeleton("VLRChests2");
  // A skeleton that doesn't exist must not disturb the one queued before it.
  manager->queueEmbedSkeleton("nobody");
  const auto chest = rt::make<DragonBoneObject>("Chests");
  ASSERT_TRUE(chest->armature()->has("GoldChest_day7"));
  std::string heard;
  const auto listen = [&] {
    for (const char* event : {"soundEvent", "complete"})
      chest->armature()->on(event, *manager, [&heard](rt::Event& event) {
        heard += event.type() == "complete" ? "end " : event.data().text() + " ";
      });
  };
  listen();
  chest->play("GoldChest_day7", 1);
  pass(0.3);
  chest->setVisible(false);
  pass(5);
  // The five hidden seconds don't count: the animation stands still and goes on from there once it
  // is visible.
  EXPECT_EQ(heard, "chest_rattle ");
  chest->setVisible(true);
  pass(5);
  EXPECT_EQ(heard, "chest_rattle chest_rattle chest_open_gold end ");

  heard.clear();
  chest->play("CopperChest", 1);
  manager->unloadAll();
  pass(5);
  EXPECT_EQ(heard, "");

  // What can't be shown still ends, since somebody may wait for it.
  chest->loadArmature("nobody");
  // Loading has changed the armature, so the listeners have to be put on the new one.
  listen();
  chest->play("dance", 1);
  pass(5);
  EXPECT_EQ(heard, "end ");
}

}  // namespace
}  // namespace match
