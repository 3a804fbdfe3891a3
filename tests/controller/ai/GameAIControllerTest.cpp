/*
 * Lets the automatic player play boards in simulated time and checks how it counts games, reports
 * results and moves on to further levels. The fixture is also the road that the player asks for
 * its levels. It builds board and player, then drives clock, timers and presenter by hand, and
 * whenever the player says it is ready, the level is loaded again and the player started. The
 * tallies are static and outlive a test, so they are reset at its end.
 */
#include "controller/ai/GameAIController.h"

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "model/GameObject.h"
#include "runtime/core/Log.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

// Three levels in a row, and a screen that opens them whenever the run asks for it.
struct Run : testing::Test, GameAIController::Road {
  std::string currentLevel() const override { return "1_" + std::to_string(place); }
  int getEpisodeLevelCount() const override { return 3; }
  // At place 3 the left side is false, so the place stays and the answer is no. From 1 it goes to
  // 2 and the answer is yes.
  bool nextLevel() override { return place < 3 && ++place; }

  void play(const SessionFlagsVO& wanted, int goal = 1) {
    flags = wanted;
    board = rt::make<Board>(BoardSurroundings{*bus, *presenter, random, config, flags, game, &timers});
    // Three moves on sixteen pieces: a goal of 1 is soon reached, one of 100000 can't be.
    level = BoardFixture("r g b y \n g b y r \n r r g b \n b y r g", [goal](LevelDef& shaped) {
              shaped.limit = 3;
              shaped.goals = rt::Value::list(
                  {rt::Value::object({{"type", "break"}, {"object_type", "match_object"}, {"value", goal}})});
            }).level;
    player = rt::make<GameAIController>(*board, flags, *this, timers);
    // Both listeners are added before the first open, so nothing the player says from its start on
    // is missed.
    player->on(GameAIController::FINISHED_ONE_GAME, *player, [this](rt::Event&) { ++told; });
    player->on(GameAIController::READY_FOR_LEVEL, *player, [this](rt::Event&) { open(); });
    open();
    // Stops after 5000 frames of 0.02, which is 100 simulated seconds, so a player that gets stuck
    // fails the checks instead of hanging the test.
    for (int frame = 0; frame < 5000 && player->getGameIndex() < player->getNumGames(); ++frame) {
      // The clock goes first, because the timers run by it.
      clock.advance(0.02);
      timers.update();
      presenter->settle();
    }
  }
  void open() {
    // A failed assertion leaves only this function: the opening isn't counted and the player isn't
    // started.
    ASSERT_TRUE(board->loadLevel(*level));
    ++opened;
    player->start();
  }
  ~Run() override {
    // A test that never calls play has no board.
    if (board) board->dispose();
    GameAIController::resetNums();
    GameAIController::wipeSoakLoss();
  }

  int place = 1, told = 0, opened = 0;
  std::string heard;
  // Declared after the text it writes to, so it is built later and destroyed earlier.
  rt::LogListener log{[this](rt::LogLevel, std::string_view line) { heard.append(line).append("\n"); }};
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  rt::Ref<InstantPresenter> presenter = rt::make<InstantPresenter>();
  RandomUtil random{1};
  BoardConfig config;
  SessionFlagsVO flags;
  MetaGame game;
  rt::Ref<Board> board;
  rt::Ref<LevelDef> level;
  rt::Ref<GameAIController> player;
};

TEST_F(Run, WatchedGamesAreCountedHoweverTheyEnd) {
  for (const auto& [goal, isWon] : {std::pair(1, true), {100000, false}}) {
    told = opened = 0;
    play({.aiMode = true, .aiScoreCheckingMode = true, .aiScoreCheckingTimes = 4}, goal);
    EXPECT_EQ(player->getGameIndex(), 4);
    EXPECT_EQ(player->getNumGames(), 4);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(opened, 4);
    EXPECT_EQ(player->aiGameResults().won(), isWon ? 4 : 0);
    EXPECT_EQ(player->resultDesc().find(isWon ? "AI won level 1_1 with " : "AI failed level 1_1 with "), 0u);
    EXPECT_NE(heard.find(player->resultDesc()), std::string::npos);
    // The tallies run on through both rounds. The four wins of the first are still there after the
    // second, which adds four losses.
    EXPECT_EQ(GameAIController::getAINumWon(), 4);
    EXPECT_EQ(GameAIController::getAINumLost(), isWon ? 0 : 4);
    board->dispose();
  }
}

TEST_F(Run, AllLevelsAreLoadedOnce) {
  const struct {
    SessionFlagsVO flags;
    int games;
  } cases[] = {{{.aiMode = true, .aiManyMode = true, .loadingAllLevels = true}, 1000},
               {{.aiMode = true, .screenshottingAllLevels = true}, 4}};
  for (const auto& test : cases) {
    // From place 1 the road has two more steps, so either set of flags gives three openings and
    // three games, with a report for each level rather than one for the whole run.
    place = 1;
    told = opened = 0;
    play(test.flags);
    EXPECT_EQ(opened, 3);
    EXPECT_EQ(told, 3);
    EXPECT_EQ(player->getGameIndex(), 3);
    EXPECT_EQ(player->getNumGames(), 3);
    EXPECT_NE(heard.find("loaded episode:1   level:3   level index:3"), std::string::npos);
    board->dispose();
  }
}

TEST_F(Run, ALongRunGivesALevelUp) {
  using Player = GameAIController;
  double memory = 3e6;
  Player::startSoak(clock, [&] { return memory; });
  std::string moves;
  // The loss is added after the question, so the letters stand for 0 to 6 losses: yes at none, no
  // from 1 to 4, yes again from 5.
  for (int lost = 0; lost <= 6; ++lost, Player::incrementSoakLoss())
    moves += Player::shouldMoveOn() ? 'm' : '.';
  EXPECT_EQ(moves, "m....mm");
  Player::incrementSoakLevels();
  // The results show whole units of 1024 times 1024 bytes: 3e6 is 2.86 and reads 2, 9e6 is 8.58
  // and reads 8.
  memory = 9e6;
  Player::outputSoakResults();
  for (const char* line : {"Soak Start", "***SOAK RESULTS***\nLevels soaked: 1\nGame loops: 0\n",
                           "Start RAM: 2\nEnd RAM: 8\n", "*********"})
    EXPECT_NE(heard.find(line), std::string::npos) << line << heard;
  // The earlier reader refers to the local variable memory, so it is replaced before that goes out
  // of scope.
  Player::startSoak(clock, {});
}

}  // namespace
}  // namespace match
