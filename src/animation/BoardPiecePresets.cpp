/*
 * Lays out the motions of board pieces as timelines on the parts handed over in nodes. Steps in
 * one chain follow each other, while separate chains run side by side, so times in different
 * chains have to be matched by hand. Motions that go on use loop(), those that end use once(), and
 * a callback tells the caller when it may go on. Parts that are not tested before use must be set,
 * since they are dereferenced directly.
 */
#include <numbers>

#include "animation/AnimationPresets.h"

// How the pieces of the board that are made of several parts move.
namespace match::presets {
namespace {

using rt::Ease;
constexpr double turn = 2 * std::numbers::pi;

// Two waves that don't fit together look like a flutter. It reaches so far, in its own widths.
void flutter(AnimationBuilder& motion, rt::DisplayObject& target, double reach = 0.65) {
  // With the usual reach a target 100 wide and 100 high swings 65 to either side in 0.7 seconds
  // and 59.8 up and down in 0.45, so the two turn at different moments.
  motion.once(target).oscillate("x", reach * target.width(), 0.7);
  motion.once(target).oscillate("y", 0.92 * reach * target.height(), 0.45);
}

}  // namespace

void buttonIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // The factor applies to the scale the part has now, so a part placed at 0.8 idles at 0.78 and
  // keeps its layout.
  nodes.s->setScaleX(0.975 * nodes.s->scaleX());
  nodes.s->setScaleY(0.975 * nodes.s->scaleY());
  motion.loop(*nodes.s).pulse(0.45, 0, 3);
  motion.loop(*nodes.glow).pulse(1, 0.95, 3);
  // One round lasts 7.15 seconds with two flashes in it. pulse() sets alpha to its low value at
  // once, so the part is already invisible during the first pause.
  if (nodes.fade) motion.loop(*nodes.fade).pause(3).pulse(1, 0, 1).pause(0.5).pulse(1, 0, 0.65).pause(2);
  if (nodes.frames) motion.loop(*nodes.frames).frames(*nodes.frames, 0.1);
  if (nodes.framesMatch) motion.loop(*nodes.framesMatch).frames(*nodes.framesMatch, 0.05);
}

void buttonActivate(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // One chain walks over three parts with of(), so these steps come one after another and the
  // callback fires after 0.25 + 0.25 + 0.2 + 0.25 = 0.95 seconds.
  motion.once(*nodes.base)
      .of(*nodes.fade)
      .to("alpha", 0, 0.25)
      .of(*nodes.tY)
      .by("y", -0.15 * nodes.tY->height(), 0.25)
      .oscillate("scaleY", 0.15, 0.2)
      .of(*nodes.base)
      .oscillate("scale", 0.15, 0.25)
      .then(nodes.callback);
  motion.once(*nodes.base).oscillate("scaleY", 0.35, 0.25).pause(0.75);
}

void buttonTapped(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Takes back the shift by 0.15 of the height that buttonActivate() made. If one share changes,
  // the other has to follow. At 0.01 seconds it is practically a jump.
  motion.once(*nodes.tY).by("y", 0.15 * nodes.tY->height(), 0.01).then(nodes.callback);
}

void buttonFireExplosions(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.once(*nodes.base).pause(1).then(nodes.callback);
}

void buttonHandIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // The loop begins by fading in and ends at 0, so starting at 0 makes the first round look like
  // the later ones.
  nodes.base->setAlpha(0);
  motion.loop(*nodes.base).to("alpha", 1, 0.85).pause(3).to("alpha", 0, 0.85).pause(1.5);
  motion.loop(*nodes.base).oscillate("y", 5, 1);
}

void buttonTileExplode(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // The offset staggers the pieces: offset 4 calls back after 0.2 seconds, offset 0 without delay.
  motion.once(*nodes.base).pause(0.05 * nodes.offset).then(nodes.callback);
}

void splasherFill(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const rt::DisplayObject& t = *nodes.t;
  motion.once(*nodes.t).to({{"y", -13}, {"scaleX", 0.75 * t.scaleX()}, {"scaleY", 0.75 * t.scaleY()}}, 0.45,
                           Ease::quadOut);
  motion.once(*nodes.sY).to("scaleY", 1.1, 0.45, Ease::quadOut);
}

void splasherExplode(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Both later heights are shares of the scale at the start, not of each other: from 1 it is
  // squashed to 0.65, then stretched to 1.35.
  const double scaleX = nodes.base->scaleX(), scaleY = nodes.base->scaleY();
  motion.once(*nodes.base)
      .to("scaleY", 0.65 * scaleY, 0.2, Ease::quadIn)
      .to({{"scaleX", 0.85 * scaleX}, {"scaleY", 1.35 * scaleY}}, 0.1, Ease::quadOut)
      .to("alpha", 0, 0.15);
  motion.once(*nodes.tY).pause(0.3).to("y", -50, 0.15, Ease::quadOut);
  // Squash, stretch and fade take 0.2 + 0.1 + 0.15 = 0.45 seconds, and this pause has to equal
  // that sum, so that the callback comes when the piece has faded.
  motion.once(*nodes.base).pause(0.45).then(nodes.callback);
  motion.loop(*nodes.base).by("y", 1, 1).by("y", -1, 1);
}

void animateFrameGroup(AnimationBuilder& motion, const AnimationNodes& nodes) {
  MotionSteps steps = motion.once(*nodes.base);
  if (nodes.frames) steps.frames(*nodes.frames, 0.07);
}

void cupcakeRemoveIcing(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // The callback hangs on the longest of the four motions, 0.55 seconds, so the icing, which needs
  // 0.5, is gone by then.
  motion.once(*nodes.cupcake).oscillate("scaleY", 0.13, 0.55).then(nodes.callback);
  motion.once(*nodes.base).oscillate("scaleX", 0.085, 0.45);
  motion.once(*nodes.icing).by("y", -0.5 * nodes.icing->height(), 0.5, Ease::quadOut);
  motion.once(*nodes.icing).to("alpha", 0, 0.5, Ease::quadOut);
}

void cupcakeBumped(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.once(*nodes.base)
      .oscillate("scaleX", 0.15, 0.15)
      .oscillate("scaleX", 0.05, 0.05)
      .then(nodes.callback);
}

void cupcakeFinalAnim(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Growth and fade both last 0.7 seconds. A longer fade would still be visible when the callback
  // comes.
  motion.once(*nodes.base).times(2, 0.7, Ease::quadOut).then(nodes.callback);
  motion.once(*nodes.base).to("alpha", 0, 0.7, Ease::quadOut);
}

void pinwheelIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // A round is exactly one full turn, so it ends at the angle where it began and the restart shows
  // no jump.
  motion.loop(*nodes.base).by("rotation", -turn, 12);
}

void pinwheelAddFanBlade(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.once(*nodes.top).to("alpha", 0, 0.8, Ease::quadOut).to("alpha", 1, 0.4, Ease::quadOut).pause(0.4);
  // The half turn ends after 1.2 seconds, just when the top part has faded out and in again (0.8 +
  // 0.4), and only then is the callback made.
  motion.once(*nodes.base).by("rotation", -turn / 2, 1.2, Ease::quintOut).then(nodes.callback);
  // Grows relative to the current scale but returns to exactly 1, whatever the scale was before.
  motion.once(*nodes.base).times(1.25, 0.325, Ease::quadOut).to("scale", 1, 0.325, Ease::quadIn);
}

void candyButterflySpawn(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // It is twice as large on its way, and shall not leave the screen.
  flutter(motion, *nodes.base, 0.25);
  // As wide as they end, so that they never jump.
  nodes.wings->setScaleX(1.25);
  motion.loop(*nodes.wings).to("scaleX", 0.15, 0.1, Ease::quadInOut).to("scaleX", 1.25, 0.1, Ease::quadInOut);
}

void keyFlyToGate(AnimationBuilder& motion, const AnimationNodes& nodes) {
  flutter(motion, *nodes.base);
}

void caterpillarComplete(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.loop(*nodes.base).by("rotation", -turn, 0.75);
  // The fade of 0.7 seconds ends before the first turn of 0.75 is complete.
  motion.once(*nodes.base).to({{"scale", 1.3}, {"alpha", 0}}, 0.7).then(nodes.callback);
}

void bullAngry(AnimationBuilder& motion, const AnimationNodes& nodes) {
  nodes.rot->setScaleY(1.25 * nodes.rot->scaleY());
  // These steps run one after another and take 9.1 seconds. The loops below last 4.6, 4.25 and 2,
  // so the parts drift against each other and the whole doesn't look repeated.
  motion.loop(*nodes.s)
      .curve("y", 5, 0.25)
      .curve("y", 5, 0.25)
      .oscillate("scale", 0.05, 0.25)
      .oscillate("rotation", 0.075, 1)
      .oscillate("rotation", 0.075, 1)
      .oscillate("rotation", 0.065, 1)
      .curve("y", -6.5, 0.5)
      .oscillate("rotation", 0.1, 0.5)
      .oscillate("rotation", 0.085, 1)
      .oscillate("rotation", 0.075, 1)
      .curve("y", 5.5, 0.25)
      .curve("y", -5, 0.25)
      .oscillate("rotation", 0.095, 1)
      .oscillate("rotation", 0.25, 0.35)
      .curve("x", 6.5, 0.25)
      .curve("x", -6.5, 0.25);
  motion.loop(*nodes.twitch).twitch(4, 0.15, 0.75).pause(3.5).twitch(2, 0.15, 0.35);
  motion.loop(*nodes.base)
      .oscillate("rotationX", 0.25, 2.5)
      .oscillate("rotationY", 0.35, 0.5)
      .oscillate("rotationX", 0.25, 0.5)
      .oscillate("rotationX", 0.35, 0.25)
      .oscillate("rotationY", 0.25, 0.5);
  motion.loop(*nodes.rot).oscillate("rotation", 0.2, 2);
  // The loops have no end to wait for, so the callback gets a short timeline of its own.
  if (nodes.callback) motion.once(*nodes.base).pause(0.5).then(nodes.callback);
}

void bullBreathIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // The breath is prepared but held until the scale has settled, or two timelines would drive the
  // same scale. The reference captured below keeps it at hand until then.
  const rt::Ref<rt::Timeline> breath = &motion.held(*nodes.s).oscillate("scale", 0.025, 3).timeline();
  motion.once(*nodes.s).to("scale", 1, 0.45, Ease::quadOut).curve("scale", 1.025, 0.5).then([breath] {
    breath->play();
  });
  // This comes after 0.5 seconds, while the settling takes 0.45 + 0.5, so the caller hears back
  // before the breath begins.
  if (nodes.callback) motion.once(*nodes.s).pause(0.5).then(nodes.callback);
}

}  // namespace match::presets
