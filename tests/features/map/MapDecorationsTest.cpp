// What lives beside the road.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "features/map/MapDecorations.h"
#include "runtime/stage/Quad.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// A small map with one land and one button, which the decorations find through the callback given
// to them. The button's place on the map is 200 + 300 = 500 from the top.
struct Roadside : testing::Test {
  Roadside() {
    bool isReady = false;
    run.singleton().load({"common", "particle", "map_elements"}, *run.app, [&] { isReady = true; });
    for (int i = 0; i < 100 && !isReady; ++i) run.driver->wait(0.1);
    map->addChild(rt::make<rt::Quad>(640.0, 1136.0, 0x4A6B8Au));
    map->addChild(land);
    land->setY(200);
    land->addChild(button);
    button->setPosition(320, 300);
    // A button that beats carries nothing along.
    button->setScale(1.3);
    run.engine->stage->addChild(map);
    // This comes after the land is added, so that the layer for the decorations becomes the map's
    // last child. The test below looks for it there.
    decorations->createMapFX(*map);
  }
  ~Roadside() override { map->removeFromParent(true); }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
  rt::Ref<rt::Container> map = rt::make<rt::Container>(), land = rt::make<rt::Container>(),
                         button = rt::make<rt::Container>();
  // The callback reads button when it is called, and for anything but level 5 of episode 1 it
  // answers null.
  rt::Ref<MapDecorations> decorations = rt::make<MapDecorations>(
      [this](int episode, int level) { return episode == 1 && level == 5 ? button.get() : nullptr; });
};

// Builds a record through the same reader as a layout does, so the tests cover the parsing of the
// data as well.
MapSceneObject entry(const char* name, double x, double y, const char* data) {
  SubObject entry;
  entry.name = name;
  entry.x = x;
  entry.y = y;
  entry.data = data;
  return MapSceneObject::read(entry);
}

TEST_F(Roadside, StandsByTheButtonsAndGoesWithItsLand) {
  std::vector<MapSceneObject> records;
  int place = 0;
  for (const auto& [name, data] : std::initializer_list<std::pair<const char*, const char*>>{
           {"sceneObject_candle", R"({"level": 5})"},
           {"sceneObject_glowFace", R"({"level": 5, "textureName": "SoftGlow", "scale1": 1.5})"},
           {"sceneObject_rays", R"({"level": 5, "scale1": 1, "scale2": 1})"},
           {"sceneObject_blueRays", R"({"level": 5, "scale1": 1, "scale2": 1})"},
           {"sceneObject_leftFireGlow", R"({"level": 5, "scale1": 1, "scale2": 1})"},
           {"sceneObject_rightFireGlow", R"({"level": 5, "scale1": 1, "scale2": 1})"},
           {"sceneObject_sparkle", R"({"level": 5})"},
           {"sceneObject_waterSparkle", R"({"level": 5, "xVariance": 60, "yVariance": 20, "max": 12})"},
           {"sceneObject_snowAsh", R"({"level": 5})"},
           {"sceneObject_chicken", R"({"level": 5})"},
           {"sceneObject_goat", R"({"level": 5})"},
           {"sceneObject_goat", R"({"level": 5, "flipped": true})"},
           {"sceneObject_animobject", R"({"level": 5, "layoutName": "MAP_YELLOW_FIREWORK_LAYOUT_NAME",
                                          "layer": "none", "animName": "slowExplode"})"},
           {"sceneObject_figure", R"({"level": 5, "skeleton": "VLRChests2", "armature": "Chests",
                                      "animName": "CopperChest", "delay": 1})"},
       }) {
    // Places go into four columns, at -225, -75, 75 and 225, and rows 160 apart from -150 on. The
    // division is one of whole numbers: place 5 gives column 1 and row 1, so -75 and 10.
    records.push_back(entry(name, place % 4 * 150 - 225, place / 4 * 160 - 150, data));
    ++place;
  }
  const size_t known = records.size();
  // No decoration exists for this name, so it must be passed over without a gap or a null in the
  // result. It stands last, so objects and records keep the same index below.
  records.push_back(entry("sceneObject_dragon", 0, 0, R"({"level": 5})"));

  const MapDecorations::Objects objects = decorations->createSceneElements(1, records);
  ASSERT_EQ(objects.size(), known);
  for (size_t i = 0; i < known; ++i) {
    // The pivot's global place is where the object itself stands. Had it taken on the button's
    // scale of 1.3, an offset of -150 would have become -195.
    EXPECT_EQ(objects[i]->localToGlobal({objects[i]->pivotX(), objects[i]->pivotY()}).y, 500 + records[i].y)
        << records[i].asset;
    // Decorations lie above the road, so they must let taps through to the buttons.
    EXPECT_FALSE(objects[i]->isTouchable()) << records[i].asset;
  }
  const auto& layer = dynamic_cast<rt::Container&>(*map->childAt(map->childCount() - 1));
  run.play({"wait 12"});
  // After 12 seconds the layer must hold the same number as at the start: nothing has ended by
  // itself or left extra children behind.
  EXPECT_EQ(layer.childCount(), static_cast<int>(known));
  // Disposing an object must also take it out of the layer, which doesn't belong to the land.
  for (const auto& object : objects) object->dispose();
  run.play({"wait 1"});
  EXPECT_EQ(layer.childCount(), 0);

  GameConfig::MAP_ANIMATION_ENABLED = false;
  EXPECT_TRUE(decorations->createSceneElements(1, records).empty());
  // The switch is global, so it is put back for the tests that follow.
  GameConfig::MAP_ANIMATION_ENABLED = true;
}

}  // namespace
}  // namespace match
