#pragma once

#include "sounds/synth/Book.h"
#include "sounds/synth/Wave.h"

namespace sounds {

// Plays a clip to its end and brings it to its loudness.
Stereo render(const Clip& clip);

// What a player would hear as a fault: clipping, a click, a hole, a loop that jumps. Empty when all is well.
std::string faultOf(const Clip& clip, const Stereo& sound);

}  // namespace sounds
