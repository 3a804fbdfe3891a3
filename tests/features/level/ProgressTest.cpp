// What a player has won is there the next time, whatever happens right after the win.

#include <gtest/gtest.h>

#include <filesystem>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "logic/BoardMoveMaker.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// On to the level that the title's button leads to.
void goOn(const RunningGame& run) {
  run.play({"wait 1", "tap _genericButton"});
  EXPECT_TRUE(run.awaitMove());
}

TEST(Progress, AWinIsSavedBeforeAnybodyHearsOfIt) {
  rt::TestFolder folder;
  const std::string data = folder / "data", copy = folder / "copy";
  rt::Complaints complaints;
  {
    const RunningGame run(data);
    goOn(run);
    ASSERT_EQ(run.level(), "1_1");
    EXPECT_EQ(run.board().level()->scores.size(), 3u) << "no win would bring a star";
    run.bus().on(NotificationType::USER_LEVEL_UP, *run.app,
                 [](rt::Event&) { throw std::runtime_error("a broken balloon"); });
    // The battery dies in that very moment. A file that is just being renamed can't be copied.
    run.bus().on(NotificationType::COMPLETE_GAME, *run.app, [&](rt::Event&) {
      std::error_code error;
      do {
        std::filesystem::remove_all(copy);
        std::filesystem::copy(data, copy, std::filesystem::copy_options::recursive, error);
      } while (error);
    });
    Sounds::toggleMusic(false);
    run.board().rules().forceGameCompleteWithStars(2, false);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
    EXPECT_NE(complaints.find("a broken balloon"), std::string::npos);
  }
  const RunningGame next(copy);
  EXPECT_EQ(next.singleton().user()->getLevelStars(1, 1), 2);
  goOn(next);
  EXPECT_EQ(next.level(), "1_2");
  EXPECT_EQ(next.singleton().user()->lollipops(), GameConfig::LOLLIPOPS);
  EXPECT_FALSE(Sounds::isMusicOn());
  EXPECT_TRUE(Sounds::isSoundOn());
}

TEST(Progress, WhoHasWonEverythingPlaysALevelThatExists) {
  rt::TestFolder folder;
  {
    const RunningGame run(folder.path(), "1_15");
    run.board().rules().forceGameCompleteWithStars(1, false);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
    EXPECT_TRUE(run.singleton().user()->hasWonLastLevel());
  }
  const RunningGame next(folder.path());
  goOn(next);
  EXPECT_EQ(next.level(), "1_15");
}

// The window closes while everything falls; what had begun is neither won nor lost.
TEST(Progress, AWindowClosedInMidCascadeOpensAgain) {
  rt::TestFolder folder;
  {
    const RunningGame run(folder.path());
    goOn(run);
    const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    run.swipe(*move.first, *move.second);
    run.driver->wait(0.3);
    EXPECT_FALSE(run.board().interactable());
  }
  const RunningGame next(folder.path());
  goOn(next);
  EXPECT_EQ(next.level(), "1_1");
}

}  // namespace
}  // namespace match
