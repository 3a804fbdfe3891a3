/*
 * Checks how text fields and buttons take their look from font names, fit their letters and report
 * those that a font lacks. Colour and outline are read out of names such as
 * Headline_Size46_StrokeB75750F.
 */
#include "config/GameConfig.h"
#include "runtime/text/Fonts.h"
#include "ui/UiFixture.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/text/CustomTextField.h"
#include "ui/text/VSTextField.h"

namespace match {
namespace {

TEST_F(UiFixture, VectorLettersWearWhatTheDrawnOnesHad) {
  GameConfig::language = "ja_jp";
  const auto field = rt::make<VSTextField>(200.0, 50.0, "a", "Headline_Size46_StrokeB75750F");
  field->setFontName("Headline_Size46_StrokeB75750F");
  ASSERT_EQ(field->glows().size(), 1u) << "the same font again is no second outline";
  EXPECT_EQ(field->glows()[0].color, 0xB75750u);
  kit->uiBuilder().customLocalizationHandler().localize(*field, "", nullptr, "ja_jp");
  EXPECT_EQ(field->glows().size(), 1u) << "dressing it anew doesn't undress it";
  // This name has no stroke, so the outline must go, and its Color part sets the colour of the
  // letters.
  field->setFontName("Caption_Size46_Color84253F");
  EXPECT_TRUE(field->glows().empty());
  EXPECT_EQ(field->color(), 0x84253Fu);
  field->setDynamicNumericOnly(true);
  field->setFontName("Headline_Size46_StrokeB75750F");
  EXPECT_EQ(field->fontName(), "Headline_Size46_StrokeB75750F");
  // The language is global, so it is put back for the tests that follow.
  GameConfig::language = "en_us";
}

TEST_F(UiFixture, ButtonsWriteWhateverTheirSize) {
  // Far too small for the label, yet the font size must not fall below 1.
  SubObject narrow;
  narrow.width = 10, narrow.height = 5;
  const auto button =
      rt::make<VSScaleButton>("größer é", LabelButton::GREEN, VSScaleButton::Look{.subObject = &narrow});
  EXPECT_EQ(button->text(), "GRÖSSER É");
  EXPECT_GE(button->label().fontSize(), 1);
}

TEST_F(UiFixture, LettersThatAFontLacksAreTold) {
  const auto field = rt::make<CustomTextField>(100.0, 40.0, "a \nb", "no such font");
  field->setCheckNonEmbeddedFontsEnabled(true);
  rt::Fonts::setPlain({});
  field->redraw();
  // The text is "a \nb": with no font to fall back on, both letters are missing, but the space and
  // the line break don't count.
  EXPECT_EQ(field->missingFontChars(), "ab");
  field->setText(" \n");
  field->redraw();
  EXPECT_FALSE(field->containNonEmbeddedFonts());
}

}  // namespace
}  // namespace match
