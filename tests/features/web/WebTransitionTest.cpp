#include "features/web/WebTransitionManager.h"

#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "support/BatteryDies.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::Value;

// Onto the map, where the server has marked the player if it wants to.
struct Arrival {
  Arrival(const std::string& data, bool isMarked) : run(data) {
    if (isMarked) {
      Value mark = user().user_game_data.webTransition;
      mark.set("pending_reward", true);
      // Whoever has only just begun is left alone.
      run.singleton().gsUser()->ftueComplete();
      user().syncUser();
    }
    run.play({"wait 1"});
    if (!run.singleton().inited()) run.play({"tap _genericButton", "wait 1"});
    for (int i = 0; i < 50 && run.popup().empty(); ++i) run.play({"wait 0.2"});
  }
  User& user() const { return *run.singleton().user(); }

  RunningGame run;
};

TEST(WebTransition, WelcomesWhoComesFromABrowserOnce) {
  const rt::TestFolder folder, copy;
  int coins = 0;
  {
    Arrival called(folder.path(), true);
    coins = called.user().lollipops();
    EXPECT_EQ(called.run.popup(), "migration_mobile");
    called.run.play({"send closePopups", "wait 1"});
    EXPECT_EQ(called.user().lollipops(), coins) << "not seen yet";
  }
  {
    Arrival welcomed(folder.path(), false);
    EXPECT_EQ(welcomed.run.popup(), "migration_mobile") << "they come back to it";
    welcomed.run.play({"tap _okBtn", "wait 1"});
    EXPECT_EQ(welcomed.user().lollipops(), coins + 25);
    batteryDies(folder.path(), copy.path());
  }
  {
    const Arrival back(copy.path(), false);
    EXPECT_NE(back.run.popup(), "migration_mobile");
    EXPECT_EQ(back.user().lollipops(), coins + 25);
  }
  Arrival again(folder.path(), true);
  EXPECT_NE(again.run.popup(), "migration_mobile") << "even if the server marks them again";
  WebTransitionManager::claimRewards(WebTransitionManager::getRewardsArray());
  EXPECT_EQ(again.user().lollipops(), coins + 25);
}

}  // namespace
}  // namespace match
