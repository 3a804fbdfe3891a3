// Levels that are seen, and the same levels without pictures beside them.

#include "view/GameView.h"

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "app/OrvoTimer.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/QuietBoard.h"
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

std::string picture(const Board& board) {
  std::string text =
      "moves " + std::to_string(board.rules().moveLeft()) + " score " + std::to_string(board.score());
  for (int y = board.height() - 1; y >= 0; --y) {
    text += '\n';
    for (int x = 0; x < board.width(); ++x) {
      const GameObject* piece = board.getObject(x, y);
      text += piece ? std::string(toText(piece->color())).substr(0, 1) +
                          std::string(toText(piece->type())).substr(0, 3)
                    : "....";
      text += ' ';
    }
  }
  return text;
}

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

// Nothing is left over from what has been shown, and everything stands where the board has it.
void expectSeenAsItIs(const Screen& screen) {
  const auto* layers = dynamic_cast<rt::Container*>(screen.view->container().find("tile_container"));
  const auto* pieces = dynamic_cast<rt::Container*>(layers->childAt(static_cast<int>(Layer::PIECES)));
  int count = 0;
  for (const rt::Ref<GameObject>& piece : screen.board->objects()) {
    if (!piece) continue;
    ++count;
    const GameSprite* sprite = GameSprite::of(piece.get());
    ASSERT_TRUE(sprite) << toText(piece->type());
    EXPECT_EQ(sprite->parent(), pieces);
    EXPECT_EQ(sprite->x(), GameObjectUtil::fromXGridToX(piece->xGrid()));
    EXPECT_EQ(sprite->y(), GameObjectUtil::fromYGridToY(piece->yGrid(), *screen.board));
  }
  EXPECT_EQ(pieces->childCount(), count);
}

void Levels::playBoth(LevelDef& level, int seed, double frame) {
  Screen screen(*services, config, flags, seed);
  QuietBoard<> quiet(config, flags, seed);
  Board &board = *screen.board, &twin = *quiet.board;
  std::string end, quietEnd;
  for (auto result : {NotificationType::COMPLETE_GAME, NotificationType::FAIL_GAME}) {
    bus->on(result, screen, [&](rt::Event& event) { end = std::string(event.type()) + picture(board); });
    quiet.bus->on(result, twin,
                  [&](rt::Event& event) { quietEnd = std::string(event.type()) + picture(twin); });
  }
  auto rest = [&] {
    for (double left = 200; left > 0 && end.empty() && !board.interactable(); left -= frame)
      engine.frame(frame);
    quiet.presenter->settle();
    return end.empty();
  };

  screen.load(level);
  twin.loadLevel(level);
  while (rest()) {
    ASSERT_EQ(picture(board), picture(twin));
    expectSeenAsItIs(screen);
    const BoardMoveMaker::Move move = board.moveMaker().getRandomMove();
    ASSERT_TRUE(move) << picture(board);
    GameObject* first = twin.getObject(move.first->xGrid(), move.first->yGrid());
    GameObject* second = twin.getObject(move.second->xGrid(), move.second->yGrid());
    board.swipeObject(*move.first, *move.second, move.direction);
    twin.swipeObject(*first, *second, move.direction);
  }
  EXPECT_EQ(end, quietEnd);
  fprintf(stdout, "LEVEL %d moves %d %s\n", seed, board.combinations, end.substr(0,12).c_str());
}

// However long its frames are.
TEST_F(Levels, GoAsTheyDoWithoutPictures) {
  constexpr double FRAMES[] = {1 / 60.0, 1 / 20.0, 0.1};
  for (int seed = atoi(getenv("FROM")); seed <= atoi(getenv("SEEDS")) && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    playBoth(*randomLevel(seed), seed, FRAMES[seed % 3]);
  }
}

}  // namespace
}  // namespace match
