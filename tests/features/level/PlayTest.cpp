// Plays a level with a finger on the screen, and the same moves without pictures beside it.

#include "LevelFixture.h"
#include "app/MathUtil.h"
#include "model/QuietBoard.h"
#include "support/BoardText.h"

namespace match {
namespace {

// How the level ended.
std::string playBoth(const std::string& level) {
  constexpr int SEED = 7;
  const rt::TestFolder folder;
  const RunningGame run(folder.path(), level, SEED);
  Board& board = run.board();
  EXPECT_TRUE(board.level()) << "./workshop builds the levels";
  if (!board.level()) return "";

  QuietBoard<> quiet(BoardConfig::current(), {}, SEED);
  const rt::Ref<Board> twin = quiet.board;
  twin->loadLevel(*board.level());
  quiet.presenter->settle();

  // The end bonus of a won level is part of it.
  std::string end, quietEnd;
  run.bus().on(NotificationType::COMPLETE_GAME, *run.app,
               [&](rt::Event&) { end = "completeGame " + boardText(board); });
  run.bus().on(NotificationType::BEFORE_FAIL_GAME, *run.app,
               [&](rt::Event&) { end = "failGame " + boardText(board); });
  for (const char* result : {"completeGame", "failGame"})
    quiet.bus->on(result, *twin,
                  [&, result](rt::Event&) { quietEnd = std::string(result) + " " + boardText(*twin); });

  EXPECT_EQ(boardText(board), boardText(*twin)) << "before the first move";
  int moves = 0;
  while (end.empty() && moves < 40 && !testing::Test::HasFailure()) {
    ++moves;
    const BoardMoveMaker::Move found = board.moveMaker().getRandomMove();
    if (!found) break;
    const int x = found.first->xGrid(), y = found.first->yGrid();
    const int toX = found.second->xGrid(), toY = found.second->yGrid();
    run.swipe(*found.first, *found.second);
    for (int i = 0; i < 600 && end.empty() && !board.interactable(); ++i) run.driver->wait(0.1);
    twin->swipeObject(*twin->getObject(x, y), *twin->getObject(toX, toY), found.direction);
    quiet.presenter->settle();
    if (!end.empty()) break;
    EXPECT_EQ(boardText(board), boardText(*twin)) << "after move " << moves << " from " << x << "," << y;
  }
  EXPECT_EQ(end, quietEnd);
  EXPECT_GT(moves, 5);
  return end.substr(0, end.find(' '));
}

// An easy one is won, with its bonus; a hard one is lost by careless play.
TEST(Play, ALevelGoesAsItDoesWithoutPictures) {
  EXPECT_EQ(playBoth("1_1"), "completeGame");
  EXPECT_EQ(playBoth("1_15"), "failGame");
}

TEST(Play, ADeveloperCanRepeatALevel) {
  const rt::TestFolder folder;
  const RunningGame run(folder.path(), "1_3", 1);
  GameConfig::PSEUDO_RANDOM_ENABLED = true;
  GameConfig::PSEUDO_RANDOM_SEED = 5;
  // The board, and what is drawn around it.
  const auto play = [&] {
    run.play({"send startGame"});
    return rt::join(boardText(run.board()), MathUtil::random());
  };
  const std::string first = play();
  EXPECT_EQ(play(), first);
  GameConfig::PSEUDO_RANDOM_RANDOM_SEED = true;
  EXPECT_NE(play(), first);
  GameConfig::PSEUDO_RANDOM_ENABLED = GameConfig::PSEUDO_RANDOM_RANDOM_SEED = false;
  EXPECT_NE(play(), play());
}

struct OtherSettings : LevelFixture {
  ~OtherSettings() override {
    GameConfig::HINT_TIME_MILLISECONDS = 5000;
    GameConfig::SCORE_REMOVAL_ENABLED = false;
  }
  void begin() {
    game.bus().dispatchEventWith(NotificationType::START_GAME);
    ASSERT_TRUE(game.awaitMove());
  }
  // The two pieces of a move nod to each other.
  bool isHinted() const {
    const auto& pieces = board().objects();
    return std::any_of(pieces.begin(), pieces.end(), [](const rt::Ref<GameObject>& piece) {
      const GameSprite* sprite = GameSprite::of(piece.get());
      if (!sprite) return false;
      const rt::Container& picture = *sprite->spriteContainer();
      return picture.x() != GameSprite::HALF || picture.y() != GameSprite::CELL;
    });
  }
};

TEST_F(OtherSettings, HoldFromTheNextLevelOn) {
  GameConfig::HINT_TIME_MILLISECONDS = 1000;
  game.driver->wait(2);
  EXPECT_FALSE(isHinted());
  begin();
  game.driver->wait(1.2);
  EXPECT_TRUE(isHinted());
}

// With points a tap makes it faster; without them there is nothing to see any more.
TEST_F(OtherSettings, ATapEndsABonusWithoutPoints) {
  bool hasBegun = false;
  game.bus().on(NotificationType::END_GAME_BONUS_START, *game.app, [&](rt::Event&) { hasBegun = true; });
  for (const bool hasPoints : {true, false}) {
    GameConfig::SCORE_REMOVAL_ENABLED = !hasPoints;
    begin();
    comeToTheEnd(true, 9);
    hasBegun = false;
    ASSERT_TRUE(waitFor([&] { return hasBegun; }));
    game.driver->wait(0.5);
    EXPECT_FALSE(board().paused);
    game.play({"tap 20 200", "wait 0.05"});
    EXPECT_EQ(board().paused, !hasPoints);
    EXPECT_EQ(game.awaitEnd(), NotificationType::COMPLETE_GAME);
  }
}

}  // namespace
}  // namespace match
