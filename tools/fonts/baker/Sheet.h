#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "fonts/baker/Face.h"

namespace fonts {

// How letters look, in pixels of the page.
struct Style {
  std::string name;
  int size = 46;
  std::uint32_t fill = 0xFFFFFF;
  std::uint32_t shade = 0xFFFFFF;  // the fill at the foot of the letters
  std::uint32_t stroke = 0;
  float edge = 0;           // the outline's width, 0 for none
  float depth = 0;          // how much further it reaches below
  float space = 0;          // between letters
  float heavier = 0;        // thickens what another face lends
  bool fixedWidth = false;  // all digits as wide as the widest
};

struct Glyph {
  int x = 0, y = 0, width = 0, height = 0;  // on the page
  int left = 0, top = 0;                    // from the pen and the top of the line
  int advance = 0;
};

// A page with every letter drawn in one style, and what a text renderer has to know to set it.
struct Sheet {
  Style style;
  int width = 0, height = 0;
  int lineHeight = 0, baseline = 0;
  std::map<char32_t, Glyph> glyphs;
  std::map<std::pair<char32_t, char32_t>, int> kernings;
  std::vector<std::uint32_t> pixels;
  std::u32string missing;

  // In the XML form of bitmap fonts; the page lies beside it in `image`.
  std::string xml(const std::string& image) const;
};

// Draws the letters. The first face rules; the others lend what it lacks, accents included.
Sheet bake(const Style& style, const std::vector<std::shared_ptr<const Face>>& faces,
           const std::u32string& letters);

}  // namespace fonts
