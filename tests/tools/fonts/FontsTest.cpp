/*
 * Bakes a small sheet of letters from two installed fonts and checks the spacing, the accents and
 * the room between letters on the page, then the licences that go along with fonts. The fonts have
 * to be installed under /usr/share/fonts/truetype, and the licence checks need their packages by
 * name. Each sheet test bakes afresh, so none depends on another.
 */
#include <gtest/gtest.h>

#include "fonts/baker/Licence.h"
#include "fonts/baker/Sample.h"

namespace {

// The snowman is among the letters because neither font has it, so it has to turn up in missing.
fonts::Sheet bakeSheet() {
  fonts::Style style;
  style.name = "Test_Size46_FixedWidth";
  style.size = 92;
  style.edge = 8;
  style.fixedWidth = true;
  const std::filesystem::path folder = "/usr/share/fonts/truetype";
  return fonts::bake(style,
                     {std::make_shared<fonts::Face>(folder / "woowa-bm/BMJUA_ttf.ttf", style.size),
                      std::make_shared<fonts::Face>(folder / "quicksand/Quicksand-Bold.ttf", style.size)},
                     U" 0123456789AHVeiéíß—☃");
}

TEST(FontSheets, LettersStandAsTheyShould) {
  const fonts::Sheet sheet = bakeSheet();
  // The last position that setLine gives is where the line ends, and so its length.
  const auto length = [&](const char32_t* text) { return fonts::setLine(sheet, text).back(); };
  EXPECT_LT(length(U"AV"), length(U"A") + length(U"V")) << "A and V lean into each other";
  EXPECT_EQ(length(U"AH"), length(U"A") + length(U"H"));
  EXPECT_EQ(length(U"111"), length(U"888")) << "a running number must not shake";

  // An accent sits on top of its letter and leaves the letter where it was.
  const fonts::Glyph &e = sheet.glyphs.at(U'e'), &accented = sheet.glyphs.at(U'é');
  EXPECT_EQ(accented.advance, e.advance);
  // Tops are measured downwards, so a smaller one is higher. The equal sums below mean that both
  // letters end at the same height.
  EXPECT_LT(accented.top, e.top - 10);
  EXPECT_EQ(accented.top + accented.height, e.top + e.height);
  // The accent takes the place of the dot.
  EXPECT_NEAR(sheet.glyphs.at(U'í').height, accented.height, 4);

  EXPECT_TRUE(sheet.missing == U"☃");
}

TEST(FontSheets, NoLetterTouchesAnotherOnThePage) {
  const fonts::Sheet sheet = bakeSheet();
  for (const auto& [letter, a] : sheet.glyphs) {
    EXPECT_LE(a.x + a.width, sheet.width);
    EXPECT_LE(a.y + a.height, sheet.height);
    for (const auto& [other, b] : sheet.glyphs) {
      // The strict comparison asks for a gap: a letter at 0 that is 10 wide fills columns 0 to 9,
      // and its neighbour may begin at 11 but not at 10. Letters without width, such as a blank,
      // have nothing to touch.
      const bool apart =
          a.x + a.width < b.x || b.x + b.width < a.x || a.y + a.height < b.y || b.y + b.height < a.y;
      EXPECT_TRUE(apart || letter == other || a.width == 0 || b.width == 0)
          << std::uint32_t(letter) << " and " << std::uint32_t(other);
    }
  }
}

// A font goes with all of its licence, and with nothing that holds for its packaging only.
TEST(FontLicences, AreWhole) {
  const std::pair<const char*, const char*> packages[] = {
      {"fonts-quicksand", "The Quicksand Project Authors"},
      {"fonts-droid-fallback", "TERMS AND CONDITIONS FOR USE, REPRODUCTION, AND DISTRIBUTION"}};
  for (const auto& [package, part] : packages) {
    const std::string licence = fonts::licenceOf(package);
    EXPECT_NE(licence.find(part), std::string::npos) << package;
    EXPECT_EQ(licence.find("GNU General Public License"), std::string::npos) << package;
  }
}

}  // namespace
