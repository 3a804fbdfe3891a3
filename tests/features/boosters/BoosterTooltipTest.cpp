#include "features/boosters/BoosterTooltip.h"

#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(BoosterTooltip, HoldsItsBoostersInOneRowOrTwo) {
  const rt::TestFolder folder;
  const RunningGame run(folder.path());
  const struct {
    size_t boosters;
    double width, height;
  } cases[] = {{3, 307, 183}, {4, 400, 183}, {5, 307, 276}};
  for (const auto& each : cases) {
    const auto tooltip =
        rt::make<BoosterTooltip>(std::vector<BoosterTooltip::Entry>(each.boosters, {"row_breaker", 2}));
    EXPECT_NEAR(tooltip->bubble().width(), each.width, 0.01) << each.boosters;
    EXPECT_NEAR(tooltip->bubble().height(), each.height, 0.01) << each.boosters;
    run.engine->stage->addChild(tooltip);
    tooltip->toggleTooltip();
    tooltip->toggleTooltip();
    EXPECT_TRUE(tooltip->isOpen()) << "it was still opening";
    run.driver->wait(0.3);
    tooltip->toggleTooltip();
    EXPECT_FALSE(tooltip->isOpen());
    tooltip->removeFromParent(true);
  }
}

}  // namespace
}  // namespace match
