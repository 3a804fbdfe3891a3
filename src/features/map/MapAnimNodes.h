#pragma once

#include "animation/AnimationNodes.h"

namespace match {

// The parts of a drawing that are to move: groups within `root` that are called like the fields of
// AnimationNodes, "rot" or "glow". Some lie in others of them.
AnimationNodes findAnimationNodes(const rt::Container& root, rt::DisplayObject& base);

}  // namespace match
