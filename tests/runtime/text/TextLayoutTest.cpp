/*
 * Checks where letters, lines and carets are placed, and how names, markup and bytes are read,
 * without drawing anything. Most tests lay text out with made-up fonts whose measures are round
 * numbers, so the wanted places can be worked out by hand. The fonts live in a registry that
 * outlasts a test, hence the fixture that fills and empties it. The tests at the end need no
 * fonts.
 */
#include <gtest/gtest.h>

#include "runtime/core/Utf8.h"
#include "runtime/text/Fonts.h"
#include "runtime/text/TextField.h"

using namespace rt;

namespace {

// Every letter is 10 wide at size 10 and lines are 12 high, so that places can be told by heart.
Ref<BitmapFont> sheet(const std::u32string& letters, const std::string& kernings = "") {
  // The sheet is measured at size 20, the minus sign aside. Size 10 halves it: 20 to the next
  // letter become 10, and lines of 24 become 12.
  std::string xml =
      R"(<font><info size="-20"/><common lineHeight="24" base="16" scaleW="100" scaleH="100"/><chars>)";
  for (const char32_t letter : letters) {
    xml += R"(<char x="0" y="0" width="10" height="16" xoffset="0" yoffset="0" xadvance="20" id=")" +
           std::to_string(static_cast<uint32_t>(letter)) + "\"/>";
  }
  // There is no texture, as these fonts are only measured with.
  return make<BitmapFont>(nullptr, *parseXml(xml + "</chars><kernings>" + kernings + "</kernings></font>"));
}

struct TextLayoutTest : testing::Test {
  TextLayoutTest() {
    // "AV" are drawn together.
    Fonts::add("Tests", sheet(U"ABCDEFGHIJKLMNOPQRSTUVWXYZ -\u2013\u00a0国語、",
                              R"(<kerning first="65" second="86" amount="-6"/>)"));
  }
  ~TextLayoutTest() override {
    for (const std::string& name : Fonts::names()) Fonts::remove(name);
    Fonts::setPlain({});
  }
};

// The lines with the left edge of each, as "7 ABC|0 DEF".
std::string shown(const TextLayout& layout) {
  std::string text;
  for (const TextLayout::Line& line : layout.lines()) {
    text += (text.empty() ? "" : "|") + numberText(line.place.x) + " ";
    // A line's letters run from first up to but not including end. Blanks at its end are among
    // them, line feeds aren't.
    for (size_t i = line.first; i < line.end; ++i) text += toUtf8({&layout.letters()[i].code, 1});
  }
  return text;
}

// "top" follows from centring: one line of 12 in a height of 20 starts at 4. Blanks at the end of
// a line don't count for its width, so "AB CD " fits into 50 and stands at 0 even when aligned to
// the right. "AB 2" would fit into 40, yet the 2 goes down to stay with the C; in the same way a
// dash stays with the word before it, and "、" never begins a line.
TEST_F(TextLayoutTest, LinesBreakAndStandWhereTheyShould) {
  const struct {
    const char* text;
    double width, height;
    const char* hAlign;
    bool shrinks;
    const char* lines;
    double size, top;
  } cases[] = {
      {"ABC", 100, 20, "center", false, "35 ABC", 10, 4},
      {"ABC", 100, 20, "right", false, "70 ABC", 10, 4},
      {"AV", 100, 12, "left", false, "0 AV", 10, 0},
      {"AB CD EF", 50, 24, "left", false, "0 AB CD |0 EF", 10, 0},
      {"AB CD EF", 50, 24, "right", false, "0 AB CD |30 EF", 10, 0},
      {"A B C D E", 70, 24, "center", false, "10 A B C |20 D E", 10, 0},
      {"AB\nC\n", 50, 36, "left", false, "0 AB|0 C|0 ", 10, 0},
      {"AB-CDE", 50, 24, "left", false, "0 AB-|0 CDE", 10, 0},
      {"A B-\u00a0国", 40, 24, "left", false, "0 A |0 B-\u00a0国", 10, 0},
      {"AB 2 C", 40, 24, "left", false, "0 AB |0 2 C", 10, 0},
      {"A BC \u2013 D", 40, 36, "left", false, "0 A |0 BC \u2013 |0 D", 10, 0},
      {"国語国、語", 30, 24, "left", false, "0 国語|0 国、語", 10, 0},
      // A word that is too long is cut, unless the text may shrink.
      {"ABCDE", 20, 36, "left", false, "0 AB|0 CD|0 E", 10, 0},
      {"ABCDE", 20, 36, "left", true, "0 ABCDE", 4, 15.6},
      {"AB CD", 40, 13, "left", true, "0 AB CD", 8, 1.7},
      {"AB CD", 40, 24, "left", true, "0 AB |0 CD", 10, 0},
      {"ABC", 400, 200, "left", true, "0 ABC", 10, 94},
      // So is what is short enough to be one, where no blank tells; a sentence breaks anywhere.
      {"国語国", 20, 24, "left", true, "0 国語国", 6.5, 8.1},
      {"AB\n国語国", 50, 24, "center", true, "15 AB|10 国語国", 10, 0},
      {"国語国語国語国語国", 50, 24, "left", true, "0 国語国語国|0 語国語国", 10, 0},
      {"ABC", 0, 0, "left", true, "0 A|0 B|0 C", 1, -1.8},
      {"", 50, 20, "center", true, "25 ", 10, 4},
  };
  for (const auto& each : cases) {
    TextField field(each.width, each.height, each.text, "tests", 10);
    field.setHAlign(each.hAlign);
    // Shrinking ends at the first size that fits: "ABCDE" is 50 wide at 10 and so 20 at 4, where
    // its line of 4.8 starts at (36 - 4.8) / 2 = 15.6. "国語国" would fit 20 at 6.67 but gets 6.5.
    // Size 1 is the least, even in a box of nothing, and a text never grows beyond the size it was
    // given.
    field.setAutoScale(each.shrinks);
    const std::string name = std::string(each.text) + " in " + numberText(each.width);
    EXPECT_EQ(shown(field.layout()), each.lines) << name;
    EXPECT_DOUBLE_EQ(field.shownFontSize(), each.size) << name;
    EXPECT_NEAR(field.textBounds().y, each.top, 1e-9) << name;
  }
}

// The widths often have room for more, which shows that words are kept whole: in 80 there is place
// for eight letters, but the first line stops after seven rather than part "割れます".
TEST_F(TextLayoutTest, JapaneseBreaksBetweenWords) {
  const struct {
    const char* text;
    double width;
    const char* lines;
  } cases[] = {
      {"隣でそろえると割れます", 80, "0 隣でそろえると|0 割れます"},
      {"同じ色を隣でそろえよう", 70, "0 同じ色を隣で|0 そろえよう"},
      {"石をはねのけよう", 60, "0 石を|0 はねのけよう"},
      {"ランプがはじけます", 50, "0 ランプが|0 はじけます"},
      {"遊んでくれてありがとう", 90, "0 遊んで|0 くれてありがとう"},
      {"毎日、お祭りです", 50, "0 毎日、|0 お祭りです"},
  };
  // The font is made from the letters of all cases, so it must be added after this loop and before
  // the fields are measured. Letters that come twice do no harm, as all have the same measures.
  std::u32string letters;
  for (const auto& each : cases) letters += fromUtf8(each.text);
  Fonts::add("Japanese", sheet(letters));
  for (const auto& each : cases) {
    TextField field(each.width, 100, each.text, "japanese", 10);
    field.setHAlign("left");
    EXPECT_EQ(shown(field.layout()), each.lines);
  }
}

TEST_F(TextLayoutTest, MeasuringIsImmediate) {
  TextField field(100, 40, "ABC", "tests", 10);
  EXPECT_EQ(field.width(), 100);
  field.setAutoSize("bothDirections");
  EXPECT_EQ(field.width(), 30);
  EXPECT_EQ(field.height(), 12);
  field.setText("AVB\nC");
  // A, V and B are 30 wide, less 3 for the kerning of "AV", which is 6 at size 20.
  EXPECT_EQ(field.width(), 27);
  field.setLeading(5);
  // Leading comes between lines: 12 + 5 + 12.
  EXPECT_EQ(field.height(), 29);
  field.setLetterSpacing(2);
  // Spacing comes between letters and not after the last, so three letters gain 4.
  EXPECT_EQ(field.width(), 31);
  field.setScale(2);
  EXPECT_EQ(field.bounds(), (Rect{0, 0, 62, 58}));
  EXPECT_EQ(field.width(), 31) << "the size is its own";

  // Whoever looks for a size that fits tries smaller ones until there is one.
  int tries = 0;
  while (field.width() > 3 && field.fontSize() > 1 && ++tries < 100) field.setFontSize(field.fontSize() - 1);
  // The width never gets down to 3, so the loop ends at size 1 after nine steps. The limit of 100
  // tries only keeps a failure from running forever.
  EXPECT_EQ(field.fontSize(), 1);
  field.setFontSize(-4);
  EXPECT_EQ(field.fontSize(), 1);

  // The font arrives later than the text.
  TextField early(100, 40, "ABC", "late", 10);
  EXPECT_EQ(early.textBounds().width, 0);
  Fonts::add("Late", sheet(U"ABC"));
  // Nobody has touched the field since it was measured as 0 wide; a new font alone must make it
  // lay its text out again.
  EXPECT_EQ(early.textBounds().width, 30);
}

TEST_F(TextLayoutTest, FontsLendWhatOthersLack) {
  const Ref<BitmapFont> latin = sheet(U"ABabc"), russian = sheet(U"Aбв");
  Fonts::add("Latin", latin);
  // The plain fonts are asked in this order for what a text's own font lacks. They also stand in
  // for "_sans" and for names that aren't known.
  Fonts::setPlain({latin, russian});
  const auto fontsOf = [&](const char* font) {
    std::string fonts;
    const TextLayout layout({{U"AБбZ", {font, 10}}}, {});
    for (const TextLayout::Letter& letter : layout.letters()) {
      // '-' is a letter that no font has, and 't' one from the font that was asked for. The two
      // known lenders are told apart first, so '?' would mean a loan from elsewhere.
      fonts += !letter.font                   ? '-'
               : letter.font == latin.get()   ? 'l'
               : letter.font == russian.get() ? 'r'
               : letter.isLent                ? '?'
                                              : 't';
    }
    return fonts;
  };
  // "Б" is in no sheet, and the small "б" doesn't stand in for it. "Z" is only in Tests, which
  // isn't a plain font, so the other two texts go without it.
  EXPECT_EQ(fontsOf("tests"), "t-rt");
  EXPECT_EQ(fontsOf("_sans"), "l-r-");
  EXPECT_EQ(fontsOf("nobody knows it"), "l-r-");
}

TEST_F(TextLayoutTest, ACaretStandsBetweenLetters) {
  // 60 don't fit into 50, so the lines are "AB ", "CDE" and "F", at 0, 12 and 24. Place 3 belongs
  // to the start of the second line and not to the end of the first. Place 6 is the line feed,
  // behind the E, and 8 is the end of the text.
  TextField field(50, 24, "AB CDE\nF", "tests", 10);
  field.setHAlign("left");
  field.setVAlign("top");
  const struct {
    size_t letter;
    double x, y;
  } carets[] = {{0, 0, 0}, {2, 20, 0}, {3, 0, 12}, {5, 20, 12}, {6, 30, 12}, {7, 0, 24}, {8, 10, 24}};
  for (const auto& each : carets) {
    const Rect caret = field.layout().caret(each.letter);
    EXPECT_EQ(Point(caret.x, caret.y), Point(each.x, each.y)) << each.letter;
    // A point slightly right of and below a caret must lead back to it. Points outside the text
    // lead to its nearest end.
    EXPECT_EQ(field.layout().letterAt({each.x + 1, each.y + 3}), each.letter);
  }
  EXPECT_EQ(field.layout().letterAt({-9, -9}), 0u);
  EXPECT_EQ(field.layout().letterAt({99, 99}), 8u);
  EXPECT_EQ(TextField(50, 24, "", "tests", 10).layout().caret(0), (Rect{25, 6, 0, 12}));
}

// "bold" in a style is b, and so on; other styles show their size and colour.
TEST(Markup, BecomesRuns) {
  // Each tag that sets a style ends a run, and so do unknown tags and closing ones without a
  // partner, which otherwise change nothing. A tag left open holds to the end. Line breaks stay
  // within a run, and entities that aren't known are kept as written.
  const std::pair<const char*, const char*> cases[] = {
      {"plain", "[plain]"},
      {"a <b>b <u>c</u></b><i>d</i>", "[a ][b:b ][bu:c][i:d]"},
      {"<font size=\"20\" color='#FF8000'>x</font>y", "[20 ff8000:x][y]"},
      {"<p>one</p><p>two</p>", "[one\ntwo]"},
      {"one<br/>two<br>", "[one\ntwo\n]"},
      {"3 &lt; 4 &amp; 5 > 2, &#233; & &nope;", "[3 < 4 & 5 > 2, é & &nope;]"},
      {"1 < 2 <unknown>kept</unknown> </b>open <b>end", "[1 < 2 ][kept][ ][open ][b:end]"},
      {"", "[]"},
  };
  for (const auto& [text, wanted] : cases) {
    std::string read;
    // The starting style has size 12 and colour 0, and only what differs from it is written down.
    // Text without letters still gives one run.
    for (const TextRun& run : readMarkup(text, {"", 12, 0})) {
      std::string style = run.style.size != 12 ? numberText(run.style.size) + " " : "";
      char color[16] = "";
      if (run.style.color) std::snprintf(color, sizeof color, "%06x", run.style.color);
      style += color + std::string(run.style.isBold ? "b" : "") + (run.style.isItalic ? "i" : "") +
               (run.style.isUnderlined ? "u" : "");
      read += "[" + style + (style.empty() ? "" : ":") + toUtf8(run.letters) + "]";
    }
    EXPECT_EQ(read, wanted);
  }
}

TEST(Lettering, IsToldByTheFontsName) {
  // Six hex digits are read after the word, so the last F isn't part of the colour.
  const Lettering headline = Lettering::of("Headline_Size46_StrokeB75750F");
  EXPECT_EQ(headline.stroke, 0xB75750u);
  EXPECT_EQ(headline.color, std::nullopt);
  EXPECT_EQ(Lettering::of("caption_size46_color84253f").color, 0x84253Fu);
  const Lettering digits = Lettering::of("Digits_Size42_ColorWhite_StrokeBrown_FixedWidth");
  EXPECT_EQ(digits.color, 0xFFFFFFu);
  // "White" is understood as a colour, while "Brown" ends up as 0.
  EXPECT_EQ(digits.stroke, 0u);
}

TEST(Utf8, KeepsWhatItCanRead) {
  const std::string all = "aé国🍬";
  EXPECT_EQ(fromUtf8(all), U"aé国🍬");
  EXPECT_EQ(toUtf8(fromUtf8(all)), all);
  // In turn: a letter of three bytes that lacks its last, a slash written longer than allowed,
  // half of a surrogate pair, and a byte that can't begin a letter. Only the first replacement is
  // looked at; how many follow is left open.
  for (const char* broken : {"\xE5\x9B", "\xC0\xAF", "\xED\xA0\x80", "\xF8"}) {
    EXPECT_EQ(fromUtf8(std::string("a") + broken).substr(0, 2), U"a\uFFFD") << broken;
  }
}

}  // namespace
