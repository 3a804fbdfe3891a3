#pragma once

#include "runtime/motion/Tweens.h"
#include "runtime/stage/DisplayObject.h"

namespace match {

// How an object bounces.
struct Bounce {
  // Of the first leg, in seconds.
  double time = 0.3;
  // How far beyond its size, as a share of it.
  double strength = 0.2;
  // One leg less than this, then back to normal.
  int repeat = 2;
  // Takes a run-up.
  bool begin = true;
  // What the first two legs keep of time and strength each.
  double decrease = 1;
  // The scale that counts as normal.
  double scaleFactor = 1;
};

// Squash and stretch. All of it is made of the given tweens, so that a pause of the game holds it.
struct TweenEffects {
  static void bounce(rt::Tweens& tweens, rt::DisplayObject& target, const Bounce& bounce = {});
  // Wide and flat first, as after a fall.
  static void bounceHorizontal(rt::Tweens& tweens, rt::DisplayObject& target, const Bounce& bounce = {});
  // Narrow and tall first.
  static void bounceVertical(rt::Tweens& tweens, rt::DisplayObject& target, const Bounce& bounce = {});
  // Stays small.
  static void bounceShrink(rt::Tweens& tweens, rt::DisplayObject& target, double time = 0.3,
                           double size = 0.2, double scaleFactor = 1);
  static void returnToNormal(rt::Tweens& tweens, rt::DisplayObject& target, double scaleFactor = 1);
};

}  // namespace match
