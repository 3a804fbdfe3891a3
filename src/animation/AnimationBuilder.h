#pragma once

#include <string>

#include "animation/AnimationToolkit.h"
#include "animation/MotionSteps.h"

namespace match {

// What a ready-made motion is written with: its timelines, which run side by side, and their steps. Each
// timeline ends with the object that it was made for.
class AnimationBuilder {
 public:
  AnimationBuilder(AnimationToolkit& toolkit, std::string name) : toolkit(toolkit), name(std::move(name)) {}

  // For ever, as soon as all is written.
  MotionSteps loop(rt::DisplayObject& target) { return add(target, true, true); }
  // For ever, once somebody plays it.
  MotionSteps held(rt::DisplayObject& target) { return add(target, true, false); }
  // A single time, as soon as all is written.
  MotionSteps once(rt::DisplayObject& target) { return add(target, false, true); }

  // Gives the timelines to the toolkit, and begins.
  AnimationToolkit::TimeLines start();

  AnimationToolkit& toolkit;
  const std::string name;

 private:
  MotionSteps add(rt::DisplayObject& target, bool repeats, bool plays);

  AnimationToolkit::TimeLines _timelines, _playing;
};

}  // namespace match
