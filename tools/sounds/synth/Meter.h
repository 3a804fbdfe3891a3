#pragma once

#include "sounds/synth/Wave.h"

namespace sounds {

// What can be known of a sound without ears.
struct Measure {
  float seconds = 0;
  float peak = 0;     // dB below full scale
  float loudest = 0;  // LUFS of the loudest fifth of a second
  float whole = 0;    // LUFS over all, pauses left out
  float offset = 0;   // how far the wave's middle is from zero
  float start = 0;    // how hard it sets in, and breaks off: the first and the last frame
  float end = 0;
  float seam = 0;    // step from the last frame to the first, against the usual step between two frames
  float centre = 0;  // hertz; the middle of its energy
  float sharp = 0;   // share of the energy above 6 kHz
  float deep = 0;    // share below 300 Hz, which a phone swallows
};

Measure measure(const Stereo& sound);

}  // namespace sounds
