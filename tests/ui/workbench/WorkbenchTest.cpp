/*
 * Works the workbench's controls as a user would, with taps and keys sent through the driver, and
 * checks what they show and report. Controls are found by their names on the stage, and rows of a
 * list by their index. The picker and the tabs report changes by events, the table writes straight
 * into a JSON value, and the file chooser calls back with a path.
 */
#include <fstream>

#include "runtime/controls/TextInput.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "ui/UiFixture.h"
#include "ui/workbench/FieldTable.h"
#include "ui/workbench/FileChooser.h"
#include "ui/workbench/PickerList.h"
#include "ui/workbench/TabBar.h"

namespace match {
namespace {

struct WorkbenchTest : UiFixture {
  void play(std::initializer_list<const char*> steps) {
    for (const char* step : steps) driver.step(step);
  }
  // Taps the middle of a row, taken in stage coordinates. The list must be on the stage and have
  // the row; if not, the assertion ends this helper only and the test itself runs on.
  void tapRow(const char* list, int index) {
    const auto* rows = dynamic_cast<rt::List*>(engine.stage->find(list));
    ASSERT_TRUE(rows && rows->rowOf(index));
    const rt::Point at = rows->rowOf(index)->bounds(nullptr).centre();
    driver.step(rt::join("tap ", at.x, " ", at.y));
  }
};

TEST_F(WorkbenchTest, OneOfSeveralIsPicked) {
  const auto picker = rt::make<PickerList>(rt::Value::list({"red", "green", "blue"}));
  const auto tabs = rt::make<TabBar>(std::vector<std::string>{"Map", "Editor"});
  picker->setName("picker");
  // Near the lower edge, where the list has to open upwards.
  picker->setPosition(500, 880);
  tabs->setWidth(400);
  engine.stage->addChild(picker);
  engine.stage->addChild(tabs);
  std::string heard;
  // Each entry is the picker's index followed by that of the tabs, so "21 " means blue and Editor.
  const auto note = [&](rt::Event&) {
    heard += rt::join(picker->selectedIndex(), tabs->selectedIndex(), " ");
  };
  picker->on("change", *picker, note);
  tabs->on("change", *picker, note);

  play({"tap picker"});
  tapRow("choices", 2);
  EXPECT_EQ(picker->text(), "blue");
  EXPECT_FALSE(engine.stage->find("callout"));
  play({"tap picker"});
  tapRow("choices", 2);
  EXPECT_FALSE(engine.stage->find("callout")) << "the same one closes it, too";
  play({"tap picker", "tap 20 300", "tap Editor", "tap Editor"});
  EXPECT_FALSE(engine.stage->find("callout"));
  // There are only three choices, so 7 selects nothing and the index becomes -1.
  picker->setSelectedIndex(7);
  // Picking blue gives "20 ", the tab "21 " and the index out of range "-11 ". Picking blue again
  // and tapping Editor twice add nothing.
  EXPECT_EQ(heard, "20 21 -11 ") << "only what changed is told";
}

TEST_F(WorkbenchTest, ATableChangesWhatItShows) {
  rt::Value level = rt::Value::object({{"limit", 20}, {"title", "Snow"}, {"colour", "green"}});
  // Both helpers hold the level by reference, so the fields read and write this very value and not
  // a copy.
  const auto from = [&](const char* key) { return TableField::from(level, key); };
  const auto into = [&](const char* key) { return TableField::into(level, key); };
  const auto table = rt::make<FieldTable>(FieldTable::Rows{
      {TableField::number("Limit", from("limit"), into("limit")),
       TableField::text("Title", from("title"), into("title"))},
      {TableField::toggle("Is open", from("open"), into("open")),
       TableField::choice("Colour", rt::Value::list({"red", "green"}), from("colour"), into("colour"))},
      {TableField::button([&] { return "Twice " + rt::toText(level["limit"]); },
                          [&] { level.set("limit", 2 * level["limit"].number()); })}});
  table->setWidth(300);
  engine.stage->addChild(table);
  driver.wait(0.1);
  EXPECT_GT(table->find("Title")->bounds(nullptr).y, table->find("Limit")->bounds(nullptr).bottom())
      << "a long row goes on in the next line";

  // The two Backspaces delete the 20, and of "12abc" the number field keeps 12. The key "open"
  // isn't in the level yet; the toggle adds it, which is why it comes last in the JSON.
  play({"tap Limit", "key End", "key Backspace", "key Backspace", "type 12abc", "tap Is_open", "tap Colour"});
  tapRow("choices", 0);
  // What was typed counts before the button does.
  play({"tap Limit", "key End", "type 0", "tap Twice_20"});
  EXPECT_EQ(rt::writeJson(level), R"({"limit":240,"title":"Snow","colour":"red","open":true})");
  EXPECT_EQ(dynamic_cast<rt::TextInput*>(table->find("Limit"))->text(), "240");
  EXPECT_EQ(dynamic_cast<rt::TextButton*>(table->find("Twice_20"))->text(), "Twice 240");
}

TEST_F(WorkbenchTest, AFileIsChosenInItsFolder) {
  const std::filesystem::path top = folder.path();
  std::filesystem::create_directories(top / "levels");
  for (const char* name : {"levels/one.json", "levels/notes.txt"}) std::ofstream(top / name) << "{}";
  std::vector<std::filesystem::path> chosen;
  const auto note = [&](const std::filesystem::path& file) { chosen.push_back(file); };

  FileChooser::folder = top;
  FileChooser::open(".json", note);
  driver.wait(0.1);
  const auto* files = dynamic_cast<rt::List*>(engine.stage->find("files"));
  // The top folder may hold other entries too, so the row is looked up. A missing name gives the
  // number of items, which is past the last row.
  const auto place = [&](const char* name) {
    const rt::Value::List& items = files->data().items();
    return static_cast<int>(std::find(items.begin(), items.end(), rt::Value(name)) - items.begin());
  };
  tapRow("files", place("levels/"));
  driver.wait(0.1);
  // The same list is filled anew with the folder's contents: the way up comes first and notes.txt
  // is left out by the ending.
  EXPECT_EQ(rt::writeJson(files->data()), R"(["..","one.json"])");
  tapRow("files", 1);
  play({"tap chooseFile"});

  // The chooser is still in "levels", where the last choice was made, so this name meets an
  // existing file and needs a second press.
  FileChooser::save("one.json", note);
  play({"wait 0.1", "tap chooseFile"});
  EXPECT_EQ(chosen.size(), 1u) << "a file isn't replaced by one press";
  play({"tap chooseFile"});
  FileChooser::open("", note);
  play({"wait 0.1", "tap chooseFile", "tap cancelFile"});
  // The chooser reports resolved paths, so a link in the path of the test folder has to be
  // resolved here as well.
  const std::filesystem::path one = std::filesystem::canonical(top) / "levels/one.json";
  // One path each from opening and saving; the two presses in the last chooser report only once,
  // with an empty path.
  EXPECT_EQ(chosen, (std::vector<std::filesystem::path>{one, one, {}}));
  EXPECT_TRUE(kit->popups->isEmpty());
}

}  // namespace
}  // namespace match
