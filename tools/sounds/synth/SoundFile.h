#pragma once

#include <string>

#include "sounds/synth/Wave.h"

namespace sounds {

// The sound as an Ogg Vorbis file, with one channel when both sides are the same. `quality` goes from 0 to 1.
std::string toOgg(const Stereo& sound, double quality);

}  // namespace sounds
