// Levels that are seen, and the same levels without pictures beside them.

#include "view/GameView.h"

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "app/OrvoTimer.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/QuietBoard.h"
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
    board->dispose();
    view->container().removeFromParent(true);
    view->dispose();
  }

  void load(LevelDef& level) {
    board->loadLevel(level);
    view->initClipRect();
    view->container().setVisible(true);
    services.bus.dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
    board->start();
  }
  void onGlazeBurst() {
    later(0.3, [this] { services.bus.dispatchEventWith(NotificationType::END_GAME_BONUS_START); });
  }
  void onBeforeFailGame() {
    later(0.3, [this] { services.bus.dispatchEventWith(NotificationType::FAIL_GAME); });
  }
  void onShuffling() {
    board->registerShuffleAnimationCompleteCallback();
    shuffle = rt::make<ShuffleEffect>(services, *board);
    shuffle->start();
  }
  void later(double seconds, std::function<void()> call) {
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
  void playBoth(LevelDef& level, int seed, double frame);

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  rt::Ref<ViewServices> services;
  BoardConfig config;
  SessionFlagsVO flags;
};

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
    ++count;
    const GameSprite* sprite = GameSprite::of(piece.get());
    ASSERT_TRUE(sprite) << toText(piece->type());
    EXPECT_EQ(sprite->parent(), &pieces);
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
    bus->on(result, screen, [&](rt::Event& event) { end = std::string(event.type()) + boardText(board); });
    quiet.bus->on(result, twin,
                  [&](rt::Event& event) { quietEnd = std::string(event.type()) + boardText(twin); });
  }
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
    GameObject* first = twin.getObject(move.first->xGrid(), move.first->yGrid());
    GameObject* second = twin.getObject(move.second->xGrid(), move.second->yGrid());
    board.swipeObject(*move.first, *move.second, move.direction);
    twin.swipeObject(*first, *second, move.direction);
  }
  EXPECT_EQ(end, quietEnd);
}

constexpr std::string_view CALM = "r g b \n g b r \n b r g";

void put(LevelDef& level, const char* type, int x, int y, const rt::Value& data = {}) {
  const std::string layer = std::to_string(static_cast<int>(getLayerIdFromType(gameObjectType(type))));
  if (!level.layers[layer]) level.layers.set(layer, rt::Value::object());
  rt::Value cells = level.layers[layer];
  cells.set(LevelDef::cellKey(x, y), rt::Value::object({{"type", type}, {"data", data}}));
}

// However long its frames are.
TEST_F(Levels, GoAsTheyDoWithoutPictures) {
  constexpr double FRAMES[] = {1 / 60.0, 1 / 20.0, 0.1};
  for (int seed = 1; seed <= 30 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    playBoth(*randomLevel(seed), seed, FRAMES[seed % 3]);
  }
}

// One outlet lies in a hole, and one piece may pass both portals in one go.
TEST_F(Levels, GoThroughPortalsAsWell) {
  constexpr std::string_view ANY_COLORS = "a a a # a \n a a a a a \n a a a a a \n a a a a a \n a a a a a";
  const BoardFixture drawing(ANY_COLORS, [](LevelDef& level) {
    put(level, "portal_inlet", 1, 0, 0);
    put(level, "portal_outlet", 3, 4, 0);
    put(level, "portal_inlet", 3, 2, 1);
    put(level, "portal_outlet", 4, 1, 1);
  });
  playBoth(*drawing.level, 1, 0.1);
}

TEST_F(Levels, AreBuiltInLayersAndTakenDownWhole) {
  Screen screen(*services, config, flags, 1);
  const BoardFixture drawing(CALM, [](LevelDef& level) {
    for (const char* type : {"button", "button_tile", "display_case", "collector"}) put(level, type, 0, 0);
    put(level, "milk_generator", 1, 0);
    put(level, "steel", 2, 0);
  });
  ASSERT_TRUE(screen.board->loadLevel(*drawing.level));
  EXPECT_FALSE(screen.view->container().isVisible());
  constexpr std::pair<GameObjectType, Layer> SEEN_ON[] = {
      {GameObjectType::STEEL, Layer::OVER},        {GameObjectType::MILK_GENERATOR, Layer::OVER},
      {GameObjectType::BUTTON, Layer::GLASS},      {GameObjectType::BUTTON_TILE, Layer::UNDER},
      {GameObjectType::DISPLAY_CASE, Layer::OVER}, {GameObjectType::COLLECTOR, Layer::ENDS},
  };
  auto seenOn = [&](const GameObject* object, Layer layer) {
    return object && object->view && GameSprite::of(object)->parent() == &layerOf(screen, layer);
  };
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
  EXPECT_EQ(layerOf(screen, Layer::FLOOR).childCount(), 1) << "the floor of the display case";

  screen.view->initClipRect();
  screen.view->container().setVisible(true);
  screen.view->addEffect(rt::make<rt::Container>());
  screen.board->reset();
  EXPECT_FALSE(screen.view->container().isVisible());
  EXPECT_EQ(screen.view->effects().childCount(), 0);
  for (int layer = 0; layer < NUM_OF_LAYER; ++layer)
    EXPECT_EQ(layerOf(screen, static_cast<Layer>(layer)).childCount(), 0) << layer;
}

// Whatever happens to what is seen, and however long it takes.
TEST_F(Levels, RulesGoOnInTheOrderOfTheirRequests) {
  Screen screen(*services, config, flags, 1);
  const BoardFixture drawing(CALM);
  Board& board = *screen.board;
  ASSERT_TRUE(board.loadLevel(*drawing.level));
  GameView& view = *screen.view;
  std::string heard;
  auto hear = [&](const char* what) {
    return [&, what] { heard += view.isComplete() ? "too late, " : what; };
  };
  const int step = board.turnStep();

  GameObject& broken = *board.getObject(0, 0);
  broken.explodeCount = broken.explodeNum;
  const rt::Ref<GameObject> kept(&broken);
  view.explode(broken);
  board.getObject(1, 0)->view->dispose();
  view.play(*board.getObject(1, 0), AnimationType::MOVE_TO, nullptr, hear("unseen, "));
  view.play(*board.getObject(2, 0), AnimationType::MOVE_TO, nullptr, [&] {
    heard += "long, ";
    view.play(*board.getObject(1, 1), AnimationType::MOVE_TO, nullptr, hear("another, "));
  });
  view.play(*board.getObject(0, 1), AnimationType::NONE, nullptr, hear("short, "));
  view.play(*board.getObject(2, 1), AnimationType::MOVE_TO, nullptr, hear("vanished, "));
  EXPECT_EQ(heard, "");
  engine.frame(0.1);
  board.getObject(2, 1)->view->dispose();
  for (int i = 0; i < 30; ++i) engine.frame(0.1);
  EXPECT_EQ(heard, "unseen, long, short, vanished, another, ");
  EXPECT_TRUE(kept->isDisposed());
  EXPECT_GT(board.turnStep(), step) << "the board has heard";
}

// Its rules don't reach into the next one.
TEST_F(Levels, EndWithAllThatWasToCome) {
  Screen screen(*services, config, flags, 1);
  const BoardFixture drawing(CALM);
  Board& board = *screen.board;
  ASSERT_TRUE(board.loadLevel(*drawing.level));
  GameView& view = *screen.view;
  bool isHeard = false;
  auto hear = [&] { isHeard = true; };
  view.delayedCall(0.2, board, hear);
  view.flyStar(*board.getObject(0, 0), hear);
  view.play(*board.getObject(0, 0), AnimationType::MOVE_TO, nullptr, hear);
  engine.frame(0.1);
  board.loadLevel(*drawing.level);
  EXPECT_TRUE(view.isComplete());
  for (int i = 0; i < 30; ++i) engine.frame(0.1);
  EXPECT_FALSE(isHeard);
}

}  // namespace
}  // namespace match
