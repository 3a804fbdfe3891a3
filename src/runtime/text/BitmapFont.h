#pragma once

#include <cstdint>
#include <unordered_map>

#include "runtime/core/Xml.h"
#include "runtime/render/Texture.h"
#include "runtime/text/Font.h"

namespace rt {

// Letters that lie ready on a picture, colours, outlines and all.
class BitmapFont : public Font {
 public:
  // A letter's picture: where it lies on the texture's frame (0 to 1), and its place from the pen and the top
  // of the line, as shares of the text's size.
  struct Letter {
    Rect on, place;
    double advance = 0;
  };

  // The description is an element "font" as letter editors write it, measured in pixels of the page that it
  // was made for; the texture may be a smaller copy of that page, or a region of a larger one.
  BitmapFont(Ref<Texture> texture, const XmlElement& description);

  // The size at which the letters were drawn.
  double size() const { return _size; }
  Texture* texture() const { return _texture.get(); }
  const Letter* letter(char32_t letter) const;

  bool has(char32_t letter) const override { return this->letter(letter) != nullptr; }
  double advance(char32_t letter) const override;
  double kerning(char32_t left, char32_t right) const override;
  double lineHeight() const override { return _lineHeight; }
  double baseline() const override { return _baseline; }

 private:
  Ref<Texture> _texture;
  double _size = 1, _lineHeight = 1, _baseline = 1;
  std::unordered_map<char32_t, Letter> _letters;
  std::unordered_map<uint64_t, double> _kernings;
};

}  // namespace rt
