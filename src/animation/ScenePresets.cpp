/*
 * Writes the idle motions of map scenery into timelines. A preset first puts its nodes into their
 * starting look where it needs one, then asks `motion.held()` for steps on a node and chains them.
 * Several `held()` calls on one node move different properties side by side, so where their
 * lengths have to match, they share the same random rest. Random values are drawn while the steps
 * are written, so a timeline that repeats plays the same values again. A node that is used without
 * a test must be there; the optional ones are tested first.
 */
#include <cmath>

#include "animation/AnimationPresets.h"
#include "app/display/DisplayUtils.h"

// How the scenery of the map moves: each motion waits until somebody plays it.
namespace match::presets {
namespace {

using rt::Ease;

// Calls back for all direct children of that name, not just the first; grandchildren aren't
// searched. An empty group is fine: the loop then ends before its first round.
template <class Call>
void eachNamed(const AnimationNodes::Group& group, std::string_view name, const Call& call) {
  for (int i = 0; group && i < group->childCount(); ++i) {
    if (group->childAt(i)->name() == name) call(*group->childAt(i));
  }
}

void glows(AnimationBuilder& motion, const AnimationNodes& nodes, double seconds) {
  motion.held(*nodes.glow).pulse(1, 0.2, seconds);
}

// Never twice alike.
void flickers(AnimationBuilder& motion, const AnimationNodes& nodes, double least) {
  // All six pulses go into one timeline, so they follow one another. With both draws at 0.4 and
  // `least` at 0.1, a pulse falls to 0.5 * 0.4 + 0.1 = 0.3 and is given 1.5 * 0.4 + 0.5 = 1.1 s.
  MotionSteps steps = motion.held(*nodes.glow);
  for (int i = 0; i < 6; ++i) {
    const double low = 0.5 * rnd() + least, seconds = 1.5 * rnd() + 0.5;
    steps.pulse(1, low, seconds);
  }
}

void floats(AnimationBuilder& motion, const AnimationNodes& nodes, std::string_view way, double far,
            double seconds) {
  motion.held(*nodes.base).oscillate(way, far, seconds);
}

void rocks(AnimationBuilder& motion, const AnimationNodes& nodes, double angle) {
  // Must come before the steps are written, since they swing around the angle they find. With an
  // angle of 0.05 the node rocks between 0 and -0.1, with 0.35 between 0.3 and -0.4.
  nodes.rot->setRotation(-0.05);
  motion.held(*nodes.rot).oscillate("rotation", angle, 5);
}

void swings(AnimationBuilder& motion, const AnimationNodes& nodes, double angle, double seconds) {
  nodes.rot->setRotation(-0.05);
  // Both angles are absolute, so the way back ends at 0 whatever the start was. A base that stands
  // at 0 therefore repeats without a jump.
  motion.held(*nodes.base)
      .to("rotation", angle, seconds, Ease::quadInOut)
      .to("rotation", 0, seconds, Ease::quadInOut);
}

}  // namespace

void mapParticleFlow(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const AnimationNodes::Flow& flow = nodes.flow;
  motion.toolkit.addSpriteParticleFlow(
      motion.name, *nodes.particleFlow,
      {.emitter = flow.emitter, .texture = flow.texture, .scale = flow.scale});
  // The flow is found again by the name it was just added under, so this can't move above the
  // call. Without a variance of its own the flow keeps the one in its settings.
  rt::ParticleSystem* particles = motion.toolkit.getParticle(motion.name);
  if (particles && flow.variance) particles->settings().emitterVariance = *flow.variance;
}

// ---- Glows

void fastGlow(AnimationBuilder& motion, const AnimationNodes& nodes) {
  glows(motion, nodes, 0.5);
}

void midGlow(AnimationBuilder& motion, const AnimationNodes& nodes) {
  glows(motion, nodes, 1.5);
}

void slowGlow(AnimationBuilder& motion, const AnimationNodes& nodes) {
  glows(motion, nodes, 3);
}

void slowGlowRays(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // `of()` turns the same steps to the next ray, so the rays glow in turn rather than together:
  // four rays make 4 * 2.5 = 10 s. `glow` must be there even with a cycle, because the timeline is
  // asked for through it.
  MotionSteps rays = motion.held(*nodes.glow);
  if (nodes.cycle)
    eachNamed(nodes.cycle, "glow", [&](rt::DisplayObject& ray) { rays.of(ray).pulse(1, 0.1, 2.5); });
  else
    rays.pulse(1, 0.1, 2.5);
  motion.held(*nodes.rot).oscillate("rotation", 0.05, 12);
  if (nodes.fade) motion.held(*nodes.fade).pulse(1, 0.5, 3.5);
}

void flicker(AnimationBuilder& motion, const AnimationNodes& nodes) {
  flickers(motion, nodes, 0);
}

// The 0.1 keeps a candle from going fully dark between two pulses, which `flicker` allows.
void candleGlow(AnimationBuilder& motion, const AnimationNodes& nodes) {
  flickers(motion, nodes, 0.1);
}

void quickRandomFade(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Hides all children, also those not named "fade", which then stay hidden. Each "fade" part gets
  // its own timeline and its own pause, so the parts drift out of step.
  for (int i = 0; i < nodes.random->childCount(); ++i) nodes.random->childAt(i)->setAlpha(0);
  eachNamed(nodes.random, "fade",
            [&](rt::DisplayObject& part) { motion.held(part).pulse(1, 0, 0.5).pause(randRange(0.25, 0.5)); });
}

void slowExplode(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Drawn once for all three timelines, so that each takes 0.25 + 1 + `rest` seconds and flash and
  // burst stay together. The burst shrinks back during the rest, while both lights are at alpha 0.
  const double rest = randRange(2.8, 4);
  for (const AnimationNodes::Part& light : {nodes.glow, nodes.fade}) {
    light->setAlpha(0);
    motion.held(*light).to("alpha", 1, 0.25, Ease::quadOut).to("alpha", 0, 1, Ease::quadOut).pause(rest);
  }
  nodes.s->setScale(0);
  motion.held(*nodes.s)
      .to("scale", 0.5, 0.25, Ease::quadOut)
      .to("scale", 1.5, 1, Ease::quadOut)
      .to("scale", 0.1, rest);
}

void sparkles(AnimationBuilder& motion, const AnimationNodes& nodes) {
  eachNamed(nodes.sparkles, "sparkle", [&](rt::DisplayObject& spark) {
    // Read before the spark is shrunk, or it would grow to 0.1 instead of its own size. The two
    // scales are kept apart so that a stretched or mirrored spark comes out right.
    const double scaleX = spark.scaleX(), scaleY = spark.scaleY(), turn = spark.rotation();
    spark.setAlpha(0);
    spark.setScale(0.1);
    motion.held(spark)
        .to({{"alpha", 1}, {"scaleX", scaleX}, {"scaleY", scaleY}, {"rotation", turn + 1.5}}, 2.5,
            Ease::quadIn)
        .to({{"alpha", 0}, {"scale", 0.1}, {"rotation", turn + 3}}, 2.5, Ease::quadOut)
        .pause(randRange(1.8, 3.5));
  });
}

// ---- What sways and floats in its place

void lightSwayZ(AnimationBuilder& motion, const AnimationNodes& nodes) {
  MotionSteps steps = motion.held(*nodes.sY);
  // Six sways of different length in one timeline; as each ends at the scale it began with, they
  // join without a jump. The negative amount makes the node shrink first.
  for (int i = 0; i < 6; ++i) steps.oscillate("scaleY", -0.1, randRange(2, 3));
}

void slowSwayXFade(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.held(*nodes.tX).oscillate("x", 8, 6);
  motion.held(*nodes.fade).pulse(1, 0.1, 3);
}

void slowBobFade(AnimationBuilder& motion, const AnimationNodes& nodes) {
  eachNamed(nodes.random, "tY", [&](rt::DisplayObject& part) {
    // One length for the bob and its fade keeps the two in step, while different parts drift
    // apart. The pulse has its ends swapped: the fade rests at alpha 1 and dips to 0.25. A part
    // without a "fade" child only bobs.
    const double seconds = randRange(2, 2.5);
    motion.held(part).oscillate("y", 0.5, seconds);
    const auto* group = dynamic_cast<const rt::Container*>(&part);
    if (rt::DisplayObject* fade = group ? group->child("fade") : nullptr)
      motion.held(*fade).pulse(0.25, 1, seconds);
  });
}

void slowFloatBackAndForth(AnimationBuilder& motion, const AnimationNodes& nodes) {
  floats(motion, nodes, "x", 40, 30);
}

void slowFloatUpDown(AnimationBuilder& motion, const AnimationNodes& nodes) {
  floats(motion, nodes, "y", 40, 25);
}

void slowFloatUpDownSmall(AnimationBuilder& motion, const AnimationNodes& nodes) {
  floats(motion, nodes, "y", 15, 25);
}

void slowFloatUpDownDelayed(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double rest = randRange(0.5, 1);
  // Positive y is down, so the node sinks by 60 and returns, rests, then rises by 60 and returns.
  // Both rests are equal.
  motion.held(*nodes.base).curve("y", 60, 25, 5).pause(rest).curve("y", -60, 25, 5).pause(rest);
}

void slowRock(AnimationBuilder& motion, const AnimationNodes& nodes) {
  rocks(motion, nodes, 0.05);
}

void spotlightRock(AnimationBuilder& motion, const AnimationNodes& nodes) {
  rocks(motion, nodes, 0.35);
}

void playgroundSeesaw(AnimationBuilder& motion, const AnimationNodes& nodes) {
  swings(motion, nodes, -0.41, 1.5);
}

void playgroundSwing(AnimationBuilder& motion, const AnimationNodes& nodes) {
  swings(motion, nodes, -0.6, 1.5);
}

void charArmWave(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Drawn once per arm, so the way there takes as long as the way back: with `rnd()` at 0.5, 1.5 s
  // each.
  swings(motion, nodes, 0.4, 1.5 * rnd() + 0.75);
}

// ---- What rolls and flies past. All that belongs to one ball takes the same time, so that it stays
// together.

void lightBounceRoll(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Comes before x is read below, so that the path starts from where the base stands with its new
  // pivot.
  DisplayUtils::movePivotToCenter(*nodes.base);
  nodes.rot->setRotation(39);
  // With draws of 0.5, 2 and 6 this is floor(6.5 + 2) + 6 = 14. All three timelines then take 27
  // s: 13 + 14 for turn and path, 1 + 11 + 1 + 14 for the hops. Change one length and the others
  // must follow.
  const double rest = std::floor(13 * rnd() + randRange(1, 4)) + randRange(5, 7);
  motion.held(*nodes.rot).to("rotation", -39, 13, Ease::quadInOut).pause(rest);
  motion.held(*nodes.base).to("x", nodes.base->x() - 1500, 13, Ease::quadInOut).pause(rest);
  motion.held(*nodes.base).pause(1).bounce(6, -20, 11).pause(1 + rest);
}

void lightBounceRollPingPong(AnimationBuilder& motion, const AnimationNodes& nodes) {
  DisplayUtils::movePivotToCenter(*nodes.base);
  nodes.rot->setRotation(13);
  // Turn and path take 6.5 + `there` + 6.5 + `back`. The hops fill each 6.5 s as 1 + 4.5 + 1, so
  // they stay inside the roll. 26 radians on 500 pixels is the same turn per pixel as the 78 on
  // 1500 in `lightBounceRoll`.
  const double there = std::floor(6.5 * rnd() + randRange(1, 4)), back = randRange(5, 7);
  const double x = nodes.base->x();
  motion.held(*nodes.rot)
      .to("rotation", -13, 6.5, Ease::quadInOut)
      .pause(there)
      .to("rotation", 13, 6.5, Ease::quadInOut)
      .pause(back);
  motion.held(*nodes.base)
      .to("x", x - 500, 6.5, Ease::quadInOut)
      .pause(there)
      .to("x", x, 6.5, Ease::quadInOut)
      .pause(back);
  motion.held(*nodes.base)
      .pause(1)
      .bounce(3, -20, 4.5)
      .pause(1 + there)
      .pause(1)
      .bounce(3, -20, 4.5)
      .pause(1 + back);
}

void ballPassPingPong(AnimationBuilder& motion, const AnimationNodes& nodes) {
  DisplayUtils::movePivotToCenter(*nodes.base);
  nodes.rot->setRotation(6.5);
  // The path and the hops move `tX`, the turn moves `rot`. Each timeline lasts 6.5 s: 2 * 3.25,
  // and 1 + 1.25 + 2 + 1.25 + 1.
  const double x = nodes.tX->x();
  motion.held(*nodes.rot)
      .to("rotation", -6.5, 3.25, Ease::quadInOut)
      .to("rotation", 6.5, 3.25, Ease::quadInOut);
  motion.held(*nodes.tX).to("x", x - 200, 3.25, Ease::quadInOut).to("x", x, 3.25, Ease::quadInOut);
  motion.held(*nodes.tX).pause(1).bounce(3, -20, 1.25).pause(2).bounce(3, -20, 1.25).pause(1);
}

void lightFloatAcross(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const rt::DisplayObject& base = *nodes.base;
  motion.held(*nodes.sY).oscillate("scaleY", 0.05, 3);
  motion.held(*nodes.sX).oscillate("scaleX", 0.15, 3);
  motion.held(*nodes.tY).oscillate("y", 2.5, 3.5);
  motion.held(*nodes.rot).oscillate("rotation", 0.1, 2.8);
  // The ends are worked out from the base as it stands now. Tripling each scale by itself keeps a
  // mirrored base mirrored.
  motion.held(*nodes.base)
      .to({{"x", base.x() - 3400},
           {"y", base.y() + 50},
           {"scaleX", 3 * base.scaleX()},
           {"scaleY", 3 * base.scaleY()}},
          7)
      .pause(randRange(0.5, 3));
}

void lightFlyAcrossRight(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double width = motion.toolkit.engine().stage->stageWidth();
  // Relative to where the node was placed: on a stage 800 wide, a node at 400 starts at 0 and
  // flies to 2400. It is moved at once, so it waits at the start during the first pause.
  const double start = nodes.tX->x() - 0.5 * width, before = randRange(1.5, 4), after = randRange(1.5, 3);
  nodes.tX->setX(start);
  motion.held(*nodes.tX).pause(before).to("x", start + 3 * width, 6).pause(after);
  motion.held(*nodes.tX).oscillate("y", 2.5, 3.5);
  motion.held(*nodes.rot).oscillate("rotation", 0.1, 0.8);
}

void flyAcrossRight(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double width = motion.toolkit.engine().stage->stageWidth();
  // The same with a shorter way: from 400 on a stage 800 wide it starts at 0 and ends at 1600.
  const double start = nodes.base->x() - 0.5 * width, before = randRange(2, 5), after = randRange(2, 3);
  nodes.base->setX(start);
  motion.held(*nodes.base).pause(before).to("x", start + 2 * width, 5).pause(after);
  motion.held(*nodes.base).oscillate("y", 5, 1);
  motion.held(*nodes.base).oscillate("rotation", 0.25, 5);
  if (nodes.sY) motion.held(*nodes.sY).oscillate("scaleY", 0.3, 0.9);
}

}  // namespace match::presets
