/*
 * Checks how layouts are found, parsed and dropped by name, and how font names lead to colors and
 * to fonts for a language. The layout tests write small files into their own folder and point
 * Layouts at it, while the font tests use the shipped fonts. Layouts, FontsManager and GameConfig
 * are used through static members, so what one test sets can reach the next, and the fixtures'
 * destructors start over or reset the settings.
 */
#include <cmath>
#include <stdexcept>

#include "AssetsFixture.h"
#include "assets/Fonts.h"
#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

struct LayoutsTest : AssetsTest {
  // This runs before the members of the base are destroyed, so content still exists when it is
  // handed over.
  ~LayoutsTest() override { Layouts::start(content); }
};

TEST_F(LayoutsTest, AnEntrysNameTellsWhatItBecomes) {
  // For BT and SB the second part replaces the entry's own data, while for CL the third part names
  // the instance and the data "note" stays. Hyphens part the sides of an anchor, and a number
  // after ^ stays with its side. A bare BT is just a picture's name, and the ending _landscape is
  // dropped from the name but kept in the texture.
  const struct {
    const char* name;
    const char* fields;  // type, name, texture, data, instance, anchors
  } cases[] = {
      {"BT:onExit:generic_exit", "BT generic_exit generic_exit onExit - -"},
      {"SB:onInvite:invite_btn", "SB invite_btn invite_btn onInvite - -"},
      {"CL:SaleElement:sale_instance", "CL SaleElement SaleElement note sale_instance -"},
      {"CL:BoostSlot", "CL BoostSlot BoostSlot note - -"},
      {"TX:title_text", "TX title_text title_text note - -"},
      {"map_55", "IM map_55 map_55 note - -"},
      {"badge:anchor-Left^10-Top^90", "IM badge badge note - Left^10,Top^90,"},
      {"BT:onPromo:promo:anchor-Bottom-Left", "BT promo promo onPromo - Bottom,Left,"},
      {"anchor-Left", "IM anchor-Left anchor-Left note - Left,"},
      {"BT:onTap:slot_bg_landscape", "BT slot_bg slot_bg_landscape onTap - -"},
      {"BT", "IM BT BT note - -"},
      {"BT:onTap", "BT - - onTap - -"},
  };
  // A dash holds the place of an empty field, so a missing value can't make the following ones
  // look shifted.
  const auto orDash = [](const std::string& text) { return text.empty() ? "-" : text; };
  for (const auto& c : cases) {
    rt::XmlElement root;
    root.children.push_back({"SubObject", {{"name", c.name}, {"data", "note"}}, {}, ""});
    const rt::Ref<Layout> layout = Layouts::parseLayout(root);
    // at() throws when the parser made no entry, where an index would read past the end.
    const SubObject& entry = *layout->children.at(0);
    std::string anchors;
    for (const std::string& side : entry.anchor) anchors += side + ',';
    EXPECT_EQ(std::string(entry.type) + ' ' + orDash(entry.name) + ' ' + orDash(entry.textureName) + ' ' +
                  orDash(entry.data) + ' ' + orDash(entry.instanceName) + ' ' + orDash(anchors),
              c.fields)
        << c.name;
  }
}

TEST_F(LayoutsTest, LayoutsComeByName) {
  write("layouts/HighScoreLayout.xml",
        "<Layout width=\"569.5\" height=\"342\"><!-- a remark --><SubObject name=\"CL:Row:first\" x=\"0.5\" "
        "width=\"66.5\""
        " visible=\"no\"><SubObject name=\"inner\" visible=\"NO\"/></SubObject></Layout>");
  write("layouts/HighScoreLayoutLandscape.xml", "<Layout width=\"1\"/>");
  write("layouts/Episode169Layout.xml", "<Layout width=\"169\"/>");
  write("layouts/SaleBadgeLayout.json", "{\"layout\": {}}");
  // No value follows the colon here, and the tag in BadLayout.xml is never closed. Both files are
  // meant to fail at the end of this test.
  write("layouts/HUDLayout.json", "{\"layout\": \n}");
  write("layouts/BadLayout.xml", "<Layout>");
  Layouts::start(content);

  Layouts::loadLayouts("HighScoreLayout");
  const rt::Ref<Layout> layout = Layouts::getOrientationLayouts("HighScoreLayout", "portrait");
  ASSERT_TRUE(layout);
  // The file says 569.5, so fractions are cut off; rounding would give 570.
  EXPECT_EQ(layout->width, 569);
  EXPECT_EQ(Layouts::getOrientationLayouts("HighScoreLayout", "landscape")->width, 1);
  // "first" is the instance name, the third part of CL:Row:first, so the row is found by it and
  // not by Row.
  const SubObject* row = layout->getChildByName("first", true, true);
  ASSERT_TRUE(row);
  EXPECT_EQ(row->width, 66);
  // The file says "no" here and "NO" for the inner entry, and only the capitals hide.
  EXPECT_TRUE(row->isVisible);
  // The file gives the row no y. NaN marks that, so it can be told from a y of 0.
  EXPECT_TRUE(std::isnan(row->y));
  // This entry lies inside the row. It is found by default, but not when the second argument is
  // false, which keeps the search to the top level.
  ASSERT_TRUE(layout->getChildByName("inner"));
  EXPECT_FALSE(layout->getChildByName("inner")->isVisible);
  EXPECT_FALSE(layout->getChildByName("inner", false));

  Layouts::unloadLayout("HighScoreLayout");
  // The reference held here keeps the layout alive, yet unloading empties it, so nobody should
  // count on the children of a layout after that.
  EXPECT_TRUE(layout->children.empty());
  EXPECT_FALSE(Layouts::getLayouts("HighScoreLayout"));

  // No file was written for episode 226, so a width of 169 can only come from
  // Episode169Layout.xml. Episode 268 gets no such substitute: loading it doesn't throw but leaves
  // an entry whose portrait is null.
  Layouts::loadLayouts("Episode226Layout", true);
  EXPECT_EQ(Layouts::getLayouts("Episode226Layout")->landscape->width, 169)
      << "late maps look like earlier ones";
  EXPECT_FALSE(Layouts::has("Episode268Layout"));
  Layouts::loadLayouts("Episode268Layout");
  EXPECT_FALSE(Layouts::getLayouts("Episode268Layout")->portrait);

  const rt::Value& tree = Layouts::getUIBuilderLayout("SaleBadgeLayout");
  EXPECT_TRUE(tree.has("layout"));
  // Asking again has to give the same tree as before.
  EXPECT_TRUE(tree.isSame(Layouts::getUIBuilderLayout("SaleBadgeLayout")));
  Layouts::loadLayouts("SaleBadgeLayout");
  EXPECT_TRUE(Layouts::getLayouts("SaleBadgeLayout")->portrait)
      << "an empty one, for those who ask both ways";
  // A layout without a file is an absent value, not an exception, unlike the broken files below.
  EXPECT_TRUE(Layouts::getUIBuilderLayout("MapGoatLayout").isAbsent());

  // The plus turns both lambdas into plain function pointers. Without it they would have two
  // different types, and the braced list could not be formed.
  for (const auto& load :
       {+[] { Layouts::getUIBuilderLayout("HUDLayout"); }, +[] { Layouts::loadLayouts("BadLayout"); }}) {
    try {
      load();
      ADD_FAILURE() << "a broken file was taken";
    } catch (const std::runtime_error& error) {
      // The message has to name the file with its ending, as in HUDLayout.json or BadLayout.xml,
      // so that the broken one can be found.
      EXPECT_NE(std::string(error.what()).find("Layout."), std::string::npos) << error.what();
    }
  }
}

TEST_F(LayoutsTest, MapsNameLayoutsByConstant) {
  EXPECT_EQ(Layouts::getByConstant("EPISODE_104_Anim"), "Episode104LayoutAnim");
  EXPECT_EQ(Layouts::getByConstant("MAP_BANDIT0_LAYOUT_NAME"), "MapBandit0Layout");
  // A constant that isn't known gives an empty name and doesn't throw.
  EXPECT_EQ(Layouts::getByConstant("EPISODE_200_Anim"), "");
}

struct FontsTest : testing::Test {
  FontsTest() { FontsManager::addFonts(content); }
  ~FontsTest() override {
    // These are static and would otherwise carry over into the tests that follow.
    GameConfig::language = "";
    GameConfig::SYSTEM_FONTS_ENABLED = false;
    FontsManager::maker = "";
  }
  rt::Folder content = shippedContent();
};

// Their files are read when somebody writes with them.
TEST_F(FontsTest, OutliveTheFolderThatTheyCameFrom) {
  // The folder given here is a temporary that is gone after this line, so the fonts must keep
  // whatever they need to read their files later.
  FontsManager::addFonts(rt::Folder(content.path()));
  ASSERT_FALSE(rt::Fonts::plain().empty());
  EXPECT_TRUE(rt::Fonts::plain().front()->has('g'));
}

TEST_F(FontsTest, ANameTellsItsColour) {
  // A number is read as hexadecimal, and all seven digits of B75750F are kept. Named colors depend
  // on the spelling: strokegray gives 808080, StrokeGray gives 0. A name that speaks of no color
  // gives white.
  const std::pair<const char*, uint32_t> cases[] = {
      {"Caption_Size46_Color84253F", 0x84253F},
      {"caption_size46_color84253f", 0x84253F},
      {"headline_size55_strokegray", 0x808080},
      {"Headline_Size55_StrokeGray", 0},
      {"Digits_Size42_ColorWhite_StrokeBrown_FixedWidth", 0},
      {"Headline_Size46_StrokeB75750F", 0xB75750F},
      {"mini", 0xFFFFFF},
      {"", 0xFFFFFF},
  };
  for (const auto& [name, color] : cases) EXPECT_EQ(FontsManager::getFontColor(name), color) << name;
}

TEST_F(FontsTest, LanguagesChooseTheirLetters) {
  const std::string headline(Fonts::Headline_Size55_StrokeGray);
  const std::string digits(Fonts::Digits_Size42_ColorWhite_StrokeBlue_FixedWidth);
  // Digits keep their own font even in Japanese, while the headline is replaced by one that has
  // the letters. With the system flag alone the answer is an empty name, and with both flags the
  // font asked for comes back.
  const struct {
    const char* language;
    std::string font, expected;
    bool system = false, drawn = false;
  } cases[] = {{"en_us", headline, headline},     {"ja_jp", headline, "NotoSansSCJ"},
               {"zh_cn", headline, "NotoSansSC"}, {"ko_kr", headline, "BM-JUA"},
               {"ru_ru", headline, "Comfortaa"},  {"ja_jp", digits, digits},
               {"en_us", headline, "", true},     {"ru_ru", headline, headline, true, true}};
  for (const auto& c : cases) {
    GameConfig::language = c.language;
    EXPECT_EQ(FontsManager::getFontNameByLanguage(c.font, c.system, c.drawn), c.expected) << c.language;
  }

  // Japanese and Chinese each write whatever other fonts lack in their own shapes.
  const std::pair<const char*, const char*> lenders[] = {
      {"ja_jp", "NotoSansSCJ"}, {"zh_cn", "NotoSansSC"}, {"ja_jp", "NotoSansSCJ"}};
  // Japanese comes a second time, so the order has to follow each change of language and not just
  // the first one.
  for (const auto& [language, expected] : lenders) {
    GameConfig::language = language;
    FontsManager::followLanguage();
    const auto& plain = rt::Fonts::plain();
    // The first plain font that has this character is the one that lends it. Japanese and Chinese
    // draw it differently, so its place in the list decides which shape a player sees.
    const auto lender = std::ranges::find_if(plain, [](const auto& font) { return font->has(U'直'); });
    ASSERT_NE(lender, plain.end());
    EXPECT_EQ(lender->get(), rt::Fonts::find(expected)) << language;
  }
  // Were both names to lead to one font, the loop above would prove nothing.
  EXPECT_NE(rt::Fonts::find("NotoSansSC"), rt::Fonts::find("NotoSansSCJ"));

  // The device's fonts count only once they have been looked for, and found.
  FontsManager::maker = "Android";
  GameConfig::SYSTEM_FONTS_ENABLED = true;
  FontsManager::checkSystemFontExistence();
  EXPECT_EQ(FontsManager::getTTFFonts("ko_kr"), "BM-JUA");
  // The font has no data. The check looks for the name, and nothing is written with the font here.
  rt::Fonts::add("Droid Sans Fallback", rt::make<rt::VectorFont>([] { return std::string(); }));
  FontsManager::checkSystemFontExistence();
  EXPECT_EQ(FontsManager::getTTFFonts("ko_kr"), "Droid Sans Fallback");
  EXPECT_EQ(FontsManager::getTTFFonts("en_us"), "Droid Sans Fallback");
  FontsManager::maker = "iOS";
  EXPECT_EQ(FontsManager::getTTFFonts("ru_ru"), "_sans");
  // The destructor of the fixture doesn't take this font away, so it would stay registered for
  // later tests.
  rt::Fonts::remove("Droid Sans Fallback");
}

}  // namespace
}  // namespace match
