/*
 * Drives the animation toolkit and its factory through a simulated engine and checks what stage
 * objects look like at given moments. One fixture holds the engine, the assets, the toolkit and
 * the factory; a second adds a full set of parts, a callback counter and a record of complaints.
 * The tests move time with pass(), so an expectation belongs to the sum of the seconds passed
 * before it. Motions are started under a name, and that name later finds, replaces or ends them.
 * Most expected courses stand in tables, and a loop plays each row on fresh targets.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "animation/AnimationFactory.h"
#include "config/GameConfig.h"
#include "runtime/stage/DepthContainer.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Quad.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::Ref;

// Each test gets its own engine, stage and toolkit, so names and running motions don't carry over
// from one test to the next. Static settings such as those of GameConfig do, and a test that
// changes one has to put it back.
struct Motions : testing::Test {
  Motions() {
    assets.addXml(AssetManager::PARTICLES, *rt::parseXml(R"(<top><sparks>
        <maxParticles value="20"/><particleLifeSpan value="0.5"/><duration value="-1"/></sparks></top>)"));
    // No texture is added under the name "nowhere", which one test relies on to get a flow that
    // can't start.
    assets.addTexture("star", rt::Texture::fromColor(4, 4, 0xFFFFFF));
  }
  ~Motions() override {
    // The factory was built on the toolkit, so it is disposed first, while the toolkit is still in
    // working order.
    factory->dispose();
    toolkit->dispose();
  }

  // Runs frames of 0.01 s and shortens the last one, so 0.015 becomes 0.01 and then 0.005. What
  // repeated subtraction leaves over is below 1e-9 and doesn't count as another frame. Zero or a
  // negative time runs no frame at all.
  void pass(double seconds) {
    for (; seconds > 1e-9; seconds -= 0.01) engine.frame(std::min(seconds, 0.01));
  }
  // The quad gives the container its size, which matters wherever a centre is worked out from it.
  // The part is put on the stage at 0, 0 with scale 1.
  Ref<rt::Container> part(double width = 20, double height = 40) {
    auto made = rt::make<rt::DepthContainer>();
    made->addChild(rt::make<rt::Quad>(width, height, 0xFFFFFF));
    engine.stage->addChild(made);
    return made;
  }
  // All of them hidden.
  Ref<rt::Container> pictures(int count) {
    auto made = rt::make<rt::Container>();
    for (int i = 0; i < count; ++i) made->addChild(rt::make<rt::Quad>(5, 5, 0xFFFFFF));
    engine.stage->addChild(made);
    AnimationToolkit::hideFrames(*made);
    return made;
  }
  // Writes one character per child in child order, '#' for visible and '.' for hidden, so three
  // pictures with the middle one showing read ".#.".
  static std::string seen(const rt::Container& pictures) {
    std::string seen;
    for (int i = 0; i < pictures.childCount(); ++i) seen += pictures.childAt(i)->isVisible() ? '#' : '.';
    return seen;
  }
  // Repeats without end, so when such a timeline is found disposed, somebody ended it; it can't
  // have run out by itself.
  Ref<rt::Timeline> loop(rt::DisplayObject& target) {
    Ref<rt::Timeline> timeline = engine.plain.timeline(target);
    MotionSteps(*timeline, target).by("x", 10, 1);
    timeline->repeat(-1).play();
    return timeline;
  }

  // The fields are built from top to bottom, and later ones keep hold of earlier ones: the engine
  // needs the folder, the assets need the engine and the bus, the toolkit needs the engine and the
  // assets. Changing the order would hand out references to things not built yet.
  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  Ref<AnimationToolkit> toolkit = rt::make<AnimationToolkit>(engine, assets);
  Ref<AnimationFactory> factory = rt::make<AnimationFactory>(*toolkit);
};

TEST_F(Motions, ANameEndsAllThatWasStartedUnderIt) {
  const auto screen = part();
  const auto first = loop(*screen), second = loop(*screen), other = loop(*part());
  toolkit->addTimeLines("screen", {first});
  // Starting again under a used name ends what ran there before, here the first timeline. The null
  // entry has to be skipped without harm.
  toolkit->addTimeLines("screen", {second, nullptr});
  toolkit->addTimeLines("other", {other});
  EXPECT_TRUE(first->isDisposed());
  EXPECT_TRUE(second->isPlaying());

  toolkit->addSpriteParticleFlow("screen", *screen, {.emitter = "sparks", .texture = "star"});
  // With no such texture, no particle system is kept under the name.
  toolkit->addSpriteParticleFlow("missing", *screen, {.emitter = "sparks", .texture = "nowhere"});
  EXPECT_FALSE(toolkit->getParticle("missing"));
  // Holding a reference keeps the object readable after the toolkit has disposed it.
  const Ref<rt::ParticleSystem> sparks = toolkit->getParticle("screen");
  ASSERT_TRUE(sparks);
  pass(0.1);
  EXPECT_GT(sparks->particleCount(), 0);

  // A name that was never used must not stop the others in the list from being ended. The list is
  // emptied by the call, so callers can't end the same names twice.
  AnimationToolkit::Names names = {"screen", "unknown"};
  toolkit->disposeAnimations(names);
  EXPECT_TRUE(names.empty());
  EXPECT_TRUE(second->isDisposed());
  EXPECT_TRUE(sparks->isDisposed());
  EXPECT_TRUE(other->isPlaying());
  // The texture belongs to the assets and is shared, so ending a particle system must leave it
  // alone.
  EXPECT_FALSE(assets.getTexture("star")->isDisposed());
}

TEST_F(Motions, WhatMovesAPictureEndsWithIt) {
  const auto screen = part();
  const auto timeline = loop(*screen);
  toolkit->addTimeLines("screen", {timeline});
  toolkit->addSpriteParticleFlow("screen", *screen, {.emitter = "sparks", .texture = "star"});
  // Disposing the target is enough: nobody tells the toolkit, yet its timeline and its particles
  // must go too.
  screen->dispose();
  EXPECT_TRUE(timeline->isDisposed());
  EXPECT_FALSE(toolkit->getParticle("screen"));
  // Another name is filled before the old one is asked about, and the ended timeline must not be
  // listed there any more.
  toolkit->addTimeLines("next", {loop(*part())});
  EXPECT_TRUE(toolkit->getActiveTimelines("screen").empty());
}

TEST_F(Motions, StepsComeBackToWhereTheyBegan) {
  using Write = std::function<void(MotionSteps)>;
  // The course lists absolute times in seconds with the value expected then. Targets start at 100,
  // 50 with scale 2. So oscillate("x", 8, 4) runs from 100 to 108 after one second, through 100 to
  // 92 after three, and is home again after four.
  struct Case {
    Write write;
    std::string_view property;
    std::vector<std::pair<double, double>> course;
  } const cases[] = {
      {[](MotionSteps s) { s.oscillate("x", 8, 4); }, "x", {{1, 108}, {2, 100}, {3, 92}, {4, 100}, {5, 108}}},
      {[](MotionSteps s) { s.curve("y", 8, 2, 3).pause(1); }, "y", {{1, 58}, {2, 50}, {2.9, 50}, {4, 58}}},
      {[](MotionSteps s) {
         // Both properties move in one step of the same length. The scale goes from 2 to 3 at the
         // middle and back to 2; it is read through scaleY, so "scale" has to reach that axis too.
         s.curve({{"scale", 1}, {"alpha", -1}}, 2, 99);
       },
       "scaleY",
       {{0.5, 2.5}, {1, 3}, {2, 2}}},
      {[](MotionSteps s) { s.pulse(0.8, 0.2, 2); }, "alpha", {{0, 0.2}, {1, 0.8}, {2, 0.2}, {3, 0.8}}},
      {[](MotionSteps s) { s.flip(2, 2); }, "scaleX", {{0.5, 0.2}, {1, 2}, {1.25, 1.7}, {2, 2}, {2.5, 0.2}}},
      {[](MotionSteps s) { s.twitch(2, 0.5, 2); },
       "rotation",
       {{0.25, 0.5}, {0.75, -0.5}, {1.25, 0.5}, {2, 0}}},
      {[](MotionSteps s) { s.hideTimed(1); }, "visible", {{0.9, 1}, {1.1, 0}, {1.21, 1}, {2.3, 0}}},
      {[](MotionSteps s) { s.idle(IdlePulse::TEXT_PULSE); },
       "scaleX",
       {{0.375, 2.03}, {0.75, 2}, {1.125, 1.97}}},
  };
  for (const Case& each : cases) {
    const auto target = part();
    target->setPosition(100, 50);
    target->setScale(2);
    const auto timeline = engine.plain.timeline(*target);
    each.write({*timeline, *target});
    // Repeating lets a course look into the second round. The curve of 2 s with its pause of 1 s
    // makes a round of 3 s, so at 4 s it is one second into the next and stands at 58 again.
    timeline->repeat(-1).play();
    double now = 0;
    for (const auto& [time, value] : each.course) {
      // Times in the table count from the start, so only the difference to the last one is passed.
      pass(time - now);
      now = time;
      // Reading by property name lets one loop check every kind of motion, with visibility read as
      // 1 or 0. The tolerance has to stay below 0.03, the swing of the text pulse, or that row
      // would pass without any motion.
      EXPECT_NEAR(target->classInfo().property(each.property)->number(*target), value, 0.011)
          << each.property << " after " << time;
    }
  }
}

TEST_F(Motions, PicturesTakeTurns) {
  // The toolkit's calls take different units: 100 means milliseconds in animateFrames and its
  // relatives, 0.1 means seconds in animateSpriteFrames. Both give a picture a tenth of a second,
  // so three pictures are through after 0.3 s.
  struct Case {
    std::function<void(rt::Container&)> play;
    // Later times tell the endings apart. After 0.35 s a run may have gone blank ("..."), have
    // begun again ("#..") or stay on its last picture ("..#"), depending on the flag or the last
    // argument.
    std::vector<std::pair<double, const char*>> course;
  } const cases[] = {
      {[&](rt::Container& f) { toolkit->animateFrames(f, true, 100); },
       {{0, "#.."}, {0.15, ".#."}, {0.5, "..#"}}},
      {[&](rt::Container& f) { toolkit->animateFrames(f, false, 100); }, {{0.25, "..#"}, {0.35, "..."}}},
      {[&](rt::Container& f) { toolkit->animateFramesReverse(f, false, 100); },
       {{0, "..#"}, {0.25, ".#."}, {0.35, "#.."}, {0.45, "..."}}},
      {[&](rt::Container& f) { toolkit->animateFramesPingPong(f, true, 100, 300); },
       {{0, "#.."}, {0.45, "..#"}, {0.75, ".#."}, {0.85, "#.."}, {2, "#.."}}},
      {[&](rt::Container& f) { toolkit->animateSpriteFrames(f, 0.1); },
       {{0, "#.."}, {0.25, "..#"}, {0.35, "#.."}}},
      {[&](rt::Container& f) { toolkit->animateSpriteFrames(f, 0.1, -1); }, {{0.25, "..#"}, {0.35, "..."}}},
      {[&](rt::Container& f) { toolkit->animateSpriteFrames(f, 0.1, 3); }, {{0.35, "..#"}}},
  };
  for (const Case& each : cases) {
    const auto frames = pictures(3);
    each.play(*frames);
    double now = 0;
    for (const auto& [time, expected] : each.course) {
      // At time 0 this runs no frame, so the first picture has to show as soon as the call
      // returns. The other times lie between two changes, where a frame more or less doesn't
      // matter.
      pass(time - now);
      now = time;
      // The loop variable is a reference into the array, so subtracting the array's start gives
      // the number of the row.
      EXPECT_EQ(seen(*frames), expected) << "case " << &each - cases << " after " << time;
    }
  }
}

TEST_F(Motions, EyesBlinkUntilTheirRoutineEnds) {
  const auto eyes = pictures(2), others = pictures(2);
  // Counts the moments when all eyes were hidden in one frame and something shows in the next. One
  // blink goes through several pictures but counts once, since only its beginning follows "..".
  const auto blinks = [&](double seconds) {
    int count = 0;
    for (std::string last = seen(*eyes); seconds > 0; seconds -= 0.01, last = seen(*eyes)) {
      pass(0.01);
      count += last == ".." && seen(*eyes) != "..";
    }
    return count;
  };
  // Without a routine of that name nothing may blink, so the eyes stay hidden.
  toolkit->characterBlink({eyes}, "face", 0.5);
  EXPECT_EQ(seen(*eyes), "..");
  toolkit->addFrameRoutine("face");
  toolkit->characterBlink({eyes, others}, "face", 0.5);
  EXPECT_EQ(seen(*eyes), "#.");
  // One set of eyes goes away while the routine is running; the other set has to keep blinking.
  others->dispose();
  // The test doesn't fix when blinks come, so it asks only for a lower bound over a minute.
  EXPECT_GT(blinks(60), 15);
  // The next popup of that name has eyes of its own.
  toolkit->removeFrameRoutine("face");
  toolkit->addFrameRoutine("face");
  // Gives a blink that was under way time to finish, so that it can't be taken for a new one.
  pass(0.2);
  // The name is in use again, but the eyes registered before its removal must not wake up with it.
  EXPECT_EQ(blinks(10), 0);
}

// Times from the start: the first burst begins at 0, the second under the same name at 0.2, and
// the checks follow at 1.52 and 1.72.
TEST_F(Motions, ABurstEndsOnlyItself) {
  const auto holder = part(60, 40), next = part();
  int calls = 0;
  const AnimationToolkit::Burst burst = {
      .emitter = "sparks", .texture = "star", .duration = 0.3, .disposeContainer = true, .callback = [&] {
        ++calls;
      }};
  toolkit->addSpriteParticleBurst("burst", *holder, burst);
  const Ref<rt::ParticleSystem> first = toolkit->getParticle("burst");
  // The particles start from the middle of the holder: 60 by 40 gives 30, 20.
  EXPECT_EQ(first->x(), 30);
  EXPECT_EQ(first->y(), 20);
  pass(0.2);
  toolkit->addSpriteParticleBurst("burst", *next, burst);
  EXPECT_TRUE(first->isDisposed());
  // Being replaced ends the particles of the first burst but doesn't count as its end, so its
  // callback is still to come.
  EXPECT_EQ(calls, 0);
  pass(1.32);
  EXPECT_TRUE(holder->isDisposed());
  // Cleaning up after the first burst must not take away the particles that now go by the same
  // name. By this time both callbacks have come, while the second burst is 1.32 s old and not yet
  // cleared.
  EXPECT_TRUE(toolkit->getParticle("burst"));
  EXPECT_EQ(calls, 2);
  pass(0.2);
  EXPECT_TRUE(next->isDisposed());
  EXPECT_FALSE(toolkit->getParticle("burst"));
}

TEST_F(Motions, OneButtonStopsBouncingAndKeepsItsShape) {
  const auto play = part(), connect = part();
  // The last two arguments are the scale the button has at rest, 2 by 3. The call below leaves
  // them out and rests at 1.
  toolkit->bounceDown(*play, 0.1, 0, 2, 3);
  toolkit->bounceDown(*connect);
  pass(0.15);
  EXPECT_NE(play->scaleX(), 2);
  toolkit->killButtonBounceAnimation(*play);
  // Compared exactly: stopping in the middle of a bounce puts the resting scale back instead of
  // leaving the button squeezed.
  EXPECT_EQ(play->scaleX(), 2);
  EXPECT_EQ(play->scaleY(), 3);
  // The other one is in its second round.
  pass(2.6);
  EXPECT_EQ(play->scaleX(), 2);
  EXPECT_NE(connect->scaleX(), 1);

  GameConfig::BUTTON_SHAKE = false;
  const auto calm = part();
  toolkit->bounceDown(*calm);
  pass(0.15);
  EXPECT_EQ(calm->scaleX(), 1);
  // The switch is static and outlives this test, so it has to be on again for those that follow.
  GameConfig::BUTTON_SHAKE = true;
}

struct Presets : Motions {
  // Every listed field gets a container of its own, so motions on two fields don't pull at the
  // same object. The callback refers to the fixture, so the nodes must not outlive it.
  AnimationNodes all() {
    AnimationNodes nodes;
    for (auto* each : {&nodes.base, &nodes.t, &nodes.tX, &nodes.tY, &nodes.s, &nodes.sX, &nodes.sY,
                       &nodes.rot, &nodes.twitch, &nodes.fade, &nodes.glow, &nodes.hide, &nodes.cloth,
                       &nodes.top, &nodes.bottom, &nodes.wings, &nodes.cupcake, &nodes.icing}) {
      *each = part();
    }
    for (auto* each : {&nodes.frames, &nodes.framesMatch}) *each = pictures(2);
    nodes.particleFlow = part();
    nodes.flow = {"sparks", "star"};
    nodes.callback = [this] { ++calls; };
    nodes.offset = 4;
    return nodes;
  }

  int calls = 0;
  rt::Complaints complaints;
};

TEST_F(Presets, EachRunsWhenItsPartsAreThere) {
  // When the callback comes; 0 for those that have none.
  const std::map<std::string_view, double> answers = {
      {"buttonIdle", 0},
      {"buttonActivate", 0.95},
      {"buttonTapped", 0.01},
      {"buttonFireExplosions", 1},
      {"buttonHandIdle", 0},
      {"buttonTileExplode", 0.2},
      {"splasherFill", 0},
      {"splasherExplode", 0.45},
      {"animateFrameGroup", 0},
      {"cupcakeRemoveIcing", 0.55},
      {"cupcakeBumped", 0.2},
      {"cupcakeFinalAnim", 0.7},
      {"pinwheelIdle", 0},
      {"pinwheelAddFanBlade", 1.2},
      {"candyButterflySpawn", 0},
      {"keyFlyToGate", 0},
      {"caterpillarComplete", 0.7},
      {"bullAngry", 0.5},
      {"bullBreathIdle", 0.5},
      {"mapParticleFlow", 0},
  };
  for (const auto& [name, answer] : answers) {
    SCOPED_TRACE(name);
    ASSERT_TRUE(AnimationFactory::has(name));
    // Without parts a known preset starts nothing and answers with an empty record.
    EXPECT_EQ(factory->play(name, {}).name, "");
    const AnimationNodes nodes = all();
    calls = 0;
    const AnimationRecord record = factory->play(name, nodes);
    EXPECT_NE(record.name, "");
    // Two frames before its time the callback must not have come. For buttonTapped this gives 0.01
    // - 0.02, which runs no frame, so there the callback mustn't come from inside play().
    pass(answer - 0.02);
    EXPECT_EQ(calls, 0);
    pass(12);
    // The bool turns into 1 or 0: one call for presets with an answer, even if their motion goes
    // round for twelve seconds, and none for the others.
    EXPECT_EQ(calls, answer > 0);
    // The call empties the list it is given, so it gets one of its own.
    AnimationToolkit::Names names = {record.name};
    toolkit->disposeAnimations(names);
    for (const auto& timeline : record.timelines) EXPECT_TRUE(timeline->isDisposed());
  }
  // An unknown name is no error either: an empty record and, as checked below, no complaint.
  EXPECT_EQ(factory->play("nothing", all()).name, "");
  EXPECT_EQ(complaints, "");
}

// How many things move at once in each; those of the map wait to be played.
TEST_F(Presets, BringTheMapAndTheTitleToLife) {
  const std::map<std::string, size_t> counts = {
      {"fastGlow", 1},
      {"midGlow", 1},
      {"slowGlow", 1},
      {"slowGlowRays", 3},
      {"flicker", 1},
      {"candleGlow", 1},
      {"quickRandomFade", 1},
      {"slowExplode", 3},
      {"sparkles", 1},
      {"lightSwayZ", 1},
      {"slowSwayXFade", 2},
      {"slowBobFade", 2},
      {"slowFloatBackAndForth", 1},
      {"slowFloatUpDown", 1},
      {"slowFloatUpDownSmall", 1},
      {"slowFloatUpDownDelayed", 1},
      {"slowRock", 1},
      {"spotlightRock", 1},
      {"playgroundSeesaw", 1},
      {"playgroundSwing", 1},
      {"charArmWave", 1},
      {"lightBounceRoll", 3},
      {"lightBounceRollPingPong", 3},
      {"ballPassPingPong", 3},
      {"lightFloatAcross", 5},
      {"lightFlyAcrossRight", 3},
      {"flyAcrossRight", 4},
      {"charMapVespira", 4},
      {"charMapRavell", 4},
      {"charMapBrantu", 5},
      {"charMapPirate", 4},
      {"charJumpRope", 3},
      {"charArmShake", 2},
      {"charBodyBounce", 2},
      {"chickenWalk", 5},
      {"chickenPeck", 2},
      {"birdChirp", 2},
      {"goatIdle", 4},
      {"dogIdle", 5},
      {"blinkIdle", 2},
      {"titleCharacterIdle", 6},
      {"titlePomoIdle", 2},
      {"titleLogoAnimation", 1},
      {"titleConfettiFadeOut", 1},
  };
  // Builds a group under the given name with a part called "fade" inside, for presets that look up
  // children by name.
  const auto named = [this](const char* name) {
    const auto group = rt::make<rt::Container>();
    group->setName(name);
    const auto part = this->part();
    part->setName("fade");
    group->addChild(part);
    return group;
  };
  for (const auto& [name, count] : counts) {
    SCOPED_TRACE(name);
    EXPECT_EQ(factory->play(name, {}).name, "");
    AnimationNodes nodes = all();
    // These three groups are not filled by all(). Each gets five children with different names,
    // and the counts in the table depend on that number and those names.
    for (rt::Ref<rt::Container>* group : {&nodes.random, &nodes.sparkles, &nodes.cycle}) {
      *group = rt::make<rt::Container>();
      for (const char* child : {"fade", "tY", "sparkle", "glow", "sY"}) (*group)->addChild(named(child));
    }
    const AnimationRecord record = factory->play(name, nodes);
    EXPECT_EQ(record.timelines.size(), count);
    // Playing them all for three seconds brings out complaints that building alone wouldn't.
    for (const auto& timeline : record.timelines) timeline->play();
    pass(3);
    AnimationToolkit::Names names = {record.name};
    toolkit->disposeAnimations(names);
  }
  EXPECT_EQ(complaints, "");

  // A friend with neither arm nor cloth; and all of a rolling ball comes round at the same time.
  AnimationNodes nodes;
  nodes.sY = part();
  nodes.hide = part();
  // With all parts there the same preset has six timelines; parts that are missing are left out
  // instead of stopping the rest.
  EXPECT_EQ(factory->titleCharacterIdle(nodes).timelines.size(), 2u);
  nodes.base = part();
  nodes.rot = part();
  const auto ball = factory->lightBounceRoll(nodes).timelines;
  // Timelines of different length would drift apart with every round, and the ball would no longer
  // roll the way it bounces.
  EXPECT_NEAR(ball[0]->duration(), ball[1]->duration(), 1e-6);
  EXPECT_NEAR(ball[0]->duration(), ball[2]->duration(), 1e-6);
}

TEST_F(Presets, ACallbackMayEndThePictureAndTheMotion) {
  const auto picture = part();
  AnimationToolkit::Names names;
  // The name is stored when the call has returned, and the callback comes frames later, so the
  // list is filled by then. The callback then ends the very timeline that is calling it and
  // disposes its target, which must neither crash nor call a second time.
  names.push_back(factory
                      ->caterpillarComplete({.base = picture,
                                             .callback =
                                                 [&] {
                                                   ++calls;
                                                   toolkit->disposeAnimations(names);
                                                   picture->dispose();
                                                 }})
                      .name);
  pass(2);
  EXPECT_EQ(calls, 1);
}

TEST_F(Presets, AFlyingImageReachesItsTargetAndIsGone) {
  // The popup is moved and scaled so that local and global places differ. The target's centre is
  // 300 + 10, 200 + 10, so the flyer must end at (310 - 50) / 2 = 130 and 210 / 2 = 105 inside the
  // popup.
  const auto popup = part(), from = part(), to = part(20, 20);
  popup->setPosition(50, 0);
  popup->setScale(2);
  from->setPosition(100, 100);
  to->setPosition(300, 200);
  to->setName("icon");
  const auto image = rt::make<rt::Image>(assets.getTexture("star"));
  from->addChildAt(image, 0);

  // This source has a quad but no image, so nothing can fly.
  factory->moveImageTo(*popup, *part(), *to, 1);
  ASSERT_FALSE(popup->child("moveToAnimationicon"));
  factory->moveImageTo(*popup, *from, *to, 1);
  pass(0.3);
  factory->moveImageTo(*popup, *from, *to, 1);
  // The popup's own quad and one flyer: a second flight to the same target replaces the first one.
  EXPECT_EQ(popup->childCount(), 2);
  pass(0.81);
  // Counted from the second call, the flyer is at its target after 0.81 s and gone by 1.31 s.
  const rt::DisplayObject* flyer = popup->child("moveToAnimationicon");
  ASSERT_TRUE(flyer);
  const rt::Point place = popup->localToGlobal({flyer->x(), flyer->y()});
  EXPECT_NEAR(place.x, 310, 0.01);
  EXPECT_NEAR(place.y, 210, 0.01);
  pass(0.5);
  EXPECT_EQ(popup->childCount(), 1);
}

}  // namespace
}  // namespace match
