// How pieces fall: before and after one step.

#include <gtest/gtest.h>

#include "logic/BoardMerger.h"
#include "model/GameObjectFactory.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Type = GameObjectType;

// A piece made for these tests that closes the one side it was given and leaves the others open.
struct Wall : GameObject {
  Wall(AbstractBoard& board, Direction side) : GameObject(board, Type::CUTTINGBOARD), side(side) {}
  bool closes(Direction way) const override { return way == side; }
  Direction side;
};

// What lies on a cell besides the piece. Portals pair up by number; a wall closes one side.
struct Thing {
  int x, y;
  Type type;
  int number = 0;
  // NONE means that the thing goes into the level's data through lay(); any other side makes it a
  // Wall, which is added once the board stands.
  Direction side = Direction::NONE;
};

struct Fall {
  const char* what;
  // Handed to merge(). The rows with 1 show pieces going straight down or through portals, those
  // with 2 show them slipping aside.
  int pass;
  const char* before;
  const char* after;
  std::vector<Thing> things = {};
};

// In the first row, y starts at the top of the middle column, crosses the hole and lands on the
// bottom line within one merge(). The left column moves down by one as a whole, and p stays on its
// steel.
const Fall FALLS[] = {
    {"a column comes down at once, holes are crossed, steel holds", 1, R"(
        r y p
        g # s
        b . .
        . . .)",
     R"(
        . . p
        r # s
        g . .
        b y .)"},
    {"past steel, to the left first", 2, R"(
        . r .
        . s .
        . b .)",
     R"(
        . . .
        . s .
        r b .)"},
    {"to the right when the left is taken", 2, "g r .\np s .", "g . .\np s r"},
    {"a slide past a hole", 2, "b r .\nb # .", "b . .\nb # r"},
    {"one at a time through a gap", 2, R"(
        r . g
        s . s
        s . s)",
     R"(
        . . g
        s . s
        s r s)"},
    {"a wall under a piece holds it, aside too",
     2,
     "s r .\ns . .",
     "s r .\ns . .",
     {{1, 1, Type::CUTTINGBOARD, 0, Direction::S}}},
    {"a wall over a free cell turns a piece aside",
     2,
     ". r .\n. . .",
     ". r .\n. . .",
     {{1, 0, Type::CUTTINGBOARD, 0, Direction::N}}},
    {"a wall beside the gap",
     2,
     ". r .\n. s .",
     ". . .\n. s r",
     {{0, 0, Type::CUTTINGBOARD, 0, Direction::E}}},
    {"nothing falls out of a display case or into one",
     1,
     "r g\n. .\n. .",
     "r .\n. g\n. .",
     {{0, 2, Type::DISPLAY_CASE}, {1, 0, Type::DISPLAY_CASE}}},
    {"a collector keeps what stands on it", 1, "r g\n. .", "r .\n. g", {{0, 1, Type::COLLECTOR}}},
    {"through a portal, one after the other",
     1,
     R"(
        r . .
        g . .
        b s .
        s s .)",
     R"(
        . . .
        . . r
        . s g
        s s b)",
     {{0, 1, Type::PORTAL_INLET, 1}, {2, 3, Type::PORTAL_OUTLET, 1}}},
    {"a portal without an outlet is a plain cell", 1, "r\n.\n.", ".\n.\nr", {{0, 1, Type::PORTAL_INLET, 1}}},
};

void lay(LevelDef& level, const std::vector<Thing>& things) {
  for (const Thing& thing : things) {
    if (thing.side != Direction::NONE) continue;
    const std::string layer = std::to_string(static_cast<int>(getLayerIdFromType(thing.type)));
    // Cells that are in the layer already are kept and added to, so two portals, or things on top
    // of the drawing, don't wipe each other out.
    rt::Value cells = level.layers[layer].isNone() ? rt::Value::object() : level.layers[layer];
    cells.set(std::to_string(thing.x) + '_' + std::to_string(thing.y),
              rt::Value::object({{"type", toText(thing.type)}, {"data", thing.number}}));
    level.layers.set(layer, cells);
  }
}

TEST(Gravity, OneStep) {
  for (const Fall& fall : FALLS) {
    // The callback changes the level before the board is built from it, so portals and cases are
    // there from the start.
    BoardFixture game(fall.before, [&](LevelDef& level) { lay(level, fall.things); });
    for (const Thing& thing : fall.things) {
      if (thing.side == Direction::NONE) continue;
      const rt::Ref<GameObject> wall = rt::make<Wall>(*game.board, thing.side);
      // The cell is set first, so that the board receives the wall with its place.
      wall->setCell(thing.x, thing.y);
      game.board->addObject(wall);
    }
    const std::string before = game.text();
    const bool moved = rt::make<BoardMerger>(*game.board)->merge(fall.pass);
    EXPECT_EQ(game.text(), BoardFixture::tidy(fall.after)) << fall.what;
    // The return value must tell the truth as well: callers repeat merge() until it is false, so a
    // true without any change would keep them going for ever.
    EXPECT_EQ(moved, game.text() != before) << fall.what;
  }
}

// Portals side by side: each is two points of the way.
TEST(Gravity, ALongFallGoesOnInTheNextStep) {
  std::vector<Thing> things;
  // Each inlet at the bottom leads to the top of the next column. The piece goes down seven
  // columns this way and ends at (7, 0), as the last column has no inlet.
  for (int x = 0; x < 7; ++x) {
    things.push_back({x, 0, Type::PORTAL_INLET, x});
    things.push_back({x + 1, 2, Type::PORTAL_OUTLET, x});
  }
  BoardFixture game("r . . . . . . .\n. . . . . . . .\n. . . . . . . .",
                    [&](LevelDef& level) { lay(level, things); });
  const auto merger = rt::make<BoardMerger>(*game.board);
  // The first step ends halfway down column 5, after five portals; the second brings the piece to
  // the end, and a third finds nothing to move.
  for (auto [x, y] : {std::pair(5, 1), {7, 0}}) {
    EXPECT_TRUE(merger->merge(1));
    EXPECT_TRUE(game.at(x, y)) << game.text();
  }
  EXPECT_FALSE(merger->merge(1));
}

TEST(Gravity, NobodyComesOutOfAPortalTwiceInAMove) {
  BoardFixture game("r\n.\n.", [](LevelDef& level) {
    // The inlet lies under its own outlet, so the piece could go round without end.
    lay(level, {{0, 0, Type::PORTAL_INLET, 1}, {0, 2, Type::PORTAL_OUTLET, 1}});
  });
  const auto merger = rt::make<BoardMerger>(*game.board);
  for (int move = 0; move < 2; ++move) {
    // The loop's own bound of ten keeps the test finite. A count below ten shows that the piece
    // came to rest by itself.
    int steps = 0;
    while (steps < 10 && merger->merge(1)) ++steps;
    EXPECT_GT(steps, 0);
    EXPECT_LT(steps, 10);
    // The same merger is used for both moves, so this event is what must let the piece through the
    // portal again; without that, the second round would count no step.
    game.board->send(BoardEventType::MOVE_COMPLETE);
  }
}

}  // namespace
}  // namespace match
