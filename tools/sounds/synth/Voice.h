#pragma once

#include "sounds/synth/Instrument.h"
#include "sounds/synth/Wave.h"

namespace sounds {

// Plays one note of an instrument into `out`, which grows as far as the note rings.
void play(const Instrument& instrument, const Note& note, std::uint32_t seed, Stereo& out);

}  // namespace sounds
