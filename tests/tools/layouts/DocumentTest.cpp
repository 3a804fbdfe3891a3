/*
 * Checks how written layouts become what the game reads, and how mistakes in them are reported.
 * Each text goes into a file in a temporary folder and through build, together with the real parts
 * from content/layouts/parts, so the tests have to run where that path leads there. The name of
 * the file decides the outcome: AgeGateLayout becomes a tree in JSON, SettingsMenuLayout a list of
 * named entries, and an unknown name is a fault. Results and faults both come back as strings.
 */
#include "layouts/text/Document.h"

#include <gtest/gtest.h>

#include "runtime/core/Json.h"
#include "support/TestFolder.h"

namespace layouts {
namespace {

struct DocumentTest : testing::Test {
  // What a layout gives with the parts of the game, or the fault in it without the folder.
  std::string built(const std::string& name, const std::string& text, const Names& names = {}) {
    const std::string file = folder / (name + ".txt");
    workshop::writeFile(file, text);
    try {
      return build(file, workshop::filesBelow("content/layouts/parts", ".txt"), names).text;
    } catch (const workshop::Fault& fault) {
      // The message begins with the full path. Cutting the folder and the slash behind it leaves
      // AgeGateLayout.txt:1: and so on, which is the same on each machine.
      return std::string(fault.what()).substr(folder.path().size() + 1);
    }
  }
  rt::TestFolder folder;
};

// Runs without names, and then ok, generic_coin and _ok are taken as they are; with names,
// FaultsNameTheLine has such words refused.
TEST_F(DocumentTest, PartsBecomeTreesWithTheirContent) {
  const rt::Value tree = rt::parseJson(built("AgeGateLayout", R"(
panel 560x400
button green _ok 240x88 @280,300 key=ok label=_okText
  image generic_coin 40x40 @30,40
    move 0.5 y+=15 alpha<0.2 forever back ease=easeOut
)"))["layout"];
  ASSERT_EQ(tree["children"].size(), 2u);
  const rt::Value& panel = tree["children"][0];
  // x is the middle of the panel: at the left edge and 560 wide, it has its middle at 280.
  EXPECT_EQ(panel["params"]["x"].number(), 280) << "without a place it lies in the corner";
  const rt::Value& button = tree["children"][1];
  EXPECT_EQ(button["cls"].text(), "com.orvo.uicomponents.button.ContainerButton");
  EXPECT_EQ(button["params"]["name"].text(), "_ok");
  // The button's part brings the first three children, the label being the third. What is written
  // below the button comes after them.
  const rt::Value& text = button["children"][2];
  EXPECT_EQ(text["params"]["name"].text(), "_okText");
  EXPECT_EQ(text["customParams"]["localizeKey"].text(), "ok");
  const rt::Value& coin = button["children"][3];
  EXPECT_EQ(coin["constructorParams"][0]["textureName"].text(), "generic_coin");
  // y+= becomes a delta and alpha< a value to start from. forever is written as a repeatCount of
  // 0, and back as reverse.
  EXPECT_EQ(rt::writeJson(coin["tweenData"]),
            R"([{"time":0.5,"properties":{"repeatCount":0,"reverse":true,"transition":"easeOut"},)"
            R"("delta":{"y":15},"from":{"alpha":0.2}}])");
}

TEST_F(DocumentTest, EntriesHaveTheNamesThatTheGameReads) {
  const std::string text = built("SettingsMenuLayout", R"(
layout 200x100
  close @50,25
  label onPlay play 100x40
  element Badge badge_1 50x50 keep=Left^20,Top
    text amount 20x10
)");
  // Places are shares of the layout: 50 of 200 is 0.25. The deeper indent of the last entry shows
  // that the text lies inside the element.
  for (const char* part : {"<layout width=\"200\" height=\"100\">",
                           "name=\"BT:onExit:generic_exit\" x=\"0.25", "name=\"SB:onPlay:play\"",
                           "name=\"CL:Badge:badge_1:anchor-Left^20-Top\"", "    <entry name=\"TX:amount\""})
    EXPECT_NE(text.find(part), std::string::npos) << part << " in\n" << text;
}

TEST_F(DocumentTest, FaultsNameTheLine) {
  const struct {
    const char *name, *text, *fault;
  } cases[] = {
      {"NoSuchLayout", "panel 10x10", "NoSuchLayout.txt:1: the game asks for no layout of this name"},
      {"AgeGateLayout", "panel 10x10\n\nwheel 5x5", "AgeGateLayout.txt:3: there is no \"wheel\""},
      {"AgeGateLayout", "button 10x10", "AgeGateLayout.txt:1: button needs a colour"},
      {"AgeGateLayout", "panel 10x10 colour=red", "AgeGateLayout.txt:1: panel knows no \"colour=\""},
      {"AgeGateLayout", "text body 10x10 @5", "AgeGateLayout.txt:1: a place is written"},
      {"AgeGateLayout", "text runes 10x10", "AgeGateLayout.txt:1: no lettering is called \"runes\""},
      {"AgeGateLayout", "text body 9x9 sise=36", "AgeGateLayout.txt:1: text knows no \"sise=\""},
      {"AgeGateLayout", "group\n  move 1 y-=4", "AgeGateLayout.txt:2: move knows no \"y-\""},
      {"AgeGateLayout", "group\n  text body 9x9 key=hallo",
       "AgeGateLayout.txt:2: there is no text \"hallo\""},
      {"AgeGateLayout", "image stern", "AgeGateLayout.txt:1: there is no picture \"stern\""},
      {"AgeGateLayout", "\nbutton green 99x99 key=hallo",
       "AgeGateLayout.txt:2: there is no text \"hallo\" (trees.txt:"},
      {"AgeGateLayout", "group _yes\ngroup _yess", "AgeGateLayout.txt:2: no class has a field \"_yess\""},
      {"SettingsMenuLayout", "layout 9x9\n  image star",
       "SettingsMenuLayout.txt:2: every entry needs its size"},
  };
  // Texts, pictures and fields that exist. The generic pictures are those of the parts, which must
  // not be at fault before the line in question is.
  const Names names{{"hello"},
                    {"star", "generic_popup_bg_small", "generic_button_shadow", "generic_button_green"},
                    {"_yes"}};
  for (const auto& [name, text, fault] : cases) {
    const std::string told = built(name, text, names);
    // Only the beginning counts, so a message may go on, for example with the place in trees.txt
    // where a part used the wrong key.
    EXPECT_EQ(told.substr(0, std::string(fault).size()), fault);
  }
}

}  // namespace
}  // namespace layouts
