// What each break reaches, and when.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cctype>

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Break = ObjectBreakerUtil;
using Type = GameObjectType;
using Objects = std::vector<rt::Ref<GameObject>>;

// Both cases of a letter give one type, so S and s both mean steel. The signs x . # and @ fall to
// the default, which Shapes reads as "nothing special to put here".
Type typeOf(char sign) {
  switch (std::toupper(sign)) {
    case 'S':
      return Type::STEEL;
    case 'T':
      return Type::TAFFY;
    case 'G':
      return Type::GATE;
    case 'M':
      return Type::MARSHMALLOW;
    case 'C':
      return Type::DROP_DOWN_COLLECTIBLE;
    case '-':
      return Type::ROW_BREAKER;
    case '|':
      return Type::COLUMN_BREAKER;
    default:
      return Type::MATCH_OBJECT;
  }
}

// A drawing of the same size in which no two neighbours have one colour.
std::string colorful(std::string_view picture) {
  // The index i walks over characters while x and y count cells, so the spaces between signs move
  // i but not x.
  std::string drawing = BoardFixture::tidy(picture);
  for (size_t i = 0, x = 0, y = 0; i < drawing.size(); ++i) {
    if (drawing[i] == '\n') {
      x = 0;
      ++y;
    } else if (drawing[i] != ' ') {
      // A step to the right adds 1 to the index and a step down adds 2, so neighbours differ
      // modulo 5. At x 3, y 1 the index is 5 % 5 = 0 and gives r; the cell to its right gets g and
      // the one below it b. Holes keep their sign, or the board would lose its outline.
      if (drawing[i] != '#') drawing[i] = "rgbyp"[(x + 2 * y) % 5];
      ++x;
    }
  }
  return drawing;
}

// One picture says what stands on the board and what the break does to it:
//
//   @ the source   . a piece that is left alone   x one that is hit   # a cell outside the board
//   S steel, T taffy, G a gate, M a marshmallow, C a collectible; small letters for those that are hit
//   - | a row or column breaker that is hit
struct Shape {
  const char* name;
  Type source;
  // A plain function pointer, so the lambdas in the table must capture nothing; whatever a break
  // needs has to be a constant in its body.
  void (*fire)(GameObject&);
  const char* picture;
};

void hit(GameObject& source) {
  source.explode();
}
void hold(GameObject& source, Type held) {
  // The source is armed before it goes off, because explode() takes no argument that could tell it
  // what it carries.
  source.arm(held);
  source.explode();
}
// The held type is a template argument because Shape::fire has room for the source alone, and a
// lambda that captured the type would not convert to it.
template <Type HELD>
void hitHolding(GameObject& source) {
  hold(source, HELD);
}

// In the first picture the source stands at x 2 of the middle line. The row takes x 0 and 1 on one
// side and x 3 on the other, then ends at the steel on x 4, so x 5 stays too. In the second, the
// collectible is left alone but doesn't end the row, whereas the taffy is hit and does.
const Shape SHAPES[] = {
    {"a row up to steel", Type::ROW_BREAKER, hit, R"(
        . . . . . .
        x x @ x S .
        . . . . . .)"},
    {"a row from the edge, over a hole, up to taffy", Type::ROW_BREAKER, hit, R"(
        @ x # x C x t . .)"},
    {"a column up to a gate", Type::COLUMN_BREAKER, hit, R"(
        . G .
        . x .
        . @ .
        . x .)"},
    {"a booster's row stops nowhere", Type::MATCH_OBJECT,
     [](GameObject& source) { Break::breakRow(source, 1, 0.08, true); }, R"(
        @ x s x t x)"},
    {"one special sets off the next", Type::ROW_BREAKER, hit, R"(
        . . x . .
        @ x | x x
        x x - x x
        . . x . .)"},
    {"a bomb, with steel beside it", Type::BOMB_BREAKER, hit, R"(
        . . . . . . .
        . . . x . . .
        . . x x x . .
        . x x @ S . .
        . . x x x . .
        . . . x . . .)"},
    {"a small bomb", Type::GENERIC_BOMB_BREAKER, hit, R"(
        . x .
        x @ x
        . x .)"},
    {"both diagonals", Type::X_BREAKER, hit, R"(
        . . . . .
        x . . . x
        . x . x .
        . . @ . .
        . x . S .
        x . . . .)"},
    {"a double X", Type::DOUBLE_X_BREAKER, hit, R"(
        x . x
        . @ .
        x . x)"},
    {"a small X", Type::GENERIC_X_BREAKER, hit, R"(
        . . . . .
        . x . x .
        . . @ . .
        . x . S .
        . . . . .)"},
    {"line breaker and bomb", Type::BOMB_BREAKER,
     [](GameObject& source) { Break::breakCrossSynced(source, 2); }, R"(
        . x x x .
        x x x x x
        x x @ x x
        x x x x x
        . x x x .)"},
    {"a charge runs through steel and ends in a blast", Type::MATCH_OBJECT,
     [](GameObject& source) { Break::breakInDirectionEndWithBomb(source, Direction::E, 1); }, R"(
        . . . . x x #
        @ x S x x x #
        . . . . x x #)"},
    {"a charge that is stopped", Type::MATCH_OBJECT,
     [](GameObject& source) {
       // Without this test the same call runs past steel, as the picture before shows. With it the
       // charge ends on x 2, the cell before the steel, and the blast of radius 1 covers x 1 to 3
       // there.
       auto isSteel = [&board = source.board()](int x, int y, bool) {
         return board.getObject(x, y, Type::STEEL);
       };
       Break::breakInDirectionEndWithBomb(source, Direction::E, 1, false, isSteel);
     },
     R"(
        . x x x .
        @ x x S .
        . x x x .)"},
    {"a butterfly", Type::CANDY_BUTTERFLY, hit, R"(
        . . .
        @ m .)"},
    {"a butterfly with a row breaker", Type::CANDY_BUTTERFLY, hitHolding<Type::ROW_BREAKER>, R"(
        x x m x
        @ . . .)"},
    {"a butterfly with a bomb", Type::CANDY_BUTTERFLY, hitHolding<Type::BOMB_BREAKER>, R"(
        x x x x x
        x x m x x
        x x x x x
        . x x x .
        @ . x . .)"},
};

// Writes a cell the way the pictures do, from what really happened to it. Steel that was hit turns
// into s and no longer equals a drawn S; a drawn breaker that was missed turns into a point. The
// source and holes come back as drawn, so the comparison says nothing about them.
char seenAfter(char sign, bool isHit) {
  if (sign == '@' || sign == '#') return sign;
  if (sign == '-' || sign == '|') return isHit ? sign : '.';
  if (typeOf(sign) == Type::MATCH_OBJECT) return isHit ? 'x' : '.';
  return static_cast<char>(isHit ? std::tolower(sign) : std::toupper(sign));
}

// Each picture serves twice: it lays out the board, and it is the expected result. After the break
// it is drawn again from the EXPLODED marks, and the two drawings must be equal.
TEST(Breaker, Shapes) {
  for (const Shape& shape : SHAPES) {
    SCOPED_TRACE(shape.name);
    const std::string picture = BoardFixture::tidy(shape.picture);
    // The signs become plain coloured pieces first, with no equal neighbours that could match by
    // themselves. The special pieces are put over them further down.
    BoardFixture game(colorful(picture));
    // So that butterflies have one aim.
    game.config.butterfly.excluded[static_cast<size_t>(Type::MATCH_OBJECT)] = true;
    // In the butterfly pictures that leaves the marshmallow as the one piece to aim at; otherwise
    // the target could be a plain piece and the result would not be fixed.
    game.config.butterfly.excluded[static_cast<size_t>(Type::EMPTY)] = true;
    // What is hit is seen to go, but nothing falls.
    game.board->paused = true;

    auto forCells = [&](auto visit) {
      // The first line of a picture is the top of the board, which has the greatest y, so y counts
      // down while the text is read. The visitor gets the character's index as well, to read or
      // write the same place in a drawing.
      int x = 0, y = game.board->height() - 1;
      for (size_t i = 0; i < picture.size(); ++i) {
        if (picture[i] == '\n') {
          x = 0;
          --y;
        } else if (picture[i] != ' ') {
          visit(i, x++, y);
        }
      }
    };
    GameObject* source = nullptr;
    forCells([&](size_t i, int x, int y) {
      const Type type = picture[i] == '@' ? shape.source : typeOf(picture[i]);
      // Plain cells are filled already by the coloured drawing. A source of type MATCH_OBJECT, as
      // for the booster's row, is therefore the coloured piece that stands there.
      if (type != Type::MATCH_OBJECT) {
        game.board->addObjects({GameObjectFactory::createModel(type, x, y, *game.board)});
      }
      // Looked up after addObjects(), so that it is the new piece and not the plain one that stood
      // there before.
      if (picture[i] == '@') source = game.at(x, y);
    });

    // A copy from before the break: a piece that goes may no longer be in the board's list
    // afterwards, but its mark can still be read here. The order is the board's, so getKey() finds
    // the right entry.
    const Objects before = game.board->objects();
    shape.fire(*source);
    game.presenter->settle();

    std::string after = picture;
    forCells([&](size_t i, int x, int y) {
      const bool isHit = before[static_cast<size_t>(game.board->getKey(x, y))]->has(EXPLODED);
      after[i] = seenAfter(picture[i], isHit);
    });
    EXPECT_EQ(after, picture);
  }
}

// A bottle stays, and breaks its own line when it's full.
TEST(Breaker, WhatAButterflyBringsLeavesNoMark) {
  for (const Type held : {Type::ROW_BREAKER, Type::X_BREAKER}) {
    BoardFixture game("r g b\n g b y\n r p y\n bf r g");
    for (const Type other : {Type::MATCH_OBJECT, Type::EMPTY})
      game.config.butterfly.excluded[static_cast<size_t>(other)] = true;
    game.board->paused = true;
    game.board->addObjects({GameObjectFactory::createModel(Type::SODA, 1, 2, *game.board)});
    // The piece at (1, 0) is in the bottle's column, but neither in its row nor on its diagonals.
    // What the butterfly brings to (1, 2) must miss it, and the bottle's own break must reach it,
    // whichever special was brought.
    const rt::Ref<GameObject> bottle = game.at(1, 2), below = game.at(1, 0);
    hold(*game.at(0, 0), held);
    game.presenter->settle();
    ASSERT_EQ(game.at(1, 2), bottle);
    for (const rt::Ref<GameObject>& piece : game.board->objects())
      if (piece) piece->onAnimationComplete();
    ASSERT_FALSE(below->has(EXPLODED));
    bottle->forceExplode();
    EXPECT_TRUE(below->has(EXPLODED)) << toText(held);
  }
}

// In seconds after the source's own moment; a combination's source has none, and all it reaches starts at
// once.
TEST(Breaker, GoesOutwardStepByStep) {
  // The times count square rings round the source at (3, 3). The cell (4, 4) is in the first ring
  // and waits 0.1, while (0, 0) is in the third and waits 0.4.
  static constexpr std::array<double, 3> WAVE = {0.1, 0.2, 0.4};
  const struct {
    void (*fire)(GameObject&);
    int x, y;
    // What the way from (3, 3) to the cell adds. Two cells up the column at 0.05 each make 0.1; in
    // the diamond (4, 4) counts as two steps, one aside and one up; the square begins with its own
    // 0.5 and adds 0.06 for the way.
    double delay;
  } cases[] = {
      {[](GameObject& source) { Break::breakRow(source); }, 0, 3, 0.09},
      {[](GameObject& source) { Break::breakColumn(source, 1, 0.05); }, 3, 5, 0.1},
      {[](GameObject& source) { Break::breakDiamond(source, 3); }, 4, 4, 0.1},
      {[](GameObject& source) { Break::breakX(source); }, 5, 1, 0.06},
      {[](GameObject& source) { Break::breakSquare(source, 3, 3, 2, 0.5); }, 5, 4, 0.56},
      {[](GameObject& source) { Break::breakAllWithTime(source, WAVE); }, 4, 4, 0.1},
      {[](GameObject& source) { Break::breakAllWithTime(source, WAVE); }, 0, 0, 0.4},
  };
  for (const auto& row : cases) {
    // The sum is the same for both starts. With -1.0 it stays below zero in these cases, for
    // example -1.0 + 0.09 = -0.91.
    for (double start : {0.5, -1.0}) {
      BoardFixture game(
          colorful(". . . . . . .\n. . . . . . .\n. . . . . . .\n. . . . . . .\n"
                   ". . . . . . .\n. . . . . . .\n. . . . . . ."));
      // Held from before the break, since the cell may be empty by the time the offset is read.
      const rt::Ref<GameObject> reached = game.at(row.x, row.y);
      // Must be set before the break is fired, which builds the other offsets on it.
      game.at(3, 3)->animationOffset = start;
      row.fire(*game.at(3, 3));
      EXPECT_NEAR(reached->animationOffset, start + row.delay, 1e-9) << row.x << ' ' << row.y;
    }
  }
}

TEST(Breaker, ARainbowTakesItsColorAlong) {
  BoardFixture game(R"(
      r g r-  b
      g r@ g  r
      r b  r@ g)");
  // The reds go, and the row breaker at (2, 2) is one of them. It clears its row, which is why the
  // green and blue pieces at the top are gone as well.
  game.at(1, 1)->explode();
  // The other rainbow matches nothing, so it stays.
  EXPECT_EQ(game.text(), BoardFixture::tidy(R"(
      . . . .
      g . g .
      . b r@ g)"));
}

TEST(Breaker, AColorTurnsIntoSpecials) {
  BoardFixture game(R"(
      r g  r  b
      g r@ g  r*
      b r  r@ g)");
  game.at(1, 1)->morphType = BreakType::RAINBOW;
  // With one type to choose from, the outcome is fixed. The red bomb at (3, 1) becomes a row
  // breaker like the plain reds, while both rainbows keep their form.
  Break::morphTheSameColorTo(*game.at(1, 1), std::array{Type::ROW_BREAKER});
  EXPECT_EQ(game.text(), BoardFixture::tidy(R"(
      r- g  r- b
      g  r@ g  r-
      b  r- r@ g)"));
  // They go off from the right, one after the other.
  ASSERT_EQ(game.board->explodeQueue.size(), 4u);
  EXPECT_EQ(game.board->explodeQueue.back(), game.at(3, 1));
}

TEST(Breaker, PicksOnlyWhatMayBeReplaced) {
  for (int seed = 1; seed <= 10; ++seed) {
    // The marks below take out x 1, 2 and 3, and the breaker at x 5 is no plain piece, so x 0 and
    // x 4 remain. Several seeds show that chance can't bring in another.
    BoardFixture game("g r b y p g-", {}, seed);
    game.at(1, 0)->mark(REPLACED);
    game.at(2, 0)->specifiers = NO_REPLACE_SPECIFIER;
    game.at(3, 0)->mark(DIRECT_MATCH);
    Break::Pick pick;
    pick.avoidedColor = MatchColor::PURPLE;
    // Three are asked for, but with purple avoided only the green one is left; the list is then
    // shorter, not filled up.
    EXPECT_EQ(Break::customGetRandomOnNextReduce(*game.board, nullptr, 3, pick), Objects{game.at(0, 0)});
    // Now purple is allowed, and the piece handed in as the second argument is itself passed over.
    EXPECT_EQ(Break::customGetRandomOnNextReduce(*game.board, game.at(0, 0), 3), Objects{game.at(4, 0)});
  }
}

TEST(Breaker, ARowOrColumnTurns) {
  const struct {
    Direction direction;
    const char* after;
  } cases[] = {
      {Direction::W, "r g b\n p o y\n g b r"},
      {Direction::E, "r g b\n o y p\n g b r"},
      {Direction::S, "r b b\n y g o\n g p r"},
      {Direction::N, "r p b\n y b o\n g g r"},
  };
  for (const auto& row : cases) {
    BoardFixture game("r g b\n y p o\n g b r");
    // The line turns by one cell, and what leaves at one end comes in at the other. To the west, y
    // p o becomes p o y; to the south, the column g p b becomes b g p, read from the top.
    Break::shiftBoard(*game.board, 1, 1, row.direction);
    EXPECT_EQ(game.text(), BoardFixture::tidy(row.after)) << toText(row.direction);
  }
}

}  // namespace
}  // namespace match
