#include "runtime/text/VectorFont.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <stdexcept>
#include <utility>

#include "runtime/core/Log.h"
#include "runtime/text/letters/FontFile.h"

namespace rt {
namespace {

// The file is measured at this size and drawn at any other.
constexpr double measured = 256;
constexpr double slant = 0.2;

// Ideographs and kana stand on squares and never lean into each other.
bool isSquare(char32_t letter) {
  return letter >= 0x2E80;
}

// Many Japanese fonts have Latin letters that are all half as wide as ideographs, as if typewritten. Other
// fonts lend better ones.
bool isTypewritten(char32_t letter, const FontFile& file) {
  return letter < 0x2000 && file.has(U'国') && file.advance(U'i') == file.advance(U'W');
}

}  // namespace

VectorFont::VectorFont(std::function<std::string()> read, std::string name)
    : _read(std::move(read)), _name(std::move(name)) {
  static uint32_t last = 0;
  _serial = ++last;
}

VectorFont::~VectorFont() = default;

const FontFile* VectorFont::file() const {
  if (const auto read = std::exchange(_read, nullptr)) {
    try {
      _file = std::make_unique<FontFile>(read(), measured);
      _capitals = static_cast<double>(_file->shape(U'H').box().yMax) / 64 / measured;
    } catch (const std::exception& error) {
      logError(_name, ": ", error.what());
    }
    if (_capitals <= 0) _capitals = 0.72;
  }
  return _file.get();
}

const VectorFont::Known& VectorFont::know(char32_t letter) const {
  const auto [place, isNew] = _known.try_emplace(letter);
  if (isNew && file() && file()->has(letter) && !isTypewritten(letter, *file()))
    place->second = {true, file()->advance(letter) / measured};
  return place->second;
}

double VectorFont::kerning(char32_t left, char32_t right) const {
  if (isSquare(left) || isSquare(right) || !file()) return 0;
  const auto [place, isNew] = _kernings.try_emplace(static_cast<uint64_t>(left) << 32 | right);
  if (isNew) place->second = file()->kerning(left, right) / measured;
  return place->second;
}

double VectorFont::baseline() const {
  file();
  return _capitals;
}

Coverage VectorFont::draw(char32_t letter, const LetterLook& look) const {
  if (!file()) return {};
  LetterShape shape = file()->shape(letter);
  shape.scale(look.size / measured);
  if (look.isItalic) shape.lean(slant);
  if (look.isBold) shape.embolden(look.size * boldness());
  shape.move(look.shift, 0);
  return softened(look.reach > 0 ? shape.grown(look.reach).cover() : shape.cover(), look.softness);
}

}  // namespace rt
