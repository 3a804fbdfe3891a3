#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "common/Lines.h"
#include "sounds/synth/Instrument.h"

namespace sounds {

using workshop::Line;

struct Event;

// A piece of music as its composer writes it: tracks, sections of bars under a row of chords, and the order
// in which the sections are played. A bar is cut into as many equal steps as it has words.
class Score {
 public:
  using FindInstrument = std::function<const Instrument*(const std::string& name, const Line& at)>;

  // Takes one of the settings in the piece's first line; false when it has none of that name.
  bool set(const std::string& name, Line& line);
  void read(Line line, const FindInstrument& find);

  bool once() const { return _once; }
  float seconds() const;
  std::vector<Event> events(const Line& head) const;

 private:
  struct Chord {
    int root = 0;  // semitones above C
    int bass = 0;
    std::vector<int> tones;  // semitones above the root
  };
  struct Bar {
    std::vector<std::string> steps;
    Line line;
  };
  struct Track {
    std::string name;
    const Instrument* instrument = nullptr;
    float level = 1;
    float pan = 0;
    float length = 0.95f;  // of its steps
    int lowest = 48;       // chord tones are taken from this key up
  };
  struct Section {
    std::vector<Bar> chords;
    std::map<std::string, std::vector<Bar>> parts;
  };

  static Chord chordOf(const std::string& name, const Line& line);
  static int keyOf(float hertz);
  std::vector<int> keysOf(const std::string& step, const Chord& chord, const Track& track,
                          const Line& line) const;
  void perform(const Track& track, const Section& section, float start, std::vector<Event>& events) const;

  float _tempo = 100;
  int _beats = 4;
  float _swing = 0;
  bool _once = false;
  std::vector<Track> _tracks;
  std::map<std::string, Section> _sections;
  std::string _section;
  std::vector<std::string> _order;
};

}  // namespace sounds
