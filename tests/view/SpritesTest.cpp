/*
 * Puts pieces of a small board on a stage as sprites and checks what is seen of them: which
 * texture, how large, where, and what changes with time. The fixture holds the engine, the
 * services, the view and the board that the steps of a test share. Several tests change the model,
 * call update() on the sprite, then look at its bounds or at the first child of its container.
 * Time moves on when a test calls pass(), which runs the engine frame by frame.
 */
#include <gtest/gtest.h>

#include "app/OrvoTimer.h"
#include "model/GameObjectFactory.h"
#include "support/BoardFixture.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"
#include "view/sprites/CandyButterflySprite.h"
#include "view/sprites/SpriteFactory.h"

namespace match {
namespace {

// GoogleTest builds a new fixture for every test, so sprites and pieces don't carry over. The
// order of the members matters: the assets take the engine and the bus, the services take all
// three, and the view takes the services.
struct Sprites : testing::Test {
  Sprites() {
    OrvoTimer::setClock(&engine.clock);
    services->animationManager->init();
    engine.stage->addChild(&view->container());
    // All of these are 10 by 10, so the 68 by 68 that the tests expect comes from the cell and not
    // from the picture. Green is absent, which the first test relies on.
    for (const char* name : {"red", "blue", "match_exploder", "bigBang1PS", "brownie_plate_1"})
      assets.addTexture(name, rt::Texture::fromColor(10, 10, 0xFFFFFF));
  }
  // The members are still alive in this body and are destroyed after it. The timer's pointer to
  // the engine's clock therefore has to be withdrawn here, or it would outlast the engine. The
  // view goes before the services it was built with.
  ~Sprites() override {
    view->dispose();
    services->dispose();
    OrvoTimer::setClock(nullptr);
  }

  // Showing the same piece twice is allowed: the newer sprite takes over and the older one is
  // disposed, as the first test checks.
  rt::Ref<GameSprite> show(GameObject& object) {
    const rt::Ref<GameSprite> sprite = SpriteFactory::createSprite(*services, &object);
    view->container().addChild(sprite);
    return sprite;
  }
  rt::Ref<GameObject> make(GameObjectType type, int x = 0, int y = 0) {
    return GameObjectFactory::createModel(type, x, y, *board.board);
  }
  // The picture, none when nothing is shown.
  static const rt::Image* imageOf(const GameSprite& sprite) {
    // Looks at the first child alone and gives null as well when that child isn't an image.
    const rt::Container* shown = sprite.spriteContainer();
    return shown->childCount() > 0 ? dynamic_cast<rt::Image*>(shown->childAt(0)) : nullptr;
  }
  void pass(double seconds) {
    // Splits the time into frames of at most 0.01 seconds, so pass(0.25) runs about 25 of them.
    // The small limit keeps the rounding left over from the subtractions from adding one more,
    // nearly empty frame.
    for (; seconds > 1e-9; seconds -= 0.01) engine.frame(std::min(seconds, 0.01));
  }

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  rt::Ref<ViewServices> services = rt::make<ViewServices>(engine, *bus, assets);
  rt::Ref<GameView> view = rt::make<GameView>(*services, rt::make<rt::Container>());
  // The first line of the drawing is the top row, y = 2, while the stage counts downwards. So
  // board.at(0, 2) is the red piece in the upper left corner.
  BoardFixture board{R"(
    r g b
    b r- g
    g b rf)"};
};

TEST_F(Sprites, ShowWhatTheirPieceIsNow) {
  GameObject& piece = *board.at(0, 2);
  const rt::Ref<GameSprite> sprite = show(piece);
  EXPECT_EQ(sprite->bounds(&view->container()), (rt::Rect{0, 0, 68, 68}));
  EXPECT_EQ(imageOf(*sprite)->texture(), assets.getTexture("red").get());

  piece.setColor(MatchColor::BLUE);
  // Row 0 is the lowest of three, so the sprite has to move to y = (3 - 1 - 0) * 68 = 136, and
  // column 1 puts it at x = 68.
  piece.setCell(1, 0);
  sprite->update();
  EXPECT_EQ(sprite->bounds(&view->container()), (rt::Rect{68, 136, 68, 68}));
  EXPECT_EQ(imageOf(*sprite)->texture(), assets.getTexture("blue").get());

  // Something else is seen in its place, also after a change.
  auto& match = dynamic_cast<MatchSprite&>(*sprite);
  match.setHideDisplayObject(true);
  sprite->update();
  EXPECT_FALSE(imageOf(*sprite)->isVisible());
  // Here no update() follows: the picture has to come back at once.
  match.setHideDisplayObject(false);
  EXPECT_TRUE(imageOf(*sprite)->isVisible());

  // A picture that is missing leaves a gap, and is told of once.
  rt::Complaints complaints;
  piece.setColor(MatchColor::GREEN);
  sprite->update();
  // The second call finds the picture missing again, yet the text expected below holds a single
  // line.
  sprite->update();
  EXPECT_FALSE(imageOf(*sprite));
  EXPECT_EQ(std::string(complaints), "there is no picture \"green\"\n");

  // The reference held in sprite keeps the first one in memory, so it can still be asked whether
  // it was disposed.
  const rt::Ref<GameSprite> second = show(piece);
  EXPECT_TRUE(sprite->isDisposed());
  EXPECT_EQ(GameSprite::of(&piece), second.get());
  piece.dispose();
  // The piece is already disposed at this point, and a late update() of its sprite has to cope
  // with that.
  second->update();
}

// The box shares the cell of the piece. The sprite shrinks to 0.82 * 68 = 55.76 around the middle
// of the cell, so its centre stays at 34, and it regains its full size once the box is gone.
TEST_F(Sprites, AreSmallWithinADisplayCase) {
  const rt::Ref<GameObject> box = make(GameObjectType::DISPLAY_CASE, 0, 2);
  board.board->addObject(box);
  const rt::Ref<GameSprite> sprite = show(*board.at(0, 2));
  const rt::Rect small = sprite->bounds(&view->container());
  EXPECT_NEAR(small.width, 0.82 * 68, 1e-9);
  EXPECT_NEAR(small.centre().x, 34, 1e-9);
  EXPECT_NEAR(small.centre().y, 34, 1e-9);
  box->dispose();
  sprite->update();
  EXPECT_EQ(sprite->bounds(&view->container()), (rt::Rect{0, 0, 68, 68}));
}

TEST_F(Sprites, OnlyTheMasterOfAFieldIsSeen) {
  // Stands in for a piece that covers two by two cells. The pointer to the master is a plain one,
  // so a plate that names itself as its master doesn't keep itself alive.
  struct Plate : GameObject {
    using GameObject::GameObject;
    int fieldWidth() const override { return 2; }
    int fieldHeight() const override { return 2; }
    GameObject* findMaster() const override { return master; }
    GameObject* master = nullptr;
  };
  const auto master = rt::make<Plate>(*board.board, GameObjectType::BROWNIE_PLATE);
  const auto other = rt::make<Plate>(*board.board, GameObjectType::BROWNIE_PLATE);
  other->setCell(1, 1);
  // The master stands in the upper left cell of its field, which reaches right and down from
  // there: 2 * 68 = 136 each way. The other plate at (1, 1) lies within that field and must stay
  // without a picture.
  master->setCell(0, 2);
  master->master = other->master = master.get();
  EXPECT_EQ(show(*master)->bounds(&view->container()), (rt::Rect{0, 0, 136, 136}));
  EXPECT_FALSE(imageOf(*show(*other)));
}

TEST_F(Sprites, ASpecialGathersThePiecesOfItsMatch) {
  const auto special = make(GameObjectType::ROW_BREAKER);
  EXPECT_FALSE(show(*special)->animation());
  // The data is set after the first sprite was made, so a second one is made to see its effect.
  special->setData(rt::Value(rt::make<MatchCombo>()));
  const rt::Ref<GameSprite> sprite = show(*special);
  ASSERT_TRUE(sprite->animation());
  EXPECT_EQ(sprite->animation()->type, AnimationType::POWERUP);
  // Its look-alike in a portal doesn't.
  EXPECT_FALSE(show(*special->clone())->animation());
}

// There are textures for five directions. The others tried here are drawn with the mirrored
// picture of the opposite side: "W" uses "e" with a horizontal scale of -1, and "SE" uses "sw" the
// same way.
TEST_F(Sprites, AnArrowPointsWhereItWillStrike) {
  for (const char* way : {"n", "e", "s", "sw", "nw"})
    assets.addTexture("red_rotate_breaker_" + std::string(way), rt::Texture::fromColor(10, 10, 0xFFFFFF));
  const rt::Ref<GameObject> cake = make(GameObjectType::CHEESECAKE);
  cake->setColor(MatchColor::RED);
  const rt::Ref<GameSprite> sprite = show(*cake);
  EXPECT_TRUE(imageOf(*sprite));
  constexpr struct {
    const char *way, *picture;
    int side;
  } WAYS[] = {{"SE", "sw", -1}, {"S", "s", 1}, {"W", "e", -1}, {"NW", "nw", 1}};
  for (const auto& each : WAYS) {
    cake->setData(each.way);
    sprite->update();
    EXPECT_EQ(imageOf(*sprite)->texture(),
              assets.getTexture("red_rotate_breaker_" + std::string(each.picture)).get());
    EXPECT_EQ(imageOf(*sprite)->scaleX(), each.side);
    // Mirroring must not push the picture out of its cell, so the bounds are the same for all four
    // directions.
    EXPECT_EQ(sprite->bounds(&view->container()), (rt::Rect{0, 136, 68, 68}));
  }
}

// What is drawn for a level when it's played stands in its design as "any", or as the level's own colour.
TEST_F(Sprites, LevelMakersSeeWhichColoursAreOpen) {
  for (const char* name : {"calaveras_yellow_1", "generic_cupcake", "grid_blocker"})
    assets.addTexture(name, rt::Texture::fromColor(10, 10, 0xFFFFFF));
  // A second board beside the fixture's own, loaded with the same level. The pieces below are made
  // for this one, and the test has to dispose it itself.
  const auto design = rt::make<AbstractBoard>(board.board->presenter(), board.random, board.board->config());
  design->loadLevel(*board.level);
  // Sums up how a piece looks as texture, tint, whether there is a colour filter and whether that
  // filter darkens. Two looks count as different as soon as one of the four differs.
  const auto look = [&](GameObjectType type, MatchColor color) {
    const rt::Ref<GameObject> object = GameObjectFactory::createModel(type, 0, 0, *design);
    object->setData(rt::Value::list({"left"}));
    object->setColor(color);
    const rt::Ref<GameSprite> sprite = show(*object);
    // The picture may lie inside nested containers, so the first child is followed down to
    // something that isn't a container. The lines after it need that to be an image.
    const rt::DisplayObject* picture = sprite->spriteContainer();
    while (const auto* holder = dynamic_cast<const rt::Container*>(picture)) picture = holder->childAt(0);
    const auto* image = dynamic_cast<const rt::Image*>(picture);
    const auto* filter = dynamic_cast<const rt::ColorFilter*>(image->filter());
    return std::tuple(image->texture(), image->color(), filter != nullptr,
                      filter && filter->brightness() < 0);
  };
  using enum GameObjectType;
  for (const GameObjectType type : {CALAVERAS, COLORWALL}) {
    EXPECT_NE(look(type, MatchColor::ANY), look(type, MatchColor::YELLOW)) << toText(type);
    EXPECT_NE(look(type, MatchColor::ANY), look(type, MatchColor::RANDOM)) << toText(type);
  }
  EXPECT_NE(look(COLORWALL, MatchColor::ANY), look(CUTTINGBOARD, MatchColor::ANY));
  for (const MatchColor open : {MatchColor::ANY, MatchColor::RANDOM})
    EXPECT_EQ(std::get<0>(look(FALLING_ROCK_CANDY, open)), assets.getTexture("generic_cupcake").get());
  design->dispose();
}

// Whoever still holds one may do so for longer than there is a board.
TEST_F(Sprites, ABrokenPieceGoesWithItsLevel) {
  // This reference keeps the piece in memory past boardReset(), so that its state can still be
  // read at the end.
  const rt::Ref<GameObject> piece = board.at(1, 1);
  show(*piece);
  ++piece->explodeCount;
  view->explode(*piece);
  // Exploding alone doesn't dispose the piece; that comes with the reset of the board.
  EXPECT_FALSE(piece->isDisposed());
  view->boardReset();
  EXPECT_TRUE(piece->isDisposed());
}

TEST_F(Sprites, AnExploderKeepsOneGlow) {
  const rt::Ref<GameObject> exploder = make(GameObjectType::MATCH_EXPLODER);
  const rt::Ref<GameSprite> sprite = show(*exploder);
  // The glow lies beneath the picture as child 0. Holding a reference also means that a newly made
  // glow couldn't turn up at the same address and pass for the old one.
  const rt::Ref<rt::DisplayObject> glow = sprite->spriteContainer()->childAt(0);
  sprite->update();
  EXPECT_EQ(sprite->spriteContainer()->childCount(), 2);
  EXPECT_EQ(sprite->spriteContainer()->childAt(0), glow.get());
  pass(0.25);
  EXPECT_NEAR(glow->scaleX(), 1.2, 0.01);
}

// The rules go on where it lands, whatever has become of the piece that it rose from.
TEST_F(Sprites, AButterflyLandsOnce) {
  // The second round clears the view in mid-flight, and then the landing must not be reported at
  // all.
  for (const bool isLeft : {false, true}) {
    const rt::Ref<GameObject> butterfly = make(GameObjectType::CANDY_BUTTERFLY, 2, 0);
    const rt::Ref<GameSprite> sprite = show(*butterfly);
    int landed = 0;
    dynamic_cast<CandyButterflySprite&>(*sprite).doFlyAnimationTo(*butterfly, *board.at(0, 2),
                                                                  [&] { ++landed; });
    // Both the piece and its sprite are gone before the flight ends, so the flight can't depend on
    // either.
    butterfly->dispose();
    sprite->removeFromParent(true);
    pass(0.5);
    EXPECT_EQ(landed, 0);
    // After 0.5 seconds it is still under way and the manager has to count it as running. By 0.8
    // seconds it is over, landed or cleared.
    EXPECT_FALSE(services->animationManager->isComplete());
    if (isLeft) view->clear();
    pass(0.3);
    EXPECT_EQ(landed, isLeft ? 0 : 1);
    EXPECT_TRUE(services->animationManager->isComplete());
    // Leaves time for whatever the flight put among the effects to fade, so nothing may remain
    // there.
    pass(5);
    EXPECT_EQ(view->effects().childCount(), 0);
  }
}

}  // namespace
}  // namespace match
