#pragma once

#include "animation/AnimationBuilder.h"
#include "animation/AnimationNodes.h"

// The steps of each ready-made motion. The factory calls them with all parts that they need.
namespace match::presets {

#define PRESET(name, needs) void name(AnimationBuilder& motion, const AnimationNodes& nodes);
#include "animation/AnimationPresets.def"

inline double randRange(double min, double max) {
  return AnimationToolkit::randRange(min, max);
}

// From 0 to 1.
inline double rnd() {
  return AnimationToolkit::chance().unit();
}

}  // namespace match::presets
