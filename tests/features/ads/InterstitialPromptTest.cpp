// An ad is announced: it follows by itself, or on the cross, but not for somebody who goes back.

#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(InterstitialPrompt, LeadsToTheAdUnlessThePlayerGoesBack) {
  const rt::TestFolder folder;
  const RunningGame run(folder.path());
  run.play({"wait 1", "tap _genericButton", "wait 2"});
  const struct {
    const char* step;
    int shown;
  } cases[] = {{"wait 4", 1}, {"tap _exitButton", 1}, {"key BACK", 0}};
  for (const auto& [step, expected] : cases) {
    int shown = 0;
    EXPECT_TRUE(run.singleton().questions().announceInterstitial(3, [&] { ++shown; }));
    run.play({"wait 1", step, "wait 5"});
    EXPECT_EQ(shown, expected) << step;
  }
}

}  // namespace
}  // namespace match
