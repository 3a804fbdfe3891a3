/*
 * Turns chained calls into steps on one timeline for a current target. The basic steps, pause(),
 * to() and by(), are queued in the order of the calls, and the richer motions are put together
 * from them or from tweens directly. Values read from the target, such as its scale, are read
 * while the chain is built, not when the step's turn comes.
 */
#include "animation/MotionSteps.h"

#include "animation/AnimationToolkit.h"
#include "config/GameConfig.h"

namespace match {
namespace {

using rt::Ease;

// Out and back, by power.
constexpr Ease curveEases[][2] = {
    {Ease::linear, Ease::linear},    {Ease::quadOut, Ease::quadIn},   {Ease::cubicOut, Ease::cubicIn},
    {Ease::quartOut, Ease::quartIn}, {Ease::quintOut, Ease::quintIn}, {Ease::quadInOut, Ease::quadInOut},
};

}  // namespace

MotionSteps& MotionSteps::of(rt::DisplayObject& target) {
  // Applies to later steps only. Those already queued keep their target, and the timeline stays
  // the same.
  _target = &target;
  return *this;
}

MotionSteps& MotionSteps::pause(double seconds) {
  _timeline->wait(seconds);
  return *this;
}

MotionSteps& MotionSteps::to(Values ends, double seconds, Ease ease) {
  rt::TweenMaker tween = _timeline->tween(*_target, seconds);
  tween.ease(ease);
  for (const Value& end : ends) tween.to(end.property, end.value);
  return *this;
}

MotionSteps& MotionSteps::to(std::string_view property, double end, double seconds, Ease ease) {
  return to({{property, end}}, seconds, ease);
}

MotionSteps& MotionSteps::by(std::string_view property, double change, double seconds, Ease ease) {
  _timeline->tween(*_target, seconds).by(property, change).ease(ease);
  return *this;
}

MotionSteps& MotionSteps::times(double factor, double seconds, Ease ease) {
  // With a scale of 0.8 and a factor of 1.25 the end is 1. Earlier steps in the chain that change
  // the scale are not counted, as they haven't run yet.
  return to({{"scaleX", _target->scaleX() * factor}, {"scaleY", _target->scaleY() * factor}}, seconds, ease);
}

MotionSteps& MotionSteps::oscillate(std::string_view property, double amount, double seconds) {
  by(property, amount, seconds / 4, Ease::quadOut).by(property, 0, seconds / 4, Ease::quadIn);
  return by(property, -amount, seconds / 4, Ease::quadOut).by(property, 0, seconds / 4, Ease::quadIn);
}

MotionSteps& MotionSteps::curve(Values changes, double seconds, int power) {
  // A power outside the table, such as -1 or 9, falls back to row 0, which is linear.
  const bool isKnown = power >= 0 && power < static_cast<int>(std::size(curveEases));
  const auto& [out, back] = curveEases[isKnown ? power : 0];
  {
    rt::TweenMaker there = _timeline->tween(*_target, seconds / 2);
    there.ease(out);
    for (const Value& change : changes) there.by(change.property, change.value);
  }
  // All properties of a half share one tween, so they leave together and come home together.
  rt::TweenMaker home = _timeline->tween(*_target, seconds / 2);
  home.ease(back);
  for (const Value& change : changes) home.by(change.property, 0);
  return *this;
}

MotionSteps& MotionSteps::curve(std::string_view property, double change, double seconds, int power) {
  return curve({{property, change}}, seconds, power);
}

MotionSteps& MotionSteps::pulse(double high, double low, double seconds) {
  // Happens at once, even if pauses stand before the pulse in the chain.
  _target->setAlpha(low);
  return to("alpha", high, seconds / 2, Ease::quadInOut).to("alpha", low, seconds / 2, Ease::quadInOut);
}

MotionSteps& MotionSteps::flip(int count, double seconds) {
  // Three flips in 0.9 seconds get 0.3 each. The first two narrow to a tenth in 0.15 and widen in
  // 0.15, the last goes to 0.85 in 0.075 and back in 0.225. A count of 0 adds nothing, and max()
  // avoids dividing by it.
  const double width = _target->scaleX(), each = seconds / std::max(count, 1);
  for (int i = 0; i < count; ++i) {
    // The last of several only tips over a little.
    const bool isTip = count > 1 && i == count - 1;
    const double first = isTip ? 0.25 : 0.5;
    to("scaleX", width * (isTip ? 0.85 : 0.1), each * first, Ease::quadInOut);
    to("scaleX", width, each * (1 - first), Ease::quadInOut);
  }
  return *this;
}

MotionSteps& MotionSteps::idle(IdlePulse pulse) {
  switch (pulse) {
    case IdlePulse::BUTTON_PULSE:
      return curve("scale", 0.01, 1.2).curve("scale", -0.01, 1.2);
    case IdlePulse::BUTTON_DELAYED_PULSE:
      pause(1.5).curve("scale", 0.03, 1.2).curve("scale", -0.001, 0.1);
      return curve("scale", 0.03, 1.2).curve("scale", -0.001, 0.1);
    case IdlePulse::TEXT_PULSE:
      return curve("scale", 0.03, 0.75).curve("scale", -0.03, 0.75);
    case IdlePulse::TEXT_PULSE_FADE:
      return curve({{"scale", 0.03}, {"alpha", 0.8}}, 0.75).curve("scale", -0.03, 0.75);
    case IdlePulse::BUTTON_BOUNCE:
      break;
  }
  // Only BUTTON_BOUNCE gets here, as the other cases return. With the setting off the chain stays
  // as it was.
  if (!GameConfig::BUTTON_SHAKE) return *this;
  pause(1.25);
  double wide = 0.09, high = 0.09, time = 0.153;
  // Each round is a squeeze and a wider counterswing, both weaker and quicker than before: the
  // width goes 0.09, 0.054, 0.032, 0.019. The four rounds take about 1.05 seconds.
  for (int i = 0; i < 4; ++i, wide *= 0.6, high *= 0.7, time *= 0.9) {
    curve({{"scaleX", -wide}, {"scaleY", high}}, time, 2);
    curve({{"scaleX", 1.4 * wide}, {"scaleY", -high}}, time, 2);
  }
  return *this;
}

MotionSteps& MotionSteps::bounce(int count, double height, double seconds) {
  for (int i = 0; i < count; ++i) curve("y", height, seconds / count, 2);
  return *this;
}

MotionSteps& MotionSteps::twitch(int count, double angle, double seconds) {
  for (int i = 0; i < count; ++i) oscillate("rotation", angle, seconds / count);
  return *this;
}

MotionSteps& MotionSteps::hideTimed(double seconds) {
  _timeline->hide(*_target, seconds).show(*_target, 0.2);
  return *this;
}

MotionSteps& MotionSteps::showTimed(double seconds) {
  _timeline->show(*_target, 0.01).hide(*_target, seconds);
  return *this;
}

MotionSteps& MotionSteps::frames(rt::Container& pictures, double seconds) {
  // Runs while the chain is built, whereas the pictures are shown by steps that wait their turn.
  AnimationToolkit::hideFrames(pictures);
  // A temporary chain on the same timeline queues each child behind the one before, and leaves
  // this chain's own target alone.
  for (int i = 0; i < pictures.childCount(); ++i)
    MotionSteps(*_timeline, *pictures.childAt(i)).showTimed(seconds);
  return *this;
}

MotionSteps& MotionSteps::blinks() {
  rt::Random& chance = AnimationToolkit::chance();
  const double most = AnimationToolkit::randRange(5, 12);
  // For example 10 at most, a chance of 0.5 and a draw of 2 give a first pause of 7 seconds.
  const double first = std::floor(most * chance.unit() + AnimationToolkit::randRange(1, 3));
  pause(first).hideTimed(0.2).pause(most).hideTimed(0.2);
  // The last two of the four blinks are half a second apart and read as a double blink.
  pause(most * chance.unit() + first).hideTimed(0.2).pause(0.5).hideTimed(0.2);
  return pause(most * chance.unit() + first * chance.unit());
}

MotionSteps& MotionSteps::scaleYTwitches() {
  rt::Random& chance = AnimationToolkit::chance();
  const double most = AnimationToolkit::randRange(6, 12);
  const double first = std::floor(most * chance.unit() + AnimationToolkit::randRange(1, 3));
  pause(first).oscillate("scaleY", 0.1, 0.3);
  // Like blinks() with three twitches, the last two close together.
  pause(most * chance.unit() + first).oscillate("scaleY", 0.1, 0.3);
  pause(0.5).oscillate("scaleY", 0.1, 0.3);
  return pause(most * chance.unit() + first * chance.unit());
}

MotionSteps& MotionSteps::then(const rt::Timeline::Call& call) {
  // An empty call adds no step, which lets presets pass on their callback untested.
  if (call) _timeline->then(call);
  return *this;
}

}  // namespace match
