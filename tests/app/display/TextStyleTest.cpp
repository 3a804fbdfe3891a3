/*
 * Checks how text fields are dressed for a language or a script, and how the plain controls are
 * laid out and let go. The fixture loads the real fonts and two small dictionaries first, since
 * localizing needs both a font to choose and a text to show.
 */
#include "app/display/TextStyle.h"

#include <gtest/gtest.h>

#include "app/display/ControlsUIUtil.h"
#include "assets/Fonts.h"
#include "config/JSONParser.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

class TextStyles : public testing::Test {
 protected:
  TextStyles() {
    FontsManager::addFonts(content);
    JSONParser::parse("stringDictionary", R"({"texts": ["play"]})");
    JSONParser::parse("stringDictionary_ja_jp", R"({"texts": ["プレイ"]})");
  }
  const rt::Folder content{rt::Folder::findContent("", "VELLORAN_CONTENT")};
};

TEST_F(TextStyles, VectorLettersKeepTheColorsOfTheDrawnOnes) {
  // One drawn font in one locale, with the font that must show it, its fill color, and its glows
  // in order.
  struct Case {
    const char *font, *locale, *shownIn;
    uint32_t color;
    std::vector<uint32_t> glows;
  };
  const uint32_t shadow = 0x123456;
  // A drawn font has its colors in the picture, so a vector font that replaces it must get them as
  // settings: the fill as text color and the stroke as a glow behind the field's own shadow. The
  // caption font has a fill but no stroke, so its shadow stays alone. In French the drawn font
  // itself remains.
  for (const Case& each :
       {Case{"headline_size55_strokegray", "ja_jp", "NotoSansSCJ", 0xFFFFFF, {shadow, 0x3B2A3F}},
        Case{"Headline_Size46_StrokeB75750F", "ko_kr", "BM-JUA", 0xFFFFFF, {shadow, 0x7A1030}},
        Case{"caption_size46_color84253f", "ru_ru", "Comfortaa", 0x84253F, {shadow}},
        Case{"Headline_Size55_StrokeGray",
             "fr_fr",
             "Headline_Size55_StrokeGray",
             0xFFFFFF,
             {shadow, 0xFFFFFF}}}) {
    const auto field = rt::make<rt::TextField>(200, 40, "", each.font, 20);
    field->setGlows({{shadow, 0.5, 6, 1, {0, 3}}});
    // The second time is for a text that changes; it must leave the look alone.
    for (int round = 0; round < 2; ++round) {
      TextStyle::localizeText(*field, "play", each.locale);
      // The locale passed in decides the font here, not the words: the text is the same in all
      // four rows.
      EXPECT_EQ(field->text(), "プレイ");
      EXPECT_EQ(field->fontName(), each.shownIn);
      EXPECT_EQ(field->color(), each.color) << each.font;
      std::vector<uint32_t> glows;
      for (const rt::Glow& glow : field->glows()) glows.push_back(glow.color);
      EXPECT_EQ(glows, each.glows) << each.font;
    }
  }
}

TEST_F(TextStyles, NamesOfPlayersCanBeReadInAnyScript) {
  const auto field = rt::make<rt::TextField>(200, 40, "Zoë", "Headline_Size55_StrokeGray", 20, 0xFFFFFF);
  TextStyle::CJKCheck(*field);
  EXPECT_EQ(field->fontName(), "Headline_Size55_StrokeGray");
  // The drawn font can show "Zoë" but not Cyrillic, so the field falls back to the device font.
  // Its color goes from white to 0 as well.
  field->setText("Яна");
  TextStyle::CJKCheck(*field);
  EXPECT_EQ(field->fontName(), "_sans");
  EXPECT_EQ(field->color(), 0u);
}

TEST_F(TextStyles, PlainControlsStandInARow) {
  const auto owner = rt::make<rt::EventDispatcher>();
  int presses = 0;
  const auto row = ControlsUIUtil::scrollContainerWithHorizontalLayout(7);
  const auto button = ControlsUIUtil::buttonWithLabel("Go", *owner, [&] { ++presses; });
  const auto label = ControlsUIUtil::labelWithText("away");
  row->addChild(button);
  row->addChild(label);
  // Positions are set by the layout, so it has to run before x is read: the label stands behind
  // the button's width and the gap of 7.
  row->validate();
  EXPECT_EQ(label->x(), button->width() + 7);
  button->dispatchEventWith("triggered");
  // The handler belongs to owner, not to the button. Once owner is disposed the button can still
  // be triggered, but the count stays at 1.
  owner->dispose();
  button->dispatchEventWith("triggered");
  EXPECT_EQ(presses, 1);
}

}  // namespace
}  // namespace match
