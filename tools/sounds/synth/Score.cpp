/*
 * Turns the written lines of a piece into timed notes. read() takes one line per call and stores
 * tracks, sections, their bars and the playing order, so a track and a section must be known
 * before the lines that use them. events() then walks the order and has perform() lay each track
 * over the section's row of chords, whose bar count sets the section's length. On the way
 * chordOf() and keysOf() turn words into key numbers, in which 69 is the A of 440 hertz and 12
 * make an octave.
 */
#include "sounds/synth/Score.h"

#include <algorithm>
#include <cmath>

#include "sounds/synth/Book.h"
#include "sounds/synth/Pitch.h"
#include "sounds/synth/Wave.h"

namespace sounds {

namespace {

// Semitones above the root, by what follows the root's name. keysOf() picks tones by their place
// in the row, so their order matters.
const std::map<std::string, std::vector<int>> chordKinds = {
    {"", {0, 4, 7}},        {"m", {0, 3, 7}},        {"7", {0, 4, 7, 10}},  {"maj7", {0, 4, 7, 11}},
    {"m7", {0, 3, 7, 10}},  {"6", {0, 4, 7, 9}},     {"m6", {0, 3, 7, 9}},  {"sus4", {0, 5, 7}},
    {"sus2", {0, 2, 7}},    {"add9", {0, 4, 7, 14}}, {"dim", {0, 3, 6}},    {"m7b5", {0, 3, 6, 10}},
    {"dim7", {0, 3, 6, 9}}, {"aug", {0, 4, 8}},      {"9", {0, 4, 10, 14}}, {"7sus4", {0, 5, 7, 10}}};

const std::map<std::string, int> voices = {{"i", 0}, {"ii", 1}, {"iii", 2}, {"iv", 3}, {"v", 4}, {"vi", 5}};

// The lowest key of the same name that isn't below `lowest`: for 4 and 53, 49 / 12 rounds up to 5,
// which gives 64.
int lowestFrom(int key, int lowest) {
  return key + 12 * static_cast<int>(std::ceil((lowest - key) / 12.0));
}

float hertzOf(int key) {
  return 440 * std::exp2(static_cast<float>(key - 69) / 12);
}

// Off-beats come a little late; everything between moves along.
float swung(float beat, float swing) {
  const float whole = std::floor(beat), part = beat - whole;
  // With a swing of 0.25 the half beat lands on 0.75 and the quarter on 0.375, while whole beats
  // stay in place.
  const float middle = 0.5f + swing;
  return whole + (part < 0.5f ? part / 0.5f * middle : middle + (part - 0.5f) / 0.5f * (1 - middle));
}

}  // namespace

bool Score::set(const std::string& name, Line& line) {
  if (name == "tempo")
    _tempo = line.number("the tempo");
  else if (name == "beats")
    _beats = static_cast<int>(line.number("the beats of a bar"));
  else if (name == "swing")
    _swing = line.number("swing");
  else if (name == "once")
    _once = true;
  else
    return false;
  // Checked after each setting, so the complaint names the one just read. The bound on swing keeps
  // the half beat from passing three quarters.
  if (_tempo <= 0 || _beats <= 0 || _swing < 0 || _swing > 0.25f)
    line.fail("this " + name + " can't be played");
  return true;
}

void Score::read(Line line, const FindInstrument& find) {
  const std::string first = line.word("a track");
  if (first == "track") {
    Track track;
    track.name = line.word("the track's name");
    track.instrument = find(line.word("an instrument"), line);
    while (!line.done()) {
      const std::string setting = line.word("a setting");
      if (setting == "level")
        track.level = line.number("level");
      else if (setting == "pan")
        track.pan = line.number("pan");
      else if (setting == "length")
        track.length = line.number("length");
      else if (setting == "from") {
        const std::string name = line.word("a note");
        if (pitch(name) == 0) line.fail("\"" + name + "\" is no note");
        track.lowest = keyOf(pitch(name));
      } else
        line.fail("a track has no \"" + setting + "\"");
    }
    _tracks.push_back(track);
    return;
  }
  if (first == "section") {
    _section = line.word("the section's name");
    if (!_sections.emplace(_section, Section()).second)
      line.fail("there is a section " + _section + " already");
    return;
  }
  if (first == "play") {
    while (!line.done()) {
      _order.push_back(line.word("a section"));
      if (!_sections.count(_order.back())) line.fail("there is no section \"" + _order.back() + "\" above");
    }
    return;
  }

  const bool chords = first == "chords";
  const bool known =
      std::any_of(_tracks.begin(), _tracks.end(), [&](const Track& t) { return t.name == first; });
  if (!chords && !known) line.fail("\"" + first + "\" is no track");
  if (_section.empty()) line.fail("these bars stand before the first section");
  Section& section = _sections[_section];
  // Bars are added to those already there, so a long row may be spread over several lines.
  std::vector<Bar>& bars = chords ? section.chords : section.parts[first];
  if (line.word("a bar") != "|") line.fail("bars begin and end with \"|\"");
  // The bar keeps its line, so that perform() can still point to it when a chord or step turns out
  // wrong.
  Bar bar{{}, line};
  while (!line.done()) {
    const std::string word = line.word("a step");
    if (word != "|") {
      bar.steps.push_back(word);
      continue;
    }
    if (bar.steps.empty()) line.fail("this bar is empty");
    // "%" alone repeats the bar before it in the same row, which may stand on an earlier line.
    if (bar.steps == std::vector<std::string>{"%"}) {
      if (bars.empty()) line.fail("there is no bar before this one to repeat");
      bar.steps = bars.back().steps;
    }
    const int steps = static_cast<int>(bar.steps.size());
    // Steps must divide the beats or be a multiple of them: 4 beats take 1, 2, 4, 8 or 12 steps,
    // but not 3 or 6.
    if (steps % _beats != 0 && _beats % steps != 0) {
      line.fail(std::to_string(steps) + " steps don't fit a bar of " + std::to_string(_beats) + " beats");
    }
    bars.push_back(bar);
    bar.steps.clear();
  }
  if (!bar.steps.empty()) line.fail("the last bar isn't closed with \"|\"");
}

float Score::seconds() const {
  std::size_t bars = 0;
  for (const std::string& name : _order) bars += _sections.at(name).chords.size();
  return static_cast<float>(bars) * static_cast<float>(_beats) * 60 / _tempo;
}

// Splits a name such as "F#m7/C#": "F#" gives root 6, "m7" the tones and "C#" bass 1. Without a
// slash the bass is the root.
Score::Chord Score::chordOf(const std::string& name, const Line& line) {
  std::string text = name;
  Chord chord;
  const auto root = [&](const std::string& note) {
    const float hertz = pitch(note + '4');
    if (hertz == 0) line.fail("\"" + name + "\" is no chord");
    return keyOf(hertz) % 12;
  };
  const std::size_t slash = text.find('/');
  const std::string below = slash == std::string::npos ? "" : text.substr(slash + 1);
  text = text.substr(0, slash);
  const std::size_t letters = text.size() > 1 && (text[1] == '#' || text[1] == 'b') ? 2 : 1;
  chord.root = root(text.substr(0, letters));
  chord.bass = below.empty() ? chord.root : root(below);
  const auto kind = chordKinds.find(text.substr(std::min(letters, text.size())));
  if (kind == chordKinds.end()) line.fail("\"" + name + "\" is no chord");
  chord.tones = kind->second;
  return chord;
}

int Score::keyOf(float hertz) {
  return static_cast<int>(std::lround(69 + 12 * std::log2(hertz / 440)));
}

// What a step says: notes by name, "x" for a drum, chord tones by number (1 3 5 7 8 10 12, "b" the bass),
// voices of the chord from the lowest up (i ii iii), or the whole chord: "*" at once, "/" and "\" strummed.
std::vector<int> Score::keysOf(const std::string& step, const Chord& chord, const Track& track,
                               const Line& line) const {
  std::vector<int> keys;
  // Key 60 is about 261.6 hertz, the pitch at which play() leaves the decay as it is.
  if (step == "x") return {60};
  if (step == "b") return {lowestFrom(chord.bass, track.lowest)};
  if (const auto degree = std::string("1 3 5 7 8 10 12 ").find(step + ' ');
      degree != std::string::npos && std::isdigit(static_cast<unsigned char>(step[0]))) {
    const int number = std::stoi(step);
    // Halving turns 1, 3, 5 and 7 into places 0 to 3; 8, 10 and 12 are first brought down by 7 and
    // then played an octave up, so 10 takes place 1.
    const std::size_t tone = static_cast<std::size_t>((number > 7 ? number - 7 : number) / 2);
    if (tone >= chord.tones.size()) line.fail("the chord here has no " + step);
    return {lowestFrom(chord.root, track.lowest) + chord.tones[tone] + (number > 7 ? 12 : 0)};
  }
  const auto voice = voices.find(step);
  if (voice != voices.end() || step == "*" || step == "/" || step == "\\") {
    // Every tone goes to its lowest place from `track.lowest` up, so the chord may be turned over:
    // C major from 50 up gives 60, 52, 55, sorted to 52, 55, 60.
    for (const int tone : chord.tones) keys.push_back(lowestFrom((chord.root + tone) % 12, track.lowest));
    std::sort(keys.begin(), keys.end());
    if (step == "\\") std::reverse(keys.begin(), keys.end());
    if (voice == voices.end()) return keys;
    const auto size = static_cast<int>(keys.size());
    // Voices past the chord's size start again an octave higher: "iv" of a triad is 3 % 3 = 0 and
    // 3 / 3 = 1, the lowest voice plus 12.
    return {keys[static_cast<std::size_t>(voice->second % size)] + 12 * (voice->second / size)};
  }
  std::string rest = step;
  while (!rest.empty()) {
    const std::size_t plus = rest.find('+');
    const float hertz = pitch(rest.substr(0, plus));
    if (hertz == 0) line.fail("\"" + step + "\" can't be played");
    keys.push_back(keyOf(hertz));
    rest = plus == std::string::npos ? "" : rest.substr(plus + 1);
  }
  return keys;
}

void Score::perform(const Track& track, const Section& section, float start,
                    std::vector<Event>& events) const {
  const auto part = section.parts.find(track.name);
  if (part == section.parts.end()) return;
  const std::vector<Bar>& bars = part->second;
  // A shorter part is repeated, but a whole number of times: 2 bars fill 8, 3 don't.
  if (section.chords.size() % bars.size() != 0) {
    bars.back().line.fail(std::to_string(bars.size()) + " bars don't fill a section of " +
                          std::to_string(section.chords.size()));
  }
  // The seed comes from the track and the start, so a piece varies within itself yet is seeded
  // alike on every run.
  Noise human(static_cast<std::uint32_t>(track.name.size()) * 977 + static_cast<std::uint32_t>(start * 10));
  const float beat = 60 / _tempo;
  std::size_t held = events.size();  // the notes that "-" makes longer
  for (std::size_t at = 0; at < section.chords.size(); ++at) {
    const Bar& bar = bars[at % bars.size()];
    const Bar& chordBar = section.chords[at];
    const auto steps = static_cast<float>(bar.steps.size());
    for (std::size_t i = 0; i < bar.steps.size(); ++i) {
      const float share = static_cast<float>(i) / steps;
      const float inBar = share * static_cast<float>(_beats);
      const float time =
          start + beat * (static_cast<float>(at) * static_cast<float>(_beats) + swung(inBar, _swing));
      const float length = beat * static_cast<float>(_beats) / steps;
      std::string step = bar.steps[i];
      if (step == "-") {
        for (std::size_t e = held; e < events.size(); ++e) events[e].note.length += length;
        continue;
      }
      // A rest also moves `held` to the end, so a "-" after it lengthens nothing.
      held = events.size();
      if (step == ".") continue;
      const bool onBeat = std::abs(inBar - std::round(inBar)) < 0.01f;
      float level = track.level * (i == 0 ? 1.06f : onBeat ? 1 : 0.9f) * (1 + 0.05f * human.next());
      if (step.size() > 1 && step.back() == '!') level *= 1.3f, step.pop_back();
      if (step.size() > 1 && step.back() == ',') level *= 0.6f, step.pop_back();
      // The chord row may have other steps than the part: at step 4 of 8 the share is 0.5, which
      // picks the second of two chords.
      const auto chordAt = static_cast<std::size_t>(share * static_cast<float>(chordBar.steps.size()));
      const Chord chord = chordOf(chordBar.steps[chordAt], chordBar.line);
      float late = 0;
      for (const int key : keysOf(step, chord, track, bar.line)) {
        Note note;
        note.time = std::max(0.f, time + late + 0.003f * human.next());
        note.length = length * track.length;
        note.from = note.to = hertzOf(key);
        note.level = level;
        note.pan = track.pan;
        events.push_back({track.instrument, note});
        // Strummed keys follow 14 ms apart and grow softer, in the order keysOf() gave.
        if (step == "/" || step == "\\") late += 0.014f, level *= 0.94f;
      }
    }
  }
}

std::vector<Event> Score::events(const Line& head) const {
  if (_order.empty()) head.fail("nothing says which sections to play");
  std::vector<Event> events;
  float start = 0;
  for (const std::string& name : _order) {
    const Section& section = _sections.at(name);
    if (section.chords.empty()) head.fail("section " + name + " has no chords");
    for (const Track& track : _tracks) perform(track, section, start, events);
    start += static_cast<float>(section.chords.size()) * static_cast<float>(_beats) * 60 / _tempo;
  }
  return events;
}

}  // namespace sounds
