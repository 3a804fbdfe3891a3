/*
 * Sets a line of text with baked sheets and paints the result as a PNG. setLine walks a pen
 * through the text; samplePicture calls it once to find the widest line and again to place the
 * glyphs, which it blends over three coloured strips.
 */
#include "fonts/baker/Sample.h"

#include <algorithm>

#include "common/png/Png.h"

namespace fonts {

std::vector<int> setLine(const Sheet& sheet, const std::u32string& text) {
  std::vector<int> places;
  int pen = 0;
  char32_t before = 0;
  for (const char32_t letter : text) {
    const auto glyph = sheet.glyphs.find(letter);
    // Kerning moves the pen before the letter is placed, so it shifts this letter and those after
    // it.
    if (const auto kerning = sheet.kernings.find({before, letter}); kerning != sheet.kernings.end()) {
      pen += kerning->second;
    }
    // A letter without a glyph still gets an entry, though the pen stays, so that places[i]
    // belongs to text[i].
    places.push_back(pen + (glyph == sheet.glyphs.end() ? 0 : glyph->second.left));
    if (glyph != sheet.glyphs.end()) pen += glyph->second.advance;
    before = letter;
  }
  places.push_back(pen);
  return places;
}

std::string samplePicture(const std::vector<Sheet>& sheets, const std::u32string& text) {
  constexpr int margin = 24;
  constexpr std::uint32_t grounds[] = {0xFF3DB85C, 0xFFDFF4FF,
                                       0xFFB86A3D};  // a button, a panel, the evening sky
  int width = 0, height = 0;
  for (const Sheet& sheet : sheets) {
    width = std::max(width, setLine(sheet, text).back() + 2 * margin);
    height += sheet.lineHeight + margin;
  }
  std::vector<std::uint32_t> pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
  for (std::size_t i = 0; i < pixels.size(); ++i) {
    // Column * 3 / width picks the strip: in a picture 300 wide, column 150 gives 1, the middle
    // one.
    pixels[i] = grounds[i % static_cast<std::size_t>(width) * 3 / static_cast<std::size_t>(width)];
  }
  int line = margin / 2;
  for (const Sheet& sheet : sheets) {
    const std::vector<int> places = setLine(sheet, text);
    for (std::size_t i = 0; i < text.size(); ++i) {
      const auto found = sheet.glyphs.find(text[i]);
      if (found == sheet.glyphs.end()) continue;
      const Glyph& g = found->second;
      // Skips the rows that would fall above the picture and stops at its foot.
      for (int y = std::max(0, -line - g.top); y < g.height && line + g.top + y < height; ++y) {
        for (int x = 0; x < g.width; ++x) {
          const int toX = margin + places[i] + x;
          if (toX < 0 || toX >= width) continue;
          const std::uint32_t ink = sheet.pixels[static_cast<std::size_t>((g.y + y) * sheet.width + g.x + x)];
          std::uint32_t& under = pixels[static_cast<std::size_t>((line + g.top + y) * width + toX)];
          const std::uint32_t alpha = ink >> 24;
          std::uint32_t mixed = 0xFF000000;
          for (int shift = 0; shift < 24; shift += 8) {
            // Plain alpha blending for each colour byte: alpha 255 gives the ink, 0 leaves the
            // ground. The ground is opaque, so the result is too.
            mixed |= ((ink >> shift & 255) * alpha + (under >> shift & 255) * (255 - alpha)) / 255 << shift;
          }
          under = mixed;
        }
      }
    }
    line += sheet.lineHeight + margin;
  }
  return workshop::toPng(width, height, pixels.data());
}

}  // namespace fonts
