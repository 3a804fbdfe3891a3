/*
 * Bakes letters into one page and writes the tables that a text renderer needs as XML. bake draws
 * the letters first, because their sizes decide how large the page must be; then it fills in the
 * metrics, lets place pack the glyphs, and paints them where place has put them. The first face
 * sets the baseline, the height of the shading and the kerning, while the others only lend letters
 * and accents.
 */
#include "fonts/baker/Sheet.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>

namespace fonts {

namespace {

// Letter, the letter inside it, and its accent.
constexpr std::u32string_view accented =
    U"ÀA`ÁA´ÂA^ÃA\u02dcÄA¨ÅA\u02daÇC¸ÈE`ÉE´ÊE^ËE¨ÌI`ÍI´ÎI^ÏI¨ÑN\u02dcÒO`ÓO´ÔO^ÕO\u02dcÖO¨ÙU`ÚU´ÛU^ÜU¨ÝY´ŸY¨"
    U"àa`áa´âa^ãa\u02dcäa¨åa\u02daçc¸èe`ée´êe^ëe¨ìi`íi´îi^ïi¨ñn\u02dcòo`óo´ôo^õo\u02dcöo¨ùu`úu´ûu^üu¨ýy´ÿy¨";

// A letter that is drawn but has no place yet. `left` and `top` are measured from the pen and the
// foot of the capitals, with y upwards, and `height` includes the depth below the outline.
struct Ink {
  char32_t letter;
  Drawn drawn;
  int left, top, width, height;
};

// The order of the faces is their rank: the first that has the letter wins. The pointer is
// borrowed from the vector.
const Face* faceWith(const std::vector<std::shared_ptr<const Face>>& faces, char32_t letter) {
  for (const auto& face : faces) {
    if (face->has(letter)) return face.get();
  }
  return nullptr;
}

// Gives the index of a triple, so the base letter is at + 1 and the accent at + 2. "Á" is at 3,
// its "A" at 4.
std::size_t accentOf(char32_t letter) {
  for (std::size_t i = 0; i < accented.size(); i += 3) {
    if (accented[i] == letter) return i;
  }
  return std::u32string_view::npos;
}

// Tries three ways in turn: the first face's own letter, its base letter with an accent from any
// face, and at last the whole letter from another face. This keeps the lettering alike for as long
// as possible. False means that none worked, and `drawn` is untouched.
bool draw(const Style& style, const std::vector<std::shared_ptr<const Face>>& faces, char32_t letter,
          Drawn& drawn) {
  const Face& own = *faces.front();
  if (own.has(letter)) {
    drawn = own.draw(letter, 0, style.edge);
    return true;
  }
  const std::size_t at = accentOf(letter);
  const Face* lender = at == std::u32string_view::npos ? nullptr : faceWith(faces, accented[at + 2]);
  if (lender && own.has(accented[at + 1])) {
    // An accent from the same face already has the right weight; only a borrowed one is thickened.
    const float heavier = lender == &own ? 0 : style.heavier;
    drawn = own.draw(accented[at + 1], *lender, accented[at + 2], heavier, style.edge);
    return true;
  }
  lender = faceWith(faces, letter);
  if (lender) drawn = lender->draw(letter, style.heavier, style.edge);
  return lender != nullptr;
}

// Takes letter coordinates with y upwards. Anything outside the coverage is 0, so paint may ask
// for rows beyond it.
int alphaAt(const Coverage& c, int x, int y) {
  x -= c.left;
  y = c.top - y;
  return x < 0 || y < 0 || x >= c.width || y >= c.height
             ? 0
             : c.pixels[static_cast<std::size_t>(y * c.width + x)];
}

// Puts red in the lowest byte and alpha in the highest, the order that samplePicture and toPng
// get. The style's colours have red on top, so the two must not be mixed.
std::uint32_t pixel(float red, float green, float blue, float alpha) {
  const auto byte = [](float value) {
    return static_cast<std::uint32_t>(std::lround(std::clamp(value, 0.f, 255.f)));
  };
  return byte(red) | byte(green) << 8 | byte(blue) << 16 | byte(alpha * 255) << 24;
}

// Index 0 is red: 0xFF8000 gives 255, 128 and 0.
float channel(std::uint32_t colour, int index) {
  return static_cast<float>(colour >> (16 - 8 * index) & 255);
}

void paint(Sheet& sheet, const Ink& ink, const Glyph& glyph, float capitals) {
  const Style& style = sheet.style;
  const int depth = static_cast<int>(std::lround(style.depth));
  for (int row = 0; row < ink.height; ++row) {
    const int y = ink.top - row;
    // Runs from about 0 at the top of the capitals to 1 at their foot. It is squared below, so
    // halfway down only a quarter of the shade shows and most of the change lies near the foot.
    const float down = std::clamp(1 - (static_cast<float>(y) - 0.5f) / capitals, 0.f, 1.f);
    for (int column = 0; column < ink.width; ++column) {
      const int x = ink.left + column;
      const float fill = static_cast<float>(alphaAt(ink.drawn.fill, x, y)) / 255;
      int around = 0;
      // Looks up to `depth` pixels higher for the outline, which draws it out downwards. With a
      // depth of 3, a pixel three rows below the outline is still covered.
      for (int d = 0; d <= depth && style.edge > 0; ++d)
        around = std::max(around, alphaAt(ink.drawn.edge, x, y + d));
      // The outline gets only what the fill leaves free, so alpha stays within 1. A fill of 0.5
      // over a full edge gives alpha 1 and a share of 0.5.
      const float edge = static_cast<float>(around) / 255 * (1 - fill);
      const float alpha = fill + edge;
      // Clear pixels keep the colour of the rim, or smoothing would draw a dark line around every letter.
      const float share = alpha > 0 ? fill / alpha : style.edge > 0 ? 0.f : 1.f;
      float colour[3];
      for (int i = 0; i < 3; ++i) {
        const float inside =
            channel(style.fill, i) + (channel(style.shade, i) - channel(style.fill, i)) * down * down;
        colour[i] = inside * share + channel(style.stroke, i) * (1 - share);
      }
      const auto at = static_cast<std::size_t>(glyph.y + row) * static_cast<std::size_t>(sheet.width);
      sheet.pixels[at + static_cast<std::size_t>(glyph.x + column)] =
          pixel(colour[0], colour[1], colour[2], alpha);
    }
  }
}

// Rows of letters, the tallest first; gives the height that they take.
int place(Sheet& sheet, const std::vector<const Ink*>& inks, int width) {
  // Clear pixels between the letters keep a smoothed rim from picking up its neighbour.
  constexpr int gap = 2;
  int x = gap, y = gap, row = 0;
  for (const Ink* ink : inks) {
    if (x + ink->width + gap > width) x = gap, y += row + gap, row = 0;
    // bake may call this for several widths; each try overwrites the places of the one before.
    Glyph& glyph = sheet.glyphs[ink->letter];
    glyph.x = x, glyph.y = y;
    x += ink->width + gap;
    row = std::max(row, ink->height);
  }
  // Rounds up to a multiple of four: 101 becomes 104.
  return (y + row + gap + 3) / 4 * 4;
}

bool isDigit(char32_t letter) {
  return letter >= U'0' && letter <= U'9';
}

}  // namespace

// `faces` must not be empty, since the first is taken unasked. Letters that no face can give are
// gathered in `missing` for the caller to judge; a page that would have to be wider than 2048
// throws.
Sheet bake(const Style& style, const std::vector<std::shared_ptr<const Face>>& faces,
           const std::u32string& letters) {
  Sheet sheet;
  sheet.style = style;
  const Face& own = *faces.front();
  // The line begins just above the capitals, so that a label's letters, not its line, stand in the middle.
  const float above = style.edge + 0.04f * static_cast<float>(style.size);
  // Capitals of 66 pixels, an edge of 4 and a size of 92 give 66 + 4 + 3.68, so the baseline lies
  // 74 below the top of the line.
  sheet.baseline = static_cast<int>(std::lround(own.capitals() + above));
  sheet.lineHeight = static_cast<int>(std::lround(1.2f * static_cast<float>(style.size) + style.edge));

  std::vector<Ink> inks;
  for (const char32_t letter : letters) {
    Ink ink{letter, {}, 0, 0, 0, 0};
    if (!draw(style, faces, letter, ink.drawn)) {
      sheet.missing += letter;
      continue;
    }
    const Coverage& whole = style.edge > 0 ? ink.drawn.edge : ink.drawn.fill;
    // A letter without ink, such as a space, gets no depth and so takes no height.
    const int depth = whole.width > 0 ? static_cast<int>(std::lround(style.depth)) : 0;
    ink.left = whole.left, ink.top = whole.top, ink.width = whole.width, ink.height = whole.height + depth;
    inks.push_back(std::move(ink));
  }

  float widest = 0;
  for (const Ink& ink : inks) {
    if (isDigit(ink.letter)) widest = std::max(widest, ink.drawn.advance);
  }
  for (const Ink& ink : inks) {
    float advance = ink.drawn.advance, shift = 0;
    // Digits share the widest advance and are centred in it: one of 30 among 36 moves 3 to the
    // right.
    if (style.fixedWidth && isDigit(ink.letter)) shift = (widest - advance) / 2, advance = widest;
    Glyph& glyph = sheet.glyphs[ink.letter];
    glyph.width = ink.width, glyph.height = ink.height;
    glyph.left = ink.left + static_cast<int>(std::lround(shift));
    // Turns a height above the baseline into a distance below the top of the line: baseline 74 and
    // top 70 give 4.
    glyph.top = sheet.baseline - ink.top;
    glyph.advance = static_cast<int>(std::lround(advance + style.space));
  }

  // These point into `inks`, which must not grow from here on. The stable sort keeps letters of
  // equal height in their given order, so the same input gives the same page.
  std::vector<const Ink*> byHeight;
  for (const Ink& ink : inks) byHeight.push_back(&ink);
  std::stable_sort(byHeight.begin(), byHeight.end(),
                   [](const Ink* a, const Ink* b) { return a->height > b->height; });
  constexpr int largest = 2048;
  // Doubles the width until the letters need no more height than that. If even 2048 is too small,
  // the loop leaves 4096 behind, which the check below catches.
  for (sheet.width = 256; sheet.width <= largest; sheet.width *= 2) {
    sheet.height = place(sheet, byHeight, sheet.width);
    if (sheet.height <= sheet.width) break;
  }
  if (sheet.width > largest) throw std::runtime_error(style.name + ": the letters don't fit on one page");
  const std::uint32_t clear = style.edge > 0 ? style.stroke : style.fill;
  sheet.pixels.assign(static_cast<std::size_t>(sheet.width) * static_cast<std::size_t>(sheet.height),
                      pixel(channel(clear, 0), channel(clear, 1), channel(clear, 2), 0));
  for (const Ink& ink : inks) paint(sheet, ink, sheet.glyphs[ink.letter], own.capitals());

  for (const Ink& left : inks) {
    for (const Ink& right : inks) {
      // Kerning would undo the equal width of the digits and shift columns of numbers.
      if (style.fixedWidth && (isDigit(left.letter) || isDigit(right.letter))) continue;
      const std::size_t l = accentOf(left.letter), r = accentOf(right.letter);
      // A letter that the first face lacks is kerned as its base letter, "É" as "E". The pair is
      // still stored under the letters of the text.
      const char32_t first = own.has(left.letter) ? left.letter : l < accented.size() ? accented[l + 1] : 0;
      const char32_t second = own.has(right.letter) ? right.letter
                              : r < accented.size() ? accented[r + 1]
                                                    : 0;
      if (!own.has(first) || !own.has(second)) continue;
      const int kerning = static_cast<int>(std::lround(own.kerning(first, second)));
      if (kerning != 0) sheet.kernings[{left.letter, right.letter}] = kerning;
    }
  }
  return sheet;
}

std::string Sheet::xml(const std::string& image) const {
  std::string text = "<?xml version=\"1.0\"?>\n<font>\n";
  char line[256];
  const auto add = [&](const char* form, auto... values) {
    std::snprintf(line, sizeof line, form, values...);
    text += line;
  };
  add("  <info face=\"%s\" size=\"%d\"/>\n", style.name.c_str(), style.size);
  add("  <common lineHeight=\"%d\" base=\"%d\" scaleW=\"%d\" scaleH=\"%d\" pages=\"1\"/>\n", lineHeight,
      baseline, width, height);
  add("  <pages><page id=\"0\" file=\"%s\"/></pages>\n", image.c_str());
  add("  <chars count=\"%zu\">\n", glyphs.size());
  // The maps are sorted, so equal sheets give equal text.
  for (const auto& [letter, g] : glyphs) {
    add("    <char id=\"%u\" x=\"%d\" y=\"%d\" width=\"%d\" height=\"%d\" xoffset=\"%d\" yoffset=\"%d\" "
        "xadvance=\"%d\" page=\"0\"/>\n",
        static_cast<unsigned>(letter), g.x, g.y, g.width, g.height, g.left, g.top, g.advance);
  }
  add("  </chars>\n  <kernings count=\"%zu\">\n", kernings.size());
  for (const auto& [pair, amount] : kernings) {
    add("    <kerning first=\"%u\" second=\"%u\" amount=\"%d\"/>\n", static_cast<unsigned>(pair.first),
        static_cast<unsigned>(pair.second), amount);
  }
  return text + "  </kernings>\n</font>\n";
}

}  // namespace fonts
