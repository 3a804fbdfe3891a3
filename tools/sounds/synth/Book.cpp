/*
 * Reads recipe files into instruments and recipes, and turns a recipe into a clip, which is a list
 * of timed notes with the settings for the whole sound. Adding a file splits it into blocks of one
 * head line and its indented lines; instruments are parsed at once, while clips and music stay as
 * lines until they are composed. Composing looks instruments up by name, so all files must be
 * added first. The events of a clip point to instruments inside the book, so the book must outlive
 * its clips. Chance is seeded from the recipe's own content, so the same recipe gives the same
 * notes each time.
 */
#include "sounds/synth/Book.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "sounds/synth/Pitch.h"
#include "sounds/synth/Score.h"
#include "sounds/synth/Wave.h"

namespace sounds {

namespace {

// The seed depends on nothing but the bytes of the text, while std::hash may differ between
// libraries. The cast to unsigned char keeps it the same where plain char is signed.
std::uint32_t seedOf(const std::string& text) {
  std::uint32_t seed = 2166136261u;
  for (const char c : text) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
  return seed;
}

const std::map<std::string, Wave> waves = {
    {"sine", Wave::sine},     {"triangle", Wave::triangle}, {"saw", Wave::saw},    {"pulse", Wave::pulse},
    {"string", Wave::string}, {"bell", Wave::bell},         {"noise", Wave::noise}};

// Each word of a recipe leads to the field that it sets, so a new plain number needs only a row
// here. Some words differ from their field: "shake" sets tremoloRate and "mod" sets modRatio.
const std::map<std::string, float Layer::*> layerValues = {
    {"hertz", &Layer::hertz},         {"level", &Layer::level},       {"delay", &Layer::delay},
    {"attack", &Layer::attack},       {"hold", &Layer::hold},         {"decay", &Layer::decay},
    {"sustain", &Layer::sustain},     {"release", &Layer::release},   {"slide", &Layer::slide},
    {"slidetime", &Layer::slideTime}, {"vibrato", &Layer::vibrato},   {"rate", &Layer::vibratoRate},
    {"tremolo", &Layer::tremolo},     {"shake", &Layer::tremoloRate}, {"spread", &Layer::spread},
    {"width", &Layer::width},         {"bright", &Layer::bright},     {"pick", &Layer::pick},
    {"mod", &Layer::modRatio},        {"index", &Layer::modIndex},    {"moddecay", &Layer::modDecay},
    {"focus", &Layer::focus},         {"tuned", &Layer::tuned}};

const std::map<std::string, Sweep Layer::*> layerSweeps = {
    {"low", &Layer::low}, {"high", &Layer::high}, {"band", &Layer::band}};

// The ratio is the one value without a name and can only come first; settings follow in any order,
// and a repeated one overwrites the earlier. "sine 2 level 0.5" gives ratio 2 and level 0.5.
Layer readLayer(Wave wave, Line& line) {
  Layer layer;
  layer.wave = wave;
  if (line.nextIsNumber()) layer.ratio = line.number("the ratio");
  while (!line.done()) {
    const std::string name = line.word("a setting");
    if (const auto value = layerValues.find(name); value != layerValues.end()) {
      layer.*value->second = line.number(name.c_str());
    } else if (const auto sweep = layerSweeps.find(name); sweep != layerSweeps.end()) {
      const auto [from, to] = line.travel(name.c_str());
      if (from <= 0 || to <= 0) line.fail(name + " is a frequency and must be above 0");
      layer.*sweep->second = {from, to};
    } else {
      line.fail("a layer has no \"" + name + "\"");
    }
  }
  // An attack of 0 is allowed, a decay of 0 is not. This waits until the whole line is read, since
  // the settings may come in any order.
  if (layer.decay <= 0 || layer.attack < 0) line.fail("times must be above 0");
  if (layer.sustain > 0 && layer.release <= 0) layer.release = 0.08f;
  return layer;
}

// The notes of a phrase: "G4 . B4+D5 C5~G5": a rest, a chord, a glide.
struct Chord {
  std::vector<std::pair<float, float>> notes;
};

// False means that the word is no note, which is how the caller finds the end of the phrase.
// "B4+D5" gives two pairs whose ends are equal, "C5~G5" one pair from C5 to G5, and "." succeeds
// with no pairs, so that a rest still takes up its step.
bool readChord(const std::string& word, Chord& chord) {
  if (word == ".") return true;
  std::istringstream parts(word);
  for (std::string part; std::getline(parts, part, '+');) {
    const std::size_t glide = part.find('~');
    const float from = pitch(part.substr(0, glide));
    const float to = glide == std::string::npos ? from : pitch(part.substr(glide + 1));
    if (from == 0 || to == 0) return false;
    chord.notes.emplace_back(from, to);
  }
  return !chord.notes.empty();
}

}  // namespace

void Book::add(const workshop::fs::path& file, const std::string& text) {
  std::vector<std::string> rows;
  std::istringstream in(text);
  for (std::string row; std::getline(in, row);) rows.push_back(row);

  for (std::size_t at = 0; at < rows.size(); ++at) {
    // Rows count from 0 and lines in messages from 1, hence at + 1 here and at + 2 for the row
    // that follows.
    Line head(file, static_cast<int>(at) + 1, rows[at]);
    if (head.done()) continue;
    if (head.indented()) head.fail("this line belongs to no recipe");
    Recipe recipe{head, {}, rows[at] + '\n'};
    while (at + 1 < rows.size()) {
      Line line(file, static_cast<int>(at) + 2, rows[at + 1]);
      // Only a line that has content and is not indented ends the recipe. Lines with nothing to
      // read are passed over and stay out of the text, so adding one does not change what sourceOf
      // returns.
      if (!line.done() && !line.indented()) break;
      ++at;
      if (line.done()) continue;
      recipe.text += rows[at] + '\n';
      recipe.lines.push_back(std::move(line));
    }
    // Kind and name are taken from the recipe's own copy of the head, so what remains there is the
    // settings. The untouched `head` serves for the faults below, where the recipe may have been
    // moved away.
    const std::string kind = recipe.head.word("a kind of recipe");
    const std::string name = recipe.head.word("a name");
    if (kind == "instrument")
      addInstrument(name, std::move(recipe));
    else if (kind != "clip" && kind != "music")
      head.fail("\"" + kind + "\" is neither instrument, clip nor music");
    else if (!_recipes.emplace(name, std::move(recipe)).second)
      head.fail("\"" + name + "\" has a recipe already");
  }
}

// The recipe comes by value because reading uses up its lines. Names must be unique among the
// instruments of all files, but they are kept apart from those of clips and music, so a clip may
// share a name with an instrument.
void Book::addInstrument(const std::string& name, Recipe recipe) {
  Instrument instrument;
  instrument.name = name;
  while (!recipe.head.done()) {
    const std::string setting = recipe.head.word("a setting");
    if (setting == "track")
      instrument.track = recipe.head.number("track");
    else if (setting == "pan")
      instrument.pan = recipe.head.number("pan");
    else if (setting == "gain")
      instrument.gain = recipe.head.number("gain");
    else
      recipe.head.fail("an instrument has no \"" + setting + "\"");
  }
  for (Line& line : recipe.lines) {
    const std::string kind = line.word("a layer");
    if (kind == "body") {
      const float hertz = line.number("a frequency");
      const float gain = line.number("a gain");
      instrument.body.push_back({hertz, gain, line.done() ? 1 : line.number("a width")});
    } else if (const auto wave = waves.find(kind); wave != waves.end()) {
      instrument.layers.push_back(readLayer(wave->second, line));
    } else {
      line.fail("\"" + kind + "\" is no layer");
    }
  }
  if (!_instruments.emplace(name, std::move(instrument)).second) {
    recipe.head.fail("there is a \"" + name + "\" already");
  }
  _instrumentTexts[name] = recipe.text;
}

// Any word of the recipe that matches an instrument counts, wherever it stands, so nothing that is
// played can be missed. Each text is added once, at its first mention: a clip with two lines for
// "wood" gets the text of wood a single time.
std::string Book::sourceOf(const Recipe& recipe) const {
  std::string source = recipe.text;
  std::istringstream words(recipe.text);
  std::map<std::string, bool> taken;
  for (std::string word; words >> word;) {
    const auto text = _instrumentTexts.find(word);
    if (text != _instrumentTexts.end() && !taken[word]) {
      taken[word] = true;
      source += text->second;
    }
  }
  return source;
}

const Instrument& Book::instrument(const std::string& name, const Line& line) const {
  const auto found = _instruments.find(name);
  if (found == _instruments.end()) line.fail("there is no instrument \"" + name + "\"");
  return found->second;
}

Clip Book::compose(const Recipe& recipe) const {
  Clip clip;
  // The head has already given up its kind, so the kind is read from the text, which begins with
  // it because a head is never indented.
  const bool music = recipe.text.starts_with("music");
  // Reading uses up a line, so a copy is read and the recipe can be composed again.
  Line head = recipe.head;
  Score score;
  while (!head.done()) {
    const std::string setting = head.word("a setting");
    if (setting == "loud")
      clip.loudness = head.number("loud");
    else if (setting == "room")
      clip.room = head.number("room"), clip.roomShare = head.number("the room's share");
    else if (setting == "echo")
      clip.echo = head.number("echo"), clip.echoShare = head.number("the echo's share");
    else if (setting == "wide")
      clip.wide = true;
    else if (!music || !score.set(setting, head))
      head.fail("nothing here is called \"" + setting + "\"");
  }
  if (!music) {
    for (const Line& line : recipe.lines) composeLine(line, clip);
    if (clip.events.empty()) recipe.head.fail("this clip has no notes");
    return clip;
  }
  clip.music = clip.wide = true;
  for (const Line& line : recipe.lines) {
    score.read(line, [this](const std::string& name, const Line& at) { return &instrument(name, at); });
  }
  clip.events = score.events(recipe.head);
  clip.loop = score.once() ? 0 : score.seconds();
  return clip;
}

// TIME INSTRUMENT NOTES... with settings for the whole phrase: every, for, level, pan, scatter, over, loose.
void Book::composeLine(Line line, Clip& clip) const {
  const float start = line.number("the time");
  const Instrument& player = instrument(line.word("an instrument"), line);
  std::vector<Chord> chords;
  // The word is only peeked at until it proves to be a note, so the first other word is still
  // there for the settings. The chord is emptied each round because readChord appends to it.
  for (Chord chord; !line.done() && readChord(line.peek(), chord); chord = {}) {
    chords.push_back(chord);
    line.word("a note");
  }
  if (chords.empty()) line.fail("expected a note such as G4");

  // A length of 0 stands for none given, and each note then lasts as long as the step `every`.
  float every = 0.1f, length = 0, over = 0, loose = 0;
  std::pair<float, float> level{1, 1}, pan{0, 0};
  int scatter = 0;
  while (!line.done()) {
    const std::string setting = line.word("a setting");
    if (setting == "every")
      every = line.number("every");
    else if (setting == "for")
      length = line.number("for");
    else if (setting == "level")
      level = line.travel("level");
    else if (setting == "pan")
      pan = line.travel("pan");
    else if (setting == "scatter")
      scatter = static_cast<int>(line.number("scatter"));
    else if (setting == "over")
      over = line.number("over");
    else if (setting == "loose")
      loose = line.number("loose");
    else
      line.fail("a phrase has no \"" + setting + "\"");
  }
  if (scatter > 0 && over <= 0) line.fail("scatter needs \"over\" and a time");

  // The number of events so far is part of the seed, so two equal lines in a clip are scattered
  // differently once the first has added notes. For the same reason, a change to the notes of an
  // earlier line may alter the chance of later ones.
  Noise chance(seedOf(player.name) + static_cast<std::uint32_t>(clip.events.size()) * 31);
  const int count = scatter > 0 ? scatter : static_cast<int>(chords.size());
  for (int i = 0; i < count; ++i) {
    // The share runs from 0 at the first note to 1 at the last; a single note has 0 and so takes
    // the first value of level and pan. With five notes and a level from 1 to 0.5, the third has
    // share 0.5 and level 0.75.
    const float share = count > 1 ? static_cast<float>(i) / static_cast<float>(count - 1) : 0;
    // Scattered notes are drawn from the phrase: evenly spread in time, each a little off its place.
    const auto drawn =
        static_cast<std::size_t>(chance.between(0, static_cast<float>(chords.size()) - 0.001f));
    // Taking 0.001 off the upper end keeps the drawn index inside the list: four chords give at
    // most 3.999, which is cut to 3.
    const Chord& chord = chords[scatter > 0 ? drawn : static_cast<std::size_t>(i)];
    Note note;
    // With start 1, scatter 5 and over 2, the third note has share 0.5 and lies at 2, give or take
    // half of 2 / 5, so between 1.8 and 2.2. Without scatter and with every 0.1 it lies at 1.2.
    note.time =
        start + (scatter > 0 ? over * share + over / static_cast<float>(count) * chance.between(-0.5f, 0.5f)
                             : every * static_cast<float>(i));
    note.time = std::max(0.f, note.time + loose * chance.next());
    note.length = length > 0 ? length : every;
    note.level = level.first + (level.second - level.first) * share;
    note.pan = pan.first + (pan.second - pan.first) * share;
    if (scatter > 0) note.level *= chance.between(0.6f, 1);
    // Notes of a chord share time, length, level and pan. A rest has none and adds no event, but
    // its round has already moved the phrase on by a step.
    for (const auto& [from, to] : chord.notes) {
      note.from = from;
      note.to = to;
      clip.events.push_back({&player, note});
    }
  }
}

}  // namespace sounds
