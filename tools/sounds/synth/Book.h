#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/Lines.h"
#include "sounds/synth/Instrument.h"

namespace sounds {

using workshop::Line;

// A recipe as it stands in its file: the line that names it, with the indented lines below.
struct Recipe {
  Line head;
  std::vector<Line> lines;
  std::string text;
};

// One sound to play: which instrument, and the note.
struct Event {
  const Instrument* instrument = nullptr;
  Note note;
};

struct Clip {
  float loudness = -20;  // LUFS of its loudest moment; of the whole for music
  float room = 0;        // seconds that the room rings
  float roomShare = 0.15f;
  float echo = 0;  // seconds to the first repeat
  float echoShare = 0.3f;
  float loop = 0;  // seconds after which it begins again; 0 plays once
  bool music = false;
  bool wide = false;  // keeps left and right apart
  std::vector<Event> events;
};

// Everything under content/sounds: instruments, which all recipes share, and the recipes of clips and music.
class Book {
 public:
  void add(const workshop::fs::path& file, const std::string& text);

  const std::map<std::string, Recipe>& recipes() const { return _recipes; }

  // The text of a recipe and of the instruments that it names: as long as it stays, so does the sound.
  std::string sourceOf(const Recipe& recipe) const;

  Clip compose(const Recipe& recipe) const;

 private:
  void addInstrument(const std::string& name, Recipe recipe);
  const Instrument& instrument(const std::string& name, const Line& line) const;
  void composeLine(Line line, Clip& clip) const;

  std::map<std::string, Recipe> _recipes;
  Orchestra _instruments;
  std::map<std::string, std::string> _instrumentTexts;
};

}  // namespace sounds
