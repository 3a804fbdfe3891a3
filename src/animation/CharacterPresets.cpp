/*
 * Builds the idle motions of people and animals from several timelines per figure, each moving one
 * part or property, with periods that differ where the parts should drift and agree where they
 * should stay in step. Chains made with held() wait until they are played, which
 * titleCharacterIdle() arranges for itself. Random rests and counts are drawn while a chain is
 * built, not on each pass, so a chain keeps its rhythm once it exists.
 */
#include <cmath>

#include "animation/AnimationPresets.h"

// How people and animals pass the time, on the map until somebody plays it, on the title at once.
namespace match::presets {
namespace {

using rt::Ease;

void blinks(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.held(*nodes.hide).blinks();
}

// Each swing is smaller than the one before.
void dieDown(MotionSteps& steps, std::string_view way, int count, double amount, double share) {
  // The first swing has the full amount: 0.9 with a share of 0.3 gives 0.9, 0.27, 0.081 and so on,
  // each lasting half a second. The steps are added to the caller's own chain, so they follow what
  // it already holds.
  for (int i = 0; i < count; ++i, amount *= share) steps.oscillate(way, amount, 0.5);
}

}  // namespace

void charMapVespira(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.held(*nodes.base).oscillate("rotation", 0.15, 9);
  // Same period and opposite sign, so this part leans back whenever the base leans forward.
  motion.held(*nodes.rot).oscillate("rotation", -0.25, 9);
  motion.held(*nodes.base).oscillate("scaleY", 0.01, 4);
  blinks(motion, nodes);
}

void charMapRavell(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.held(*nodes.base).oscillate("rotation", 0.2, 3);
  motion.held(*nodes.rot).oscillate("rotation", -0.2, 3);
  motion.held(*nodes.twitch).oscillate("rotation", 0.1, 1);
  blinks(motion, nodes);
}

void charMapBrantu(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Between 3 and 6 seconds. Both chains below use the same rest and the same 3 and 6 second
  // curves, which keeps the turn and the shift together. A draw for each would pull them apart.
  const double rest = 2 * randRange(1.5, 3);
  // The last argument picks a row in the easing table of curve(). Row 5 is quadInOut both ways,
  // not a fifth power.
  motion.held(*nodes.rot).pause(rest).curve("rotation", 0.35, 3, 5).curve("rotation", -0.25, 6, 5);
  motion.held(*nodes.t).pause(rest).curve("y", 20, 3, 5).curve("y", -3, 6, 5);
  motion.held(*nodes.base).oscillate("rotation", 0.025, 9);
  blinks(motion, nodes);
  motion.held(*nodes.base).oscillate("scaleY", 0.01, 4);
}

void charMapPirate(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double rest = 2 * randRange(1.5, 3);
  motion.held(*nodes.rot).oscillate("rotation", 0.15, 6);
  motion.held(*nodes.rot).oscillate("scaleX", 0.15, 9);
  motion.held(*nodes.base).oscillate("rotation", 0.05, 6);
  // Three short stretches of 0.25 seconds follow the rest. They sit on a timeline apart from the
  // base's sway, so the sway goes on during the pause.
  MotionSteps laugh = motion.held(*nodes.base).pause(rest);
  for (int i = 0; i < 3; ++i) laugh.curve("scaleY", 0.025, 0.25, 5);
}

void charJumpRope(AnimationBuilder& motion, const AnimationNodes& nodes) {
  MotionSteps rope = motion.held(*nodes.sY);
  // Passes 0, 1, 0 and -1 at quarter seconds. The negative scale mirrors the rope, and a new round
  // starts from -1 towards 0 without a jump.
  for (const double scale : {0, 1, 0, -1}) rope.to("scaleY", scale, 0.25);
  // One second, like the rope and the squash below. The jump is furthest out at 0.5 seconds, when
  // the rope's scale is 1, so a change to one duration needs the same in all three.
  motion.held(*nodes.tY).bounce(1, 35, 1);
  motion.held(*nodes.base).to("scaleY", 0.85, 0.25, Ease::quadIn).to("scaleY", 1, 0.75, Ease::quadInOut);
}

void charArmShake(AnimationBuilder& motion, const AnimationNodes& nodes) {
  MotionSteps arm = motion.held(*nodes.rot).pause(2);
  for (int i = 0; i < 3; ++i) arm.oscillate("rotation", 0.25, 0.5);
  // The first of these eight still has the full 0.25, so four swings are strong. Then come 0.0625,
  // 0.016 and less, which ends the round almost at rest after 2 + 1.5 + 4 = 7.5 seconds.
  dieDown(arm, "rotation", 8, 0.25, 0.25);
  motion.held(*nodes.sY).oscillate("scaleY", 0.025, 3);
}

void charBodyBounce(AnimationBuilder& motion, const AnimationNodes& nodes) {
  MotionSteps body = motion.held(*nodes.sY).oscillate("scaleY", 0.025, 3);
  dieDown(body, "y", 6, 0.9, 0.3);
  MotionSteps head = motion.held(*nodes.tY).oscillate("y", 1.2, 0.5);
  dieDown(head, "y", 6, 1.2, 0.4);
  // The same chain goes on with another part, so the base nods only after the head's 3.5 seconds
  // of swings.
  head.of(*nodes.base).curve("y", 0.8, 0.2, 2).curve("y", 0.8, 0.2, 2);
}

void chickenWalk(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double x = nodes.base->x();
  // Walks 120 out and back in 10 seconds each, turning by mirroring in 0.01. Both ends are
  // absolute: the start is read once, so it always comes home, and the facing is set to -1 and 1
  // whatever the scale was.
  motion.held(*nodes.base).to("x", x + 120, 10).to("scaleX", -1, 0.01).to("x", x, 10).to("scaleX", 1, 0.01);
  motion.held(*nodes.base).curve("rotation", -0.2, 0.7, 5);
  motion.held(*nodes.tX).curve("x", 4, 0.7, 5);
  motion.held(*nodes.rot).curve("rotation", 0.2, 0.7, 5);
  if (!nodes.cycle) return;
  MotionSteps legs = motion.held(*nodes.cycle);
  for (int i = 0; i < nodes.cycle->childCount(); ++i) {
    rt::DisplayObject& leg = *nodes.cycle->childAt(i);
    // Only children with this name are legs. of() moves the one chain from leg to leg, so they
    // step in turn: two legs take 0.5 seconds each, one second a round.
    if (leg.name() == "sY") legs.of(leg).curve("scaleY", -0.25, 0.5, 5);
  }
}

void chickenPeck(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double before = randRange(2, 5), after = std::floor(randRange(0.5, 3));
  // The cast cuts off the fraction, so a draw of 7.9 gives 7 pecks.
  const int pecks = static_cast<int>(randRange(5, 8)), chews = static_cast<int>(randRange(3, 8));
  MotionSteps steps = motion.held(*nodes.rot).pause(before).to("rotation", 1.1, 1, Ease::quadInOut);
  for (int i = 0; i < pecks; ++i)
    steps.to("rotation", 1.15, 0.15, Ease::quadInOut).to("rotation", 1.1, 0.15, Ease::quadInOut);
  // The head goes back up before the chain switches parts. Without of() the chewing below would be
  // applied to the part that pecked.
  steps.pause(after).to("rotation", 0, 1, Ease::quadInOut).of(*nodes.sY);
  for (int i = 0; i < chews; ++i) steps.oscillate("scaleY", 0.05, 0.25);
  motion.held(*nodes.base).oscillate("rotation", 0.05, 5);
}

void birdChirp(AnimationBuilder& motion, const AnimationNodes& nodes) {
  const double before = randRange(2, 5), after = std::floor(randRange(0.5, 3));
  const int chirps = static_cast<int>(randRange(3, 8));
  MotionSteps steps = motion.held(*nodes.sY).pause(before);
  for (int i = 0; i < chirps; ++i) steps.oscillate("scaleY", 0.05, 0.25);
  steps.pause(after);
  motion.held(*nodes.rot).oscillate("rotation", 0.065, 5);
}

void goatIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // The pose at the start is kept, because grazing goes to head - 0.75 and then back to this
  // absolute value.
  const double head = nodes.rot->rotation(), rest = randRange(5, 12);
  // For example a rest of 10, rnd() at 0.5 and a draw of 2 give 7 whole seconds before the head
  // goes down.
  const double before = std::floor(rest * rnd() + randRange(1, 3)), after = randRange(5, 7);
  const int bites = static_cast<int>(randRange(5, 10)), twitches = static_cast<int>(randRange(1, 5));
  blinks(motion, nodes);
  motion.held(*nodes.base).oscillate("scaleY", 0.01, 3);
  MotionSteps grazes = motion.held(*nodes.rot).pause(before).to("rotation", head - 0.75, 1, Ease::quadInOut);
  for (int i = 0; i < bites; ++i) grazes.oscillate("y", 0.7, 0.4);
  grazes.to("rotation", head, 1, Ease::quadInOut).pause(rest);
  // twitch() divides its time by the count, so 0.3 times the count keeps each twitch at 0.3
  // seconds, be it one or four.
  motion.held(*nodes.twitch).pause(rest * rnd()).twitch(twitches, 0.15, 0.3 * twitches).pause(after + before);
}

void dogIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  blinks(motion, nodes);
  // Three parts share the period of 0.85 seconds and so move as one breath, while the twitch below
  // has its own.
  motion.held(*nodes.sY).oscillate("scaleY", 0.02, 0.85);
  motion.held(*nodes.rot).oscillate("rotation", 0.035, 0.85);
  motion.held(*nodes.s).oscillate("scaleY", 0.25, 0.85);
  motion.held(*nodes.twitch).oscillate("rotation", 0.4, 0.5);
}

void blinkIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  blinks(motion, nodes);
  if (nodes.sY) motion.held(*nodes.sY).oscillate("scaleY", 0.02, 3.5);
}

// ---- The title

// Each begins a little later than the others, so that the friends don't breathe in step.
void titleCharacterIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  blinks(motion, nodes);
  motion.held(*nodes.sY).oscillate("scaleY", 0.0075, 4.5 + rnd());
  if (nodes.rot) motion.held(*nodes.rot).oscillate("rotation", 0.03, 6);
  // The cloth moves only on figures whose rot part is set too.
  if (nodes.rot && nodes.cloth) {
    motion.held(*nodes.cloth).oscillate("rotation", -0.025, 2);
    motion.held(*nodes.cloth).oscillate("scaleY", 0.025, 2);
    motion.held(*nodes.cloth).oscillate("scaleX", 0.025, 3);
  }
  // Up to 0.35 seconds later the held timelines of this name are looked up and played. The lambda
  // keeps the toolkit and the name instead of the builder, so the toolkit has to outlive the
  // delay.
  motion.toolkit.engine().plain.after(0.35 * rnd(), *nodes.sY,
                                      [toolkit = &motion.toolkit, name = motion.name] {
                                        for (const auto& timeline : toolkit->getActiveTimelines(name))
                                          timeline->play();
                                      });
}

void titlePomoIdle(AnimationBuilder& motion, const AnimationNodes& nodes) {
  // Blinks and twitches draw their pauses separately, so they don't fall together by design.
  motion.loop(*nodes.hide).blinks();
  motion.loop(*nodes.sY).scaleYTwitches();
}

void titleLogoAnimation(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.loop(*nodes.s).oscillate("scale", 0.01, 6);
}

void titleConfettiFadeOut(AnimationBuilder& motion, const AnimationNodes& nodes) {
  motion.once(*nodes.base).pause(5).to("alpha", 0, 8);
  const auto* scraps = dynamic_cast<const rt::Container*>(nodes.base.get());
  // Without a restart, or when the base has no children to move, the fade alone remains.
  if (!nodes.restarted || !scraps) return;
  for (int i = 0; i < scraps->childCount(); ++i) {
    rt::DisplayObject& scrap = *scraps->childAt(i);
    nodes.base->setY(nodes.base->y() - 0.05 * nodes.base->height());
    scrap.setScale(1.3);
    scrap.setY(scrap.y() - 2 * i * scrap.height());
    // The end is taken from the place just set above, and 13 seconds equal the 5 of waiting and 8
    // of fading, so the scraps still drift when they vanish.
    motion.once(scrap).to("y", scrap.y() - 0.5 * scrap.height(), 13);
  }
}

}  // namespace match::presets
