/*
 * Checks the AnimationManager, the queue that plays the requests of sprites and tells when all of
 * them are over. A request is given to a sprite by setAnimation or addPosition, starts in a later
 * frame once its offset has passed, and ends with its onComplete. When nothing is left the queue
 * sends preComplete and then complete. The fixture writes these events, and those for falling and
 * landing, into one string that hear() returns and empties, so that a second report or a wrong
 * order shows up.
 */
#include <gtest/gtest.h>

#include "app/OrvoTimer.h"
#include "runtime/stage/Quad.h"
#include "support/BoardFixture.h"
#include "support/TestFolder.h"
#include "view/AnimationDropUtil.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"

namespace match {
namespace {

constexpr const char* DRAINED = "preComplete complete ";

// Fills in the fields for all kinds at once, so that the same request can be played as any
// AnimationType. The positions make three legs, and the times are short enough to be over within
// the frames that the tests run.
rt::Ref<Animation> requestOf(AnimationType type) {
  rt::Ref<Animation> request = Animation::create(type);
  request->positions = {{0, 1}, {1, 1}, {1, 0}};
  request->manner = {0.05, MoveEase::DROP_ACC};
  request->time = request->duration = 0.2;
  request->expendTime = request->holdTime = request->shrinkTime = 0.1;
  request->repeat = 2;
  return request;
}

// A small board whose pieces have sprites, and a frame that a test can move on.
struct Queue : testing::Test {
  Queue() {
    // The timer's clock is global. It has to follow the simulated engine before anything is built
    // that may read it.
    OrvoTimer::setClock(&engine.clock);
    services = rt::make<ViewServices>(engine, *bus, assets);
    view = rt::make<GameView>(*services, rt::make<rt::Container>());
    queue().init();
    for (std::string_view event : {AnimationManager::PRE_COMPLETE, AnimationManager::COMPLETE}) {
      queue().on(event, *owner, [this](rt::Event& sent) { heard += std::string(sent.type()) + " "; });
    }
    for (auto event : {NotificationType::BLOCKS_FALL, NotificationType::BLOCKS_LAND}) {
      bus->on(event, *owner, [this](rt::Event& sent) { heard += std::string(sent.type()) + " "; });
    }
    // The first frame is run here, so that a test begins with a queue that has already been
    // through one.
    pass(rt::Engine::FRAME);
  }
  // The sprites go first, while the view and the services they were made with still exist. The
  // clock is taken back because the engine that owns it ends with this fixture.
  ~Queue() override {
    engine.stage->removeChildren(0, -1, true);
    view->dispose();
    services->dispose();
    OrvoTimer::setClock(nullptr);
  }

  AnimationManager& queue() const { return *services->animationManager; }
  rt::Ref<GameSprite> spriteAt(int x, int y) { return spriteOf(*board.at(x, y)); }
  // Ties piece and sprite to each other and puts the sprite on the stage. The plain quad stands in
  // for the picture, so that the sprite has a size that can be measured.
  rt::Ref<GameSprite> spriteOf(GameObject& piece) {
    auto sprite = rt::make<GameSprite>(*services, &piece);
    sprite->spriteContainer()->addChild(rt::make<rt::Quad>(GameSprite::CELL, GameSprite::CELL, 0xFF0000));
    piece.view = sprite;
    engine.stage->addChild(sprite);
    return sprite;
  }
  void pass(double seconds) {
    // Cuts the time into frames, with a shorter one for the remainder. The tolerance keeps a
    // rounding error from becoming one more tiny frame.
    for (double left = seconds; left > 1e-9; left -= rt::Engine::FRAME)
      engine.frame(std::min(left, rt::Engine::FRAME));
  }
  std::string hear() { return std::exchange(heard, ""); }

  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  rt::Ref<rt::Object> owner = rt::make<rt::Object>();
  BoardFixture board{R"(
    r g b
    g b r
    b r g
    r g b)"};
  rt::Ref<ViewServices> services;
  rt::Ref<GameView> view;
  std::string heard;
};

// The promise on which the turn rests: whatever becomes of a sprite while it plays, the queue reports once.
TEST_F(Queue, ReportsOnceWhateverHappensToASpriteInTheMiddle) {
  using Happening = std::function<void(GameSprite & sprite)>;
  const std::pair<const char*, Happening> happenings[] = {
      {"nothing", [](GameSprite&) {}},
      {"disposed", [](GameSprite& sprite) { sprite.removeFromParent(true); }},
      {"object disposed", [](GameSprite& sprite) { sprite.model()->dispose(); }},
      {"taken off the stage", [](GameSprite& sprite) { sprite.removeFromParent(); }},
      {"tidied up", [](GameSprite& sprite) { sprite.cleanUp(); }},
      {"its tweens ended",
       [this](GameSprite& sprite) {
         engine.plain.killTweensOf(sprite);
         engine.plain.killTweensOf(*sprite.spriteContainer());
       }},
      {"its tweens taken over",
       [this](GameSprite& sprite) {
         // The cast gives both entries of the list one type. The new tweens touch the same
         // properties that a playing animation may use, and outlast it with their 2 seconds.
         for (rt::Container* part : {static_cast<rt::Container*>(&sprite), sprite.spriteContainer()})
           engine.plain.tween(*part, 2).to("x", 5).to("y", 5).to("scale", 1).to("alpha", 1).to("rotation", 0);
       }},
      {"all tweens ended", [this](GameSprite&) { engine.plain.killEverything(); }},
      {"a pause",
       [this](GameSprite&) {
         // Time goes on for the plain tweens during this second, while the pausable ones stand
         // still.
         engine.pausable.pause();
         pass(1);
         engine.pausable.resume();
       }},
      {"another request", [](GameSprite& sprite) { sprite.setAnimation(requestOf(AnimationType::BOUNCE)); }},
      {"a hit", [](GameSprite& sprite) { sprite.finalExplodeAnimation(); }},
      {"its request taken back", [](GameSprite& sprite) { sprite.setAnimation(nullptr); }},
      {"an error",
       [](GameSprite& sprite) {
         // The request may be over by now, so there may be none to give the throwing callback to.
         if (sprite.animation()) sprite.animation()->callback = [](GameSprite&) { throw std::exception(); };
       }},
  };
  // Every kind up to POPSICLE is played; one that is put behind it in the enum has to be added
  // here.
  for (int kind = 0; kind <= static_cast<int>(AnimationType::POPSICLE); ++kind) {
    for (const auto& [what, happens] : happenings) {
      // A new board for each round, as some happenings dispose of the piece or its sprite.
      BoardFixture fresh("r g b\n g b r\n b r g");
      const rt::Ref<GameSprite> sprite = spriteOf(*fresh.at(1, 2));
      // What it was made of, for the kind that shows that.
      const auto match = rt::make<MatchCombo>();
      match->matchPiece = fresh.at(1, 1);
      for (int x : {0, 1, 2}) {
        match->matches.emplace_back(fresh.at(x, 1));
        spriteOf(*fresh.at(x, 1));
      }
      sprite->model()->setData(match);
      const rt::Ref<Animation> request = requestOf(static_cast<AnimationType>(kind));
      // For the kinds that the queue leaves to the sprite. It forgets that its tween may not get to its end.
      request->play = [&] {
        // If this tween is killed, its end isn't called and the queue gets no word from the
        // sprite. It has to notice by itself that the sprite is finished.
        engine.pausable.tween(*sprite, 0.2).to("alpha", 0).then([&] { queue().onAnimateSpriteEnd(*sprite); });
      };
      sprite->setAnimation(request);
      pass(rt::Engine::FRAME);
      if (queue().isComplete()) {
        // Over at once.
        EXPECT_EQ(hear(), DRAINED) << kind;
        // A kind that ends in its first frame has no middle in which something could happen, so
        // its other happenings are skipped.
        break;
      }
      EXPECT_EQ(hear(), "") << kind;
      // Far enough for the animation to be under way, and short enough for it not to be over.
      pass(4 * rt::Engine::FRAME);
      happens(*sprite);
      // Waits up to 6 seconds, as some happenings make it last longer. The extra second after the
      // loop would bring out a second report.
      for (int i = 0; i < 60 && !queue().isComplete(); ++i) pass(0.1);
      pass(1);
      EXPECT_EQ(hear(), DRAINED) << "kind " << kind << ", " << what;
      EXPECT_TRUE(queue().isComplete());
      // Nothing may be left for the next round: no request, no tween that was added above and no
      // sprite.
      queue().reset();
      engine.plain.killEverything();
      engine.stage->removeChildren(0, -1, true);
    }
  }
}

// The queue's own order of things.
TEST_F(Queue, StartsWhatIsDueTheLastOneFirstAndReportsWhenAllIsOver) {
  std::string ended;
  const auto ask = [&](GameSprite& sprite, const char* name, AnimationType type = AnimationType::NONE) {
    const rt::Ref<Animation> request = requestOf(type);
    request->onComplete = [&ended, name] { ended += name; };
    sprite.setAnimation(request);
  };
  const rt::Ref<GameSprite> one = spriteAt(0, 0), two = spriteAt(1, 0), three = spriteAt(2, 0);

  // Nothing to show: one report, in the next frame.
  queue().queueAnimation(nullptr);
  queue().queueAnimation(nullptr);
  EXPECT_FALSE(queue().isComplete());
  pass(rt::Engine::FRAME);
  EXPECT_EQ(hear(), DRAINED);

  ask(*one, "1");
  ask(*two, "2");
  ask(*one, "replaces 1 ");
  pass(rt::Engine::FRAME);
  // The second request for the same sprite replaces the first, whose onComplete isn't called. The
  // sprite asked for in between ends before it.
  EXPECT_EQ(std::exchange(ended, ""), "2replaces 1 ");
  EXPECT_EQ(hear(), DRAINED);

  // The offset counts from the request, may still change, and has to be past.
  board.at(0, 0)->animationOffset = 0.5;
  ask(*one, "late ");
  // The offset is read when the queue looks whether the request is due, not when it is made, so
  // 0.2 holds instead of 0.5.
  board.at(0, 0)->animationOffset = 0.2;
  ask(*two, "first ", AnimationType::HOLD_BOARD);
  queue().queueAnimation(nullptr);
  // After exactly 0.2 the request isn't due yet; a thousandth later it starts and, having nothing
  // to show, ends in the same frame.
  engine.frame(0.2);
  EXPECT_EQ(ended, "");
  engine.frame(0.001);
  EXPECT_EQ(ended, "late ");
  // The other sprite is still holding, so the queue must not report although one request has
  // ended.
  EXPECT_EQ(hear(), "");
  pass(0.4);
  EXPECT_EQ(ended, "late first ");
  EXPECT_EQ(hear(), DRAINED);

  // One that comes while another plays has its own time.
  ask(*one, "held ", AnimationType::HOLD_BOARD);
  pass(2 * rt::Engine::FRAME);
  board.at(0, 0)->animationOffset = 0.5;
  // The newer request neither cuts off the one that plays nor is lost: both end, in this order,
  // with a single report after the second.
  ask(*one, "newer ");
  pass(1);
  EXPECT_EQ(std::exchange(ended, ""), "late first held newer ");
  EXPECT_EQ(hear(), DRAINED);

  // Whoever finds more to show when all seems over puts the end off.
  queue().once(AnimationManager::PRE_COMPLETE, *owner, [&](rt::Event&) { ask(*three, "more "); });
  ask(*one, "");
  pass(rt::Engine::FRAME);
  EXPECT_EQ(hear(), "preComplete ");
  pass(rt::Engine::FRAME);
  EXPECT_EQ(hear(), DRAINED);
}

TEST_F(Queue, ALevelThatIsLeftIsSilent) {
  const rt::Ref<GameSprite> sprite = spriteAt(0, 0), waiting = spriteAt(1, 0);
  for (AnimationType type : {AnimationType::POSITION, AnimationType::WIGGLE}) {
    // This sprite waits a second, so the reset after three frames meets one request that plays and
    // one that hasn't begun.
    board.at(1, 0)->animationOffset = 1;
    waiting->setAnimation(requestOf(type));
    sprite->setAnimation(requestOf(type));
    queue().addColorSplasher(sprite.get());
    pass(3 * rt::Engine::FRAME);
    // The tweens are ended first and the queue is emptied after that; neither step may count as
    // the end of an animation and send a report.
    engine.pausable.killAll();
    queue().reset();
    EXPECT_TRUE(queue().isComplete() && queue().colorSplashersComplete());
    // Longer than the offset of the waiting sprite, which would have started by now if it had been
    // kept.
    pass(3);
    EXPECT_EQ(hear(), "");
  }
  // The queue is still usable after a reset, and reports as before.
  sprite->setAnimation(requestOf(AnimationType::BOUNCE));
  pass(1);
  EXPECT_EQ(hear(), DRAINED);
}

// A piece that falls over several legs neither stops nor stutters between them, and lands with a squash.
TEST_F(Queue, AFallIsOneMotion) {
  const rt::Ref<GameSprite> sprite = spriteAt(0, 3), other = spriteAt(1, 3);
  // A delay of 0.3 before the fall, the way it speeds up, and the events for start and landing.
  const MoveManner manner = {0.3, MoveEase::DROP_ACC, NotificationType::BLOCKS_FALL,
                             NotificationType::BLOCKS_LAND};
  for (int y : {2, 1, 0}) {
    // Each call adds one leg, a cell lower, to the same fall.
    Animation::addPosition(*sprite, {0, y}, manner);
    Animation::addPosition(*other, {1, y}, manner);
  }
  const double top = sprite->y();
  pass(0.3);
  EXPECT_EQ(sprite->y(), top);
  // Two pieces start at the same time, yet the event is heard once. The three legs give three in
  // all, the other two further down.
  EXPECT_EQ(hear(), "blocksFall ");

  // A cell from rest, and two at the top speed.
  const double seconds = AnimationDropUtil::getDropAccTime(1) + AnimationDropUtil::getDropLinearTime(2);
  EXPECT_NEAR(seconds, 0.2236 + 0.1667, 1e-4);
  // Rounded down, so that the loop stops just before the landing and the next frame brings it.
  const int frames = static_cast<int>(seconds / rt::Engine::FRAME);
  double before = sprite->y(), pace = 0;
  for (int i = 0; i < frames; ++i) {
    pass(rt::Engine::FRAME);
    const double moved = sprite->y() - before;
    // No frame may move the piece less than the one before it; a pause or a new start from rest
    // between two legs would.
    EXPECT_GE(moved, pace - 1e-6) << "frame " << i;
    before = sprite->y();
    pace = moved;
  }
  // The last full frame runs at the top speed of 12 cells a second.
  EXPECT_NEAR(pace, 12 * GameSprite::CELL * rt::Engine::FRAME, 1e-6);
  EXPECT_EQ(hear(), "blocksFall blocksFall ");

  pass(rt::Engine::FRAME);
  // Complete is sent on landing, while the picture is still squashed: the queue doesn't wait for
  // it to get up again.
  EXPECT_EQ(hear(), "blocksLand preComplete complete ");
  EXPECT_EQ(sprite->y(), top + 3 * GameSprite::CELL);
  const rt::Container& picture = *sprite->spriteContainer();
  const double floor = sprite->y() + GameSprite::HALF;
  EXPECT_GT(picture.scaleX(), 1.2);
  EXPECT_LT(picture.scaleY(), 0.8);
  // The squash has to keep the lower edge where it is, or the piece would seem to sink into the
  // floor or hover over it.
  EXPECT_NEAR(picture.bounds(engine.stage.get()).bottom(), floor, 1e-6);
  // It gets up again, even when it is about to break.
  board.at(0, 3)->animationOffset = 0.5;
  sprite->finalExplodeAnimation();
  pass(0.3);
  EXPECT_EQ(picture.scaleX(), 1);
  EXPECT_EQ(picture.scaleY(), 1);
}

}  // namespace
}  // namespace match
