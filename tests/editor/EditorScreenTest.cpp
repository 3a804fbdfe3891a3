/*
 * Drives the map editor inside a running game, as a user would: scripted taps, keys and swipes go
 * through the game's driver, and the results are read from the stage, the board and the level.
 * TabScreen holds the editor and is opened by its class operation. The fixture starts the game,
 * opens that screen and offers helpers that turn board cells and names into taps. Many steps are
 * followed by a wait, which gives the screen time to change before the next one. What the board
 * shows and what its level holds can differ until a save, so the tests look at both.
 */
#include <algorithm>

#include "config/ModelManager.h"
#include "editor/EditorStatus.h"
#include "editor/MapEditorScreen.h"
#include "levels/text/Source.h"
#include "model/level/LevelLoader.h"
#include "model/level/stored/LevelFile.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/workbench/FileChooser.h"

namespace match {
namespace {

// Stands for the developers' screens, of which only the editor's tab is wanted here.
class TabScreen : public BaseUiScreen {
 public:
  // The fixture finds the class by its short name and runs the operation, which merely sends a
  // notification; the two seconds' wait after it leaves time for the screen to appear.
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<TabScreen>("match.test.TabScreen", BaseUiScreen::type())
            .operation("open", [](const rt::Value::List&) {
              Singleton::instance().bus().dispatchEventWith(NotificationType::SHOW_OLD_MAP_SCREEN);
              return rt::Value();
            });
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    BaseUiScreen::onCreated();
    addChild(rt::make<rt::Quad>(4000.0, 4000.0));
    _editor = rt::make<MapEditorScreen>();
    addChild(_editor);
  }
  void draw() override {
    _editor->setWidth(width());
    _editor->setHeight(height());
  }

 private:
  rt::Ref<MapEditorScreen> _editor;
};
RT_CLASS(TabScreen)

struct EditorScreen : testing::Test {
  EditorScreen() {
    EditorStatus::reset();
    game.play({"wait 1", "tap _genericButton", "wait 2"});
    rt::Class::find("TabScreen")->run("open");
    game.driver->wait(2);
  }
  // Runs before the game and its folder are destroyed. The status, the level dictionary and the
  // loader's records outlive a game, and the next test would otherwise start with what this one
  // left in them.
  ~EditorScreen() override {
    EditorStatus::reset();
    EditorStatus::isExported = true;
    ModelManager::instance().clearConfig(ModelManager::LEVEL_DICTIONARY);
    LevelLoader::reset();
  }

  rt::Stage& stage() const { return *game.engine->stage; }
  // Looked up anew on every call, since the screen goes away while a level is played; null then.
  MapEditorScreen* editor() const { return dynamic_cast<MapEditorScreen*>(stage().find("mapEditorScreen")); }
  void tapAt(rt::Point at) const { game.driver->step(rt::join("tap ", at.x, " ", at.y)); }
  // The window above has buttons of the same names.
  void tapOnTop(const std::string& name) const {
    tapAt(stage().findAll(name).back()->bounds(nullptr).centre());
    game.driver->wait(0.2);
  }
  // Gives the middle of a cell in stage coordinates. Cell y counts upwards: on a board 6 high, the
  // middle of row 0 lies 5.5 blocks below the top.
  rt::Point cell(int x, int y) const {
    constexpr double SIZE = GameConfig::BLOCK_SIZE;
    const EditorBoard& board = editor()->board();
    return stage().find("editorBoard")->localToGlobal({(x + 0.5) * SIZE, (board.height() - y - 0.5) * SIZE});
  }
  void pickTool(const std::string& name) const {
    game.play({"tap tool", "wait 0.2"});
    // Searched inside the palette, so that the same name elsewhere on the stage can't be hit. A
    // failed ASSERT leaves just this helper, not the test that called it.
    const rt::DisplayObject* tile = dynamic_cast<rt::Container*>(stage().find("palette"))->find(name);
    ASSERT_TRUE(tile) << name;
    tapAt(tile->bounds(nullptr).centre());
  }
  void pick(const std::string& list, const std::string& name) const {
    tapOnTop(list);
    auto* choices = dynamic_cast<rt::List*>(stage().find("choices"));
    ASSERT_TRUE(choices) << list;
    const rt::Value::List& names = choices->data().items();
    const auto index =
        static_cast<int>(std::find(names.begin(), names.end(), rt::Value(name)) - names.begin());
    // The list is scrolled and given time first, as the row has to be on screen for the tap. A
    // name that isn't in the list leaves index at names.size(), one past the last entry.
    choices->scrollToIndex(index);
    game.driver->wait(0.2);
    ASSERT_TRUE(choices->rowOf(index)) << name;
    tapAt(choices->rowOf(index)->bounds(nullptr).centre());
  }
  void type(const std::string& input, const std::string& text) const {
    game.play({"tap " + input, "key End"});
    // Clears the field from its end; a text of more than 30 characters would keep its beginning.
    for (int i = 0; i < 30; ++i) game.driver->step("key Backspace");
    game.driver->step("type " + text);
  }
  // What the window on top says; empty without one.
  std::string message() const {
    const auto* window = dynamic_cast<rt::Container*>(stage().find("infoPopup"));
    const auto* text = window ? dynamic_cast<rt::Label*>(window->find("message")) : nullptr;
    return text ? text->text() : "";
  }

  // Must come before game, which is built on its path and has to be gone before the folder is.
  rt::TestFolder folder;
  RunningGame game{folder.path()};
};

TEST_F(EditorScreen, AWholeLevelIsMadeAndGoesIntoTheSource) {
  // In the place of an old one.
  game.play({"tap Add"});
  for (const auto& [input, number] :
       {std::pair{"Episode:", "1"}, {"Level:", "2"}, {"Width:", "6"}, {"Height:", "6"}})
    type(input, number);
  game.play({"tap OK", "wait 0.2"});
  EXPECT_EQ(message(), "Level already existed!\nReplace it?");
  game.play({"tap info_OK", "wait 0.2", "tap Save"});
  EXPECT_EQ(message(), "No level selected.\nSelect a level first.");
  game.play({"tap info_OK", "tap search", "type 1_2", "wait 0.2", "key Enter"});
  tapAt(dynamic_cast<rt::List*>(stage().find("levels"))->rowOf(0)->bounds(nullptr).centre());
  ASSERT_TRUE(editor()->level());
  EXPECT_EQ(editor()->level()->id(), "1_2");

  // The belt leads from 4, 0 on to 5, 0, where none was laid, and no data describes an exit, hence
  // the complaint on saving.
  pickTool("Belt");
  const rt::Point from = cell(1, 0), to = cell(4, 0);
  game.driver->step(rt::join("swipe ", from.x, " ", from.y, " ", to.x, " ", to.y));
  EXPECT_EQ(editor()->board().getObject(4, 0, Layer::FLOOR)["data"].text(), "right");
  game.play({"tap Test"});
  EXPECT_EQ(message(), "Level Changed.\nSave or Discard First.");
  game.play({"tap info_OK", "tap Save", "wait 0.2"});
  EXPECT_EQ(message(), "Errors Found:\nConveyor missing data\n");
  game.play({"tap info_OK", "tap Discard"});
  pickTool("(Eraser)");
  pick("Layer", "0 layer");
  for (int x = 1; x <= 4; ++x) tapAt(cell(x, 0));
  pickTool("Sugar");
  pick("Data", "2");
  tapAt(cell(2, 3));
  game.play({"tap Save", "wait 0.2"});
  EXPECT_EQ(message(), "");

  game.play({"tap SC_One", "wait 0.2"});
  type("TIMES_TO_PLAY", "2");
  game.play({"tap OK"});
  // Waits up to 60 seconds of the game for the two rounds to finish and stops as soon as the
  // button is there.
  for (int i = 0; i < 60 && !stage().find("dynamic_button_0"); ++i) game.driver->wait(1);
  game.play({"wait 1", "tap dynamic_button_0", "wait 3"});
  ASSERT_TRUE(editor()) << "back from the computer's games";
  EXPECT_EQ(editor()->level()->id(), "1_2");
  EXPECT_EQ(editor()->level()->objects()["2_3"]["data"].integer(), 2);

  const rt::TestFolder desk;
  FileChooser::folder = desk.path();
  game.play({"tap Exp_Full", "wait 0.2", "tap chooseFile", "wait 1"});
  EXPECT_EQ(message().substr(0, 6), "SAVED!");
  levels::Source source("content/levels");
  for (const rt::Value& level : readLevelFile(desk / "LevelsConfig.json")) {
    const bool isMade = level["episode"].integer() == 1 && level["game"].integer() == 2;
    // The remade level must be the one difference; an export that altered another level would not
    // give NONE for it.
    EXPECT_EQ(source.take(level), isMade ? levels::Source::Change::CHANGED : levels::Source::Change::NONE);
  }
}

TEST_F(EditorScreen, WhoeverTriesALevelComesBack) {
  game.play({"tap Test", "wait 1", "tap generic_exit", "wait 2"});
  EXPECT_TRUE(editor()) << "not played at all";
  game.play({"tap Test", "wait 1", "tap _playButton", "wait 1"});
  EXPECT_FALSE(editor());
  EXPECT_EQ(stage().stageWidth(), 640) << "the game has its own size";
  game.awaitMove();
  game.play({"send failGame", "wait 3", "tap generic_exit", "wait 2"});
  ASSERT_TRUE(editor());
  EXPECT_EQ(editor()->level()->id(), "1_1");

  // The computer plays what was saved; the board comes back as it was.
  pickTool("Taffy");
  tapAt(cell(3, 3));
  // Unlike Test, this runs with unsaved changes. The taffy must come back on the board without
  // having got into the level.
  game.play({"tap AI_One", "wait 60"});
  ASSERT_TRUE(editor());
  EXPECT_TRUE(editor()->board().isDirty());
  EXPECT_EQ(editor()->board().getObject(3, 3)["type"].text(), "taffy");
  EXPECT_NE(editor()->level()->objects()["3_3"]["type"].text(), "taffy");
  game.engine->window->askToClose();
  EXPECT_EQ(message(), "Level Changed.\nSave or Discard First.") << "nor does it go with the window";
}

TEST_F(EditorScreen, AFormIsWrittenWholeOrNotAtAll) {
  // The same object is read until the end, as the form writes into it rather than replacing it.
  const LevelDef& level = *editor()->level();
  const int limit = level.limit;
  const auto form = [this] { return dynamic_cast<rt::Container*>(stage().find("editLevelPopup")); };
  const auto complaint = [&] {
    const auto* text = form() ? dynamic_cast<rt::Label*>(form()->find("complaint")) : nullptr;
    return text ? text->text() : "";
  };
  game.play({"tap Edit", "wait 0.3"});
  type("Limit:", "5000");
  game.play({"tap OK"});
  EXPECT_EQ(complaint(), "Invalid Data: nobody plays a level of so many moves");
  // A valid limit beside bad scores: if fields were written one by one, 12 could get into the
  // level before the scores fail.
  type("Limit:", "12");
  type("Scores:", "abc");
  game.play({"tap OK"});
  EXPECT_NE(complaint(), "");
  EXPECT_EQ(level.limit, limit) << "nothing was written";
  type("Scores:", "[1,2,3]");
  game.play({"tap addRow", "wait 0.2"});
  auto* choices = dynamic_cast<rt::List*>(stage().find("choices"));
  ASSERT_TRUE(choices);
  tapAt(choices->rowOf(5)->bounds(nullptr).centre());
  game.play({"tap OK", "wait 0.5"});
  EXPECT_FALSE(form());
  EXPECT_EQ(level.limit, 12);
  EXPECT_EQ(level.scores, (std::vector{1, 2, 3}));
  ASSERT_EQ(level.goals.size(), 3u);
  // The shares are scaled to a whole: the new goal's 100 out of 100 + 50 + 50 is 50 per cent.
  EXPECT_EQ(level.goals[2]["objective_percentage"].integer(), 50) << "100 beside 50 and 50";
  EXPECT_FALSE(EditorStatus::isExported);

  game.play({"tap Edit", "wait 0.3"});
  auto* records = dynamic_cast<rt::Container*>(form()->find("Data:"));
  ASSERT_TRUE(records);
  // The goals above have an addRow too, so this one is looked up within the data's own rows.
  tapAt(records->find("addRow")->bounds(nullptr).centre());
  game.driver->wait(0.2);
  tapAt(dynamic_cast<rt::List*>(stage().find("choices"))->rowOf(4)->bounds(nullptr).centre());
  tapAt(records->find("Snake")->bounds(nullptr).centre());
  type("spawn_turn", "5");
  tapOnTop("OK");
  tapOnTop("Sweet:blue");
  pick("Colour", "red");
  tapOnTop("OK");
  game.play({"wait 0.3", "tap OK", "wait 0.3"});
  EXPECT_FALSE(form());
  ASSERT_EQ(level.data.size(), 1u);
  EXPECT_EQ(level.data[0]["spawn_turn"].integer(), 5);
  EXPECT_EQ(level.forced_spawn_queue[0]["color"].text(), "red") << "what falls in first";

  game.play({"tap Spawners", "wait 0.3"});
  type("Title:", "rain");
  // The editor behind has a Save as well, so the button is looked up inside the window.
  tapAt(
      dynamic_cast<rt::Container*>(stage().find("editSpawnerPopup"))->find("Save")->bounds(nullptr).centre());
  game.play({"tap Close", "wait 0.3"});
  pick("Spawner", "rain");
  tapAt(cell(3, 6));
  EXPECT_EQ(editor()->board().getObject(3, 6, Layer::ENDS)["data"]["name"].text(), "rain");
  EXPECT_TRUE(level.spawners.has("rain"));
}

}  // namespace
}  // namespace match
