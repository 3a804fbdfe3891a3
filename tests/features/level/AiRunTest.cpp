// The computer plays on the level's screen, for developers and level makers.

#include "LevelFixture.h"
#include "support/LastLevel.h"

namespace match {
namespace {

struct AiPlay : LevelFixture {
  struct Ear : rt::Object {
    void onReset() { ++resets; }
    int resets = 0;
  };

  AiPlay() {
    board().events.on<&Ear::onReset>(BoardEventType::RESET, *ear);
    game.singleton().user()->unlockAllLevels();
  }

  // From that level on, until the run tells what has come of it.
  void run(const SessionFlagsVO& wanted, const std::string& level) {
    game.singleton().sessionFlags() = wanted;
    game.singleton().user()->setCurrentLevel(level);
    ear->resets = 0;
    game.bus().dispatchEventWith(NotificationType::START_GAME);
    ASSERT_TRUE(waitFor([] { return !RunningGame::popup().empty(); }));
    VSPopUpManager::getCurrentPopUp()->closePopUp();
    game.driver->wait(1);
  }

  const rt::Ref<Ear> ear = rt::make<Ear>();
};

TEST_F(AiPlay, LoadsEachLevelOnce) {
  const std::string third = UserUtil::levelNumericToEp(lastLevel() - 2);
  run({.aiMode = true, .aiManyMode = true, .loadingAllLevels = true}, third);
  EXPECT_EQ(ear->resets, 3);
  run({.aiMode = true, .screenshottingAllLevels = true}, third);
  EXPECT_EQ(ear->resets, 3);
  // Once to load it, once when its game is over.
  run({.aiMode = true, .aiScoreCheckingMode = true, .aiScoreCheckingTimes = 2}, "1_1");
  EXPECT_EQ(ear->resets, 4);
}

TEST_F(AiPlay, GoesOnFromTheMapByItself) {
  game.singleton().sessionFlags().soakingAllLevels = true;
  game.singleton().user()->setCurrentLevel("1_1");
  game.bus().dispatchEventWith(NotificationType::REQUEST_START_GAME);
  EXPECT_TRUE(waitFor([this] { return game.level() == "1_2"; }));
}

TEST_F(AiPlay, AGameInOneGoEndsAsOneThatIsWatched) {
  int won = 0;
  for (int i = 0; i < 6; ++i) {
    run({.aiMode = true, .aiManyMode = true, .aiScoreCheckingTimes = 1}, "3_3");
    const AiGameResult& result = board().aiResult;
    won += result.won;
    if (result.won && result.movesLeft > 0) {
      EXPECT_GT(result.score, result.preBonusScore);
    }
  }
  EXPECT_GT(won, 0) << "pinwheels go off here too";
  EXPECT_EQ(game.singleton().user()->getLevelStars(3, 3), 0) << "that was no player";
}

}  // namespace
}  // namespace match
