// Which swaps count, which one the computer takes, the shuffle, and a level's first board.

#include "logic/BoardMoveMaker.h"

#include <gtest/gtest.h>

#include <set>

#include "logic/BoardMatcher.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using rt::Value;

// Puts one record at a cell, written as x_y, and creates the layer if the level has none. A record
// that was at that cell is replaced as a whole, while other cells stay.
void put(LevelDef& level, const char* layer, const char* cell, const char* type, const Value& data = {}) {
  Value cells = level.layers[layer].isNone() ? Value::object() : level.layers[layer];
  Value record = Value::object({{"type", type}});
  // Left out when the caller gives no data, so that the record has no such key at all.
  if (!data.isAbsent()) record.set("data", data);
  cells.set(cell, record);
  level.layers.set(layer, cells);
}

TEST(MoveMaker, WhatIsAMove) {
  const struct {
    const char* what;
    const char* drawing;
    bool isMove;
    const char* layer = nullptr;
    const char* type = nullptr;
    // The red piece at the top right, which would complete the two reds below when swapped down.
    // The row with 2_0 covers the place it would go to instead.
    const char* cell = "2_1";
  } CASES[] = {
      {"a third one from above", "g b r\nr r p", true},
      {"but not out of a display case", "g b r\nr r p", false, "3", "display_case"},
      {"nor from under glass", "g b r\nr r p", false, "6", "glass"},
      {"nor into it", "g b r\nr r p", false, "6", "glass", "2_0"},
      {"a square", "r r g\nb r p\ng p r", true},
      {"steel stays", "g b r\nr r s", false},
      {"a rainbow beside any piece", "g r@ b", true},
      {"a rainbow beside a collectible", "c r@ s", false},
      {"two specials of other colours", "g- b* p", true},
      {"one special is a piece like others", "g- b p", false},
  };
  for (const auto& test : CASES) {
    BoardFixture game(test.drawing, [&](LevelDef& level) {
      if (test.layer) put(level, test.layer, test.cell, test.type);
    });
    EXPECT_EQ(game.board->moveMaker().hasValidMove(), test.isMove) << test.what;
    // The yes-or-no question and the search for an actual move must agree, or the game could offer
    // a hint on a dead board or shuffle a live one.
    EXPECT_EQ(static_cast<bool>(game.board->moveMaker().getRandomMove()), test.isMove) << test.what;
  }
}

TEST(MoveMaker, AHintLeavesNoTrace) {
  BoardFixture game("g r@ b\nb g p");
  // A copy from before the search. If both generators give the same next number at the end,
  // looking for a hint has not changed what chance brings later in the game.
  RandomUtil random = game.random;
  const int32_t stamp = game.at(1, 1)->lastMove;
  game.board->setThisMove(MoveType::NONE);
  EXPECT_TRUE(game.board->moveMaker().getRandomMove());
  // The search may try the rainbow beside its neighbours, but its colour and its stamp must be as
  // they were.
  EXPECT_EQ(game.at(1, 1)->color(), MatchColor::RED);
  EXPECT_EQ(game.at(1, 1)->lastMove, stamp);
  EXPECT_EQ(game.random.nextInt(), random.nextInt());
}

// Each board has two moves: one at the left and one at the right.
TEST(MoveMaker, TheBestMove) {
  // The steel in the middle column keeps the two moves apart. In the second board the left swap
  // makes four reds in a column and the right one three blues; the goal's colour isn't on the
  // board, so the kind of match decides.
  const struct {
    const char* what;
    const char* drawing;
    const char* color;
    bool isLeft;
  } CASES[] = {
      {"what the goal asks for", "r g s g b\ng r s b g\np r s b p\ny r s b y", "blue", false},
      {"the rarer match", "r g s b g\nr y s b y\ng r s g b\nr p s p y", "orange", true},
      {"the lower one", "p r s b y\nr g s y b\nr y s b p\ng p s b y", "orange", false},
  };
  for (const auto& test : CASES) {
    // The choice has to be the same for different seeds, so it can't be a lucky draw.
    for (int seed = 1; seed <= 10; ++seed) {
      BoardFixture game(
          test.drawing,
          [&](LevelDef& level) {
            level.goals = Value::list({Value::object(
                {{"type", "break"}, {"object_type", "match_object"}, {"color", test.color}, {"value", 50}})});
          },
          seed);
      const BoardMoveMaker::Move move = game.board->moveMaker().getAIMove(0);
      ASSERT_TRUE(move);
      // Column 2 is steel and takes no part in a swap, so x below 2 means the left move.
      EXPECT_EQ(move.first->xGrid() < 2, test.isLeft) << test.what << ", seed " << seed;
    }
  }
}

TEST(MoveMaker, Shuffle) {
  // No move, but enough of each colour.
  const char* const DEAD = R"(
    r g b y r
    b y r g b
    r g b y r
    b y r g b)";
  // Three cells of the bottom line are held in three ways: by a case, by a mark on the tile and by
  // a mark on the piece itself.
  const auto pinned = [](LevelDef& level) {
    put(level, "3", "0_0", "display_case");
    put(level, "7", "1_0", "tile_specifier", Value::list({"no_shuffle"}));
    // The record is changed in place and not set back into the layer, so this relies on a copied
    // Value sharing its contents with the original.
    Value marked = level.layers["2"]["2_0"];
    marked.set("specifiers", 1);
  };
  for (bool isBooster : {false, true}) {
    BoardFixture game(DEAD, pinned);
    const rt::Ref<GameObject> still[] = {game.at(0, 0), game.at(1, 0)};
    const rt::Ref<GameObject> marked = game.at(2, 0);
    // Without this the later check for a valid move would prove nothing.
    ASSERT_FALSE(game.board->moveMaker().hasValidMove());
    EXPECT_TRUE(game.board->moveMaker().shuffle(isBooster));
    EXPECT_TRUE(game.board->moveMaker().hasValidMove());
    EXPECT_FALSE(BoardMatcher(*game.board).hasMatchesOnBoard());
    // The case and the tile's mark hold for a booster too; only the piece's own mark gives way to
    // it.
    for (int x : {0, 1}) EXPECT_EQ(game.at(x, 0), still[x]);
    EXPECT_EQ(marked->hasSpecifier(NO_SHUFFLE_SPECIFIER), !isBooster) << "a booster moves these too";
    // Twenty different pieces on 5 * 4 cells, with keys that fit their places, show that none was
    // lost or put down twice.
    std::set<GameObject*> pieces;
    for (int key = 0; key < game.board->cells(); ++key) {
      GameObject* piece = game.board->objects()[static_cast<size_t>(key)].get();
      ASSERT_TRUE(piece);
      EXPECT_EQ(piece->key(), key);
      pieces.insert(piece);
    }
    EXPECT_EQ(pieces.size(), 20u);
  }
  // No colour occurs three times here, so no order of the pieces can give a match. The shuffle
  // must say so and leave the board as it was.
  BoardFixture hopeless("r g b y\ns s s s\np o r g");
  const std::string before = hopeless.text();
  EXPECT_FALSE(hopeless.board->moveMaker().shuffle());
  EXPECT_EQ(hopeless.text(), before);
}

// Fixed colours stay, "random" cells share one, and no piece goes on with a colour that the level set.
TEST(MoveMaker, TheFirstBoard) {
  // The colours are drawn by chance, so many seeds are tried.
  for (int seed = 1; seed <= 50; ++seed) {
    BoardFixture game(
        "% % % % %\n% r % r %\n% % % % %\n% % b % %\n% % % % %",
        [](LevelDef& level) {
          for (const char* cell : {"0_0", "4_0", "2_2"}) {
            Value record = level.layers["2"][cell];
            record.set("color", "random");
          }
        },
        seed);
    const BoardMatcher matcher(*game.board);
    ASSERT_FALSE(matcher.hasMatchesOnBoard()) << game.text();
    EXPECT_EQ(game.at(1, 3)->color(), MatchColor::RED);
    EXPECT_EQ(game.at(2, 1)->color(), MatchColor::BLUE);
    EXPECT_EQ(game.at(0, 0)->color(), game.at(4, 0)->color());
    EXPECT_EQ(game.at(0, 0)->color(), game.at(2, 2)->color());
    for (const rt::Ref<GameObject>& piece : game.board->objects()) {
      EXPECT_FALSE(piece && matcher.sameColorAsNearNotAnyObject(*piece)) << game.text();
    }
  }
  // A line of them can't be helped, but the level loads.
  BoardFixture stubborn("% % %", [](LevelDef& level) {
    for (const char* cell : {"0_0", "1_0", "2_0"}) {
      Value record = level.layers["2"][cell];
      record.set("color", "random");
    }
  });
  // Three cells that share one colour fill the whole line, so whichever colour is drawn makes a
  // match.
  EXPECT_TRUE(BoardMatcher(*stubborn.board).hasMatchesOnBoard());
}

}  // namespace
}  // namespace match
