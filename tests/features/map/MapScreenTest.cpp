// The map as a player goes over it: after a win, and from one end to the other.

#include "features/map/MapScreen.h"

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "config/SettingChange.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/Pomo.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "features/trial/FirstTryWinEventManager.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"
#include "support/LastLevel.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Asks for the active screen anew at each call. The cast to a reference throws if that isn't the
// map, so the game must have left the level before.
MapScreen& mapOf(const RunningGame& run) {
  return dynamic_cast<MapScreen&>(*run.singleton().uiManager()->rootScreen()->activeScreen());
}

// It stands on a stop and hides most of it.
rt::Point companionsFace(const MapScreen& map) {
  // Searches the layer for the companion and gives a point 80 above its origin, in the stage's
  // coordinates, ready for a tap.
  const rt::Container& layer = map.scroll().fbContainer();
  for (int i = 0; i < layer.childCount(); ++i)
    if (const auto* companion = dynamic_cast<const Pomo*>(layer.childAt(i)))
      return companion->localToGlobal({0, -80});
  // ASSERT can't be used in a function that returns a value, so the failure is noted and a point
  // at 0, 0 is returned.
  ADD_FAILURE() << "it isn't there";
  return {};
}

TEST(Map, TheCompanionOpensTheNextLevelOnce) {
  // However the player leaves the won level.
  for (const char* way : {"send nextLevel", "send exitGame"}) {
    SCOPED_TRACE(way);
    rt::TestFolder folder;
    // Declared before run, so it is there from the game's start and outlives it.
    rt::Complaints complaints;
    const RunningGame run(folder.path(), "1_5");
    User& user = *run.singleton().user();
    user.unlockAfterWin();
    // On this way the user is moved on to the next level by hand before the map is opened.
    if (way == std::string_view("send exitGame")) user.nextLevel();
    run.play({way, "wait 1.5"});
    const LevelButton* button = mapOf(run).levelButton("1_6");
    ASSERT_TRUE(button);
    EXPECT_FALSE(run.singleton().assets().stopCurrentQueue()) << "lands may be loaded again";
    EXPECT_EQ(button->state(), LevelButton::LOCKED) << "it is on its way";
    EXPECT_TRUE(run.engine->stage->find("mapOverlay"));
    // An overlay covers the map while the companion walks. A tap must neither hurry it nor choose
    // a level.
    run.play({"tap 320 480", "wait 1"});
    EXPECT_EQ(button->state(), LevelButton::LOCKED) << "it takes its time";
    run.play({"wait 5"});
    EXPECT_EQ(button->state(), LevelButton::AVAILABLE);
    EXPECT_EQ(user.levelUpLevel, "");
    EXPECT_FALSE(run.engine->stage->find("mapOverlay")) << "nothing can be touched";

    // Its place is read after the walk, since before that it would still be on another stop.
    const rt::Point face = companionsFace(mapOf(run));
    run.play({rt::join("tap ", face.x, " ", face.y), "wait 1", "tap generic_exit", "wait 1"});
    EXPECT_TRUE(UiKit::instance().popups->isEmpty());
    // The buttons' names count from 0, so instance 5 is level 1_6, as the started level confirms
    // below.
    run.play({"tap level_button_instance_5", "wait 1", "tap _playButton", "wait 1"});
    EXPECT_TRUE(run.awaitMove());
    EXPECT_EQ(run.level(), "1_6");
    EXPECT_EQ(complaints, "");
  }
}

TEST(Map, KnowsOfLevelsThatWereWonElsewhere) {
  rt::TestFolder folder;
  const RunningGame run(folder.path(), "1_5");
  User& user = *run.singleton().user();
  user.unlockAfterWin();
  // The win alone would have the companion open 1_6. With 1_9 unlocked as well that walk is out of
  // date, so the map must show the levels as they are and let the player touch it at once.
  user.setUnlockedLevel("1_9");
  run.play({"send exitGame", "wait 1.5"});
  EXPECT_EQ(mapOf(run).levelButton("1_6")->state(), LevelButton::PLAYED);
  EXPECT_EQ(mapOf(run).levelButton("1_9")->state(), LevelButton::AVAILABLE);
  EXPECT_FALSE(run.engine->stage->find("mapOverlay")) << "there is nothing to open";
}

TEST(Map, FollowsAStateThatArrives) {
  rt::TestFolder folder;
  const RunningGame run(folder.path(), "1_5");
  run.play({"send exitGame", "wait 3"});
  const rt::Value state = rt::parseJson(
      R"({"user": {"user_game_data": {"unlocked_level_id": 9}}, "gsUser": {"levels": [1, 2, 3, 4, 5, 6, 7, 8]}})");
  // The state arrives while the map is already shown. It unlocks level 9 and tells of the eight
  // won before it, and the buttons must follow without the map being opened again.
  gs::GS::api().dispatchEventWith(gs::GSStateEvent::RECOVERED, false,
                                  rt::Value::object({{"recoveredState", state}}));
  run.play({"wait 2"});
  EXPECT_EQ(mapOf(run).levelButton("1_9")->state(), LevelButton::AVAILABLE);
}

TEST(Map, OpensALockedEpisodeForGood) {
  rt::TestFolder folder;
  const RunningGame run(folder.path(), "1_15");
  User& user = *run.singleton().user();
  // 1_15 is the last level of its land, so the next one, 2_1, lies behind the lock.
  user.setEpisodeLock(true);
  user.unlockAfterWin();
  user.nextLevel();
  run.play({"send exitGame", "wait 1", "expect partingClouds", "wait 7"});
  EXPECT_FALSE(run.engine->stage->find("partingClouds"));
  EXPECT_EQ(mapOf(run).levelButton("2_1")->state(), LevelButton::AVAILABLE);
  // The lock must be gone from the user and from the stored state, or the clouds could come back
  // at the next start.
  EXPECT_FALSE(user.episodeLock());
  EXPECT_FALSE(GSUser::state()["user"]["episodeLock"].boolean(true));
}

// Its land comes when the player goes there, long after the map.
TEST(Map, ShowsFarAwayWhatWasWonAtTheFirstTry) {
  rt::TestFolder folder;
  const RunningGame run(folder.path(), "5_1");
  const auto& record = *run.singleton().gsUser();
  // The record counts levels from 0. The first land has 15, so 15 is the sixteenth level, which is
  // 2_1.
  record.startLevel(15);
  record.winLevel(15, 0, 100000, 3);
  run.singleton().questions().firstFirstTryWinLevel.answer(
      *run.singleton().features().find<FirstTryWinEventManager>(), [] { return 1; });
  run.play({"send exitGame", "wait 3"});
  mapOf(run).scroll().scrollToEpisode(2);
  run.play({"wait 3"});
  // The button is asked for after the scroll and the wait, since it comes with its land.
  LevelButton* button = mapOf(run).levelButton("2_1");
  ASSERT_EQ(button->state(), LevelButton::FIRST_TRY_WON);
  const rt::DisplayObject* star = button->find("_star0");
  ASSERT_TRUE(star);
  EXPECT_TRUE(star->isVisible());
}

// Clouds and the land above reach over the last stop of a land, and badges stand at the left edge.
TEST(Map, TheCompanionCanBeSeenAndTappedWhereverItStands) {
  // Worked out rather than written down, so that the topmost stop is tested however long the road
  // is.
  const std::string last = UserUtil::levelNumericToEp(lastLevel());
  for (const std::string& level : std::vector<std::string>{"5_15", "6_7", "7_4", last}) {
    SCOPED_TRACE(level);
    rt::TestFolder folder;
    // In a week with a collection, whose badge is the third.
    const RunningGame run(folder.path(), level, 7, {}, RunningGame::UNTAUGHT, {}, [](rt::Engine& engine) {
      constexpr int64_t DAY = 24 * 3600 * 1000;
      engine.clock.hold(engine.clock.epochMilliseconds() + 5 * DAY);
    });
    // Popups that come by themselves are closed first, as they would take the tap.
    run.play({"send exitGame", "wait 3", "send closePopups", "wait 1"});
    const MapScreen& map = mapOf(run);
    // More than two badges must be there, or the case of a badge standing in the way wouldn't be
    // tested.
    EXPECT_GT(map.badgesLayoutGroup().childCount(), 2);
    const rt::Point face = companionsFace(map);
    run.play({rt::join("tap ", face.x, ' ', face.y), "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  }
}

TEST(Map, IsLaidOutAnewWhenTheServerOpensLands) {
  rt::TestFolder folder;
  const RunningGame run(folder.path(), "2_1");
  // The map is first built with 5 episodes, while all keeps the real number. Changing the setting
  // below brings the lands and also puts that number back.
  const int all = std::exchange(GameConfig::MAX_EPISODES, 5);
  run.play({"send exitGame", "wait 3"});
  ASSERT_FALSE(mapOf(run).getEpisodeMapElement(all));
  changeSetting("maxEpisodes", all);
  run.play({"wait 3"});
  ASSERT_TRUE(mapOf(run).getEpisodeMapElement(all));
  // The lands added above shift the others, so scrolling must reckon with the new layout.
  mapOf(run).scroll().scrollToEpisode(4);
  const MapScroll& scroll = mapOf(run).scroll();
  // Takes the middle of what is seen: with a top of 1000 and a height of 960 that is 1480, and
  // this point must lie in episode 4.
  EXPECT_EQ(scroll.episodeAt(scroll.top() + scroll.seenHeight() / 2), 4);
}

}  // namespace
}  // namespace match
