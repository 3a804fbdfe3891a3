// How pieces take hits, and what the ones with a will of their own do.

#include <gtest/gtest.h>

#include <algorithm>

#include "logic/BoardReducer.h"
#include "logic/PregameBonusUtil.h"
#include "model/CollectibleManager.h"
#include "model/GameObjectFactory.h"
#include "model/pieces/SnakeEggModifier.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using Type = GameObjectType;

// Glass and cage as far as the pieces under them are concerned.
class Pane : public GameObject {
 public:
  // Three hits are needed to break the pane and a row deals it one at most, so it is still on the
  // board when its count is read.
  explicit Pane(AbstractBoard& board) : GameObject(board, Type::GLASS) {
    setCan(BREAKABLE, true);
    explodeNum = 3;
  }
};
// explode() does nothing but count. It neither takes the cage off nor limits itself, so a count of
// 1 after two blows shows that the piece passes on one hit a step.
class Bars : public GameObjectModifier {
 public:
  explicit Bars(GameObject& object) : GameObjectModifier(object, Type::CAGE) {}
  bool explodable() const override { return true; }
  void explode() override { ++explodeCount; }
};

// What a piece is hit by decides who takes the hit: the glass, the piece, or both.
TEST(Piece, GlassAndCagesTakeHits) {
  // onGlass and onPiece are the hits for a bare piece. With a cage on, the cage's share is onPiece
  // and the piece's own is 0. A plain break stops at the glass, the next three reach both, and a
  // match next door passes the glass by.
  const struct {
    const char* name;
    Mark from;
    int onGlass, onPiece;
  } cases[] = {
      {"a break", EXPLODED, 1, 0},
      {"its own match", DIRECT_MATCH, 1, 1},
      {"itself", SELF_EXPLODED, 1, 1},
      {"the explosion queue", FROM_EXPLODE_QUEUE, 1, 1},
      {"a match beside it", ADJACENT_MATCH, 0, 1},
  };
  for (const auto& row : cases) {
    for (bool caged : {false, true}) {
      SCOPED_TRACE(row.name);
      BoardFixture game("r g b");
      const rt::Ref<GameObject> piece = game.at(1, 0);
      const auto glass = rt::make<Pane>(*game.board);
      glass->setCell(1, 0);
      game.board->addObjects({glass});
      const auto cage = rt::make<Bars>(*piece);
      if (caged) piece->setModifier(cage);

      if (row.from != EXPLODED) piece->mark(row.from);
      piece->explode();
      piece->explode();  // one hit a step
      EXPECT_EQ(piece->explodeCount, caged ? 0 : row.onPiece);
      EXPECT_EQ(cage->explodeCount, caged ? row.onPiece : 0);
      // A cage shields the glass from what comes from below.
      EXPECT_EQ(glass->explodeCount, caged && row.onPiece ? 0 : row.onGlass);
      EXPECT_EQ(game.at(1, 0) == nullptr, !caged && row.onPiece == 1);
    }
  }
}

// What it wears is asked first, and takes the hits until it is gone.
TEST(Piece, WearsCagesAndBubbles) {
  // hits is how many blows it takes until nothing is worn; moves is what the piece can do
  // meanwhile. A cage with data 2 is there for the first blow and the second, and gone after that.
  const struct {
    const char* name;
    Type worn;
    rt::Value data;
    bool onSteel;
    int hits;
    bool moves;
  } cases[] = {{"a cage", Type::CAGE, 2, false, 2, false},
               {"a cage without hits", Type::CAGE, "", false, 1, false},
               {"a bubble around steel", Type::BUBBLE, {}, true, 1, true}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    BoardFixture game(test.onSteel ? "r s b" : "r g b");
    const rt::Ref<GameObject> piece = game.at(1, 0);
    piece->setModifier(GameObjectFactory::createModifier(test.worn, *piece, test.data));
    ASSERT_TRUE(piece->modifier());
    EXPECT_EQ(piece->movable(), test.moves);
    EXPECT_EQ(piece->interactable(), test.moves);
    EXPECT_EQ(piece->matchable(), !test.onSteel);
    game.board->paused = true;
    for (int hit = 1; hit <= test.hits; ++hit) {
      ASSERT_TRUE(piece->modifier()) << hit;
      piece->explode();
      // Ends the step for the piece. Without it the second blow on the two-hit cage would belong
      // to the same step and not count.
      piece->onAnimationComplete();
    }
    EXPECT_FALSE(piece->modifier());
    // The bubble works the other way round from the cage: steel can be moved while it is in a
    // bubble and stands fast afterwards, whereas a caged piece gets its movement back.
    EXPECT_EQ(piece->movable(), !test.onSteel);
    EXPECT_EQ(piece->explodeCount, 0);
  }
}

// Only a match does it, and only from the four sides.
TEST(Piece, HearsOfAMatchBesideIt) {
  struct Listener : GameObject {
    explicit Listener(AbstractBoard& board) : GameObject(board, Type::SUGAR) { explodeNum = 9; }
    void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  };
  BoardFixture game("r g b \n g b y \n r r y");
  game.board->paused = true;
  const auto listener = rt::make<Listener>(*game.board);
  // Row 0 is the bottom line of a drawing, so the listener at 1, 1 has (0, 0) on a diagonal, (0,
  // 1) to its left, (1, 0) below it and (2, 1) to its right.
  listener->setCell(1, 1);
  game.board->addObjects({listener});
  // hits is a running total on the one listener. The diagonal match leaves it at 0, so does the
  // plain break on the left, the match below makes it 1, and the match on the right comes in the
  // same step and adds nothing.
  for (const auto& [x, y, isMatch, hits] :
       {std::tuple(0, 0, true, 0), {0, 1, false, 0}, {1, 0, true, 1}, {2, 1, true, 1}}) {
    GameObject& piece = *game.at(x, y);
    if (isMatch) piece.mark(DIRECT_MATCH);
    const MatchColor color = piece.color();
    piece.explode(0.2);
    EXPECT_EQ(listener->explodeCount, hits) << x << y << " one hit a step";
    if (x == 1) {
      EXPECT_EQ(listener->explodeColorInfo, color);
    }
  }
}

TEST(SnakeEgg, HatchesUnlessItIsBroken) {
  for (bool isHit : {false, true}) {
    BoardFixture game("r g b");
    const rt::Ref<GameObject> piece = game.at(1, 0);
    piece->setModifier(GameObjectFactory::createModifier(Type::SNAKE_EGG, *piece, {}));
    EXPECT_TRUE(piece->movable());
    // The blow is spent on the egg: the piece stays, and with the egg gone the event below finds
    // nothing to hatch.
    if (isHit) piece->explode();
    game.board->paused = true;
    game.board->send(BoardEventType::VALID_MOVE_COMPLETE_SNAKE);
    game.presenter->settle();
    EXPECT_EQ(game.at(1, 0)->type(), isHit ? Type::MATCH_OBJECT : Type::SNAKE);
    EXPECT_FALSE(piece->modifier());
  }
}

TEST(Piece, LeavesWithItsLastHit) {
  BoardFixture game("r g b");
  game.board->paused = true;
  const rt::Ref<GameObject> piece = game.at(1, 0);
  piece->explodeNum = 3;
  for (int hit = 1; hit <= 3; ++hit) {
    // A rainbow's hit doesn't make the next one look like a rainbow's.
    EXPECT_EQ(piece->morphType, BreakType::NONE);
    piece->morphType = BreakType::RAINBOW;
    piece->explode();
    EXPECT_EQ(piece->explodeCount, hit);
    EXPECT_EQ(game.at(1, 0) == nullptr, hit == 3);
    game.presenter->settle();
    EXPECT_EQ(piece->isDisposed(), hit == 3);
    piece->onAnimationComplete();
  }
}

TEST(Piece, ADisarmedSpecialBreaksPlainly) {
  BoardFixture game("r g- b");
  game.at(1, 0)->disarm();
  game.at(1, 0)->explode();
  EXPECT_EQ(game.text(), "r . b\n");
}

// A swap of two specials costs it what it wears, and not what it can.
TEST(Piece, ASpecialKeepsItsPatternUnderABubble) {
  // Each pair is joined into the middle row of the drawing, where it takes up columns 2 and 3.
  // Either partner in turn is the one that wears something.
  for (const char* pair : {"r- b|", "r| b*", "r* b*", "rx b-", "r* bx", "r- b@", "r@ bx", "r@ b@", "r- bf"}) {
    for (const Type worn : {Type::BUBBLE, Type::SNAKE_EGG}) {
      for (const int x : {2, 3}) {
        SCOPED_TRACE(rt::join(pair, ", a ", toText(worn), " at ", x));
        BoardFixture game(
            rt::join("g y p o g y\n y p o g y p\n p o ", pair, " g o\n o g y p o g\n g y p o g y"));
        game.board->paused = true;
        const rt::Ref<GameObject> piece = game.at(x, 2);
        const BreakType look = piece->breakType;
        piece->setModifier(GameObjectFactory::createModifier(worn, *piece, {}));
        BoardReducer(*game.board).reduce(game.at(2, 2), game.at(3, 2));
        game.presenter->settle();
        EXPECT_FALSE(piece->modifier());
        ASSERT_EQ(game.at(x, 2), piece);
        EXPECT_EQ(piece->breakType, look);

        // The next hit, with others around it again.
        for (int cell = 0; cell < game.board->cells(); ++cell) {
          const int column = cell % game.board->width(), row = cell / game.board->width();
          if (!game.at(column, row))
            game.board->addObjects(
                {GameObjectFactory::createModel(Type::MATCH_OBJECT, column, row, *game.board)});
          // Pieces hit by the swap are still in that step and would take no second blow until it
          // is ended.
          game.at(column, row)->onAnimationComplete();
          if (game.at(column, row) != piece) game.at(column, row)->setColor(piece->color());
        }
        // Taken before the blow, because broken pieces leave the board and could not be asked for
        // their mark afterwards.
        const AbstractBoard::Objects others = game.board->objects();
        piece->explode();
        game.presenter->settle();
        // The piece may be one of the marked ones, so more than one is needed to show that its
        // pattern reached others.
        EXPECT_GT(std::ranges::count_if(others, [](const auto& each) { return each && each->has(EXPLODED); }),
                  1);
      }
    }
  }
}

TEST(Piece, TheEarliestMomentHolds) {
  BoardFixture game("r g b");
  // explode() takes 0 as no moment yet and replaces it with 0.3, while charge() takes 0 for a
  // moment and keeps it. Both replace -1. Otherwise the smaller number stays, whichever came
  // first: 0.5 then 0.3 gives 0.3, and so does 0.3 then 0.5.
  const struct {
    double first, second, exploded, charged;
  } cases[] = {{0.5, 0.3, 0.3, 0.3}, {0.3, 0.5, 0.3, 0.3}, {0, 0.3, 0.3, 0}, {-1, 0.3, 0.3, 0.3}};
  for (const auto& row : cases) {
    GameObject& piece = *game.at(0, 0);
    // The mark says that the piece has been hit in this step already. It therefore survives
    // explode(), and one piece serves all four rows.
    piece.mark(EXPLODED);
    piece.animationOffset = row.first;
    piece.explode(row.second);
    EXPECT_EQ(piece.animationOffset, row.exploded) << row.first;
    piece.animationOffset = row.first;
    piece.charge(row.second);
    EXPECT_EQ(piece.animationOffset, row.charged) << row.first;
  }
}

TEST(PlusMoves, GivesItsMovesOnce) {
  enum Fate { BREAKS, TURNS, IS_COVERED, BREAKS_AFTER_THE_END };
  // Data that isn't a positive number falls back to 2 moves: 0, -1 and "many" all do, while the
  // text "4" is read as 4. Turning into another special pays out like a break; being covered by
  // milk doesn't, nor does a break once the game is complete.
  const struct {
    rt::Value data;
    Fate fate;
    int given;
  } cases[] = {{3, BREAKS, 3},      {"4", BREAKS, 4}, {0, BREAKS, 2},     {-1, BREAKS, 2},
               {"many", BREAKS, 2}, {3, TURNS, 3},    {3, IS_COVERED, 0}, {3, BREAKS_AFTER_THE_END, 0}};
  for (const auto& row : cases) {
    BoardFixture game("r g+ b");
    game.rules().setMove(10);
    const rt::Ref<GameObject> piece = game.at(1, 0);
    piece->setData(row.data);
    if (row.fate == BREAKS_AFTER_THE_END) game.rules().setGameState(GameState::GAME_COMPLETE);
    const int before = game.rules().moveLeft();
    if (row.fate == TURNS || row.fate == IS_COVERED) {
      const Type other = row.fate == TURNS ? Type::ROW_BREAKER : Type::MILK;
      game.board->morphObject(*piece, GameObjectFactory::createModel(other, 1, 0, *game.board));
    } else {
      piece->explode();
      piece->forceExplode();
    }
    EXPECT_EQ(game.rules().moveLeft() - before, row.given) << row.data.text() << row.given;
  }
}

BoardFixture::Shape collecting(int wanted, rt::Value spawning = {}) {
  return [=](LevelDef& level) {
    level.goals = rt::Value::list({rt::Value::object({{"type", "collect"}, {"id", "1"}, {"value", wanted}})});
    // A clone, so that the two entries set below don't end up in the caller's object.
    rt::Value entry = spawning.isAbsent() ? rt::Value::object() : spawning.clone();
    entry.set("type", "drop_down");
    entry.set("collectible_on_board", 1);
    level.data = rt::Value::list({entry});
  };
}

// Collectors lie in the bottom row.
TEST(Collectible, IsCollectedAtTheBottom) {
  // Row 0 is the bottom. In the first board the swipe makes r r r there and c drops from row 1. In
  // the second c trades places with the g below it, which completes g g g in row 1. In the third
  // the same trade matches nothing, so it doesn't stand and nothing is collected.
  const struct {
    const char* name;
    const char* board;
    int fromX, fromY, toX, toY;
    int collected;
  } cases[] = {
      {"falls onto a collector", R"(
          g b y p b
          b c g y y
          r r g r p)",
       2, 0, 3, 0, 1},
      {"is swapped onto it by a move that matches", R"(
          g g y p b
          b c g g y
          r g r p p)",
       1, 0, 1, 1, 1},
      {"is swapped onto it in vain", R"(
          g b y p b
          b c y g y
          r o r p p)",
       1, 0, 1, 1, 0},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.name);
    BoardFixture game(row.board, collecting(3));
    game.swipe(row.fromX, row.fromY, row.toX, row.toY);
    EXPECT_EQ(game.board->goals[0]->current, row.collected);
  }
}

// One sign a move: x brings a collectible.
TEST(Collectible, ComesWhenItIsDue) {
  // Interval 3 brings one in moves 3 and 6. With a rule for collections it is the collection that
  // is counted from: made in move 1, it brings one in move 3, and the interval of 2 brings none by
  // itself. One eaten in move 1 is replaced in move 6, with both numbers at 0. In the last row the
  // collectible already lying there covers the one that is wanted.
  const struct {
    const char* name;
    int interval, afterCollect, wanted, column;
    BoardEventType inFirstMove;
    const char* moves;
  } cases[] = {
      {"every third move", 3, 0, 9, 0, BoardEventType::COUNT, "..x..x.."},
      {"two moves after a collection", 2, 1, 9, 0, BoardEventType::COLLECTIBLE_COLLECTED, "..x....."},
      {"in place of an eaten one", 0, 0, 9, 0, BoardEventType::COLLECTIBLE_EATEN, ".....x.."},
      {"no rule brings one", 0, 0, 9, 0, BoardEventType::COLLECTIBLE_COLLECTED, "........"},
      {"a column that never had one", 1, 0, 9, 1, BoardEventType::COUNT, "........"},
      {"enough are on the board", 1, 0, 1, 0, BoardEventType::COUNT, "........"},
  };
  for (const auto& row : cases) {
    BoardFixture game("c g b\ng b r\nb r g",
                      collecting(row.wanted, rt::Value::object({{"collectible_spawn_interval", row.interval},
                                                                {"spawn_after_collect", row.afterCollect}})));
    auto& manager = static_cast<CollectibleManager&>(*game.board->objectiveManager("drop_down"));
    std::string moves;
    for (int move = 1; move <= 8; ++move) {
      game.rules().silentMoveSet(move);
      game.board->send(BoardEventType::MOVE_INCREMENT);
      if (move == 1 && row.inFirstMove != BoardEventType::COUNT) game.board->send(row.inFirstMove);
      moves += manager.willSpawnCollectibleOnColumn(row.column) ? 'x' : '.';
      // The new one takes its goal; no second one comes in the same move.
      if (moves.back() == 'x') {
        EXPECT_EQ(manager.getNextCollectibleId(), "1");
        EXPECT_FALSE(manager.willSpawnCollectibleOnColumn(row.column));
      }
      game.board->send(BoardEventType::MOVE_POST_COMPLETE);
    }
    EXPECT_EQ(moves, row.moves) << row.name;
  }
}

// Hears the steps of a placement, and its end.
struct Ear : rt::Object {
  explicit Ear(BoardFixture& game) : game(game) {
    game.bus->on<&Ear::onStep>("pregame_start_next_boosters", *this);
    game.bus->on<&Ear::onEnd>("dispatchMissterypomoExplode", *this);
  }
  void onStep() { state = game.rules().gameState(); }
  void onEnd() { atEnd = game.text(); }

  BoardFixture& game;
  GameState state = GameState::GAME_OVER;
  std::string atEnd;
};

TEST(Placement, EveryBoosterLandsBeforePlayBegins) {
  BoardFixture game("r g b\ng b r\nb r g");
  const rt::Ref<Ear> ear = rt::make<Ear>(game);
  game.rules().currentBoosters = {
      {Type::RAINBOW, ""}, {Type::GENERIC_BOMB_BREAKER, ""}, {Type::X_BREAKER, ""}};
  game.bus->dispatchEventWith("dispatchPregameBonus");
  // The event starts the placement and returns with it under way; the steps run in settle().
  EXPECT_TRUE(game.rules().placingBooster());
  game.presenter->settle();
  EXPECT_TRUE(game.rules().playing());
  for (char sign : {'@', '*', 'x'})
    EXPECT_EQ(std::count(ear->atEnd.begin(), ear->atEnd.end(), sign), 1) << sign;
}

TEST(Placement, AGiftInMidGameKeepsThePlayerWaiting) {
  BoardFixture game("r g b\ng b r\nb r g");
  const rt::Ref<Ear> ear = rt::make<Ear>(game);
  game.bus->dispatchEventWith("dispatchChefPomoBonus");
  game.presenter->settle();
  // Heard in mid-placement. Afterwards the state is back to playing, as the last check shows, so
  // it couldn't be read from the rules any more.
  EXPECT_EQ(ear->state, GameState::PLACING_BOOSTERS);
  EXPECT_EQ(std::count(ear->atEnd.begin(), ear->atEnd.end(), '@'), 1);
  EXPECT_TRUE(game.rules().playing());
}

// On the side maps the streak stands still.
TEST(Placement, AStreakCountsOnTheMainMapOnly) {
  struct SideMap : HeardGame {
    bool inEpicFiestaMap() const override { return true; }
  };
  const auto placed = [](auto& game) {
    // The fixture lives for this line alone; the Ref keeps its level.
    const rt::Ref<LevelDef> level = BoardFixture("r g b\ng b r\nb r g").level;
    game.board->loadLevel(*level);
    PregameBonusUtil::spawn({{Type::RAINBOW, "sombreroBonusEvent"}}, *game.board);
    game.presenter->settle();
    return game.board->getBoardCount(Layer::PIECES, Type::RAINBOW);
  };
  TestBoard<> main(1);
  TestBoard<SideMap> side(1);
  EXPECT_EQ(placed(main), 1);
  EXPECT_EQ(placed(side), 0);
}

TEST(Placement, SmallXsGoOffOnceAllAreThere) {
  BoardFixture game("r g b y\ng b y r\nb y r g\ny r g b");
  PregameBonusUtil::spawn(
      {{Type::GENERIC_X_BREAKER, "missterypomo"}, {Type::GENERIC_X_BREAKER, "missterypomo"}}, *game.board);
  const int before = game.rules().score();
  game.presenter->settle();
  EXPECT_GT(game.rules().score(), before);
  for (const rt::Ref<GameObject>& piece : game.board->objects()) {
    EXPECT_TRUE(!piece || piece->type() != Type::GENERIC_X_BREAKER);
  }
  // The board isn't paused here, so the holes must have been filled again by now.
  EXPECT_EQ(game.text().find('.'), std::string::npos) << game.text();
}

}  // namespace
}  // namespace match
