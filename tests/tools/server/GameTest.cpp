// The whole game with a server next door.

#include "features/dailyRewards/DailyRewardManager.h"
#include "server/door/HttpDoor.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct Neighbours : testing::Test {
  Neighbours() {
    clock.hold();
    door.open();
    url = door.url();
  }
  void start(std::string_view address, const char* level = "") {
    run = nullptr;
    BuildConfig build = RunningGame::UNTAUGHT;
    build.SERVER = address;
    run = std::make_unique<RunningGame>(folder.path(), level, 7, "", build);
    GameConfig::DAILY_REWARDS_ENABLED = true;
    run->play({"wait 1"});
  }
  DailyRewardManager& days() const { return *run->singleton().dailyRewardManager(); }

  rt::TestFolder folder, world;
  rt::Clock clock;
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  server::HttpDoor door{*server};
  std::string url;
  std::unique_ptr<RunningGame> run;
};

// Its clock is months ahead of the one that tests have.
TEST_F(Neighbours, TheCalendarGoesOnWhenAServerTellsTheTime) {
  start("", "2_3");
  run->singleton().gsUser()->ftueComplete();
  days().endTutorial();
  days().cheatReset(3);
  ASSERT_TRUE(days().sendRewardsToUser());
  for (const int hours : {1, 24}) {
    clock.advance(hours * 3600);
    start(url);
    run->play({"tap _genericButton", "wait 6"});
    EXPECT_EQ(days().collectedRewards(), 4) << hours;
    EXPECT_EQ(days().canCollectDailyReward(), hours == 24);
    EXPECT_FALSE(days().isDailyRewardMissed());
  }
}

}  // namespace
}  // namespace match
