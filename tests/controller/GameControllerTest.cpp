// A finger on a board that is seen, with pieces that are plain squares.

#include "controller/GameController.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "app/OrvoTimer.h"
#include "controller/BoardTouch.h"
#include "model/MatchManager.h"
#include "runtime/engine/Driver.h"
#include "support/BoardFixture.h"
#include "support/TestFolder.h"
#include "view/AnimationManager.h"

namespace match {
namespace {

using enum rt::TouchPhase;

// The game around the board, as far as the controller asks about it. With openRow set, both pieces
// of a swap must lie in that row; unset, the game allows any swap.
struct Surroundings : MetaGame {
  bool isBoosterActive() const override { return hasBooster; }
  bool maySwipe(const GameObject& first, const GameObject& second) const override {
    return !openRow || (first.yGrid() == *openRow && second.yGrid() == *openRow);
  }
  bool hasBooster = false;
  std::optional<int> openRow;
};

struct Finger : testing::Test {
  Finger() {
    // Timers follow the engine's simulated clock, so driver.wait() moves them on without real
    // waiting.
    OrvoTimer::setClock(&engine.clock);
    for (const char* name :
         {"red", "green", "blue", "yellow", "purple", "orange", "steel", "portal_outlet", "piece_selector_0"})
      assets.addTexture(name, rt::Texture::fromColor(68, 68, 0xFFFFFF));
    services = rt::make<ViewServices>(engine, *bus, assets);
    services->animationManager->init();
    controller = rt::make<GameController>(*services, game, flags, 1);
    // An offset and a scale other than 1, so that a mix-up of global and local points would hit
    // the wrong cells.
    holder->setPosition(100, 300);
    holder->setScale(1.2);
    engine.stage->addChild(holder);
    controller->setContainer(holder.get());
    // Writes a swap down as its event and the two chosen cells, such as "swap 11 21; ". The order
    // of the cells tells which piece was touched first.
    for (auto event : {NotificationType::SWAP, NotificationType::SWAP_BLOCKED}) {
      bus->on(event, *holder, [this](rt::Event& sent) {
        heard += sent.type();
        for (const auto& piece : {board().selectedObject1, board().selectedObject2})
          if (piece) heard += rt::join(" ", piece->xGrid(), piece->yGrid());
        heard += "; ";
      });
    }
  }
  // The controller was built on the services and goes before them. The clock is taken back at the
  // end because it belongs to the engine, a member that is destroyed right after this body.
  ~Finger() override {
    controller->dispose();
    services->dispose();
    engine.stage->removeChildren(0, -1, true);
    OrvoTimer::setClock(nullptr);
  }

  Board& board() const { return controller->board(); }
  // Only a swap at the bottom makes a match.
  void play(const BoardFixture::Shape& shape = {}) {
    // The top line is row 4 and the bottom one row 0, with columns from the left. So the steel `s`
    // is at 22 and the hole `#` at 31. Each board also gets a portal at 44, over its piece;
    // `shape` may add more before the level is loaded. Tests call this again for a fresh board.
    constexpr std::string_view drawing = R"(
      r g b y p
      g b y p r
      b y s r g
      y p r # b
      r r g r y)";
    const auto finish = [&shape](LevelDef& level) {
      const rt::Value portal = rt::Value::object({{"type", "portal_outlet"}, {"data", 1}});
      level.layers.set("5", rt::Value::object({{LevelDef::cellKey(4, 4), portal}}));
      if (shape) shape(level);
    };
    board().loadLevel(*BoardFixture(drawing, finish).level);
    controller->view().initClipRect();
    controller->view().container().setVisible(true);
    board().start();
    rest();
  }
  // Waits one step before asking, as a touch may not have set the board in motion yet. Then it
  // allows up to 200 steps of 0.05 s, ten simulated seconds. A failed assertion leaves this
  // helper, not the test that called it.
  void rest() {
    driver.wait(0.05);
    for (int i = 0; i < 200 && !board().interactable(); ++i) driver.wait(0.05);
    ASSERT_TRUE(board().interactable());
  }
  // The middle of a cell in global points. Rows count from below but y runs downwards: on a board
  // five high, row 0 lies at 4.5 cells. Cells beyond the rim work too, for swipes that leave the
  // board.
  rt::Point place(int x, int y) const {
    const double cell = GameSprite::CELL;
    return holder->localToGlobal({(x + 0.5) * cell, (board().height() - y - 0.5) * cell});
  }
  void touch(rt::TouchPhase phase, rt::Point point) {
    engine.stage->touch(phase, point * engine.stage->contentScale());
  }
  // "21" taps a cell, "21E" swipes from it; the board comes to rest in between. Tells the swaps and what is
  // highlighted in the end.
  std::string follow(const std::string& script) {
    std::istringstream words(script);
    for (std::string word; words >> word;) {
      const int x = word[0] - '0', y = word[1] - '0';
      // Two letters leave an empty rest and no direction. The finger is then lifted where it came
      // down, which makes a tap.
      const Direction way = direction(word.substr(2));
      touch(began, place(x, y));
      if (way != Direction::NONE) touch(moved, place(x + stepX(way), y + stepY(way)));
      touch(ended, place(x + stepX(way), y + stepY(way)));
      rest();
    }
    // Turns the mark's centre back into a cell, the reverse of place(). The centre is used because
    // an edge could fall into the neighbouring cell when the fraction is cut off.
    if (const rt::DisplayObject* mark = controller->view().container().find("piece_selector")) {
      const rt::Point at = holder->globalToLocal(mark->bounds(nullptr).centre());
      heard += rt::join("highlight ", static_cast<int>(at.x / GameSprite::CELL),
                        board().height() - 1 - static_cast<int>(at.y / GameSprite::CELL));
    }
    return std::exchange(heard, "");
  }

  rt::TestFolder folder;
  // The members stand in the order in which they are built on one another: the engine needs the
  // folder, the driver and the assets need the engine and the bus. They are destroyed the other
  // way round.
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  rt::Driver driver{engine, *bus};
  AssetManager assets{engine.system.content, engine.timers, *bus};
  Surroundings game;
  SessionFlagsVO flags;
  rt::Ref<ViewServices> services;
  rt::Ref<rt::Container> holder = rt::make<rt::Container>();
  rt::Ref<GameController> controller;
  std::string heard;
};

TEST_F(Finger, SwapsByASwipeOrByTwoTaps) {
  const struct {
    const char* script;
    const char* outcome;
  } cases[] = {
      {"11E", "swap 11 21; "},
      {"11N", "swap 11 12; "},
      // Off the board, and from a hole.
      {"04W", ""},
      {"04N", ""},
      {"31W", ""},
      {"11", "highlight 11"},
      {"11 11", ""},
      {"11 21", "swap 11 21; "},
      {"11 20", "highlight 20"},
      {"11 20 10", "swap 20 10; "},
      // Steel can neither be chosen nor swapped, but a swipe at it ends the choice.
      {"11 22 31 12", "swap 11 12; "},
      {"11 32W", ""},
      {"11 04W", "highlight 11"},
      {"11 34E 21", "swap 34 44; highlight 21"},
      // A portal reaches over the piece below it.
      {"44W", "swap 44 34; "},
  };
  // A fresh board for each script, so no choice is carried over. "11 20" aren't neighbours, so the
  // second tap moves the highlight. In "11 34E 21" the swipe also ends the choice of 11; otherwise
  // the tap on 21 would swap the two.
  for (const auto& [script, outcome] : cases) {
    play();
    EXPECT_EQ(follow(script), outcome) << script;
  }
}

TEST_F(Finger, LeavesTheBoardToOthers) {
  play();
  game.hasBooster = true;
  EXPECT_EQ(follow("11E 11 21"), "") << "the touches are the booster's";
  game.hasBooster = false;
  game.openRow = 1;
  // The first swipe would reach into row 2 and is refused without a sound; the second stays in row
  // 1.
  EXPECT_EQ(follow("11N 11E"), "swap 11 21; ") << "the tutorial has only one row open";
  game.openRow.reset();

  EXPECT_EQ(follow("11"), "highlight 11");
  // The start of a booster drops the highlight. Had 11 stayed chosen, the tap on its neighbour 21
  // would be a swap.
  bus->dispatchEventWith(NotificationType::BOOSTER_START);
  EXPECT_EQ(follow("21"), "highlight 21");
  controller->setContainer(nullptr);
  EXPECT_EQ(holder->childCount(), 0);
  EXPECT_EQ(follow(""), "");
}

// What it's told meanwhile is forgotten, however soon it comes to rest.
TEST_F(Finger, LeavesABusyBoardAlone) {
  // Like follow(), but without waiting for rest, since these touches have to arrive while the
  // board is busy.
  const auto swipe = [this](int x, int y, int toX, int toY) {
    touch(began, place(x, y));
    touch(moved, place(toX, toY));
    touch(ended, place(toX, toY));
  };
  play();
  swipe(1, 1, 2, 1);
  ASSERT_EQ(std::exchange(heard, ""), "swap 11 21; ");
  for (int i = 0; i < 100 && !board().interactable(); ++i) {
    swipe(4, 2, 4, 3);
    driver.wait(0.02);
  }
  // Time for a touch that was stored to come out after all, before silence is taken as proof.
  driver.wait(0.5);
  EXPECT_EQ(heard, "");

  swipe(1, 1, 2, 1);
  ASSERT_EQ(std::exchange(heard, ""), "swap 11 21; ");
  // The finger comes down while the board is busy and is still down when it rests. The move after
  // that counts, so the swap goes through.
  touch(began, place(1, 1));
  rest();
  touch(moved, place(0, 1));
  EXPECT_EQ(std::exchange(heard, ""), "swap 11 01; ") << "a finger that was early";
  touch(ended, place(0, 1));
}

// Steel, and the board's rim.
TEST_F(Finger, LeavesNoTraceWhereNothingCanBeSwapped) {
  play();
  // A swipe over the left rim and one from below at the steel in 22. The picture is checked for
  // ten frames, as a short nudge that springs back would be missed at the end.
  for (const auto& [x, y, way] : {std::tuple(0, 4, Direction::W), {2, 1, Direction::N}}) {
    const rt::Container& picture = *GameSprite::of(board().getObject(x, y))->spriteContainer();
    const rt::Point before = {picture.x(), picture.y()};
    touch(began, place(x, y));
    touch(moved, place(x + stepX(way), y + stepY(way)));
    for (int i = 0; i < 10; ++i) {
      driver.wait(0.02);
      EXPECT_EQ(picture.x(), before.x);
      EXPECT_EQ(picture.y(), before.y);
    }
    touch(ended, place(x, y));
  }
}

// Black is a colour too.
TEST_F(Finger, BreaksAllMatchExploders) {
  play([](LevelDef& level) {
    for (int y : {1, 3}) put(level, GameObjectType::MATCH_EXPLODER, 1, y);
  });
  game.hasBooster = true;
  controller->boosterManager().start("color_breaker");
  // Held by a reference, so that it can still be asked after the board has let go of it.
  const rt::Ref<GameObject> other = board().getObject(1, 3);
  touch(began, place(1, 1));
  touch(ended, place(1, 1));
  for (int i = 0; i < 100 && controller->boosterManager().currentBooster(); ++i) driver.wait(0.05);
  EXPECT_FALSE(controller->boosterManager().currentBooster());
  rest();
  EXPECT_TRUE(other->isDisposed());
}

// One for each booster that the finger leads. Cells are hit in this order; then it is used up.
TEST_F(Finger, LeadsBoosters) {
  std::string told, hits;
  for (auto event : {NotificationType::BOOSTER_USED, NotificationType::BOOSTER_USED_TWO,
                     NotificationType::BOOSTER_CANCELLED})
    bus->on(event, *holder, [&told](rt::Event& sent) { told += rt::join(sent.type(), " "); });
  struct Ears : rt::Object {
    void onExplode(const BoardEvent& event) {
      // Notes pieces until the booster reports that it is used up. Whatever explodes later, such
      // as matches among falling pieces, would blur the list.
      if (event.object->layer() == Layer::PIECES && told->empty())
        *hits += rt::join(event.object->xGrid(), event.object->yGrid(), " ");
    }
    std::string *hits, *told;
  };
  const rt::Ref<Ears> ears = rt::make<Ears>();
  ears->hits = &hits;
  ears->told = &told;
  board().events.on<&Ears::onExplode>(BoardEventType::EXPLODE, *ears);

  // A tap on the hole at 31 doesn't use up the single breaker. The colour breaker at 00 takes the
  // seven reds, column by column from below. For swap_anywhere the second tap on 44 takes back the
  // first and the steel at 22 is refused, so 44 and 00 change places.
  const struct {
    const char *booster, *taps, *hits;
  } cases[] = {{"", "12", "12 "},
               {"single_block_breaker", "31 14", "14 "},
               {"row_breaker", "34", "04 14 24 34 44 "},
               {"column_breaker", "12", "10 11 12 13 14 "},
               {"color_breaker", "00", "00 04 10 21 30 32 43 "},
               {"swap_anywhere", "44 44 22 44 00", ""}};
  for (const auto& [booster, taps, expected] : cases) {
    play();
    game.hasBooster = true;
    told.clear();
    hits.clear();
    BoosterManager& boosters = controller->boosterManager();
    GameCommandDispatcher::instance().executeCommandFromString(*booster ? rt::join("booster -type ", booster)
                                                                        : std::string("booster"));
    ASSERT_TRUE(boosters.currentBooster()) << booster;
    const rt::Ref<GameObject> first = board().getObject(4, 4), last = board().getObject(0, 0);
    std::istringstream words(taps);
    for (std::string cell; words >> cell;) {
      // Checked before each tap: the booster must still be waiting, so just the last tap of a
      // script may set it off.
      EXPECT_FALSE(boosters.activated()) << booster << " at " << cell;
      const rt::Point point = place(cell[0] - '0', cell[1] - '0');
      touch(began, point);
      touch(ended, point);
      driver.wait(0.05);
    }
    // A quick booster may already be gone by now, which counts as activated too.
    EXPECT_TRUE(boosters.activated() || !boosters.currentBooster()) << booster;
    for (int i = 0; i < 100 && boosters.currentBooster(); ++i) driver.wait(0.05);
    EXPECT_EQ(hits, expected) << booster;
    EXPECT_EQ(told, "booster_used booster_used_two ") << booster;
    if (hits.empty()) {
      EXPECT_TRUE(first->xGrid() == 0 && last->xGrid() == 4) << "they have changed places";
    }
    EXPECT_EQ(board().rules().move(), 0) << "no move is counted";
    rest();
  }
}

TEST_F(Finger, DrawsCreamOverFivePieces) {
  // The stroke ends when the finger is lifted, at the fifth piece, or when it jumps: from 14 to 44
  // two cells are left out, so two hits remain. Begun on the hole it hits nothing, and the booster
  // isn't used up.
  const struct {
    std::vector<rt::Point> stroke;
    int hits;
    const char* why;
  } cases[] = {{{{0, 4}, {1, 4}, {2, 4}}, 3, "the finger was lifted"},
               {{{0, 4}, {1, 4}, {2, 4}, {3, 4}, {4, 4}, {4, 3}}, 5, "that's all"},
               {{{0, 4}, {1, 4}, {4, 4}}, 2, "it jumped"},
               {{{3, 1}}, 0, "there is nothing"}};
  for (const auto& [stroke, expected, why] : cases) {
    play();
    game.hasBooster = true;
    controller->boosterManager().start("whip_breaker");
    std::vector<rt::Ref<GameObject>> pieces;
    // Collected before the stroke, while the pieces are still in their cells. The hole may yield
    // null, which the count below allows for.
    for (const rt::Point cell : stroke)
      pieces.emplace_back(board().getObject(static_cast<int>(cell.x), static_cast<int>(cell.y)));
    rt::TouchPhase phase = began;
    for (const rt::Point cell : stroke) {
      // The first touch is `began`; the exchange makes those after it `moved`.
      touch(std::exchange(phase, moved), place(static_cast<int>(cell.x), static_cast<int>(cell.y)));
      // The stage tells of one move a frame.
      if (controller->boosterManager().currentBooster()) driver.wait(0.02);
    }
    touch(ended, place(static_cast<int>(stroke.back().x), static_cast<int>(stroke.back().y)));
    EXPECT_EQ(controller->boosterManager().currentBooster() != nullptr, expected == 0) << why;
    EXPECT_EQ(std::count_if(pieces.begin(), pieces.end(),
                            [](const auto& piece) { return piece && piece->has(EXPLODED); }),
              expected)
        << why;
    // Needed for the stroke that hit nothing, whose booster would otherwise still be waiting on
    // the next board.
    controller->boosterManager().cancel();
    rest();
  }
}

TEST_F(Finger, FindsWhatAStrokeRunsOver) {
  play();
  const auto centres = [](std::initializer_list<rt::Point> cells) {
    std::vector<rt::Point> points;
    for (const rt::Point cell : cells) points.push_back((cell + rt::Point{0.5, 0.5}) * GameSprite::CELL);
    return points;
  };
  // Columns and rows from the upper left here; it leaves the board above and comes back.
  const std::vector<rt::Point> stroke = centres({{0, 0}, {1, 0}, {1, -1}, {-0.6, 0}, {1, 0}, {1, 1}});
  GameSprite* sprite = GameSprite::of(board().getObject(0, 4));
  ASSERT_TRUE(sprite);
  const std::vector<GameObject*> swiped = {board().getObject(0, 4), board().getObject(1, 4),
                                           board().getObject(1, 3)};
  EXPECT_EQ(BoardTouch::getAllSwipedObjects(sprite->spriteContainer()->childAt(0), stroke, board()), swiped);
  // The points are given relative to an object that must belong to the board's view. The holder
  // lies above it, so there is no answer, which is not the same as an empty list.
  EXPECT_EQ(BoardTouch::getAllSwipedObjects(holder.get(), stroke, board()), std::nullopt);
}

}  // namespace
}  // namespace match
