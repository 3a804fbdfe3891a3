#pragma once

#include "runtime/stage/Container.h"

namespace rt {

// One page with everything that can be drawn, for our eyes and for the tests: each feature once, under its
// own name. It is laid out for a stage of 640 by 960.
Ref<Container> gallery();

}  // namespace rt
