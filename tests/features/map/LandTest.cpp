// The lands of the map as they ship.

#include <gtest/gtest.h>

#include <cstdlib>

#include "assets/Layouts.h"
#include "features/map/MapAnimLayer.h"
#include "runtime/core/Text.h"
#include "runtime/render/Bitmap.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct LandTest : testing::Test {
  rt::TestFolder folder;
  RunningGame run{folder.path()};
};

// Tents reach over the edge, and nothing may move for that.
TEST_F(LandTest, ThingsStandInTheirPlaces) {
  bool isReady = false;
  run.singleton().load({"map_scene_001"}, *run.app, [&] { isReady = true; });
  for (int i = 0; i < 100 && !isReady; ++i) run.driver->wait(0.1);
  const auto things = rt::make<MapAnimLayer>("EPISODE_1_Anim");
  run.engine->stage->addChild(things);
  const rt::DisplayObject* base = things->find("_base");
  ASSERT_TRUE(base);
  EXPECT_LT(base->bounds(things.get()).x, 0);
  EXPECT_EQ(base->localToGlobal({0, 0}), things->localToGlobal({0, 0}));
  things->removeFromParent(true);
}

TEST_F(LandTest, NeighboursMeetWithoutASeam) {
  const auto land = [&](int episode) {
    const std::string file = "spritesheets/map_scene_00" + std::to_string(episode) + "-s2-co-0.jpg";
    return rt::Bitmap::decode(run.engine->system.content.read(file).value_or(""));
  };
  constexpr int margin = 4, height = 1136;
  for (int episode = 1; Layouts::has(rt::join("Episode", episode + 1, "Layout")); ++episode) {
    const rt::Bitmap lower = land(episode), upper = land(episode + 1);
    int difference = 0;
    for (int x = margin; x < lower.width - margin; ++x) {
      for (int colour = 0; colour < 3; ++colour)
        difference += std::abs(lower.at(x, margin)[colour] - upper.at(x, margin + height - 1)[colour]);
    }
    EXPECT_LT(difference / (3.0 * lower.width), 5) << episode;
  }
}

}  // namespace
}  // namespace match
