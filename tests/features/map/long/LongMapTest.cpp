// A map of more episodes than we have: what is open there stays in memory, so it has a program of its own.

#include <gtest/gtest.h>

#include <cstdlib>

#include "features/map/MapScreen.h"
#include "features/map/MapWindow.h"
#include "features/screens/UIManager.h"
#include "map/repeat/LongMap.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(LongMap, LandsComeBeforeTheyAreSeenAndLeaveAfterwards) {
  constexpr int EPISODES = 12;
  rt::TestFolder folder;
  ::map::makeLongMap(std::getenv("VELLORAN_CONTENT"), folder / "content", EPISODES);
  const RunningGame run(folder / "data", "1_15", 7, folder / "content");
  run.singleton().user()->unlockAfterWin();
  run.play({"send nextLevel", "wait 8"});
  const auto& map = dynamic_cast<MapScreen&>(*run.singleton().uiManager()->rootScreen()->activeScreen());
  EXPECT_EQ(map.levelButton("2_1")->state(), LevelButton::AVAILABLE) << "the road goes on";

  const MapScroll& scroll = map.scroll();
  const auto hasLand = [&](int episode) {
    const MapElement* land = map.getEpisodeMapElement(episode);
    return land->bgVisible() && !land->defaultBG();
  };
  // As fast as a finger can throw it.
  constexpr double STEP = 80;
  while (scroll.top() > 0) {
    scroll.view().setContentOffset({0, scroll.view().getContentOffset().y - STEP});
    run.engine->frame(1 / 60.0);
    int lands = 0;
    for (int episode = 1; episode <= EPISODES; ++episode) lands += hasLand(episode);
    ASSERT_LE(lands, MapWindow::calculateLoadedMaxMapBg());
    ASSERT_TRUE(hasLand(scroll.episodeAt(scroll.top()))) << scroll.episodeAt(scroll.top());
  }
}

}  // namespace
}  // namespace match
