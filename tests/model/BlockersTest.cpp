// What blockers and covers do when something breaks beside them, on them, or right through them.

#include <gtest/gtest.h>

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Type = GameObjectType;
using rt::Value;

// The piece goes as part of a match.
void matchAt(BoardFixture& game, int x, int y) {
  const rt::Ref<GameObject> piece = game.at(x, y);
  // The mark has to be set before explode() runs, as it is what tells this hit from a plain break.
  // No match is looked for, so a test that needs a match type sets it beforehand.
  piece->mark(DIRECT_MATCH);
  piece->explode();
}

// "sugar 2" for one that takes two more hits; "-" for an empty cell.
std::string stateOf(const GameObject* object) {
  if (!object) return "-";
  // Hits left are explodeNum less explodeCount: sugar made with 3 and hit once has 3 - 1, so
  // "sugar 2". A 0 can show too, for a pebble that takes a hit and stays on the board.
  return std::string(toText(object->type())) + ' ' +
         std::to_string(object->explodeNum - object->explodeCount);
}

TEST(Blocker, TakesWhatItIsMadeFor) {
  // The order matters: the loop takes hit >= BREAK for both kinds of break, so another kind of
  // match belongs before BREAK.
  enum Hit { RED, GREEN, BREAK, BOOSTER };
  const struct {
    Type kind;
    Value data;
    Hit hit;
    const char* left;
  } CASES[] = {
      {Type::SUGAR, 3, RED, "sugar 2"},
      {Type::SUGAR, "3", BREAK, "sugar 2"},
      {Type::CHOCOLATE, {}, GREEN, "-"},
      {Type::MARSHMALLOW, "many", RED, "-"},
      {Type::CHOCOLATE_CARAMEL, 3, RED, "-"},
      {Type::CHOCOLATE_CARAMEL, 1, BREAK, "milk 1"},
      {Type::SUGAR_COOKIE, 2, RED, "match_object 1"},
      {Type::SUGAR_COOKIE, 2, BREAK, "sugar_cookie 1"},
      {Type::MILK, {}, GREEN, "-"},
      {Type::STONE, {}, RED, "stone 1"},
      {Type::STONE, {}, BREAK, "-"},
      {Type::ROCK_CANDY, 2, RED, "rock_candy 1"},
      {Type::ROCK_CANDY, 2, GREEN, "rock_candy 2"},
      {Type::FALLING_ROCK_CANDY, 2, GREEN, "falling_rock_candy 2"},
      {Type::FALLING_ROCK_CANDY, 1, RED, "-"},
      {Type::TAFFY, {}, GREEN, "-"},
      {Type::STEEL, {}, BREAK, "steel 1"},
      {Type::STEEL, {}, BOOSTER, "invisible_brick 1"},
      {Type::MILK_GENERATOR, {}, RED, "milk_generator 1"},
      {Type::MILK_GENERATOR, {}, BOOSTER, "invisible_brick 1"},
      {Type::PEBBLE, {}, BOOSTER, "pebble 0"},
      {Type::SODA, "N", RED, "soda 1"},
      {Type::SODA, "N", GREEN, "soda 2"},
  };
  for (const auto& test : CASES) {
    SCOPED_TRACE(std::string(toText(test.kind)) + " hit " + std::to_string(test.hit));
    // Row 0 is the bottom row of the text, so 1, 0 and 1, 2 are the red pieces below and above the
    // middle, and 0, 1 is the green one to its left. The blocker itself is put down red: RED
    // matches its colour and GREEN doesn't, so rock candy 2 goes to 1 on the first and stays at 2
    // on the second.
    BoardFixture game("b r y \n g b g \n y r p",
                      [&](LevelDef& level) { put(level, test.kind, 1, 1, test.data, MatchColor::RED); });
    // A paused board doesn't step its turn on, so the cells can be read just as the hit left them.
    game.board->paused = true;
    if (test.hit == RED) matchAt(game, 1, 0);
    if (test.hit == GREEN) matchAt(game, 0, 1);
    if (test.hit >= BREAK) ObjectBreakerUtil::breakRow(*game.at(0, 1), 1, 0, test.hit == BOOSTER);
    // A second piece of the same match changes nothing, but for a bottle, and for the milk out of a caramel.
    if (test.hit == RED && test.kind != Type::SODA) matchAt(game, 1, 2);
    EXPECT_EQ(stateOf(game.at(1, 1)), test.left);
    // A red match opens the cookie at once, though it was made with 2, and the piece that comes
    // out has the cookie's colour. A break takes one layer, so there is no piece to look at then.
    if (test.kind == Type::SUGAR_COOKIE && test.hit == RED) {
      EXPECT_EQ(game.at(1, 1)->color(), MatchColor::RED);
    }
  }
}

// One letter a hit: m for a match there, b for a break.
TEST(Cover, WearsOffWithWhatBreaksInItsCell) {
  const struct {
    const char* name;
    Type cover;
    int layers;
    Type piece;
    // There is a third letter, n, for a match in the cell below, which reaches the middle from
    // beside.
    char hit;
    // Each is read from its own layer. Butter and ice under a blocker keep their count whatever
    // happens to the blocker. Glass over a blocker hit from beside stays while the blocker has a
    // layer left, as sugar 2 does, and goes together with its last one, as with taffy.
    const char *coverLeft, *pieceLeft;
  } CASES[] = {
      {"butter under a match", Type::BUTTER, 3, Type::MATCH_OBJECT, 'm', "butter 2", "-"},
      {"butter under a break", Type::BUTTER, 1, Type::MATCH_OBJECT, 'b', "-", "-"},
      {"butter under a blocker", Type::BUTTER, 2, Type::SUGAR, 'b', "butter 2", "sugar 1"},
      {"ice under a match", Type::POPSICLE_COVER, 2, Type::MATCH_OBJECT, 'm', "popsicle_cover 1", "-"},
      {"ice under a blocker", Type::POPSICLE_COVER, 2, Type::STONE, 'b', "popsicle_cover 2", "-"},
      {"glass over a match", Type::GLASS, 2, Type::MATCH_OBJECT, 'm', "glass 1", "-"},
      {"glass saves the piece", Type::GLASS, 2, Type::MATCH_OBJECT, 'b', "glass 1", "match_object 1"},
      {"a blocker's layer", Type::GLASS, 1, Type::SUGAR, 'n', "glass 1", "sugar 1"},
      {"a blocker's last layer", Type::GLASS, 1, Type::TAFFY, 'n', "-", "-"},
  };
  for (const auto& test : CASES) {
    SCOPED_TRACE(test.name);
    BoardFixture game("b r y \n g b g \n y r p", [&](LevelDef& level) {
      put(level, test.cover, 1, 1, test.layers);
      if (test.piece != Type::MATCH_OBJECT) put(level, test.piece, 1, 1, test.piece == Type::SUGAR ? 2 : 1);
    });
    game.board->paused = true;
    if (test.hit == 'm') matchAt(game, 1, 1);
    if (test.hit == 'n') matchAt(game, 1, 0);
    if (test.hit == 'b') ObjectBreakerUtil::breakRow(*game.at(0, 1));
    EXPECT_EQ(stateOf(game.board->getObject(1, 1, test.cover)), test.coverLeft);
    EXPECT_EQ(stateOf(game.at(1, 1)), test.pieceLeft);
  }
}

// The long one lies under ice, and glass over its corner doesn't hold it.
TEST(Popsicle, ComesFreeWithTheLastIceOverIt) {
  for (const char* size : {"2x2", "rnd_2x2"}) {
    BoardFixture game("b r y \n g b g \n y r p", [&](LevelDef& level) {
      // This is the upper left corner: the popsicle reaches right and down over 1, 1 and 0, 0 and
      // 1, 0. The corner itself has glass but no ice, and the ice at 2, 2 lies outside, so three
      // matches free it.
      put(level, Type::POPSICLE, 0, 1, size);
      for (auto [x, y] : {std::pair(1, 1), {0, 0}, {1, 0}, {2, 2}}) put(level, Type::POPSICLE_COVER, x, y, 1);
      put(level, Type::GLASS, 0, 1, 2);
      level.goals =
          Value::list({Value::object({{"type", "break"}, {"object_type", "popsicle"}, {"value", 9}})});
    });
    game.board->paused = true;
    for (auto [x, y] : {std::pair(1, 1), {0, 0}, {1, 0}}) {
      EXPECT_EQ(game.board->goals[0]->current, 0);
      matchAt(game, x, y);
    }
    EXPECT_EQ(game.board->goals[0]->current, 1);
    EXPECT_FALSE(game.board->getObject(0, 1, Type::POPSICLE));
  }
}

// Cells around the wall's; 1, 1 is its own.
TEST(ColorWall, OpensToItsOwnColour) {
  const struct {
    int x, y;
    const char* closed;
  } CASES[] = {{0, 1, "N"}, {1, 2, "NW"}, {1, 0, "NW"}, {1, 1, ""}};
  // The wall is red. The red piece at 0, 1 opens the left side and leaves "N"; the green one above
  // opens nothing; the red one below meets no closed side; a red match in the wall's own cell
  // opens both, and the wall leaves the board with its last side.
  for (const auto& test : CASES) {
    BoardFixture game("b g y \n r r b \n y r p", [](LevelDef& level) {
      put(level, Type::COLORWALL, 1, 1, Value::list({"left", "top"}), MatchColor::RED);
    });
    game.board->paused = true;
    matchAt(game, test.x, test.y);
    std::string closed;
    for (Direction side : {Direction::N, Direction::E, Direction::S, Direction::W}) {
      if (game.board->isClosed(1, 1, side)) closed += toText(side);
    }
    EXPECT_EQ(closed, test.closed) << test.x << test.y;
    EXPECT_EQ(game.board->getObject(1, 1, Type::COLORWALL) == nullptr, closed.empty());
  }
  // One of no colour takes one of the level's.
  const BoardFixture game("b g y", [](LevelDef& level) {
    put(level, Type::COLORWALL, 1, 0, Value::list({"left"}), MatchColor::RANDOM);
  });
  EXPECT_TRUE(isMatchColor(game.board->getObject(1, 0, Type::COLORWALL)->color()));
}

// It hits the glass over its neighbours before they hear of its match.
TEST(MatchExploder, BreaksItsPatternFirst) {
  BoardFixture game("b r y \n g b g \n y r p", [](LevelDef& level) {
    put(level, Type::MATCH_EXPLODER, 1, 1);
    put(level, Type::SUGAR, 0, 1, 2);
    put(level, Type::GLASS, 0, 1, 2);
    put(level, Type::PESO, 2, 1, Value::object({{"status", 0}}));
  });
  game.board->paused = true;
  game.at(1, 1)->matchExploderType = MatchType::MATCH_3;
  matchAt(game, 1, 1);
  // A match beside sugar takes a layer of it even through glass, as the cover cases show. Here the
  // pattern comes first and the glass takes that hit, so the sugar keeps both layers.
  EXPECT_EQ(stateOf(game.at(0, 1)), "sugar 2");
  EXPECT_EQ(stateOf(game.board->getObject(0, 1, Type::GLASS)), "glass 1");
  EXPECT_EQ(stateOf(game.at(2, 1)), "peso 1") << "a good coin pays for matches only";
}

// A rainbow is no match, but goes like one when it is swapped.
TEST(Bull, IsHitByARainbowBesideIt) {
  BoardFixture game("y p y \n g r@ b \n p y p", [](LevelDef& level) {
    put(level, Type::DIRECTION_BREAKER_BOMB, 0, 0, "N");
    put(level, Type::TAFFY, 0, 2);
  });
  const rt::Ref<GameObject> bull = game.at(0, 0), taffy = game.at(0, 2);
  game.swipe(1, 1, 0, 1);
  EXPECT_EQ(stateOf(bull.get()), "direction_breaker_bomb 2");
  // The taffy has the same rainbow beside it and isn't hit, so this is a rule of the bull and not
  // of blockers at large.
  EXPECT_EQ(stateOf(taffy.get()), "taffy 1");
}

// Full with the second match, off with the third: through sugar and glass, into the next bottle, up to steel.
TEST(Soda, BreaksItsLine) {
  BoardFixture game("g b y r p b y g \n r p g b y r g b", [](LevelDef& level) {
    put(level, Type::SODA, 1, 1, "E", MatchColor::GREEN);
    put(level, Type::SUGAR, 2, 1, 4);
    put(level, Type::GLASS, 3, 1, 3);
    put(level, Type::SODA, 4, 1, "S", MatchColor::RED);
    put(level, Type::GLASS, 4, 1, 2);
    put(level, Type::STEEL, 6, 1);
  });
  game.board->paused = true;
  const rt::Ref<GameObject> bottle = game.at(1, 1);
  GameObject& beside = *game.at(0, 1);
  for (int hits : {1, 0}) {
    bottle->onMatchBeside(beside);
    EXPECT_EQ(bottle->explodeNum - bottle->explodeCount, hits ? 1 : 0);
  }
  // At 0 the bottle is full but still stands; it takes one more match to set it off.
  EXPECT_EQ(game.at(1, 1), bottle.get());
  bottle->onMatchBeside(beside);
  std::string row;
  for (int x = 0; x < 8; ++x) row += stateOf(game.at(x, 1)) + ", ";
  // From the left: sugar 4 goes in one blast, glass 3 goes but the piece under it stays, the
  // second bottle goes along with its glass, the piece at 5 goes, and steel stops the blast before
  // the last piece.
  EXPECT_EQ(row, "match_object 1, -, -, match_object 1, -, -, steel 1, match_object 1, ");
  EXPECT_FALSE(game.board->getObject(3, 1, Type::GLASS));
  EXPECT_FALSE(game.board->getObject(4, 1, Type::GLASS));
  EXPECT_FALSE(game.at(4, 0)) << "the second bottle pointed down";
}

// It throws what the match beside it makes, onto other colours.
TEST(Pebble, ThrowsWhatTheMatchMakes) {
  const struct {
    MatchType match;
    Type thrown;
  } CASES[] = {{MatchType::MATCH_3, Type::MATCH_OBJECT},
               {MatchType::MATCH_4_ROW, Type::COLUMN_BREAKER},
               {MatchType::MATCH_4_COLUMN, Type::ROW_BREAKER},
               {MatchType::MATCH_L, Type::BOMB_BREAKER},
               {MatchType::NONE, Type::NONE}};
  for (const auto& test : CASES) {
    // The piece at 1, 0 is the one red piece on this board and the match takes it, so each red
    // piece counted afterwards was thrown by the pebble.
    BoardFixture game("b g b \n g b g \n b r g", [](LevelDef& level) {
      put(level, Type::PEBBLE, 1, 1, Value::object({{"min", 2}, {"max", 3}}));
    });
    game.board->paused = true;
    game.at(1, 0)->matchType = test.match;
    matchAt(game, 1, 0);
    game.presenter->settle();
    int thrown = 0;
    for (const rt::Ref<GameObject>& piece : game.board->objects())
      thrown += piece && piece->type() == test.thrown && piece->color() == MatchColor::RED;
    EXPECT_EQ(thrown, test.thrown == Type::NONE ? 0 : 2) << toText(test.match);
    EXPECT_EQ(game.at(1, 1)->type(), Type::PEBBLE);
  }
}

int countMilk(const BoardFixture& game) {
  return game.board->getBoardCount(Layer::PIECES, Type::MILK);
}

// One letter a move: b where milk was broken. How much there is after each.
TEST(Milk, SpreadsUnlessSomeIsBroken) {
  const struct {
    const char* name;
    Type source;
    // One digit a move. From 1, milk goes to 2 and 3, stays at 3 in the move where some was
    // broken, then goes to 4 and 5. A generator isn't milk itself, so its count starts from 0.
    const char *moves, *milk;
  } CASES[] = {
      {"by one a move", Type::MILK, "..b..", "23345"},
      {"out of a source after two moves", Type::MILK_GENERATOR, "...", "012"},
  };
  for (const auto& test : CASES) {
    BoardFixture game("b g b \n g b g \n b r g", [&](LevelDef& level) { put(level, test.source, 1, 1); });
    game.rules().silentMoveSet(1);
    std::string milk;
    for (const char* move = test.moves; *move; ++move) {
      if (*move == 'b') {
        // Broken and grown again, as far as the count goes.
        const rt::Ref<GameObject> cell = GameObjectFactory::createModel(Type::MILK, 1, 1, *game.board);
        cell->explodeNum = 2;
        cell->explode();
      }
      game.board->send(BoardEventType::VALID_MOVE_COMPLETE_MILK);
      milk += std::to_string(countMilk(game));
    }
    EXPECT_EQ(milk, test.milk) << test.name;
  }
}

TEST(Milk, StopsAtWallsAndCages) {
  BoardFixture game("b g r", [](LevelDef& level) {
    put(level, Type::MILK, 1, 0);
    put(level, Type::CUTTINGBOARD, 2, 0, Value::list({"left"}));
  });
  GameObject& caged = *game.at(0, 0);
  caged.setModifier(GameObjectFactory::createModifier(Type::CAGE, caged, 1));
  game.rules().silentMoveSet(1);
  // Milk has two ways to go from 1, 0: the cage holds the piece on the left, and the left wall of
  // the last cell shuts off the right, so the count stays at 1.
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE_MILK);
  EXPECT_EQ(countMilk(game), 1);
  caged.setModifier(nullptr);
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE_MILK);
  EXPECT_EQ(game.at(0, 0)->type(), Type::MILK);
}

}  // namespace
}  // namespace match
