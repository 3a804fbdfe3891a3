/*
 * Runs the effects over a board against a simulated engine and checks what they leave on the
 * screen. A test makes a piece with a sprite, asks the effects manager for a burst, a break,
 * sparkles or a score, and lets time pass frame by frame. It then counts the children of the
 * effect layers, or the particle systems in the view that have particles. The pool of particle
 * systems and the graphic setting outlast a single request, so tests empty the pool between
 * measurements and the fixture puts the setting back.
 */
#include <gtest/gtest.h>

#include "app/OrvoTimer.h"
#include "assets/ParticleName.h"
#include "model/GameObjectFactory.h"
#include "support/BoardFixture.h"
#include "support/TestFolder.h"
#include "view/GameView.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

// An empty view with all the pictures that effects ask for, and a board that pieces can be made for.
struct Effects : testing::Test {
  Effects() {
    OrvoTimer::setClock(&engine.clock);
    for (std::string_view name : {
// Both kinds of entry expand to their name and a comma, so the included list becomes part of the
// braces the loop runs over.
#define PICTURE(constant, name) name,
#define EMITTER_AND_PICTURE PICTURE
#include "assets/ParticleNames.def"
             "red_stripe", "blue_stripe", "soda_stripe", "shine_0000", "shine_0001"})
      assets.addTexture(name, rt::Texture::fromColor(10, 10, 0xFFFFFF));
    services = rt::make<ViewServices>(engine, *bus, assets);
    effects().init();
    view = rt::make<GameView>(*services, rt::make<rt::Container>());
    engine.stage->addChild(&view->container());
    pass(rt::Engine::FRAME);
  }
  ~Effects() override {
    // The setting is changed through static calls and outlives the fixture. Left low, it would cut
    // the particle numbers of the tests that follow.
    GameConfig::initForKey(GameConfig::GRAPHIC_SETTING_HIGH);
    view->dispose();
    services->dispose();
    // The clock is a member of the engine, which is destroyed with the fixture, so the pointer
    // must not stay behind.
    OrvoTimer::setClock(nullptr);
  }

  GameEffectManager& effects() const {
    return *services->gameEffectManager;
  }
  // The piece is made for cell 1,1 and handed to the view, which gives it the sprite that
  // GameSprite::of finds later.
  rt::Ref<GameObject> make(GameObjectType type, MatchColor color = MatchColor::RED) {
    rt::Ref<GameObject> piece = GameObjectFactory::createModel(type, 1, 1, *board.board);
    piece->setColor(color);
    view->addObject(*piece);
    return piece;
  }
  int shown() const {
    return view->effects().childCount() + view->blasts().childCount();
  }
  void pass(double seconds) {
    // The last step takes what remains of the time. The small tolerance keeps a rounding remainder
    // of the subtractions from costing an extra frame.
    for (; seconds > 1e-9; seconds -= rt::Engine::FRAME) engine.frame(std::min(seconds, rt::Engine::FRAME));
  }
  // Those that have something in the air.
  std::vector<rt::ParticleSystem*> bursts() const {
    // Looks at direct children of the view's container in their order there, so the names in
    // burstNames() depend on that order too.
    std::vector<rt::ParticleSystem*> found;
    for (int i = 0; i < view->container().childCount(); ++i) {
      auto* system = dynamic_cast<rt::ParticleSystem*>(view->container().childAt(i));
      if (system && system->particleCount() > 0) found.push_back(system);
    }
    return found;
  }
  std::string burstNames() const {
    std::string names;
    for (const rt::ParticleSystem* system : bursts()) names += system->name() + ' ';
    return names;
  }

  // Members are built in this order: the engine needs the folder, and the assets need the engine
  // and the bus.
  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  BoardFixture board{"r g b\n g b r\n b r g"};
  rt::Ref<ViewServices> services;
  rt::Ref<GameView> view;
};

TEST_F(Effects, APieceBurstsInTheFrameInWhichItsTimeComes) {
  using Type = GameObjectType;
  using Request = AnimationType;
  // The names end with a space because burstNames() puts one after each. An empty string means
  // that no particles may appear.
  const struct {
    Type type;
    Request request;
    const char* bursts;
    Type modifier = Type::NONE;
  } cases[] = {
      {Type::MATCH_OBJECT, Request::SHRINK, "starSharpPS starFlashPS "},
      {Type::MATCH_OBJECT, Request::WIGGLE, ""},
      {Type::SUGAR, Request::NONE, "tartPS "},
      {Type::ROCK_CANDY, Request::SHRINK, "blockerRedRockCandyPS "},
      {Type::GATE, Request::ALPHA, "gatePS gateSmokePS "},
      {Type::KEY, Request::ALPHA, "keyPS "},
      {Type::MATCH_OBJECT, Request::BREAK_MODIFIER, "blockerCageWhitePS ", Type::CAGE},
      {Type::MATCH_OBJECT, Request::BREAK_MODIFIER, "", Type::BUBBLE},
  };
  for (const auto& each : cases) {
    const rt::Ref<GameObject> piece = make(each.type);
    GameSprite& sprite = *GameSprite::of(piece.get());
    // The offset is in seconds, the times given to batchParticle in milliseconds: 0.1 is 100, so
    // nothing bursts at 100 and the burst comes at 101.
    piece->animationOffset = 0.1;
    const rt::Ref<Animation> request = Animation::create(each.request);
    request->modifierType = each.modifier;
    sprite.setAnimation(request);
    effects().batchParticle({&sprite}, sprite.animationStart + 100);
    pass(rt::Engine::FRAME);
    EXPECT_EQ(burstNames(), "") << toText(each.type);
    effects().batchParticle({&sprite}, sprite.animationStart + 101);
    pass(rt::Engine::FRAME);
    EXPECT_EQ(burstNames(), each.bursts) << toText(each.type);
    // The comparison gives 1 for the bubble and 0 for the others: its pop is a child of an effect
    // layer, not a particle system.
    EXPECT_EQ(shown(), each.modifier == Type::BUBBLE) << "the bubble's pop";
    // Nothing of it flies over the next board.
    effects().clearParticlesPool();
    view->clear();
    EXPECT_EQ(burstNames(), "");
  }
}

TEST_F(Effects, FewerParticlesOnWeakerDevicesAndNoneOnTheWeakest) {
  const rt::Ref<GameObject> piece = make(GameObjectType::MATCH_OBJECT, MatchColor::ANY);
  GameSprite& sprite = *GameSprite::of(piece.get());
  sprite.setAnimation(Animation::create(AnimationType::SHRINK));
  // Gives the particle limit of the first system that bursts, or 0 if none does. Emptying the pool
  // makes the next call start with a new system, under the setting of that time.
  auto most = [&] {
    effects().batchParticle({&sprite}, sprite.animationStart + 1);
    pass(rt::Engine::FRAME);
    const std::vector<rt::ParticleSystem*> systems = bursts();
    const int number = systems.empty() ? 0 : systems.front()->settings().maxParticles;
    effects().clearParticlesPool();
    return number;
  };
  const int all = rt::ParticleSettings().maxParticles;
  EXPECT_EQ(most(), all);
  GameConfig::initForKey(GameConfig::GRAPHIC_SETTING_LOW);
  // Set twice on purpose: the half must be taken of the full number, not of the half before, which
  // would leave a quarter.
  GameConfig::initForKey(GameConfig::GRAPHIC_SETTING_LOW);
  EXPECT_EQ(most(), all / 2) << "not a share of a share";
  effects().adjustAllMaxParticleNumbers(20, true);
  EXPECT_EQ(most(), 20);
  // A limit of 0 still leaves one particle here; the lowest setting below is what gives none.
  effects().adjustAllMaxParticleNumbers(0);
  EXPECT_EQ(most(), 1);
  GameConfig::initForKey(GameConfig::GRAPHIC_SETTING_BELOW_LOW);
  EXPECT_EQ(most(), 0);
}

// Whatever breaks, and whatever becomes of the piece, the game and the board meanwhile.
TEST_F(Effects, PicturesOfABreakGoByThemselves) {
  // Goes through the looks by number, so a look added after PINWHEEL is not tried until the bound
  // is moved.
  for (int type = 0; type <= static_cast<int>(BreakType::PINWHEEL); ++type) {
    const auto look = static_cast<BreakType>(type);
    const std::pair<const char*, std::function<void(GameObject&)>> happenings[] = {
        {"nothing", [](GameObject&) {}},
        {"the piece has gone",
         [](GameObject& piece) {
           GameSprite::of(&piece)->removeFromParent(true);
           piece.dispose();
         }},
        {"a pause",
         [this](GameObject&) {
           // Frames go on during the pause, but the pictures must neither end nor multiply, as
           // they keep to the pausable time.
           const int before = shown();
           engine.pausable.pause();
           pass(3);
           EXPECT_EQ(shown(), before);
           engine.pausable.resume();
         }},
        {"the board is cleared",
         [this](GameObject&) {
           view->clear();
           pass(0.5);
           EXPECT_EQ(shown(), 0);
         }},
    };
    for (const auto& [what, happens] : happenings) {
      const rt::Ref<GameObject> piece = make(GameObjectType::MATCH_OBJECT);
      piece->breakType = look;
      piece->morphType = look;
      effects().createMatchEffectOnSprite(*GameSprite::of(piece.get()));
      // Checked before a frame has passed: the pictures are there at once, for each look but GATE.
      EXPECT_EQ(shown() > 0, look != BreakType::GATE) << type;
      pass(0.1);
      happens(*piece);
      pass(3);
      EXPECT_EQ(shown(), 0) << "look " << type << ", " << what;
      view->clear();
    }
  }
}

TEST_F(Effects, PooledParticlesAreLentOnceAndComeBackEmpty) {
  const auto first = effects().getPooledParticle("trail", "sparklePS", "dust");
  view->container().addChild(first);
  engine.frames.add(*first);
  first->start(1);
  pass(0.2);
  EXPECT_GT(first->particleCount(), 0);
  const auto second = effects().getPooledParticle("trail", "sparklePS", "dust");
  // The first is still lent out, so the same request must get another system.
  EXPECT_NE(first.get(), second.get());
  effects().returnParticleToPool(*first);
  EXPECT_FALSE(first->parent() || engine.frames.has(*first));
  EXPECT_EQ(effects().getPooledParticle("trail", "sparklePS", "dust").get(), first.get());
  EXPECT_EQ(first->particleCount(), 0);

  // One of nobody's pool stays as it is.
  const auto own = effects().addParticleToSprite(view->container(), 1, "keyFlyPS");
  effects().returnParticleToPool(*own);
  EXPECT_TRUE(own->parent());
  effects().clearParticlesPool();
  // It was lent again above and not returned, so emptying the pool disposes of lent systems too.
  EXPECT_TRUE(first->isDisposed());
  EXPECT_FALSE(effects().getPooledParticle("trail", "sparklePS", "dust")->isDisposed());
}

TEST_F(Effects, SparklesComeAgainWhereTheirPictureIsThen) {
  const auto holder = rt::make<rt::Container>();
  const auto picture = rt::make<rt::Quad>(10, 10);
  engine.stage->addChild(holder);
  holder->addChild(picture);
  const auto sparkles = effects().sparkleRepeat(picture.get(), 1.5, {.size = 10, .xVar = 0, .yVar = 0});
  int rounds = 0;
  sparkles->on("complete", *holder, [&rounds](rt::Event&) { ++rounds; });
  pass(20);
  // A second of sparkles, the life of the last one, and a wait of up to 1.5 seconds.
  EXPECT_GE(rounds, 20 / 3.6);
  EXPECT_LE(rounds, 20 / 2);
  sparkles->removeFromParent(true);
  const int before = rounds;
  pass(5);
  EXPECT_EQ(rounds, before);
  EXPECT_EQ(holder->childCount(), 1);
  EXPECT_FALSE(effects().sparkleRepeat(nullptr, 1, {}));
}

TEST_F(Effects, ScoresRiseAndAreUsedAgain) {
  rt::Container& layer = view->effects();
  auto text = [&](int index) { return dynamic_cast<FloatUpText*>(layer.childAt(index)); };
  effects().showFloatUpText(layer, 100, 200, 0, "999");
  // The last argument holds this one back for 0.5 seconds, so only the first text is there yet.
  effects().showFloatUpText(layer, 100, 200, 0xFF3C24, "1000", 0, 0.5);
  ASSERT_EQ(shown(), 1);
  const rt::Ref<FloatUpText> first = text(0);
  EXPECT_EQ(first->fontSize(), 26);
  EXPECT_EQ(first->color(), 0x73FF55u);
  // They keep to the board's time, which stands still or runs ahead.
  engine.pausable.pause();
  pass(1);
  EXPECT_EQ(first->y(), 200);
  engine.pausable.resume();
  engine.pausable.advance(0.45);
  EXPECT_EQ(shown(), 1);
  pass(0.24);
  // 0.45 and 0.24 make 0.69 seconds: the text has risen 34 from 200 and has almost faded out.
  EXPECT_NEAR(first->y(), 166, 0.1);
  EXPECT_NEAR(first->alpha(), 0, 0.01);
  pass(0.1);
  ASSERT_EQ(shown(), 1);
  EXPECT_EQ(text(0)->fontSize(), 20);
  // The second text is still up at index 0, so this one comes at index 1, with its faded alpha set
  // back to 1.
  effects().showFloatUpText(layer, 0, 0, 0, "60");
  EXPECT_EQ(text(1), first.get()) << "the one that came back last";
  EXPECT_EQ(first->alpha(), 1);

  // One that goes with its layer isn't shown again.
  view->clear();
  effects().showFloatUpText(layer, 0, 0, 0, "60");
  EXPECT_TRUE(text(0) && text(0) != first.get());
}

}  // namespace
}  // namespace match
