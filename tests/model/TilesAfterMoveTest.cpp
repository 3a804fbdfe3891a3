// What the tiles do after a move: belts, turntables, swappers, colour changers, bubble makers; and the
// pinwheel and the candy corn.

#include <gtest/gtest.h>

#include "model/pieces/ColorFilledObject.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Type = GameObjectType;
using rt::Value;

void finishMove(BoardFixture& game) {
  // Nothing falls into place afterwards, so that the tiles' own work is seen.
  game.board->paused = true;
  // Belts go before the other tiles, as after a real move.
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE_CONVEYOR_BELT);
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY);
}

BoardFixture::Shape belts(std::initializer_list<std::tuple<int, int, const char*>> cells,
                          std::initializer_list<std::array<int, 4>> leaps = {}) {
  // Both lists are copied into vectors, because the arrays behind initializer lists are gone when
  // the level is shaped.
  return [cells = std::vector(cells), leaps = std::vector(leaps)](LevelDef& level) {
    for (const auto& [x, y, way] : cells) put(level, Type::CONVEYOR_BELT, x, y, way);
    level.data = Value::list();
    // to_column goes in as text and the other three as numbers, so both ways of writing a cell are
    // read.
    for (const auto& [x, y, toX, toY] : leaps)
      level.data.push(Value::object({{"type", "conveyor_belt"},
                                     {"from_column", x},
                                     {"from_row", y},
                                     {"to_column", std::to_string(toX)},
                                     {"to_row", toY}}));
  };
}

TEST(Belts, CarryAllAtOnce) {
  // Row 0 is the bottom line. In the first ring b goes right, y up, g left and r down, all into
  // cells that are being left at the same time. A leap joins the end of a line to its start: b
  // goes from column 2 to 0. A line stands still if a piece on it can't move, if its last cell
  // leads off the belts, or if two belts lead into one cell, here column 1.
  const struct {
    const char* name;
    const char* before;
    BoardFixture::Shape shape;
    const char* after;
  } CASES[] = {
      {"a ring", "r g \n b y",
       belts({{0, 0, "down-right"}, {1, 0, "up-right"}, {1, 1, "up-left"}, {0, 1, "down-left"}}),
       "g y \n r b"},
      {"a ring with the clock", "r g \n b y",
       belts({{0, 0, "up-left (CW)"},
              {0, 1, "up-right (CW)"},
              {1, 1, "down-right (CW)"},
              {1, 0, "down-left (CW)"}}),
       "b r \n y g"},
      {"a line that leaps back", "r g b y",
       belts({{0, 0, "right"}, {1, 0, "right"}, {2, 0, "right"}}, {{2, 0, 0, 0}}), "b r g y"},
      {"what can't be moved holds its line, and no other", "r s b \n y g p",
       belts({{0, 1, "right"},
              {1, 1, "right"},
              {2, 1, "right"},
              {0, 0, "right"},
              {1, 0, "right"},
              {2, 0, "right"}},
             {{2, 1, 0, 1}, {2, 0, 0, 0}}),
       "r s b \n p y g"},
      {"nothing is lost where a line ends", "r g b", belts({{0, 0, "right"}, {1, 0, "right"}}), "r g b"},
      {"or where two meet", "r g b y",
       belts({{0, 0, "right"}, {1, 0, "right"}, {2, 0, "left"}}, {{1, 0, 0, 0}}), "r g b y"},
  };
  for (const auto& test : CASES) {
    SCOPED_TRACE(test.name);
    BoardFixture game(test.before, test.shape);
    finishMove(game);
    EXPECT_EQ(game.text(), BoardFixture::tidy(test.after));
  }
}

TEST(Belts, TakeAlongWhatLiesUnderThePiece) {
  BoardFixture game("r g", [](LevelDef& level) {
    belts({{0, 0, "right"}, {1, 0, "right"}}, {{1, 0, 0, 0}})(level);
    put(level, Type::BUTTER, 0, 0, 2);
  });
  finishMove(game);
  // The butter goes from column 0 to 1 with the r above it, while the g leaps back.
  EXPECT_FALSE(game.board->getObject(0, 0, Type::BUTTER));
  EXPECT_TRUE(game.board->getObject(1, 0, Type::BUTTER));
  EXPECT_EQ(game.text(), "g r\n");
}

TEST(Tiles, MoveAndChangeWhatStandsOnThem) {
  // A turntable turns the two-by-two block that has it at the top left: with the clock, b goes up,
  // r right, g down and y left. It stands still if one of the four can't move or lies off the
  // board. Swappers trade within a pair of equal ids, and id 3, having no partner, leaves p alone.
  // The colours change in pairs: r with p, o with g, y with b.
  const struct {
    const char* name;
    const char* before;
    BoardFixture::Shape shape;
    const char* after;
  } CASES[] = {
      {"a turntable", "r g y \n b y p", [](LevelDef& level) { put(level, Type::OBJECT_SPINNER, 0, 1); },
       "b r y \n y g p"},
      {"against the clock", "r g y \n b y p",
       [](LevelDef& level) { put(level, Type::OBJECT_SPINNER, 0, 1, "counter_clockwise"); },
       "g y y \n r b p"},
      {"a stuck one", "r s y \n b y p", [](LevelDef& level) { put(level, Type::OBJECT_SPINNER, 0, 1); },
       "r s y \n b y p"},
      {"one over the edge", "r g \n b y", [](LevelDef& level) { put(level, Type::OBJECT_SPINNER, 1, 1); },
       "r g \n b y"},
      {"pairs of swappers", "r g b y p",
       [](LevelDef& level) {
         for (auto [x, id] : {std::pair(0, 1), {3, 1}, {1, 2}, {2, 2}, {4, 3}})
           put(level, Type::PIECE_SWAPPER, x, 0, id);
       },
       "y b g r p"},
      {"colour changers", "r p o g y b",
       [](LevelDef& level) {
         for (int x = 0; x < 6; ++x) put(level, Type::COLOR_CHANGER, x, 0);
       },
       "p r g o b y"},
  };
  for (const auto& test : CASES) {
    SCOPED_TRACE(test.name);
    BoardFixture game(test.before, test.shape);
    finishMove(game);
    EXPECT_EQ(game.text(), BoardFixture::tidy(test.after));
  }
}

// The piece under glass can't be swapped, but the turn passes.
TEST(Tiles, WorkAfterARefusedSwipeToo) {
  BoardFixture game("r g b y \n p o p r \n g p o b", [](LevelDef& level) {
    for (int x : {0, 3}) put(level, Type::PIECE_SWAPPER, x, 2, 1);
    put(level, Type::GLASS, 3, 0, 1);
  });
  game.start();
  // The swappers trade r and y after the first swipe and trade them back after the second, so each
  // refused swipe sets them off once.
  for (const char* after : {"y g b r \n p o p r \n g p o b", "r g b y \n p o p r \n g p o b"}) {
    game.swipe(3, 0, 3, 1);
    EXPECT_EQ(game.text(), BoardFixture::tidy(after));
  }
}

TEST(Tiles, WrapInBubbles) {
  BoardFixture game("r g@ b", [](LevelDef& level) {
    for (int x = 0; x < 3; ++x) put(level, Type::BUBBLE_MAKER, x, 0);
    put(level, Type::SUGAR, 2, 0, 2);
  });
  finishMove(game);
  ASSERT_TRUE(game.at(0, 0)->modifier());
  EXPECT_EQ(game.at(0, 0)->modifier()->type(), Type::BUBBLE);
  EXPECT_FALSE(game.at(1, 0)->modifier()) << "a rainbow stays free";
  EXPECT_FALSE(game.at(2, 0)->modifier()) << "so does what never moves";
}

TEST(Pinwheel, BreaksItsColourWithTheLastBlade) {
  // The blades are kept between 3 and 6: data 2 gives 3, 4 gives 4, and 8 gives 6.
  for (auto [data, blades] : {std::pair(2, 3), {4, 4}, {8, 6}}) {
    BoardFixture game("r b y \n g b g \n y r p", [data = data](LevelDef& level) {
      put(level, Type::PINWHEEL, 1, 1, data, MatchColor::RED);
    });
    game.board->paused = true;
    for (int hit = 1; hit <= blades; ++hit) {
      ASSERT_TRUE(game.at(1, 1));
      EXPECT_TRUE(game.at(0, 2) && game.at(1, 0));
      // Two pieces of one match light one blade.
      game.at(1, 1)->onMatchBeside(*game.at(0, 1));
      // With the last blade the first of the two calls takes the pinwheel off the board, so it is
      // looked up again before each use.
      game.at(1, 1) ? game.at(1, 1)->onMatchBeside(*game.at(2, 1)) : void();
      // Closes the step, without which the next match would light nothing.
      if (game.at(1, 1)) game.at(1, 1)->onAnimationComplete();
    }
    EXPECT_EQ(game.text(), BoardFixture::tidy(". b y \n g . g \n y . p"));
  }
}

TEST(CandyCorn, HasThreeColoursWhetherTheLevelNamesThemOrNot) {
  for (const char* named : {"", "red-any-blue"}) {
    BoardFixture game("r g", [named](LevelDef& level) {
      put(level, Type::CANDY_CORN, 0, 0);
      // put() comes first, since it makes the cell's entry that is looked up here and given its
      // colours.
      rt::Value cells = level.layers["2"];
      rt::Value corn = cells[LevelDef::cellKey(0, 0)];
      corn.set("color", named);
    });
    const std::vector<MatchColor> left =
        static_cast<const ColorFilledObject&>(*game.at(0, 0)).colorsLeftList();
    ASSERT_EQ(left.size(), 3u);
    // A piece can't be broken by "any", so that name must have been settled to a real colour by
    // now.
    for (MatchColor color : left) EXPECT_TRUE(isMatchColor(color)) << named;
  }
}

}  // namespace
}  // namespace match
