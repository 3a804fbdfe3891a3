// Caterpillars and snakes: how they come, move and go.

#include <gtest/gtest.h>

#include "model/GameObjectFactory.h"
#include "model/pieces/CaterpillarObject.h"
#include "model/pieces/SnakeObject.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Type = GameObjectType;
using rt::Value;

void endMove(BoardFixture& game) {
  // The paused board doesn't go on with its turn, so between two moves only the creatures change
  // something.
  game.board->paused = true;
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE);
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE_SNAKE);
  game.presenter->settle();
}

int count(const BoardFixture& game, Type type) {
  return game.board->getBoardCount(Layer::PIECES, type);
}

BoardFixture::Shape comes(const char* type, int turn, int most = 0) {
  // Blue is the one colour given, so a caterpillar that comes is blue. A most of 0 sets no limit.
  return [=](LevelDef& level) {
    level.data = Value::list(
        {Value::object({{"type", type}, {"spawn_turn", turn}, {"spawn_max", most}, {"blue", 1}})});
  };
}

TEST(Caterpillar, CrawlsOnAndTurnsBackOnlyAtAnEnd) {
  BoardFixture game("r g b y", [](LevelDef& level) { put(level, Type::CATERPILLAR, 1, 0); });
  const rt::Ref<GameObject> caterpillar = game.at(1, 0);
  // Set by hand, so that the first step is known.
  static_cast<CaterpillarObject&>(*caterpillar).lastDirection = Direction::E;
  std::string way;
  for (int move = 0; move < 6; ++move) {
    endMove(game);
    way += std::to_string(caterpillar->xGrid());
  }
  // Going east from 1 it reaches 2 and 3, turns at the end, comes back over 2 and 1 to 0 and turns
  // again to 1. It trades places with the piece in its way, so the r is back in the first cell
  // after the last step.
  EXPECT_EQ(way, "232101") << game.text();
  EXPECT_EQ(game.text().substr(0, 1), "r");
}

TEST(Caterpillar, BecomesAButterfly) {
  BoardFixture game("r g b \n y r p", [](LevelDef& level) {
    put(level, Type::CATERPILLAR, 1, 0, {}, MatchColor::GREEN);
    // With a spawn_turn of 99 no new caterpillar comes in the course of this test.
    level.data =
        Value::list({Value::object({{"type", "caterpillar"}, {"spawn_turn", 99}, {"spawn_max", 3}})});
  });
  game.board->paused = true;
  game.at(1, 0)->onMatchBeside(*game.at(0, 0));
  game.at(1, 0)->onMatchBeside(*game.at(1, 1));
  game.presenter->settle();
  ASSERT_TRUE(game.at(1, 0));
  EXPECT_EQ(game.at(1, 0)->type(), Type::CANDY_BUTTERFLY);
  EXPECT_EQ(game.at(1, 0)->color(), MatchColor::GREEN);
  EXPECT_EQ(game.rules().maxSpawnManager().getSpawnNumber(Type::CATERPILLAR), 1);
}

TEST(Creatures, ComeEveryFewMoves) {
  const struct {
    const char* name;
    int turn, most;
    const char* counts;
  } CASES[] = {{"caterpillar", 2, 0, "011223"}, {"caterpillar", 0, 2, "122222"}, {"snake", 3, 0, "001"}};
  for (const auto& test : CASES) {
    SCOPED_TRACE(std::string(test.name) + " every " + std::to_string(test.turn));
    BoardFixture game("r g b y \n g b y r \n b y r g \n y r g b", comes(test.name, test.turn, test.most));
    std::string counts;
    // The expected text also sets the number of moves. A turn of 2 adds one every second move,
    // 011223; a turn of 0 brings one each move until two are there.
    for (const char* move = test.counts; *move; ++move) {
      endMove(game);
      int eggs = 0;
      // An egg is a modifier worn by a piece and not a piece of its own, so it wouldn't show in a
      // count by type.
      for (const rt::Ref<GameObject>& piece : game.board->objects()) eggs += piece && piece->modifier();
      counts += std::to_string(count(game, Type::CATERPILLAR) + eggs);
    }
    EXPECT_EQ(counts, test.counts);
    if (test.most) {
      for (const rt::Ref<GameObject>& piece : game.board->objects()) {
        if (piece && piece->type() == Type::CATERPILLAR) {
          EXPECT_EQ(piece->color(), MatchColor::BLUE);
        }
      }
    }
  }
}

TEST(Creatures, CreepOutOfEggs) {
  BoardFixture game("r g b y \n g b y r \n b y r g \n y r g b", comes("snake", 5));
  // Once hatched, the snake grows by a cell a move, and each cell counts as a piece of its own: 1,
  // 2, 3.
  std::string snakes;
  for (int move = 0; move < 8; ++move) {
    endMove(game);
    snakes += std::to_string(count(game, Type::SNAKE));
  }
  // Laid after the fifth move, hatched after the sixth.
  EXPECT_EQ(snakes, "00000123");
}

// A snake along a row, its head at the right end. What is left after the hits, from left to right.
TEST(Snake, IsCutInTwoAndDiesByItsHead) {
  const struct {
    const char* name;
    std::vector<int> hits;
    const char* left;
  } CASES[] = {
      {"in the middle", {2}, "tail head . tail head"},
      {"its end", {0}, ". tail body body head"},
      {"behind the head", {3}, "tail body head . head"},
      {"the head", {4}, ". . . . ."},
      {"both", {1, 4}, ". . . . ."},
      {"two neighbours", {1, 2}, "head . . tail head"},
  };
  // A hit in the middle leaves cells 0 and 1 and cells 3 and 4, each pair a snake with its own
  // head. In "both" the two hits come before settle(), so the head's death takes cell 0 too,
  // though a cut alone leaves what is behind it.
  for (const auto& test : CASES) {
    SCOPED_TRACE(test.name);
    BoardFixture game("r g b y p", [](LevelDef& level) { put(level, Type::SNAKE, 0, 0); });
    // One cell at the start and one more a move fill the row of five in four moves, with the head
    // in cell 4.
    for (int move = 0; move < 4; ++move) endMove(game);
    ASSERT_EQ(count(game, Type::SNAKE), 5);
    for (int x : test.hits) game.at(x, 0)->explode(0.1);
    game.presenter->settle();
    std::string left;
    for (int x = 0; x < 5; ++x) {
      const auto* snake = static_cast<const SnakeObject*>(game.at(x, 0));
      // The order has to be that of SnakeObject::State, whose value is the index.
      constexpr const char* NAMES[] = {"head", "body", "tail"};
      left += std::string(x ? " " : "") + (snake ? NAMES[static_cast<int>(snake->state())] : ".");
    }
    EXPECT_EQ(left, test.left);
  }
}

// The cage takes a hit, and what was in it the next one.
TEST(Snake, IsHitAgainOnceItsCageIsGone) {
  for (Type worn : {Type::CAGE, Type::BUBBLE}) {
    BoardFixture game("r g b", [](LevelDef& level) { put(level, Type::SNAKE, 1, 0); });
    const rt::Ref<GameObject> snake = game.at(1, 0);
    snake->setModifier(GameObjectFactory::createModifier(worn, *snake, 1));
    game.at(1, 0)->explode();
    game.presenter->settle();
    EXPECT_FALSE(snake->modifier()) << toText(worn);
    ASSERT_EQ(game.at(1, 0), snake.get()) << toText(worn);
    EXPECT_EQ(static_cast<SnakeObject&>(*snake).state(), SnakeObject::State::HEAD);
    snake->explode();
    game.presenter->settle();
    EXPECT_TRUE(snake->isDisposed()) << toText(worn);
  }
}

}  // namespace
}  // namespace match
