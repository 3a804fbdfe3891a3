// Friends stand at their levels on the map.

#include <gtest/gtest.h>

#include "features/map/LevelFriendsDisplay.h"
#include "features/map/MapScreen.h"
#include "features/screens/UIManager.h"
#include "features/social/FriendsFile.h"
#include "features/social/PassedFriendManager.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct FriendsOnMap : testing::Test {
  FriendsOnMap() { FriendsFile::open("tools/server/world/friends.json"); }
  ~FriendsOnMap() override {
    run = nullptr;
    FriendsFile::close();
  }
  void start(const char* level) {
    run = std::make_unique<RunningGame>(folder.path(), level);
    run->singleton().user()->setUserAge(30);
    SocialManager::current()->login({.source = "test"});
    run->play({"wait 2", "send closePopups", "wait 1"});
  }
  MapScreen& map() const {
    return dynamic_cast<MapScreen&>(*run->singleton().uiManager()->rootScreen()->activeScreen());
  }
  int piles() const {
    const rt::Container& layer = map().scroll().fbContainer();
    int count = 0;
    for (int i = 0; i < layer.childCount(); ++i)
      count += dynamic_cast<LevelFriendsDisplay*>(layer.childAt(i)) ? 1 : 0;
    return count;
  }

  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
};

TEST_F(FriendsOnMap, TheyComeWithTheirLandsAndGoWithTheLogin) {
  start("1_3");
  run->play({"send exitGame", "wait 4"});
  const int near = piles();
  // Two of them share a level.
  EXPECT_GE(near, 4);
  SocialManager::current()->logout();
  run->play({"wait 1"});
  EXPECT_EQ(piles(), 0);
  EXPECT_TRUE(SocialDataManager::current()->empty());
  SocialManager::current()->login({.source = "test"});
  run->play({"wait 2"});
  EXPECT_EQ(piles(), near) << "the map was open all the time";
}

TEST_F(FriendsOnMap, WhoeverIsOvertakenIsToldOfBeforeTheNextLevelOpens) {
  start("1_4");
  int shown = 0;
  run->singleton().questions().showPassedFriend.answer(*run->app, [&] { return ++shown > 0; });
  User& user = *run->singleton().user();
  user.unlockAfterWin();
  user.nextLevel();
  run->play({"send exitGame", "wait 6"});
  EXPECT_EQ(shown, 1);
  EXPECT_EQ(map().levelButton("1_5")->state(), LevelButton::LOCKED);
  run->singleton().passedFriendManager()->reset();
  run->play({"send completeFriendPass", "wait 6"});
  EXPECT_EQ(map().levelButton("1_5")->state(), LevelButton::AVAILABLE);
}

}  // namespace
}  // namespace match
