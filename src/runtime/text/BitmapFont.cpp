#include "runtime/text/BitmapFont.h"

#include <cmath>

namespace rt {
namespace {

uint64_t pair(char32_t left, char32_t right) {
  return static_cast<uint64_t>(left) << 32 | right;
}

}  // namespace

BitmapFont::BitmapFont(Ref<Texture> texture, const XmlElement& description) : _texture(std::move(texture)) {
  static const XmlElement none;
  const auto part = [&](std::string_view name) {
    const XmlElement* found = description.child(name);
    return found ? found : &none;
  };
  // Some editors write the size below 0, to say what they measured.
  _size = std::abs(part("info")->number("size", 1));
  if (!(_size > 0)) _size = 1;
  const XmlElement& common = *part("common");
  _lineHeight = common.number("lineHeight", _size) / _size;
  _baseline = common.number("base", _size) / _size;
  const double pageWidth = common.number("scaleW", _texture ? _texture->width() * _texture->scale() : 1);
  const double pageHeight = common.number("scaleH", _texture ? _texture->height() * _texture->scale() : 1);

  for (const XmlElement* each : part("chars")->all("char")) {
    const double width = each->number("width"), height = each->number("height");
    Letter letter;
    letter.on = {each->number("x") / pageWidth, each->number("y") / pageHeight, width / pageWidth,
                 height / pageHeight};
    letter.place = {each->number("xoffset") / _size, each->number("yoffset") / _size, width / _size,
                    height / _size};
    letter.advance = each->number("xadvance") / _size;
    _letters[static_cast<char32_t>(each->number("id"))] = letter;
  }
  for (const XmlElement* each : part("kernings")->all("kerning")) {
    _kernings[pair(static_cast<char32_t>(each->number("first")),
                   static_cast<char32_t>(each->number("second")))] = each->number("amount") / _size;
  }
}

const BitmapFont::Letter* BitmapFont::letter(char32_t letter) const {
  const auto found = _letters.find(letter);
  return found == _letters.end() ? nullptr : &found->second;
}

double BitmapFont::advance(char32_t letter) const {
  const Letter* found = this->letter(letter);
  return found ? found->advance : 0;
}

double BitmapFont::kerning(char32_t left, char32_t right) const {
  const auto found = _kernings.find(pair(left, right));
  return found == _kernings.end() ? 0 : found->second;
}

}  // namespace rt
