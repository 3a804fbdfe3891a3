/*
 * Builds bounces as a chain of tweens on scaleX and scaleY. The public bounces differ just in the
 * way that they hand to leg, which starts one tween and, when that ends, calls itself with the
 * opposite way until the count runs out and returnToNormal closes the chain.
 */
#include "app/display/TweenEffects.h"

namespace match {
namespace {

// Which way each axis goes in a leg: 1 grows, -1 shrinks. The next leg goes the other way.
struct Way {
  int x, y;
  Way back() const { return {-x, -y}; }
};

void leg(rt::Tweens& tweens, rt::DisplayObject& target, Bounce bounce, Way way, bool isFirst) {
  // Counts before it moves: a repeat of 2 gives one leg and then the way back, 1 or less the way
  // back alone.
  if (--bounce.repeat <= 0) return TweenEffects::returnToNormal(tweens, target, bounce.scaleFactor);
  bounce.strength *= bounce.decrease;
  bounce.time *= bounce.decrease;
  const rt::Ease ease = bounce.begin ? rt::Ease::backIn : rt::Ease::backInOut;
  bounce.begin = false;
  // The second leg has shrunk by now, so later ones stay even: time 0.4 and decrease 0.5 give legs
  // of 0.2, 0.1, 0.1.
  if (!isFirst) bounce.decrease = 1;
  tweens.tween(target, bounce.time)
      .to("scaleX", (1 + way.x * bounce.strength) * bounce.scaleFactor)
      .to("scaleY", (1 + way.y * bounce.strength) * bounce.scaleFactor)
      .ease(ease)
      .then([&tweens, object = rt::Weak<rt::DisplayObject>(&target), bounce, way] {
        // The chain ends quietly if the object has gone meanwhile.
        if (object) leg(tweens, *object, bounce, way.back(), false);
      });
}

void scaleTo(rt::Tweens& tweens, rt::DisplayObject& target, double scale, double time, rt::Ease ease) {
  tweens.tween(target, time).to("scaleX", scale).to("scaleY", scale).ease(ease);
}

}  // namespace

void TweenEffects::bounce(rt::Tweens& tweens, rt::DisplayObject& target, const Bounce& bounce) {
  leg(tweens, target, bounce, {1, 1}, true);
}

void TweenEffects::bounceHorizontal(rt::Tweens& tweens, rt::DisplayObject& target, const Bounce& bounce) {
  leg(tweens, target, bounce, {1, -1}, true);
}

void TweenEffects::bounceVertical(rt::Tweens& tweens, rt::DisplayObject& target, const Bounce& bounce) {
  leg(tweens, target, bounce, {-1, 1}, true);
}

void TweenEffects::bounceShrink(rt::Tweens& tweens, rt::DisplayObject& target, double time, double size,
                                double scaleFactor) {
  scaleTo(tweens, target, size * scaleFactor, time, rt::Ease::backIn);
}

void TweenEffects::returnToNormal(rt::Tweens& tweens, rt::DisplayObject& target, double scaleFactor) {
  scaleTo(tweens, target, scaleFactor, 0.2, rt::Ease::backOut);
}

}  // namespace match
