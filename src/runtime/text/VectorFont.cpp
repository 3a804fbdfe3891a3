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

// One row or column of pixels, each becoming the mean of those around it.
void spread(const uint8_t* from, uint8_t* to, int count, int step, double width) {
  const int whole = static_cast<int>(width / 2 - 0.5);
  const double rest = width / 2 - 0.5 - whole;
  const auto at = [&](int i) { return i < 0 || i >= count ? 0.0 : static_cast<double>(from[i * step]); };
  double sum = 0;
  for (int i = -whole; i <= whole; ++i) sum += at(i);
  for (int i = 0; i < count; ++i) {
    const double all = sum + rest * (at(i - whole - 1) + at(i + whole + 1));
    to[i * step] = static_cast<uint8_t>(std::min(255.0, all / width + 0.5));
    sum += at(i + whole + 1) - at(i - whole);
  }
}

Coverage softened(const Coverage& sharp, double width) {
  if (width <= 1 || sharp.pixels.empty()) return sharp;
  // Twice half as wide: a gentler slope than once.
  const double half = std::max(1.0, width / 2);
  const int margin = static_cast<int>(std::ceil(width / 2)) + 1;
  Coverage soft{
      sharp.left - margin, sharp.top + margin, sharp.width + 2 * margin, sharp.height + 2 * margin, {}};
  const auto row = static_cast<size_t>(soft.width);
  soft.pixels.resize(row * static_cast<size_t>(soft.height));
  for (int y = 0; y < sharp.height; ++y) {
    std::copy_n(&sharp.pixels[static_cast<size_t>(y) * static_cast<size_t>(sharp.width)], sharp.width,
                &soft.pixels[static_cast<size_t>(y + margin) * row + static_cast<size_t>(margin)]);
  }
  std::vector<uint8_t> other(soft.pixels.size());
  for (int pass = 0; pass < 2; ++pass) {
    for (int y = 0; y < soft.height; ++y) {
      const size_t start = static_cast<size_t>(y) * row;
      spread(&soft.pixels[start], &other[start], soft.width, 1, half);
    }
    for (size_t x = 0; x < row; ++x) spread(&other[x], &soft.pixels[x], soft.height, soft.width, half);
  }
  return soft;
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
  if (isNew && file() && file()->has(letter)) place->second = {true, file()->advance(letter) / measured};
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
