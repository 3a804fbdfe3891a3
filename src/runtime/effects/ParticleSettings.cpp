/*
 * Builds particle settings from an XML element of the particle file. The tables pair element names
 * with members, and `from` walks them, handing the present value to `read` as the fallback, so a
 * missing element leaves the default standing. Angles are turned into radians on the way in.
 * Values stored as a flag, an integer or a blend mode go through local doubles first and are
 * converted at the end.
 */
#include "runtime/effects/ParticleSettings.h"

#include <algorithm>
#include <cctype>
#include <numbers>

namespace rt {
namespace {

using Settings = ParticleSettings;
using Varied = Settings::Varied;

struct Number {
  const char* name;
  double Settings::*value;
};
constexpr Number numbers[] = {{"duration", &Settings::duration}, {"emissionRate", &Settings::emissionRate}};

// The variance has the name of the value and "Variance" behind it, unless another is given.
struct VariedNumber {
  const char* name;
  Varied Settings::*value;
  // What one unit of the file is worth in the settings; `degree` turns degrees into radians, for
  // the value and its variance alike.
  double unit = 1;
  const char* variance = nullptr;
};
// The two accelerations name their variance themselves, as the file shortens the word there. A
// circling particle starts at `maxRadius` and ends at `minRadius`, so it usually closes in.
constexpr VariedNumber variedNumbers[] = {
    {"particleLifeSpan", &Settings::lifespan},
    {"startParticleSize", &Settings::startSize},
    {"finishParticleSize", &Settings::endSize},
    {"rotationStart", &Settings::startRotation, degree},
    {"rotationEnd", &Settings::endRotation, degree},
    {"angle", &Settings::emitAngle, degree},
    {"speed", &Settings::speed},
    {"radialAcceleration", &Settings::radialAcceleration, 1, "radialAccelVariance"},
    {"tangentialAcceleration", &Settings::tangentialAcceleration, 1, "tangentialAccelVariance"},
    {"maxRadius", &Settings::startRadius},
    {"minRadius", &Settings::endRadius},
    {"rotatePerSecond", &Settings::turn, degree},
};

struct Place {
  const char* name;
  Point Settings::*value;
};
constexpr Place places[] = {{"sourcePosition", &Settings::emitter},
                            {"sourcePositionVariance", &Settings::emitterVariance},
                            {"gravity", &Settings::gravity}};

struct Paint {
  const char* name;
  Settings::Color Settings::*value;
};
constexpr Paint paints[] = {{"startColor", &Settings::startColor},
                            {"startColorVariance", &Settings::startColorVariance},
                            {"finishColor", &Settings::endColor},
                            {"finishColorVariance", &Settings::endColorVariance}};

// Tools disagree about capital letters.
bool same(std::string_view one, std::string_view other) {
  // With both ends given, names of unequal length differ instead of being read past their end. The
  // characters are unsigned because `tolower` is undefined for negative ones.
  return std::equal(one.begin(), one.end(), other.begin(), other.end(),
                    [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

// Looks at direct children alone; of several with one name the first counts.
const XmlElement* find(const XmlElement& config, std::string_view name) {
  for (const XmlElement& each : config.children) {
    if (same(each.name, name)) return &each;
  }
  return nullptr;
}

void read(const XmlElement& config, std::string_view name, double unit, double& value) {
  // The fallback is divided by the unit because the result is multiplied by it again. An angle of
  // 90 in the file becomes about 1.571.
  if (const XmlElement* element = find(config, name)) value = element->number("value", value / unit) * unit;
}

// The graphics cards' own numbers for how source and background are weighed.
BlendMode blendMode(int source, int background) {
  // The background decides first: 1 gives add whatever the source is. The source matters just for
  // 0 and unlisted numbers, so 774 with 771 multiplies and 770 with 771 is normal.
  switch (background) {
    case 1:
      return BlendMode::add;
    case 769:
      return BlendMode::screen;
    case 0:
      return source == 774 ? BlendMode::multiply : BlendMode::none;
    default:
      return source == 774 ? BlendMode::multiply : BlendMode::normal;
  }
}

}  // namespace

ParticleSettings ParticleSettings::from(const XmlElement& config) {
  ParticleSettings settings;
  for (const Number& each : numbers) read(config, each.name, 1, settings.*each.value);
  for (const VariedNumber& each : variedNumbers) {
    Varied& varied = settings.*each.value;
    read(config, each.name, each.unit, varied.value);
    // The joined name is a temporary that lives until the call returns, long enough for the view
    // `read` takes.
    read(config, each.variance ? each.variance : std::string(each.name) + "Variance", each.unit,
         varied.variance);
  }
  for (const Place& each : places) {
    Point& point = settings.*each.value;
    if (const XmlElement* element = find(config, each.name)) {
      // Both old coordinates are read before the point is replaced, so a missing one is kept.
      point = {element->number("x", point.x), element->number("y", point.y)};
    }
  }
  for (const Paint& each : paints) {
    Color& color = settings.*each.value;
    if (const XmlElement* element = find(config, each.name)) {
      color = {element->number("red", color.red), element->number("green", color.green),
               element->number("blue", color.blue), element->number("alpha", color.alpha)};
    }
  }
  // 770 and 771 lead to the normal blend mode when the file names neither.
  double kind = 0, most = settings.maxParticles, source = 770, background = 771;
  read(config, "emitterType", 1, kind);
  read(config, "maxParticles", 1, most);
  read(config, "blendFuncSource", 1, source);
  read(config, "blendFuncDestination", 1, background);
  settings.orbits = kind == 1;
  // Not limited here; `emit` holds it between 1 and `mostAlive`.
  settings.maxParticles = toInt(most);
  // `rt::` is needed: inside this class the bare name means the member.
  settings.blendMode = rt::blendMode(toInt(source), toInt(background));
  return settings;
}

}  // namespace rt
