/*
 * Reads emitters from plain text and writes them as the XML elements of the game. A line without
 * indent begins an emitter, perhaps as a copy of an earlier one, and the indented lines below
 * change the one begun last. The list grows across all files, so their order decides what can be
 * copied. After line.fail() the code counts on not going on: what follows uses the values that
 * were just refused.
 */
#include "particles/emitter/Emitter.h"

#include <algorithm>
#include <cstdio>

namespace particles {

using workshop::Line;

namespace {

// The variance may be left out and is then 0, even if a copied emitter had one: "2 0.5" gives {2,
// 0.5}, "2" gives {2, 0}.
Varied varied(Line& line, const char* what) {
  const float value = line.number(what);
  return {value, line.nextIsNumber() ? line.number(what) : 0};
}

// "START>END", each with a variance of its own: "26>4 8 2".
void travel(Line& line, const char* what, Varied& start, Varied& end) {
  // The variances come after both values, the start's first: "26>4 8" gives {26, 8} and {4, 0}.
  const auto [from, to] = line.travel(what);
  start = {from, line.nextIsNumber() ? line.number(what) : 0};
  end = {to, line.nextIsNumber() ? line.number(what) : 0};
}

// "FFE73A" or with alpha "FFE73A80".
Colour colour(const std::string& text, const Line& line) {
  // Checked before anything is converted, because std::stoi would put up with signs and blanks or
  // throw an error that knows no line.
  if ((text.size() != 6 && text.size() != 8) ||
      text.find_first_not_of("0123456789ABCDEFabcdef") != std::string::npos) {
    line.fail("\"" + text + "\" is no colour");
  }
  // With six digits the loop ends before alpha, which stays 1. The 80 in "FFE73A80" is 128 / 255,
  // about 0.5.
  Colour colour{1, 1, 1, 1};
  for (std::size_t i = 0; 2 * i < text.size(); ++i) {
    colour[i] = static_cast<float>(std::stoi(text.substr(2 * i, 2), nullptr, 16)) / 255;
  }
  return colour;
}

// Overwrites just what the line names; all else keeps its default or what was copied. A setting
// that comes twice counts as it stands last.
void readSetting(Line& line, Emitter& e) {
  const std::string name = line.word("a setting");
  if (name == "texture")
    e.texture = line.word("a texture");
  else if (name == "play") {
    e.play = line.number("the time");
    // Without a second number the rate stays as it was, a copied one included.
    if (line.nextIsNumber()) e.rate = line.number("the rate");
  } else if (name == "count")
    e.count = static_cast<int>(line.number("count"));
  else if (name == "life")
    e.life = varied(line, "life");
  else if (name == "size")
    travel(line, "size", e.startSize, e.endSize);
  else if (name == "spin")
    travel(line, "spin", e.startSpin, e.endSpin);
  else if (name == "speed")
    e.speed = varied(line, "speed");
  else if (name == "angle")
    e.angle = varied(line, "angle");
  else if (name == "pull")
    e.pull = varied(line, "pull");
  else if (name == "swirl")
    e.swirl = varied(line, "swirl");
  else if (name == "area")
    e.areaX = line.number("the area's width"), e.areaY = line.number("the area's height");
  else if (name == "gravity") {
    // A single number pulls downward: "30" is (0, 30), while "5 30" is (5, 30). So the first
    // cannot be assigned until it is known whether a second follows.
    const float first = line.number("gravity");
    const bool both = line.nextIsNumber();
    e.gravityX = both ? first : 0;
    e.gravityY = both ? line.number("gravity") : first;
  } else if (name == "colour") {
    const std::string text = line.word("a colour");
    const std::size_t arrow = text.find('>');
    // Without an arrow this takes the whole text, and the end gets the same colour, alpha too. The
    // particles then do not fade, though they would by default.
    e.startColour = colour(text.substr(0, arrow), line);
    e.endColour = arrow == std::string::npos ? e.startColour : colour(text.substr(arrow + 1), line);
  } else if (name == "vary") {
    // Up to four numbers for red, green, blue and alpha, valid for start and end alike. With fewer
    // the remaining ones stay as they were; a fifth is refused below as a word too many.
    for (std::size_t i = 0; i < 4 && !line.done(); ++i) e.startVary[i] = e.endVary[i] = line.number("vary");
  } else if (name == "glows")
    e.glows = true;
  else if (name == "orbit") {
    // Takes both variances from the line, but an emitter has a plain number for its end radius, so
    // only the value is kept.
    Varied end;
    e.orbits = true;
    travel(line, "orbit", e.startRadius, end);
    e.endRadius = end.value;
  } else if (name == "turn")
    e.turn = varied(line, "turn");
  else
    line.fail("an emitter has no \"" + name + "\"");
  if (!line.done()) line.fail("\"" + line.peek() + "\" is one word too many for " + name);
}

std::string lower(std::string text) {
  std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
  return text;
}

}  // namespace

std::vector<Emitter> read(const std::vector<workshop::fs::path>& files) {
  std::vector<Emitter> emitters;
  // Ignores case because xml() writes names in lower case: "Spark" and "spark" would become the
  // same element.
  const auto find = [&](const std::string& name) {
    return std::find_if(emitters.begin(), emitters.end(),
                        [&](const Emitter& e) { return lower(e.name) == lower(name); });
  };
  for (const workshop::fs::path& file : files) {
    for (Line& line : workshop::linesOf(file, workshop::readFile(file))) {
      if (line.indented()) {
        if (emitters.empty()) line.fail("this line belongs to no emitter");
        readSetting(line, emitters.back());
        Emitter& e = emitters.back();
        // Checked after each setting, so that the message points to the line that caused it. The
        // preview relies on both, as it divides by the life.
        if (e.count < 1 || e.life.value <= 0) line.fail("nothing would be seen of " + e.name);
        continue;
      }
      if (line.word("emitter") != "emitter") line.fail("expected \"emitter\" and its name");
      Emitter emitter;
      const std::string name = line.word("a name");
      if (find(name) != emitters.end()) line.fail("there is a " + name + " already");
      if (!line.done()) {
        if (line.word("like") != "like")
          line.fail("after the name may only follow \"like\" and another emitter");
        const std::string model = line.word("another emitter");
        const auto found = find(model);
        if (found == emitters.end()) line.fail("there is no " + model + " above");
        // A copy of the model as it stands now, with all settings read so far. The name comes
        // along, too, and is replaced right after.
        emitter = *found;
      }
      emitter.name = name;
      emitters.push_back(emitter);
    }
  }
  return emitters;
}

// Writes all values, defaults included, but leaves out play and rate. Numbers keep four
// significant digits, colours three: 12.3456 becomes 12.35.
std::string Emitter::xml() const {
  std::string text = "  <" + lower(name) + ">\n";
  // Holds one line at a time; snprintf would cut off a longer one, which concerns the texture's
  // name above all.
  char row[200];
  const auto value = [&](const char* key, double number) {
    std::snprintf(row, sizeof row, "    <%s value=\"%.4g\"/>\n", key, number);
    text += row;
  };
  const auto point = [&](const char* key, double x, double y) {
    std::snprintf(row, sizeof row, "    <%s x=\"%.4g\" y=\"%.4g\"/>\n", key, x, y);
    text += row;
  };
  const auto paint = [&](const char* key, const Colour& c) {
    std::snprintf(row, sizeof row, "    <%s red=\"%.3g\" green=\"%.3g\" blue=\"%.3g\" alpha=\"%.3g\"/>\n",
                  key, c[0], c[1], c[2], c[3]);
    text += row;
  };
  std::snprintf(row, sizeof row, "    <texture name=\"%s\"/>\n", texture.c_str());
  text += row;
  value("emitterType", orbits ? 1 : 0);
  value("maxParticles", count);
  value("duration", -1);
  point("sourcePosition", 0, 0);
  point("sourcePositionVariance", areaX, areaY);
  value("particleLifeSpan", life.value);
  value("particleLifespanVariance", life.vary);
  value("startParticleSize", startSize.value);
  value("startParticleSizeVariance", startSize.vary);
  value("finishParticleSize", endSize.value);
  value("finishParticleSizeVariance", endSize.vary);
  value("rotationStart", startSpin.value);
  value("rotationStartVariance", startSpin.vary);
  value("rotationEnd", endSpin.value);
  value("rotationEndVariance", endSpin.vary);
  value("angle", angle.value);
  value("angleVariance", angle.vary);
  value("speed", speed.value);
  value("speedVariance", speed.vary);
  point("gravity", gravityX, gravityY);
  value("radialAcceleration", pull.value);
  value("radialAccelVariance", pull.vary);
  value("tangentialAcceleration", swirl.value);
  value("tangentialAccelVariance", swirl.vary);
  value("maxRadius", startRadius.value);
  value("maxRadiusVariance", startRadius.vary);
  value("minRadius", endRadius);
  value("rotatePerSecond", turn.value);
  value("rotatePerSecondVariance", turn.vary);
  paint("startColor", startColour);
  paint("startColorVariance", startVary);
  paint("finishColor", endColour);
  paint("finishColorVariance", endVary);
  value("blendFuncSource", 770);
  // This factor alone depends on glowing. The preview makes the same choice in stamp(), where what
  // lies below is kept whole or weakened by alpha.
  value("blendFuncDestination", glows ? 1 : 771);
  return text + "  </" + lower(name) + ">\n";
}

}  // namespace particles
