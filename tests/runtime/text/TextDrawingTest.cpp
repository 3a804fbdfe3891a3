/*
 * Draws text fields into a real window and judges the pixels of its shots. The fixture lays one
 * plain ground over the whole stage, so that whatever has another colour must come from a text.
 * Tests put fields on it, take a shot, change the text, the glow, the size of the window or its
 * context, and compare with another shot. The fonts are shared by the whole process, so the
 * fixture registers them before each test and removes them afterwards.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "runtime/stage/Quad.h"
#include "runtime/system/window/Window.h"
#include "runtime/text/Fonts.h"
#include "runtime/text/LetterPages.h"
#include "runtime/text/TextField.h"
#include "support/Pixels.h"

using namespace rt;

namespace {

// Three colours that can't be mistaken for each other, as the tests compare them exactly.
constexpr uint32_t ground = 0x2050A0, ink = 0xFFFFFF, stroke = 0xB75750;

struct TextDrawingTest : testing::Test {
  TextDrawingTest() {
    // Fonts are given by name and file; "_sans" is a list that names two of the others. The
    // function turns a file into its bytes, and a file that can't be opened becomes an empty text.
    Fonts::addFiles(Value::object({{"Round", "quicksand/Quicksand-Bold.ttf"},
                                   {"Squares", "droid/DroidSansFallbackFull.ttf"},
                                   {"Japanese", "motoya-l-maruberi/MTLmr3m.ttf"},
                                   {"_sans", Value::list({"Round", "Squares"})}}),
                    [](const std::string& file) {
                      std::ifstream stream("/usr/share/fonts/truetype/" + file, std::ios::binary);
                      return std::string(std::istreambuf_iterator<char>(stream), {});
                    });
    stage->addChild(make<Quad>(640.0, 960.0, ground));
  }
  ~TextDrawingTest() override {
    for (const std::string& name : Fonts::names()) Fonts::remove(name);
    Fonts::setPlain({});
  }

  // The field is a box of 300 by 100 with its upper left corner at x, y. The stage holds on to it,
  // so the reference outlives the local Ref.
  TextField& add(const std::string& text, double size, double x, double y) {
    Ref<TextField> field = make<TextField>(300.0, 100.0, text, "Round", size, ink);
    field->setPosition(x, y);
    stage->addChild(field);
    return *field;
  }

  // The order matters: the stage is made with the clock and the window with the stage. They also
  // exist before the constructor's body runs, which already needs the stage.
  Clock clock;
  Ref<Stage> stage = make<Stage>(clock);
  Ref<Window> window = make<Window>(*stage, Window::Settings{"test", 640, 960, false});
};

// The box of all pixels that aren't ground, and how many of them are neither ground nor ink.
struct Seen {
  // The edges start beyond the largest shot taken here, 1280 by 1920, so the first pixel that is
  // found replaces them all. Without one, right stays less than left.
  int left = 9999, top = 9999, right = -1, bottom = -1, between = 0, full = 0;
  explicit Seen(const Bitmap& picture) {
    for (int y = 0; y < picture.height; ++y) {
      for (int x = 0; x < picture.width; ++x) {
        const uint32_t color = colorAt(picture, x, y);
        if (color == ground) continue;
        ++(color == ink ? full : between);
        left = std::min(left, x), right = std::max(right, x);
        top = std::min(top, y), bottom = std::max(bottom, y);
      }
    }
  }
};

TEST_F(TextDrawingTest, JapaneseLeavesTypewrittenLettersToOthers) {
  // Even the blank and the digit must come from Round, though the field asks for Japanese. A '-'
  // would tell of a third font or of none.
  const TextField field(300, 100, "あ…iW 1", "Japanese", 20);
  std::string lenders;
  for (const TextLayout::Letter& letter : field.layout().letters())
    lenders += letter.font == Fonts::find("Japanese") ? 'J' : letter.font == Fonts::find("Round") ? 'R' : '-';
  EXPECT_EQ(lenders, "JJRRRR");
}

TEST_F(TextDrawingTest, LettersAreSharpAtEveryResolution) {
  TextField& field = add("HEnnH", 40, 100.3, 200.4);
  const Seen once(window->shot());
  window->resize(1280, 1920);
  const Seen twice(window->shot());
  // The soft rim of a letter is as long as its outline, so it doubles; a picture that is blown up has four
  // times as much of it.
  EXPECT_GT(twice.full, once.full * 4);
  // Twice would be exact; the rest is room for rounding. Ink grows more than fourfold, as the rim
  // takes a smaller share of the letter.
  EXPECT_LT(twice.between, once.between * 2.3);
  EXPECT_NEAR(twice.right - twice.left, (once.right - once.left) * 2, 2);

  // Capitals stand in the middle of the box, and an accent comes on top.
  const double middle = (twice.top + twice.bottom + 1) / 4.0 - 200.4;
  EXPECT_NEAR(middle, 50, 1);
  field.setText("ÉÑÜÅ");
  const Seen accented(window->shot());
  EXPECT_LT(accented.top, twice.top - 10);
  EXPECT_NEAR(accented.bottom, twice.bottom, 2);
}

TEST_F(TextDrawingTest, OutlinesHaveNoGaps) {
  add("Wo% &8gÅ", 46, 20, 100).setGlows({Glow{stroke, 1, 4.2, 10, {}}});
  add("糖果险国", 30, 20, 300).setGlows({Glow{stroke, 1, 4.2, 10, {}}});
  for (const int scale : {1, 2}) {
    window->resize(640 * scale, 960 * scale);
    const Bitmap picture = window->shot();
    // There must be ink at all, or a picture without letters would pass as one without gaps.
    EXPECT_GT(Seen(picture).full, 500 * scale * scale);
    int gaps = 0;
    // The outermost pixels are left out, so that all four neighbours lie within the picture.
    for (int y = 1; y + 1 < picture.height; ++y) {
      for (int x = 1; x + 1 < picture.width; ++x) {
        if (colorAt(picture, x, y) != ink) continue;
        for (const auto& [dx, dy] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}}) {
          // The stroke surrounds each letter, so ink that touches ground means that a piece of it
          // is missing.
          gaps += colorAt(picture, x + dx, y + dy) == ground;
        }
      }
    }
    EXPECT_EQ(gaps, 0) << "at scale " << scale;
  }
}

TEST_F(TextDrawingTest, GlowsMayChangeTheLetters) {
  constexpr int x = 100, y = 100;
  // A thick stroke, in whose middle there is nothing but ink.
  TextField& field = add("I", 100, x, y);
  const Seen plain(window->shot());
  const int middle = (plain.left + plain.right) / 2, height = (plain.top + plain.bottom) / 2;
  // Of a glow's last values, the sixth makes it an inner one, the seventh knocks the letter out
  // and the eighth shows the glow without the letter. "within" is the colour in the middle of the
  // stroke, which an inner glow doesn't reach, and "outside" the one just beyond its left edge.
  struct {
    const char* what;
    Glow glow;
    uint32_t within, outside;
  } rows[] = {
      {"outer", {stroke, 1, 6, 10, {}}, ink, stroke},
      {"outer knockout", {stroke, 1, 6, 10, {}, false, true}, ground, stroke},
      {"inner", {stroke, 1, 6, 10, {}, true}, ink, ground},
      {"inner knockout", {stroke, 1, 6, 10, {}, true, true}, ground, ground},
      {"alone", {stroke, 1, 6, 10, {}, false, false, true}, stroke, stroke},
  };
  for (const auto& [what, glow, within, outside] : rows) {
    field.setGlows({glow});
    const Bitmap picture = window->shot();
    EXPECT_EQ(colorAt(picture, middle, height), within) << what;
    EXPECT_EQ(colorAt(picture, plain.left - 1, height), outside) << what;
    // Just inside the edge an outer knockout leaves a hole, a glow that changes the letters shows
    // its own colour, and otherwise the ink stays. This checks changesLetters() along with the
    // picture.
    EXPECT_EQ(colorAt(picture, plain.left + 1, height), glow.isKnockout && !glow.isInner ? ground
                                                        : glow.changesLetters()          ? stroke
                                                                                         : ink)
        << what;
    window->loseContext();
    EXPECT_EQ(window->shot().pixels, picture.pixels) << what << " comes back after a loss";
  }
}

TEST_F(TextDrawingTest, TextsShareTheirPages) {
  TextField& field = add("0", 40, 20, 100);
  // Drawn once before counting, so that the pages which the first text needs are already there.
  window->shot();
  const size_t pages = LetterPages::get().pageCount();
  for (int i = 0; i < 500; ++i) {
    // The numbers run from 0 to 3951581: ever new texts, but made of the same ten digits.
    field.setText(std::to_string(i * 7919));
    window->draw();
  }
  EXPECT_EQ(LetterPages::get().pageCount(), pages) << "a running number needs no new textures";

  // Far more letters than a page holds; those of texts that have gone make room.
  add("Still here", 40, 20, 500);
  Ref<Container> fixed = make<Container>();
  stage->addChild(fixed);
  // The field moves from the stage into a container that is then flattened. Its letters must
  // outlast the crowd below just like those of a field that isn't.
  fixed->addChild(&add("Like stone", 40, 20, 700));
  fixed->flatten();
  const Bitmap before = window->shot();
  Ref<TextField> many = make<TextField>(600.0, 100.0, "", "Squares", 60.0, ink);
  stage->addChild(many);
  for (int i = 0; i < 60; ++i) {
    std::string text;
    // Three bytes of UTF-8 make the letter 0x5000 + i * 64 + k, so i = 1 and k = 2 give U+5042. No
    // letter comes twice in the 600.
    for (int k = 0; k < 10; ++k) text += {'\xE5', static_cast<char>(0x80 + i), static_cast<char>(0x80 + k)};
    many->setText(text);
    window->draw();
  }
  EXPECT_LE(LetterPages::get().pageCount(), pages + 2);
  // The crowd has to leave the picture before it can be compared with the earlier one.
  many->dispose();
  EXPECT_EQ(window->shot().pixels, before.pixels) << "texts keep their letters";

  window->loseContext();
  EXPECT_EQ(Texture::lostCount(), 0);
  EXPECT_EQ(window->shot().pixels, before.pixels) << "letters come back after a loss";
}

TEST_F(TextDrawingTest, SheetsMayLieInAnAtlas) {
  // A page half as large as the one that the letters were measured on, in the lower half of another: "I" is
  // its right half, and yellow.
  Bitmap page(8, 16);
  // Read as bytes in little-endian order, the left half is red and the right half yellow.
  for (int y = 8; y < 16; ++y) {
    for (int x = 0; x < 8; ++x) *reinterpret_cast<uint32_t*>(page.at(x, y)) = x < 4 ? 0xFF0000FF : 0xFF00FFFF;
  }
  // At scale 0.5 the 8 by 16 pixels measure 16 by 32, so the region that starts at y = 16 is the
  // lower half.
  const Ref<Texture> whole = Texture::fromBitmap(page, 0.5);
  const auto xml =
      parseXml(R"(<font><info size="16"/><common lineHeight="16" base="16" scaleW="16" scaleH="16"/>
    <chars><char id="73" x="8" y="0" width="8" height="16" xoffset="0" yoffset="0" xadvance="8"/></chars></font>)");
  Fonts::add("Sheet", make<BitmapFont>(Texture::region(*whole, {0, 16, 16, 16}), *xml));
  // The name is found whatever its case. Size 80 is five times the sheet's 16, so the letter is 40
  // by 80 and, centred in 100 by 100, reaches from 30 to 70 across. 28 and 72 lie just outside.
  Ref<TextField> field = make<TextField>(100.0, 100.0, "I", "sheet", 80.0, 0xFFFFFF);
  stage->addChild(field);
  const Bitmap picture = window->shot();
  EXPECT_EQ(colorAt(picture, 50, 50), 0xFFFF00u);
  EXPECT_EQ(colorAt(picture, 28, 50), ground);
  EXPECT_EQ(colorAt(picture, 72, 50), ground);
  // White leaves the yellow of the sheet as it is; green lets only its green part through.
  field->setColor(0x00FF00);
  EXPECT_EQ(colorAt(window->shot(), 50, 50), 0x00FF00u);
}

}  // namespace
