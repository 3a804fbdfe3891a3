// Whole levels, played without pictures from the first swap to the result.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <set>

#include "logic/BoardMatcher.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"
#include "runtime/core/Log.h"
#include "support/RandomLevel.h"
#include "support/TestBoard.h"

namespace match {
namespace {

std::string pictureOf(const Board& board) {
  std::string text;
  for (const rt::Ref<GameObject>& object : board.objects()) {
    text += object ? std::string(toText(object->type())) + ' ' + std::string(toText(object->color())) + '\n'
                   : ".\n";
  }
  return text;
}

struct Game : TestBoard<> {
  explicit Game(int seed) : TestBoard(seed) { rt::setLogLevel(rt::LogLevel::warning); }
  std::string picture() const { return pictureOf(*board); }
};

// What must hold whenever the board rests in the middle of a level.
void expectSettled(Game& game) {
  Board& board = *game.board;
  std::set<const GameObject*> seen;
  for (int key = 0; key < static_cast<int>(board.objects().size()); ++key) {
    const GameObject* object = board.objects()[static_cast<size_t>(key)].get();
    if (!object) continue;
    ASSERT_TRUE(seen.insert(object).second) << "one piece in two cells";
    ASSERT_EQ(object->key(), key) << "a piece that doesn't know its cell";
    ASSERT_FALSE(object->isDisposed());
    ASSERT_LT(key, board.cells()) << "a piece was left above the board";
  }
  // Nothing keeps pieces from any cell where all cells hold pieces that fall, and no walls or panes are left.
  const auto isBare = [&board](Layer layer) {
    const AbstractBoard::Objects& objects = board.layer(layer);
    return std::all_of(objects.begin(), objects.end(), [](const auto& object) { return !object; });
  };
  const bool isOpen =
      board.portals.empty() && isBare(Layer::OVER) && isBare(Layer::GLASS) &&
      std::all_of(seen.begin(), seen.end(), [](const GameObject* object) { return object->movable(); });
  ASSERT_TRUE(!isOpen || static_cast<int>(seen.size()) == board.cells()) << "the board isn't full";
  ASSERT_FALSE(BoardMatcher(board).hasMatchesOnBoard());
  ASSERT_TRUE(board.moveMaker().hasValidMove());
}

void play(Game& game, LevelDef& level) {
  ASSERT_TRUE(game.board->loadLevel(level));
  game.board->start();
  game.presenter->settle();
  for (int moves = 0; game.board->rules().playing(); ++moves) {
    ASSERT_LT(moves, 500) << "the level doesn't end";
    ASSERT_NO_FATAL_FAILURE(expectSettled(game));
    const BoardMoveMaker::Move move = game.board->moveMaker().getAIMove(1);
    ASSERT_TRUE(move);
    const int counted = game.board->combinations;
    game.board->swipeObject(*move.first, *move.second, move.direction);
    game.presenter->settle();
    ASSERT_EQ(game.board->combinations, counted + 1) << "a valid move came to nothing";
  }
}

// Also on a board that has seen other levels before.
TEST(WholeLevel, SameSeedSameGame) {
  Game used(0);
  for (int seed = 1; seed <= 50; ++seed) {
    Game fresh(seed);
    ASSERT_NO_FATAL_FAILURE(play(fresh, *randomLevel(seed)));
    used.random = RandomUtil(seed);
    ASSERT_NO_FATAL_FAILURE(play(used, *randomLevel(seed)));
    EXPECT_EQ(fresh.picture(), used.picture()) << "seed " << seed;
    EXPECT_EQ(fresh.board->score(), used.board->score()) << "seed " << seed;
  }
}

// Plays each turn ahead, and the bonus when the goals are met.
struct Foreseen : MetaGame {
  void turnBegins(const Board& played) override {
    if (!picture.empty()) return;
    QuietBoard<> ahead(played.config(), {.aiMode = true, .aiManyMode = true}, 0);
    ahead.playTurnOf(played);
    isWinning = ahead.board->rules().gameState() == GameState::GAME_COMPLETE;
    picture = pictureOf(*ahead.board);
    score = ahead.board->score();
  }
  void bonusStarts(const LevelDef&, int score, int, int) override {
    QuietBoard<> ahead(board->config(), {.aiMode = true, .aiManyMode = true}, 0);
    ahead.playBonusOf(*board);
    foreseen = ahead.board->score();
    waves = ahead.board->glazeBurstCascades();
    EXPECT_EQ(board->score(), score) << "the player's own board stays as it is";
  }
  void reportWin(const LevelDef&, int score, int, int) override {
    reached = score;
    EXPECT_EQ(board->glazeBurstCascades(), waves);
  }

  const Board* board = nullptr;
  int foreseen = 0, reached = 0, waves = 0;
  std::string picture;
  int score = 0;
  bool isWinning = false;
};

TEST(WholeLevel, ATurnAndABonusAreKnownBeforeTheyAreSeen) {
  TestBoard<Foreseen> game(11);
  rt::setLogLevel(rt::LogLevel::warning);
  game.game.board = game.board.get();
  int won = 0;
  for (int seed = 1; seed <= 300; ++seed) {
    ASSERT_TRUE(game.board->loadLevel(*randomLevel(seed)));
    game.board->start();
    game.presenter->settle();
    while (game.board->rules().playing()) {
      const BoardMoveMaker::Move move = game.board->moveMaker().getAIMove(1);
      game.game.picture.clear();
      game.board->swipeObject(*move.first, *move.second, move.direction);
      game.presenter->settle();
      EXPECT_EQ(game.game.isWinning, game.board->rules().gameState() == GameState::GAME_COMPLETE);
      if (game.board->rules().playing()) {
        EXPECT_EQ(game.game.picture, pictureOf(*game.board)) << "level " << seed;
      }
    }
    if (game.board->rules().gameState() != GameState::GAME_COMPLETE) continue;
    ++won;
    EXPECT_EQ(game.game.score, game.game.reached) << "level " << seed;
    EXPECT_EQ(game.game.foreseen, game.game.reached) << "level " << seed;
  }
  EXPECT_GT(won, 15);
}

// Levels that give more than they take: moves that rain in, and specials that set each other off.
TEST(WholeLevel, EveryGameEnds) {
  const struct {
    const char* spawned;
    int colors;
    bool wins;
  } CASES[] = {{"plus_moves", 5, false}, {"double_x_breaker", 2, true}};
  for (const auto& test : CASES) {
    rt::Ref<LevelDef> level = randomLevel(2);
    level->width = level->height = 9;
    level->layers = rt::Value::object();
    for (int key = 0; key < 81; ++key) {
      rt::Value pieces = level->layers["2"].isNone() ? rt::Value::object() : level->layers["2"];
      pieces.set(LevelDef::cellKey(key % 9, key / 9), rt::Value::object({{"type", "match_object"}}));
      level->layers.set("2", pieces);
    }
    rt::Value colors = rt::Value::object({{"id", "0"}});
    for (int i = 0; i < test.colors; ++i) colors.set(toText(MATCH_COLORS[i]), 1);
    level->colorTable.importColorTable(rt::Value::list({colors}), true);
    level->spawn_table = rt::Value::list({rt::Value::object({{"type", test.spawned}, {"percent", 1}})});
    level->goals = rt::Value::list({rt::Value::object(
        {{"type", "break"}, {"object_type", test.wins ? test.spawned : "match_object"}, {"value", 500}})});
    Game game(3);
    ASSERT_TRUE(game.board->loadLevel(*level));
    game.board->aiPlayOneGame();
    EXPECT_EQ(game.board->aiResult.won, test.wins) << test.spawned;
  }
}

// Whatever became of the game before: the first board shows no sign of it.
TEST(WholeLevel, EveryGameBeginsAlike) {
  rt::Ref<LevelDef> level = randomLevel(2);
  level->colorTable.importColorTable(
      rt::Value::list({rt::Value::object({{"id", "0"}, {"red", 1}, {"green", 1}, {"blue", 1}}),
                       rt::Value::object({{"id", "late"}, {"orange", 1}, {"purple", 1}, {"yellow", 1}})}),
      true);
  rt::Value moved = rt::Value::object({{"type", "moves"}, {"table_id", "late"}, {"amount", 1}});
  rt::Value broken = rt::Value::object(
      {{"type", "obstacle"}, {"object_type", "match_object"}, {"table_id", "late"}, {"amount", 1}});
  level->colorTable.importConditions(rt::Value::list({moved, broken}), true);
  for (int wanted : {1, 100000}) {
    level->goals = rt::Value::list(
        {rt::Value::object({{"type", "break"}, {"object_type", "match_object"}, {"value", wanted}})});
    Game game(5);
    ASSERT_TRUE(game.board->loadLevel(*level));
    game.board->aiPlayOneGame();
    ASSERT_EQ(game.board->aiResult.won, wanted == 1);
    for (const char* late : {"orange", "purple", "yellow"}) {
      EXPECT_EQ(game.picture().find(late), std::string::npos)
          << late << " after " << game.board->aiResult.won;
    }
  }
}

// VELLORAN_SOAK plays more of them.
TEST(WholeLevel, RandomLevelsEndAndKeepTheirOrder) {
  const char* wished = std::getenv("VELLORAN_SOAK");
  const int levels = wished ? std::atoi(wished) : 300;
  Game game(7);
  int won = 0;
  for (int seed = 1; seed <= levels; ++seed) {
    ASSERT_NO_FATAL_FAILURE(play(game, *randomLevel(seed))) << "level " << seed;
    won += game.board->rules().gameState() == GameState::GAME_COMPLETE;
  }
  EXPECT_GT(won, levels / 20);
  EXPECT_LT(won, levels);
}

// Its pieces match whatever they are changed to.
TEST(WholeLevel, OneThatPlaysItselfIsGivenUp) {
  const rt::Ref<LevelDef> level = randomLevel(1);
  level->colorTable = ColorTable(rt::Value::list({rt::Value::object({{"id", "0"}, {"red", 1}})}));
  level->goals = rt::Value::list({rt::Value::object({{"type", "score"}, {"value", 1000000000}})});
  Game game(1);
  ASSERT_TRUE(game.board->loadLevel(*level));
  for (const bool isEndless : {true, false}) {
    if (!isEndless) game.board->loadLevel(*randomLevel(1));
    game.board->aiPlayOneGame();
    EXPECT_EQ(game.board->aiResult.isEndless, isEndless);
  }
}

}  // namespace
}  // namespace match
