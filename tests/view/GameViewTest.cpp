// Levels that are seen, and the same levels without pictures beside them.

#include "view/GameView.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "app/NotificationType.h"
#include "app/OrvoTimer.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/QuietBoard.h"
#include "runtime/stage/Quad.h"
#include "support/BoardFixture.h"
#include "support/BoardText.h"
#include "support/RandomLevel.h"
#include "support/TestFolder.h"
#include "view/AnimationManager.h"
#include "view/effect/GameEffectManager.h"
#include "view/effect/ShuffleEffect.h"

namespace match {
namespace {

// Does for the board in view what a level's screen does.
struct Screen : rt::Object {
  // The board is built from the view, the random numbers and the game of this screen, so these are
  // declared, and therefore built, before it.
  Screen(ViewServices& services, const BoardConfig& config, SessionFlagsVO& flags, int seed)
      : services(services),
        random(seed),
        view(rt::make<GameView>(services, rt::make<rt::Container>())),
        board(rt::make<Board>(BoardSurroundings{services.bus, *view, random, config, flags, game})) {
    services.engine.stage->addChild(&view->container());
    services.bus.on<&Screen::onGlazeBurst>(NotificationType::GLAZE_BURST, *this);
    services.bus.on<&Screen::onBeforeFailGame>(NotificationType::BEFORE_FAIL_GAME, *this);
    board->events.on<&Screen::onShuffling>(BoardEventType::SHUFFLING, *this);
  }
  ~Screen() override {
    // The board goes first, since it shows its pieces through the view.
    board->dispose();
    view->container().removeFromParent(true);
    view->dispose();
  }

  // Loading leaves the container hidden, so it is made visible here. The pregame bonus is
  // announced before the board starts.
  void load(LevelDef& level) {
    board->loadLevel(level);
    view->initClipRect();
    view->container().setVisible(true);
    services.bus.dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
    board->start();
  }
  // The answer comes 0.3 seconds later and not within the event, so frames pass in between as they
  // would while a screen shows something.
  void onGlazeBurst() {
    later(0.3, [this] { services.bus.dispatchEventWith(NotificationType::END_GAME_BONUS_START); });
  }
  void onBeforeFailGame() {
    later(0.3, [this] { services.bus.dispatchEventWith(NotificationType::FAIL_GAME); });
  }
  // The callback is registered before the effect starts, so its end can't be missed. The member
  // keeps the effect alive after this method returns.
  void onShuffling() {
    board->registerShuffleAnimationCompleteCallback();
    shuffle = rt::make<ShuffleEffect>(services, *board);
    shuffle->start();
  }
  void later(double seconds, std::function<void()> call) {
    // Goes by the pausable time, so the call waits as long as the board is paused.
    services.engine.pausable.after(seconds, *this, std::move(call));
  }

  ViewServices& services;
  MetaGame game;
  RandomUtil random;
  rt::Ref<GameView> view;
  rt::Ref<Board> board;
  rt::Ref<ShuffleEffect> shuffle;
};

struct Levels : testing::Test {
  // The same score for every entry in each table, so that results don't hang on a particular kind
  // of piece. The clock has to be set before anything asks for the time.
  Levels() {
    OrvoTimer::setClock(&engine.clock);
    services = rt::make<ViewServices>(engine, *bus, assets);
    services->animationManager->init();
    services->gameEffectManager->init();
    config.matchScore.fill(50);
    config.objectScore.fill(10);
  }
  ~Levels() override {
    services->dispose();
    OrvoTimer::setClock(nullptr);
  }
  // Plays one level on a board in view and on a board without pictures, with the same seed and
  // moves, and expects the same course and end. The frame is the length of a step in seconds.
  void playBoth(LevelDef& level, int seed, double frame);

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  rt::Ref<ViewServices> services;
  BoardConfig config;
  SessionFlagsVO flags;
};

// Relies on the children of the tile container standing in the order of the Layer values. The cast
// to a reference throws if a child is no container.
const rt::Container& layerOf(const Screen& screen, Layer layer) {
  const auto* layers = dynamic_cast<rt::Container*>(screen.view->container().find("tile_container"));
  return dynamic_cast<rt::Container&>(*layers->childAt(static_cast<int>(layer)));
}

// Nothing is left over from what has been shown, and everything stands where the board has it.
void expectSeenAsItIs(const Screen& screen) {
  const rt::Container& pieces = layerOf(screen, Layer::PIECES);
  int count = 0;
  for (const rt::Ref<GameObject>& piece : screen.board->objects()) {
    if (!piece) continue;
    const GameSprite* sprite = GameSprite::of(piece.get());
    // This leaves the helper only; the test that called it goes on.
    ASSERT_TRUE(sprite) << toText(piece->type());
    // These reach over their neighbours.
    Layer shown = Layer::PIECES;
    if (piece->type() == GameObjectType::STEEL || piece->type() == GameObjectType::MILK_GENERATOR)
      shown = Layer::OVER;
    if (piece->type() == GameObjectType::BUTTON) shown = Layer::GLASS;
    EXPECT_EQ(sprite->parent(), &layerOf(screen, shown));
    if (shown == Layer::PIECES) ++count;
    EXPECT_EQ(sprite->x(), GameObjectUtil::fromXGridToX(piece->xGrid()));
    EXPECT_EQ(sprite->y(), GameObjectUtil::fromYGridToY(piece->yGrid(), *screen.board));
  }
  EXPECT_EQ(pieces.childCount(), count);
}

void Levels::playBoth(LevelDef& level, int seed, double frame) {
  Screen screen(*services, config, flags, seed);
  QuietBoard<> quiet(config, flags, seed);
  Board &board = *screen.board, &twin = *quiet.board;
  std::string end, quietEnd;
  for (auto result : {NotificationType::COMPLETE_GAME, NotificationType::FAIL_GAME}) {
    // The text joins the kind of result with the board at that moment, so a single comparison
    // covers both.
    bus->on(result, screen, [&](rt::Event& event) { end = std::string(event.type()) + boardText(board); });
    quiet.bus->on(result, twin,
                  [&](rt::Event& event) { quietEnd = std::string(event.type()) + boardText(twin); });
  }
  // Runs frames until the board takes a move or the game is over, for at most 2000 seconds of
  // simulated time, then lets the quiet board finish its turn. Returns whether the game goes on.
  auto rest = [&] {
    for (double left = 2000; left > 0 && end.empty() && !board.interactable(); left -= frame)
      engine.frame(frame);
    quiet.presenter->settle();
    return end.empty();
  };

  screen.load(level);
  twin.loadLevel(level);
  while (rest()) {
    ASSERT_EQ(boardText(board), boardText(twin));
    expectSeenAsItIs(screen);
    const BoardMoveMaker::Move move = board.moveMaker().getRandomMove();
    ASSERT_TRUE(move) << boardText(board);
    // The move points to pieces of the board in view, so the twin's are looked up by cell. This
    // must come before the swipe, which may change those cells.
    GameObject* first = twin.getObject(move.first->xGrid(), move.first->yGrid());
    GameObject* second = twin.getObject(move.second->xGrid(), move.second->yGrid());
    board.swipeObject(*move.first, *move.second, move.direction);
    twin.swipeObject(*first, *second, move.direction);
  }
  EXPECT_EQ(end, quietEnd);
}

// Every row and column holds three different colours, so nothing matches by itself.
constexpr std::string_view CALM = "r g b \n g b r \n b r g";

// However long its frames are. VELLORAN_SOAK plays more of them.
TEST_F(Levels, GoAsTheyDoWithoutPictures) {
  constexpr double FRAMES[] = {1 / 60.0, 1 / 20.0, 0.1};
  const char* wished = std::getenv("VELLORAN_SOAK");
  // Text that is no number gives 0, and then no level is played.
  const int levels = wished ? std::atoi(wished) : 30;
  // An ASSERT in playBoth ends only that call, so the loop itself has to stop at the first
  // failure.
  for (int seed = 1; seed <= levels && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    // The seed picks the frame length as well: seed 1 plays at 1/20, seed 2 at 0.1 and seed 3 at
    // 1/60 of a second.
    playBoth(*randomLevel(seed), seed, FRAMES[seed % 3]);
  }
}

// One outlet lies in a hole, and one piece may pass both portals in one go.
TEST_F(Levels, GoThroughPortalsAsWell) {
  // Rows count from the bottom, so the hole in the first line is cell 3,4, where the first outlet
  // lies. A piece that leaves it falls down column 3 to the inlet at 3,2 and comes out at 4,1.
  constexpr std::string_view ANY_COLORS = "a a a # a \n a a a a a \n a a a a a \n a a a a a \n a a a a a";
  const BoardFixture drawing(ANY_COLORS, [](LevelDef& level) {
    put(level, GameObjectType::PORTAL_INLET, 1, 0, 0);
    put(level, GameObjectType::PORTAL_OUTLET, 3, 4, 0);
    put(level, GameObjectType::PORTAL_INLET, 3, 2, 1);
    put(level, GameObjectType::PORTAL_OUTLET, 4, 1, 1);
  });
  playBoth(*drawing.level, 1, 0.1);
}

// The game plays them by itself, as fast as it can.
TEST_F(Levels, CanBePlayedInOneFrame) {
  flags.aiMode = flags.aiManyMode = true;
  for (int seed = 1; seed <= 6; ++seed) {
    const rt::Ref<LevelDef> level = randomLevel(seed);
    put(*level, GameObjectType::PINWHEEL, 2, 2, 3, MatchColor::RED);
    Screen screen(*services, config, flags, seed);
    QuietBoard<> quiet(config, flags, seed);
    // Both boards load the same level and play it to the end within the call; the engine runs no
    // frame here, so no rule may wait for a picture.
    for (Board* board : {screen.board.get(), quiet.board.get()}) {
      ASSERT_TRUE(board->loadLevel(*level));
      board->aiPlayOneGame();
    }
    const AiGameResult &seen = screen.board->aiResult, &unseen = quiet.board->aiResult;
    EXPECT_EQ(seen.won, unseen.won) << seed;
    EXPECT_EQ(seen.score, unseen.score) << seed;
    EXPECT_EQ(seen.movesLeft, unseen.movesLeft) << seed;
  }
}

TEST_F(Levels, GoOnWithWhatPiecesWear) {
  constexpr std::string_view ANY_COLORS = "a a a a a \n a a a a a \n a a a a a \n a a a a a \n a a a a a";
  const BoardFixture drawing(ANY_COLORS, [](LevelDef& level) {
    rt::Value pieces = level.layers["2"];
    // Dresses the pieces on the diagonal: cells 0, 2 and 4 get a cage, 1 and 3 a bubble, each with
    // its index as data.
    for (int i = 0; i < 5; ++i) {
      pieces.set(LevelDef::cellKey(i, i), rt::Value::object({{"type", "match_object"},
                                                             {"modifierType", i % 2 ? "bubble" : "cage"},
                                                             {"modifierData", i}}));
    }
  });
  playBoth(*drawing.level, 1, 1 / 20.0);
}

// Whoever has placed the boosters flies off first: 3.15 s for one, after a short wait for each step.
TEST_F(Levels, BeginWhenTheCompanionHasLeft) {
  // A plain quad is enough for the companion, as only its time matters here.
  services->makeCompanion = [](std::string_view) { return rt::make<rt::Quad>(10.0, 10.0); };
  Screen screen(*services, config, flags, 1);
  ASSERT_TRUE(screen.board->loadLevel(*BoardFixture(CALM).level));
  screen.board->rules().currentBoosters = {{GameObjectType::RAINBOW, "chef"}};
  bus->dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
  double passed = 0;
  // The limit of 10 seconds ends the loop if the booster is never placed, and the check below then
  // fails.
  for (; passed < 10 && screen.board->rules().placingBooster(); passed += 0.02) engine.frame(0.02);
  // The two waits and the flight make 3.55 seconds; the tolerance covers the steps of 0.02.
  EXPECT_NEAR(passed, 0.2 + 0.2 + 3.15, 0.1);
  EXPECT_EQ(screen.board->getBoardCount(Layer::PIECES, GameObjectType::RAINBOW), 1);
}

// Broken steel, an open gate: there is no floor any more, and the background is seen.
TEST_F(Levels, AHoleThatOpensIsSeen) {
  Screen screen(*services, config, flags, 1);
  Board& board = *screen.board;
  ASSERT_TRUE(board.loadLevel(*BoardFixture("r g b \n g s r \n b r g").level));
  screen.view->initClipRect();
  screen.view->container().setVisible(true);
  // Steel stands in the middle cell, and there is still floor under it. Keys are made of column
  // and row.
  EXPECT_TRUE(board.tileSpritePos.contains("1_1"));
  board.morphObject(*board.getObject(1, 1),
                    GameObjectFactory::createModel(GameObjectType::INVISIBLE_BRICK, 1, 1, board));
  engine.frame(0.1);
  EXPECT_FALSE(board.tileSpritePos.contains("1_1"));
  // The neighbour keeps its floor: only the cell that opened loses it.
  EXPECT_TRUE(board.tileSpritePos.contains("1_2"));
}

// It may have to fall at any time.
TEST_F(Levels, WhatShakesStaysInItsCell) {
  Screen screen(*services, config, flags, 1);
  ASSERT_TRUE(screen.board->loadLevel(*BoardFixture("r g b \n g s r \n b r g").level));
  GameObject& steel = *screen.board->getObject(1, 1);
  // The inner container does the shaking. The sprite around it has to stay exactly on its cell,
  // which is checked after each frame.
  const rt::Container& picture = *GameSprite::of(&steel)->spriteContainer();
  screen.view->wiggle(steel);
  double reach = 0;
  // 45 frames make 0.75 seconds, by which the shaking must be over and the picture back at exactly
  // HALF.
  for (int i = 0; i < 45; ++i) {
    engine.frame(1 / 60.0);
    expectSeenAsItIs(screen);
    // Keeps the widest distance from the middle. Without it a picture that never moved would pass
    // as well.
    reach = std::max(reach, std::abs(picture.x() - GameSprite::HALF));
  }
  EXPECT_GE(reach, 1);
  EXPECT_EQ(picture.x(), GameSprite::HALF);
}

TEST_F(Levels, AreBuiltInLayersAndTakenDownWhole) {
  Screen screen(*services, config, flags, 1);
  const BoardFixture drawing(CALM, [](LevelDef& level) {
    // Four objects share one cell, so what decides where each is seen is its type, not its place.
    for (auto type : {GameObjectType::BUTTON, GameObjectType::BUTTON_TILE, GameObjectType::DISPLAY_CASE,
                      GameObjectType::COLLECTOR})
      put(level, type, 0, 0);
    put(level, GameObjectType::MILK_GENERATOR, 1, 0);
    put(level, GameObjectType::STEEL, 2, 0);
  });
  ASSERT_TRUE(screen.board->loadLevel(*drawing.level));
  EXPECT_FALSE(screen.view->container().isVisible());
  constexpr std::pair<GameObjectType, Layer> SEEN_ON[] = {
      {GameObjectType::STEEL, Layer::OVER},        {GameObjectType::MILK_GENERATOR, Layer::OVER},
      {GameObjectType::BUTTON, Layer::GLASS},      {GameObjectType::BUTTON_TILE, Layer::UNDER},
      {GameObjectType::DISPLAY_CASE, Layer::OVER}, {GameObjectType::COLLECTOR, Layer::ENDS},
  };
  // Asks for the object and its view first, so one that wasn't found gives false instead of a
  // crash.
  auto seenOn = [&](const GameObject* object, Layer layer) {
    return object && object->view && GameSprite::of(object)->parent() == &layerOf(screen, layer);
  };
  // Each type is tried twice: as loaded with the level, and as added to a board that is already
  // there. The layer searched in the board is not the layer it is seen on.
  for (auto [type, layer] : SEEN_ON) {
    const GameObject* found = nullptr;
    for (const rt::Ref<GameObject>& object : screen.board->layer(getLayerIdFromType(type))) {
      if (object && object->type() == type) found = object.get();
    }
    EXPECT_TRUE(seenOn(found, layer)) << toText(type);
    const auto later = GameObjectFactory::createModel(type, 1, 1, *screen.board);
    screen.board->addObject(later);
    EXPECT_TRUE(seenOn(later.get(), layer)) << toText(type) << " that came later";
  }
  // Two display cases are on the board by now, one loaded and one added, yet the floor layer has a
  // single child.
  EXPECT_EQ(layerOf(screen, Layer::FLOOR).childCount(), 1) << "the floor of the display case";

  screen.view->initClipRect();
  screen.view->container().setVisible(true);
  // Something has to be in the effect layer, or finding it empty after the reset would prove
  // nothing.
  screen.view->addEffect(rt::make<rt::Container>());
  screen.board->reset();
  EXPECT_FALSE(screen.view->container().isVisible());
  EXPECT_EQ(screen.view->effects().childCount(), 0);
  for (int layer = 0; layer < NUM_OF_LAYER; ++layer)
    EXPECT_EQ(layerOf(screen, static_cast<Layer>(layer)).childCount(), 0) << layer;
}

// Whatever happens to what is seen, and however long it takes.
TEST_F(Levels, RulesGoOnWhenTheyAreToWhateverIsSeen) {
  Screen screen(*services, config, flags, 1);
  const BoardFixture drawing(CALM);
  Board& board = *screen.board;
  ASSERT_TRUE(board.loadLevel(*drawing.level));
  BoardPresenter& view = *screen.view;
  std::string heard;
  auto hear = [&](const char* what) {
    // Each call also checks that the view doesn't count as complete while its callback is still
    // running. If it did, "too late" would appear in the text.
    return [&, what] { heard += view.isComplete() ? "too late, " : what; };
  };
  const int step = board.turnStep();

  GameObject& broken = *board.getObject(0, 0);
  // The count reaches its goal, so the piece is broken for good. The reference below keeps the
  // object alive, so that its disposal can still be checked at the end.
  broken.explodeCount = broken.explodeNum;
  const rt::Ref<GameObject> kept(&broken);
  view.explode(broken);
  // This piece loses its sprite before its motion begins. The rule must be called all the same,
  // and after the usual time of the motion.
  board.getObject(1, 0)->view->dispose();
  view.play(*board.getObject(1, 0), AnimationType::MOVE_TO, nullptr, hear("unseen, "));
  // The callback starts another motion. The view must wait for that one too before it reports to
  // the board.
  view.play(*board.getObject(2, 0), AnimationType::MOVE_TO, nullptr, [&] {
    heard += "long, ";
    view.play(*board.getObject(1, 1), AnimationType::MOVE_TO, nullptr, hear("another, "));
  });
  view.play(*board.getObject(0, 1), AnimationType::NONE, nullptr, hear("short, "));
  view.play(*board.getObject(2, 1), AnimationType::MOVE_TO, nullptr, hear("vanished, "));
  // The sprite has no such motion, but the rule takes its time.
  view.play(*board.getObject(0, 2), AnimationType::ROTATE, nullptr, hear("turned, "), 0.3);
  view.wait(0.5, *board.getObject(1, 2), hear("waited, "));
  // Nothing may be called from within play or wait, not even for the motion that takes no time.
  EXPECT_EQ(heard, "");
  engine.frame(0.1);
  // This sprite is lost in the middle of its motion, after 0.1 seconds.
  board.getObject(2, 1)->view->dispose();
  for (int i = 0; i < 30; ++i) engine.frame(0.1);
  // The order follows the times: the turn takes 0.3 and the wait 0.5 seconds. The three moves take
  // longer and end in the order they were started, and the one started last follows.
  EXPECT_EQ(heard, "short, turned, waited, unseen, long, vanished, another, ");
  EXPECT_TRUE(kept->isDisposed());
  EXPECT_GT(board.turnStep(), step) << "the board has heard";
}

// Three rows of nine with five colours, shifted from row to row so that no neighbours are alike.
constexpr const char* ROWS = "r g b y p r g b y \n b y p r g b y p r \n p r g b y p r g b \n";

// However much the rules set off, the pictures keep up. The same board ends the same without any.
TEST_F(Levels, KeepNobodyWaiting) {
  const struct {
    const char* swapped;
    int moves;  // Left after a win; 0 goes on.
    double seconds, tap;
  } cases[] = {{"r-", 0, 4, 0}, {"r*", 0, 4, 0}, {"rx", 0, 4, 0}, {"r", 20, 6, 0},
               {"r", 90, 6, 0}, {"r", 90, 2, 1}, {"r", 900, 6, 0}};
  for (const auto& test : cases) {
    SCOPED_TRACE(rt::join(test.swapped, " with ", test.moves, " moves left, a tap after ", test.tap));
    // The fifth and sixth pieces are the two swapped below. With three rows and one more beneath
    // it, this line is row 4 from the bottom.
    const std::string middle = rt::join("g b y p r@ ", test.swapped, " b y p \n");
    const BoardFixture drawing(rt::join(ROWS, middle, ROWS, "g b y p r g b y p"), [&](LevelDef& level) {
      // The swap takes one move, so 21 leaves 20 and 91 leaves 90.
      level.limit = std::max(test.moves, 20) + 1;
      if (test.moves == 0) return;
      // A single red piece wins, so the swap ends the level and the moves left over turn into the
      // bonus. Without this goal the level just goes on.
      level.goals = rt::Value::list({rt::Value::object(
          {{"type", "break"}, {"object_type", "match_object"}, {"color", "red"}, {"value", 1}})});
    });
    Screen screen(*services, config, flags, 1);
    Board& board = *screen.board;
    bool isOver = false;
    bus->on(NotificationType::COMPLETE_GAME, screen, [&](rt::Event&) { isOver = true; });
    screen.load(*drawing.level);
    // Gives the start of the level 100 frames to come to rest; these don't count towards the time.
    for (int i = 0; i < 100 && !board.interactable(); ++i) engine.frame(1 / 60.0);
    board.swipeObject(*board.getObject(4, 4), *board.getObject(5, 4), Direction::E);
    double seconds = 0;
    for (int frame = 0; frame < 2000 && !isOver && !board.interactable(); ++frame) {
      // The turn that wins has a time of its own.
      if (test.moves == 0 || BoardPace::isBonus(board)) seconds += 1 / 60.0;
      // Once the tap is due, the view is hurried before each further frame. The same 90 moves then
      // have 2 seconds instead of 6.
      if (test.tap > 0 && seconds > test.tap) screen.view->hurry();
      engine.frame(1 / 60.0);
    }
    EXPECT_LT(seconds, test.seconds);
    EXPECT_EQ(isOver, test.moves > 0);
  }
}

// Where only three colours fall, they match again and again.
TEST_F(Levels, ShowThirtyWavesWithinSixSeconds) {
  const BoardFixture drawing(rt::join(ROWS, ROWS, ROWS), [](LevelDef& level) {
    level.limit = 99;
    // A score this high keeps the level from being won before the long turn comes.
    level.goals = rt::Value::list({rt::Value::object({{"type", "score"}, {"value", 1000000000}})});
    // New pieces come from three colours in equal shares, while the drawing has five, so the waves
    // grow longer as the others disappear.
    level.colorTable.importColorTable(
        rt::Value::list({rt::Value::object({{"id", "0"}, {"red", 1}, {"green", 1}, {"blue", 1}})}));
  });
  Screen screen(*services, config, flags, 1);
  Board& board = *screen.board;
  screen.load(*drawing.level);
  for (int i = 0; i < 600 && !board.interactable(); ++i) engine.frame(1 / 60.0);
  int waves = 0;
  double seconds = 0;
  // Plays turn after turn until one has 30 waves. The time starts anew with each turn, so what is
  // checked is the time of that last one. A turn longer than 60 seconds leaves the board busy and
  // ends the loop.
  while (waves < 30 && board.interactable()) {
    const int before = board.waves();
    const BoardMoveMaker::Move move = board.moveMaker().getAIMove(0);
    ASSERT_TRUE(move);
    board.swipeObject(*move.first, *move.second, move.direction);
    for (seconds = 0; seconds < 60 && !board.interactable(); seconds += 1 / 60.0) engine.frame(1 / 60.0);
    waves = board.waves() - before;
  }
  EXPECT_GE(waves, 30);
  EXPECT_LT(seconds, 6);
}

// Its rules don't reach into the next one.
TEST_F(Levels, EndWithAllThatWasToCome) {
  Screen screen(*services, config, flags, 1);
  const BoardFixture drawing(CALM);
  Board& board = *screen.board;
  ASSERT_TRUE(board.loadLevel(*drawing.level));
  BoardPresenter& view = *screen.view;
  bool isHeard = false;
  auto hear = [&] { isHeard = true; };
  // Three kinds of waiting rules: a delayed call, a flight and a motion. After 0.1 seconds none of
  // them is due, so the new level comes while all are open.
  view.delayedCall(0.2, board, hear);
  view.flyStar(*board.getObject(0, 0), hear);
  view.play(*board.getObject(0, 0), AnimationType::MOVE_TO, nullptr, hear);
  engine.frame(0.1);
  board.loadLevel(*drawing.level);
  EXPECT_TRUE(view.isComplete());
  // Three more seconds would be enough for each of them to be heard if it had outlived the change
  // of level.
  for (int i = 0; i < 30; ++i) engine.frame(0.1);
  EXPECT_FALSE(isHeard);
}

}  // namespace
}  // namespace match
