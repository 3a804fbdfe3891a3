// Whole levels, played without pictures from the first swap to the result.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <set>

#include "logic/BoardMatcher.h"
#include "logic/BoardMoveMaker.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/GameObject.h"
#include "model/InstantPresenter.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "runtime/core/Log.h"
#include "support/RandomLevel.h"

namespace match {
namespace {

struct Game {
  explicit Game(int seed) : random(seed) {
    rt::setLogLevel(rt::LogLevel::warning);
    flags.aiMode = true;
    config.matchScore.fill(50);
    config.objectScore.fill(10);
    board = rt::make<Board>(BoardSurroundings{*bus, *presenter, random, config, flags, meta});
  }
  ~Game() { board->dispose(); }

  std::string picture() const {
    std::string text;
    for (const rt::Ref<GameObject>& object : board->objects()) {
      text += object ? std::string(toText(object->type())) + ' ' + std::string(toText(object->color())) + '\n' : ".\n";
    }
    return text;
  }

  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  rt::Ref<InstantPresenter> presenter = rt::make<InstantPresenter>();
  RandomUtil random;
  BoardConfig config;
  SessionFlagsVO flags;
  MetaGame meta;
  rt::Ref<Board> board;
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
  // Nothing keeps pieces from any cell where all cells hold pieces that fall.
  const bool isOpen = board.portals.empty() && std::all_of(seen.begin(), seen.end(), [](const GameObject* object) {
                        return object->movable();
                      });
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

TEST(WholeLevel, SameSeedSameGame) {
  for (int seed = 1; seed <= 20; ++seed) {
    std::string pictures[2];
    int scores[2];
    for (int turn = 0; turn < 2; ++turn) {
      Game game(seed);
      ASSERT_NO_FATAL_FAILURE(play(game, *randomLevel(seed)));
      pictures[turn] = game.picture();
      scores[turn] = game.board->score();
    }
    EXPECT_EQ(pictures[0], pictures[1]) << "seed " << seed;
    EXPECT_EQ(scores[0], scores[1]) << "seed " << seed;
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

}  // namespace
}  // namespace match
