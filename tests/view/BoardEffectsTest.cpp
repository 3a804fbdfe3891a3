/*
 * Runs the effects that play over the board and checks when they end, what they report and what
 * they leave behind. The fixture loads a level of 5 by 5 into a real board and view, and pass()
 * moves the simulated clock. After each effect its pictures must be gone from the effects layer.
 * Where sprites were moved, isAtHome compares them with the grid.
 */
#include <gtest/gtest.h>

#include "app/OrvoTimer.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObjectUtil.h"
#include "support/BoardFixture.h"
#include "support/TestFolder.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"
#include "view/effect/BubbleMakerEffect.h"
#include "view/effect/EndGameBonusEffect.h"
#include "view/effect/FrostingEffect.h"
#include "view/effect/LavaCakeDripEffect.h"
#include "view/effect/RollerEffect.h"
#include "view/effect/ShuffleEffect.h"
#include "view/effect/SwapGemsEffect.h"

namespace match {
namespace {

// A board that is seen.
struct BoardEffects : testing::Test {
  BoardEffects() {
    OrvoTimer::setClock(&engine.clock);
    board->loadLevel(*drawn.level);
    engine.stage->addChild(&view->container());
    // The layer in which the sprites lie at rest. It is taken after loading, as there are no
    // sprites before that.
    layer = spriteAt(0, 0)->parent();
  }
  ~BoardEffects() override {
    // The board goes first, since it refers to the view, and the view before the services it was
    // made with. The global clock is let go last, before the engine that owns it ends.
    board->dispose();
    view->dispose();
    services->dispose();
    OrvoTimer::setClock(nullptr);
  }

  rt::Ref<GameSprite> spriteAt(int x, int y) { return GameSprite::of(board->getObject(x, y)); }
  void pass(double seconds) {
    for (; seconds > 1e-9; seconds -= 0.01) engine.frame(std::min(seconds, 0.01));
  }
  // A piece without a sprite counts as at home. A sprite has to be back in its layer, unscaled and
  // unturned, at exactly the place its cell gives; one left in an effect's container would fail by
  // its parent.
  bool isAtHome(GameObject& piece) const {
    const GameSprite* sprite = GameSprite::of(&piece);
    return !sprite ||
           (sprite->parent() == layer && sprite->scaleX() == 1 && sprite->scaleY() == 1 &&
            sprite->rotation() == 0 && sprite->x() == GameObjectUtil::fromXGridToX(piece.xGrid()) &&
            sprite->y() == GameObjectUtil::fromYGridToY(piece.yGrid(), *board));
  }

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  rt::Ref<ViewServices> services = rt::make<ViewServices>(engine, *bus, assets);
  rt::Ref<GameView> view = rt::make<GameView>(*services, rt::make<rt::Container>());
  BoardFixture drawn{R"(
    r g b y r
    g b r p g
    b r g g o
    r g b r r
    g b r b y)"};
  RandomUtil random{1};
  MetaGame game;
  SessionFlagsVO flags;
  rt::Ref<Board> board = rt::make<Board>(BoardSurroundings{*bus, *view, random, drawn.config, flags, game});
  rt::Container* layer = nullptr;
};

// Notes the order of the two reports and the state of the board at each: the bus must hear of the
// end while the board is still shuffling, and the board's own listeners once it no longer is.
struct Listener : rt::Object {
  explicit Listener(Board& board) : board(board) {
    board.bus().on<&Listener::onBus>(NotificationType::SHUFFLE_ANIMATION_COMPLETE, *this);
    board.events.on<&Listener::onBoard>(BoardEventType::SHUFFLE_ANIMATION_COMPLETE, *this);
  }
  void onBus() { heard += board.shuffling ? "bus, " : "bus too late, "; }
  void onBoard() { heard += board.shuffling ? "board too early, " : "board, "; }
  Board& board;
  std::string heard;
};

// The turn stands still until the jar has gone.
TEST_F(BoardEffects, AShuffleEndsOnceWhateverHappensInTheMiddle) {
  // 2.0275 seconds: a fixed part and 0.004 for each of the 25 cells.
  constexpr double SECONDS = 1.9275 + 25 * 0.004;
  const auto ear = rt::make<Listener>(*board);
  rt::Ref<ShuffleEffect> jar;
  const struct {
    const char* name;
    std::function<void()> happens;
    bool endsAtOnce = false;
  } CASES[] = {
      {"nothing", [] {}},
      {"the window gets another size",
       [this] {
         view->initClipRect();
         view->changed(*board->getObject(0, 0));
       }},
      {"a pause",
       [this] {
         engine.pausable.pause();
         pass(3);
         engine.pausable.resume();
       }},
      {"a piece goes", [this] { board->getObject(2, 2)->dispose(); }},
      {"all pictures go", [this] { view->effects().removeChildren(0, -1, true); }},
      {"its owner lets go", [&jar] { jar = nullptr; }, true},
  };
  for (double moment : {0.1, 0.45, 1.0, 1.75}) {
    for (const auto& each : CASES) {
      SCOPED_TRACE(testing::Message() << each.name << " at " << moment);
      // Loads the level anew, which also brings back the piece that one of the cases disposes of.
      board->loadLevel(*drawn.level);
      board->moveMaker().shuffle();
      jar = rt::make<ShuffleEffect>(*services, *board);
      jar->start();
      EXPECT_TRUE(board->shuffling);
      pass(moment);
      each.happens();
      if (!each.endsAtOnce) {
        // Stops at 1.9975, just before the end, and the next 0.06 goes past it. The seconds spent
        // in a pause don't count, as the jar stands still then.
        pass(SECONDS - moment - 0.03);
        EXPECT_EQ(ear->heard, "");
        pass(0.06);
      }
      EXPECT_EQ(ear->heard, "bus, board, ");
      // The place of the piece that was disposed of may be empty.
      for (const auto& piece : board->objects()) EXPECT_TRUE(!piece || isAtHome(*piece));
      EXPECT_EQ(view->effects().childCount(), 0);
      // Time for a late second report, which would lengthen the text.
      pass(3);
      EXPECT_EQ(std::exchange(ear->heard, ""), "bus, board, ");
    }
  }
}

TEST_F(BoardEffects, NothingReachesTheNextLevel) {
  const auto ear = rt::make<Listener>(*board);
  const auto jar = rt::make<ShuffleEffect>(*services, *board);
  jar->start();
  int landed = 0;
  view->flyStar(*board->getObject(1, 1), [&landed] { ++landed; });
  pass(0.5);
  // Another level ends the shuffle without a report, unlike letting go of the jar, although the
  // jar is still held here.
  board->loadLevel(*drawn.level);
  EXPECT_FALSE(board->shuffling);
  // Long enough for the star and the jar to have finished if they had gone on.
  pass(3);
  EXPECT_EQ(ear->heard, "");
  EXPECT_EQ(landed, 0);
  EXPECT_EQ(view->effects().childCount(), 0);
}

TEST_F(BoardEffects, EveryStarLands) {
  const auto stars = rt::make<EndGameBonusEffect>(*services);
  std::string landed;
  stars->start(spriteAt(0, 0).get(), {300, -100}, [&] { landed += "there, "; });
  stars->start(spriteAt(1, 0).get(), {300, -100}, [&] { landed += "gone, "; });
  // Without a sprite there is nothing to fly from, but the callback must still come, at the same
  // time as the others.
  stars->start(nullptr, {300, -100}, [&] { landed += "never there, "; });
  pass(0.3);
  // The sprite's piece goes while its star is in the air.
  board->getObject(1, 0)->dispose();
  pass(0.38);
  engine.pausable.pause();
  pass(1);
  engine.pausable.resume();
  // 0.68 seconds have counted, as the paused one doesn't. The stars land before 0.72, in the order
  // in which they were started.
  EXPECT_EQ(landed, "");
  pass(0.04);
  EXPECT_EQ(landed, "there, gone, never there, ");
}

TEST_F(BoardEffects, TheGloveCarriesTwoPiecesToEachOther) {
  const rt::Ref<GameSprite> first = spriteAt(0, 1), second = spriteAt(3, 1);
  const double left = first->x(), right = second->x(), y = first->y();
  auto glove = rt::make<SwapGemsEffect>(*services);
  bool isDone = false;
  glove->selectGem(*first);
  glove->deselect();
  EXPECT_EQ(view->effects().childCount(), 0);
  glove->start(*first, *second, [&] { isDone = true; });
  pass(0.3);
  // The first piece has been lifted by more than 80; y grows downwards.
  EXPECT_LT(first->y(), y - 80);
  pass(1.1);
  // At 1.4 seconds the second one is on its way back, more than 80 below the row.
  EXPECT_GT(second->y(), y + 80);
  EXPECT_FALSE(isDone);
  pass(0.72);
  EXPECT_TRUE(isDone);
  EXPECT_EQ((rt::Point{first->x(), first->y()}), (rt::Point{right, y}));
  EXPECT_EQ((rt::Point{second->x(), second->y()}), (rt::Point{left, y}));
  // During the flight they may lie elsewhere; at the end both have to be back in the layer of the
  // pieces.
  EXPECT_TRUE(first->parent() == layer && second->parent() == layer);

  // Let go in the middle it leaves them where they were.
  first->update();
  second->update();
  // Its callback fails the test, because a glove that is let go must not report that it has
  // finished.
  glove->start(*first, *second, [] { ADD_FAILURE(); });
  pass(1.5);
  glove = nullptr;
  // A tween that outlived the glove would move the pieces away again within this second.
  pass(1);
  EXPECT_TRUE(isAtHome(*first->model()) && isAtHome(*second->model()));
  EXPECT_EQ(view->effects().childCount(), 0);
}

TEST_F(BoardEffects, ShortOnesRemoveThemselves) {
  GameSprite& sprite = *spriteAt(2, 2);
  // Nobody holds these effects: each has to stay alive until it is over and then take its own
  // picture away.
  RollerEffect::start(*services, sprite);
  BubbleMakerEffect::start(*services, sprite);
  LavaCakeDripEffect::start(*services, sprite);
  double done = 0;
  FrostingEffect::start(*services, sprite, true, [&] { done = engine.clock.seconds(); });
  EXPECT_EQ(view->effects().childCount(), 4);
  const double start = engine.clock.seconds();
  pass(3);
  // The frosting reports after 1.4 seconds; the tolerance allows for the steps of 0.01 in which
  // the clock moves.
  EXPECT_NEAR(done - start, 1.4, 0.02);
  EXPECT_EQ(view->effects().childCount(), 0);
}

}  // namespace
}  // namespace match
