/*
 * Builds a reward tile for each row of a table and checks the caption and the picture it shows.
 * The tile is given a name, an amount and a fallback asset. The textures come from the "common"
 * assets of a simulated engine, so they must be loaded before the first tile is made.
 */
#include "ui/widgets/BaseRewardElement.h"

#include <gtest/gtest.h>

#include "features/Singleton.h"
#include "runtime/engine/Driver.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(RewardElementTest, SaysHowMuchOrForHowLong) {
  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton(engine);
  singleton.load({"common"}, *engine.stage, [] {});
  rt::Driver(engine, singleton.bus()).wait(0.5);

  // The unit depends on the name: unlimited_lives counts milliseconds, so 5400000 is 1.5 hours,
  // while the other unlimited rewards count seconds. 4000 seconds are 1.11 hours and show as 1.1
  // h, but exactly one hour still reads 60 min. Coins ignore the asset they are given, and
  // eventPoints take their picture from it.
  const struct {
    const char* name;
    int amount;
    const char *asset, *picture, *count;
  } cases[] = {
      {"coins", 250, "generic_heart", "generic_coin", "x 250"},
      {"unlimited_lives", 5400000, "", "generic_heart_unlimited", "1.5 hs"},
      {"unlimited_bomb", 7200, "", "unlimited_bomb", "2 h"},
      {"unlimited_bomb", 4000, "", "unlimited_bomb", "1.1 h"},
      {"unlimited_rainbow", 3600, "", "unlimited_rainbow", "60 min"},
      {"row_breaker", 3, "", "row_breaker", "x 3"},
      {"eventPoints", 3, "generic_heart", "generic_heart", "x 3"},
  };
  for (const auto& each : cases) {
    const auto tile = rt::make<BaseRewardElement>(each.name, each.amount, each.asset);
    EXPECT_EQ(tile->_rewardCount->text(), each.count) << each.name;
    EXPECT_EQ(tile->_rewardTexture->texture(), singleton.assets().getTexture(each.picture).get())
        << each.name;
  }
}

}  // namespace
}  // namespace match
