#pragma once

#include "runtime/motion/FrameClock.h"
#include "runtime/stage/Container.h"

namespace rt {

// One page with everything that can be drawn, for our eyes and for the tests: each feature once, under its
// own name. It is laid out for a stage of 640 by 960 and fits itself into any other. What moves does so on
// the clock. Only the texts need something from outside, the plain fonts.
Ref<Container> gallery(FrameClock& clock);

}  // namespace rt
