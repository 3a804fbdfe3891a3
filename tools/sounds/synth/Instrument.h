#pragma once

#include <map>
#include <string>
#include <vector>

namespace sounds {

// A value that may travel while a note sounds: "400>3000" leaves 400 and arrives at 3000.
struct Sweep {
  float from = 0;
  float to = 0;

  bool set() const { return from > 0; }
  float at(float share) const;
};

enum class Wave { sine, triangle, saw, pulse, string, bell, noise };

// One voice of an instrument. Times are seconds, tuned relative to the note unless `hertz` pins them. A layer
// with a `release` is held as long as its note; one without rings out by itself, as a struck bar does.
struct Layer {
  Wave wave = Wave::sine;
  float ratio = 1;
  float hertz = 0;
  float level = 1;
  float delay = 0;
  float attack = 0.002f;
  float hold = 0;
  float decay = 0.4f;  // time to fall by 60 dB
  float sustain = 0;
  float release = 0;
  float slide = 0;  // semitones away from the note at its start
  float slideTime = 0.04f;
  float vibrato = 0;  // semitones
  float vibratoRate = 5.2f;
  float tremolo = 0;
  float tremoloRate = 5;
  float spread = 0;     // cents between a left and a right copy
  float width = 0.5f;   // of a pulse
  float bright = 0.5f;  // of a string, 0 to 1
  float pick = 0.17f;   // where a string is plucked
  float modRatio = 1;   // of a bell
  float modIndex = 1;
  float modDecay = 0.3f;
  Sweep low;
  Sweep high;
  Sweep band;
  float focus = 0.7f;  // how narrow the filters are
  float tuned = 0;     // noise: sings at the note's pitch, the narrower the higher
};

// A peak or a dip that colours everything an instrument plays, as a wooden body does.
struct Resonance {
  float hertz = 0;
  float gain = 0;  // dB
  float focus = 1;
};

struct Instrument {
  std::string name;
  std::vector<Layer> layers;
  std::vector<Resonance> body;
  float track = 0;  // how much sooner high notes die away
  float pan = 0;
  float gain = 0;  // dB; brings all instruments to one loudness, so that levels compare
};

using Orchestra = std::map<std::string, Instrument>;

struct Note {
  float time = 0;
  float length = 0.25f;
  float from = 440;  // hertz; a note may glide
  float to = 440;
  float level = 1;
  float pan = 0;
};

}  // namespace sounds
