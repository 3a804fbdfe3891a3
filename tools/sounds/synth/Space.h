#pragma once

#include "sounds/synth/Wave.h"

namespace sounds {

// A small warm room. `ring` is how long it takes to fall silent, `share` how much of it is heard. A loop is
// sent through twice, so that it begins with the room already full of its own end.
void addRoom(Stereo& sound, float ring, float share, bool loop);

// Repeats that wander from side to side and grow duller.
void addEcho(Stereo& sound, float time, float share, bool loop);

}  // namespace sounds
