/*
 * Runs the game's real levels and small made-up ones through the editor's model: library, board,
 * tool pickers, checks and level files. The fixture reads the level texts of the source into the
 * shared ModelManager, and LevelLibrary works on those. From there levels go through the board,
 * are saved to files in a temporary folder, read back and offered to levels::Source, whose take()
 * answers whether a level is added, changed or the same. That answer is how the tests see that
 * nothing was lost on the way.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "config/ModelManager.h"
#include "configs/text/ConfigText.h"
#include "editor/LevelChecks.h"
#include "editor/LevelLibrary.h"
#include "editor/MapEditorController.h"
#include "editor/ToolPickers.h"
#include "levels/text/Source.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/level/stored/LevelFile.h"
#include "runtime/core/Json.h"
#include "support/TestFolder.h"

namespace match {
namespace {

namespace fs = std::filesystem;

// Relative, so the tests have to run from the folder that holds content.
const fs::path SOURCE = "content/levels";

// The game's own levels in memory, and the lists that the editor offers.
struct EditorTest : testing::Test {
  EditorTest() {
    for (ModelManager::Name config : {ModelManager::LEVEL_EDIT_TEMPLATE, ModelManager::GAME_BOARD_CONFIG}) {
      const fs::path file = "content/configs/" + std::string(config) + ".jsonc";
      models.getModel(config)->setObjects(configs::readConfig(file)["data"]);
    }
    // The legend is read once and the reader copied for each file, so what one file defines can't
    // leak into the next, while all share the legend. The legend itself turns up among the .txt
    // files and is passed over.
    levels::Reader common;
    common.read(linesOf(SOURCE / "legend.txt"));
    const levels::Offers offers(linesOf(SOURCE / "boosters.table"));
    rt::Value all = rt::Value::object();
    for (const fs::path& file : workshop::filesBelow(SOURCE, ".txt")) {
      if (file.filename() == "legend.txt") continue;
      levels::Reader reader = common;
      for (rt::Value& record : reader.read(linesOf(file))) {
        offers.addTo(record);
        const rt::Ref<LevelDef> level = LevelDictionary::read(record);
        all.set(level->id(), level);
        LevelLoader::setLoaded(level->episode, level->game);
      }
    }
    models.getModel(ModelManager::LEVEL_DICTIONARY)->setObjects(all);
  }
  // ModelManager and LevelLoader are shared by the whole process; without this the next test would
  // find levels that the last one had changed.
  ~EditorTest() override {
    for (ModelManager::Name config :
         {ModelManager::LEVEL_EDIT_TEMPLATE, ModelManager::GAME_BOARD_CONFIG, ModelManager::LEVEL_DICTIONARY})
      models.getModel(config)->clear();
    LevelLoader::reset();
  }
  static std::vector<workshop::Line> linesOf(const fs::path& file) {
    return workshop::linesOf(file, workshop::readFile(file));
  }

  ModelManager& models = ModelManager::instance();
  LevelLibrary library;
  rt::TestFolder folder;
};

TEST_F(EditorTest, ShippedLevelsGoThroughEditorExportAndSourceUnchanged) {
  const std::vector<rt::Ref<LevelDef>> all = library.levels();
  ASSERT_GE(all.size(), 90u);
  const auto board = rt::make<EditorBoard>();
  for (const rt::Ref<LevelDef>& level : all) {
    board->loadLevel(*level);
    board->setObject("sugar", 3, 3, "any", 1);
    board->undo();
    EXPECT_FALSE(board->isDirty()) << level->id();
    board->saveToLevel();
    // A new version is no change to the source: take() has to answer NONE all the same.
    level->version = LevelDef::createVersion();
  }
  for (bool isSplit : {false, true}) {
    const fs::path file = folder / (isSplit ? "split.json" : "whole.json");
    library.save(file, isSplit);
    levels::Source source(SOURCE);
    const std::vector<rt::Value> exported = readLevelFile(file);
    EXPECT_EQ(exported.size(), all.size());
    for (const rt::Value& level : exported)
      EXPECT_EQ(source.take(level), levels::Source::Change::NONE) << rt::writeJson(level["title"]);
    // And when somebody writes them for the first time.
    fs::create_directory(folder / "empty");
    for (const char* shared : {"legend.txt", "boosters.table"})
      fs::copy_file(SOURCE / shared, fs::path(folder / "empty") / shared, fs::copy_options::skip_existing);
    // take() works in memory: the second round opens the same folder and still gets ADDED for
    // every level.
    levels::Source empty(folder / "empty");
    for (const rt::Value& level : exported) EXPECT_EQ(empty.take(level), levels::Source::Change::ADDED);
    for (const rt::Value& level : exported) EXPECT_EQ(empty.take(level), levels::Source::Change::NONE);
  }
}

// Each kind that can stand on a board can be painted, and the level's text has words for it.
TEST_F(EditorTest, ThereIsAToolForEveryPiece) {
  const rt::Value& tools = models.data(ModelManager::LEVEL_EDIT_TEMPLATE)["object_list"];
  // Kind 0 is left out, and so are LINE_BREAKER and the kinds numbered after it.
  for (int i = 1; i < static_cast<int>(GameObjectType::LINE_BREAKER); ++i)
    EXPECT_TRUE(tools.has(toText(static_cast<GameObjectType>(i)))) << toText(static_cast<GameObjectType>(i));

  RandomUtil random(1);
  const auto board = rt::make<EditorBoard>();
  ToolPickers pickers(models.data(ModelManager::LEVEL_EDIT_TEMPLATE));
  levels::Source source(SOURCE);
  EXPECT_EQ(pickers.tools().front().value.text(), MapEditType::REMOVE);
  for (const ToolPickers::Item& tool : pickers.tools()) {
    pickers.selectTool(tool.value.text());
    // The last of everything.
    for (size_t i = 0; i < pickers.pickers().size(); ++i) {
      const ToolPickers::Picker picker = pickers.pickers()[i];
      if (picker.isTicked)
        pickers.tick(picker.name, 1, true);
      else if (picker.name != "Layer")
        pickers.select(picker.name, picker.items.size() - 1);
    }
    LevelDef& level = library.add({6, 15}, 10, 10, random);
    level.title = tool.label;
    board->loadLevel(level);
    const ToolPickers::Brush& brush = pickers.brush();
    const GameObjectType kind = gameObjectType(brush.type);
    // Pieces that can stand by themselves may also wait in the forced spawn queue. A fresh set of
    // pickers must give back the same colour and data from what was stored, or opening such an
    // entry would alter it.
    if (getLayerIdFromType(kind) == Layer::PIECES && !isAmong(kind, FIELD) && !isAmong(kind, MODIFIER)) {
      ToolPickers opened(models.data(ModelManager::LEVEL_EDIT_TEMPLATE));
      opened.load(rt::Value::object({{"type", brush.type}, {"color", brush.color}, {"data", brush.data}}));
      EXPECT_EQ(opened.brush().color, brush.color) << brush.type << " in the forced spawn queue";
      EXPECT_EQ(opened.brush().data, brush.data) << brush.type << " in the forced spawn queue";
    }
    const bool isWrapped = brush.type == "gate" || brush.type == "button";
    board->setObject(brush.type, 0, 5, brush.color,
                     isWrapped ? rt::Value::object({{"master", true}, {"data", brush.data}}) : brush.data,
                     brush.layer);
    EXPECT_TRUE(board->isDirty() || brush.type == "match_object") << brush.type;
    board->saveToLevel();
    const fs::path file = folder / "one.json";
    LevelLibrary::saveThis(file, level);
    const rt::Value exported = readLevelFile(file).front();
    // Numbered by its place in the file, not by 6_15.
    EXPECT_EQ(exported["numericId"].integer(), 1);
    // The first take may change the source's level 6_15. The second must find nothing to change,
    // which shows that the text written for the piece reads back the same.
    EXPECT_NO_THROW(source.take(exported)) << brush.type;
    EXPECT_EQ(source.take(exported), levels::Source::Change::NONE) << brush.type;
  }
}

TEST_F(EditorTest, TellsWhatCannotWork) {
  const char* goal = R"("goals":[{"type":"break","object_type":"match_object","value":9}])";
  // Fields are JSON members without the braces, and the report is what follows the heading. The
  // belt at 0_0 runs right into 1_0, which has no belt, so it needs an entry in data; two belts
  // that face each other form a ring and need none. Shares of 0.5 and 0.6 make 1.1 and are too
  // large together, but pass when one waits for goal 50. The 2x2 popsicle at 0_1 reaches down to
  // 1_0 and the one cover there is enough, while the 1x1 at 2_1 has none.
  const struct {
    const char *name, *fields, *report;
  } cases[] = {
      {"nothing", R"()", ""},
      {"an open belt", R"("layers":{"0":{"0_0":{"type":"conveyor_belt","data":"right"}}})",
       "Conveyor missing data\n"},
      {"an open belt with an exit",
       R"("layers":{"0":{"0_0":{"type":"conveyor_belt","data":"right"}}},"data":[{"type":"conveyor_belt"}])",
       ""},
      {"an exit of another belt",
       R"("layers":{"0":{"1_0":{"type":"conveyor_belt","data":"right"}}},"data":[{"type":"conveyor_belt"}])",
       "Conveyor missing data\n"},
      {"a ring of two",
       R"("layers":{"0":{"0_0":{"type":"conveyor_belt","data":"right"},"1_0":{"type":"conveyor_belt","data":"left"}}})",
       ""},
      {"fruit that never comes",
       R"("data":[{"type":"drop_down","collectible_on_board":0,"collectible_spawn_interval":"0","spawn_after_collect":0}])",
       "Invalid Dropdown Data\n"},
      {"fruit without a rule", R"("goals":[{"type":"collect","id":"apple","value":1}])",
       "Missing Dropdown Data\n"},
      {"no room for a booster",
       R"("pregame_boosters":["rainbow"],"layers":{"2":{"0_0":{"type":"match_object"}}})",
       "Pregame Booster can't be placed\n"},
      {"two ways into one portal",
       R"("layers":{"5":{"0_0":{"type":"portal_inlet","data":1},"1_0":{"type":"portal_inlet","data":1},"2_0":{"type":"portal_outlet","data":1}}})",
       "Invalid Portal Setup\n"},
      {"shares by goal",
       R"("spawn_table":[{"type":"sugar","percent":0.5,"goal":50},{"type":"sugar","percent":0.6}])", ""},
      {"too large shares", R"("spawn_table":[{"type":"sugar","percent":0.5},{"type":"sugar","percent":0.6}])",
       "Spawn table: sum larger than 100% for 0 goal percent!\n"},
      {"a spawner with nothing left",
       R"("max_spawn_number":{"sugar":3},"spawners":{"A":{"name":"A","spawn_table":[{"type":"sugar","percent":1}]}})",
       "Custom spawn table conflict with max spawn number for goal percent at 0!\n"},
      {"colours of two minds",
       R"("color_table_conditions":[{"type":"moves","table_id":"1","amount":5},{"type":"objectives","table_id":"1","percentage":5}])",
       "Color table have multiple objective type! some sets will never be used!\n"},
      {"what the workshop refuses", R"("scores":[3,2,1])", "This level needs three rising scores\n"},
      {"a goal that nobody has to reach", R"("goals":[{"type":"break","object_type":"sugar","value":9}])",
       "The board has no sugar for its goal\n"},
      {"a popsicle in the open",
       R"("layers":{"0":{"0_1":{"type":"popsicle","data":"2x2"},"2_1":{"type":"popsicle","data":"1x1"}},"1":{"1_0":{"type":"popsicle_cover"}}})",
       "Corn is completely uncovered at: (2, 1)"},
  };
  for (const auto& c : cases) {
    rt::Value record = rt::parseJson(rt::join(
        R"({"episode":1,"game":1,"width":3,"height":2,"limit":9,"scores":[1,2,3],"color_table":[{"id":"0","red":1,"blue":1}],)",
        goal, "}"));
    record.set("layers", rt::parseJson(R"({"2":{"0_0":{"type":"empty"}}})"));
    // A field replaces the whole member of the same name: a case with its own layers loses the
    // base layer 2, and one with goals loses the default goal.
    for (const auto& [key, value] : rt::parseJson(rt::join("{", c.fields, "}")).members())
      record.set(key, value);
    const rt::Ref<LevelDef> level = LevelDictionary::read(record);
    const std::string report = LevelChecks::check(*level, level->layers);
    EXPECT_EQ(report, *c.report ? std::string("Errors Found:\n") + c.report : "") << c.name;
  }
  for (const rt::Ref<LevelDef>& level : library.levels())
    EXPECT_EQ(LevelChecks::check(*level, level->layers), "") << level->id();
}

TEST_F(EditorTest, LevelsComeAndGo) {
  RandomUtil random(1);
  while (library.highestEpisode() > 2) library.remove(*library.levels().back());
  EXPECT_EQ(library.next().id(), "3_1") << "the last episode is full";
  EXPECT_EQ(library.refusal({1, 15}), "");
  EXPECT_EQ(library.refusal({1, 16}), "Episode 1 has 15 levels.");
  EXPECT_NE(LevelLibrary::refusal(11, 9), "");
  LevelDef& level = library.add(library.next(), 7, 8, random);
  // Two full episodes of 15 come before it: 30 + 1.
  EXPECT_EQ(level.numericId, 31);
  EXPECT_EQ(level.colorTable.table.front().weights[MatchColor::ORANGE], 0.8);
  EXPECT_EQ(LevelChecks::check(level, level.layers), "");
  library.rename(level, {3, 2});
  EXPECT_FALSE(library.find("3_1"));
  level.notes = "mine";
  EXPECT_EQ(library.clone(level).notes, "mine");
  EXPECT_EQ(library.levels().back()->id(), "3_3");
  library.remove(level);
  // The 30 that were left and the clone.
  EXPECT_EQ(library.levels().size(), 31u);
}

TEST_F(EditorTest, FilesAreTakenWholeOrNotAtAll) {
  // The stream is a temporary and closes at the end of its statement, so the file is complete
  // before its path is returned.
  const auto write = [&](const std::string& text) {
    std::ofstream(folder / "levels.json") << text;
    return fs::path(folder / "levels.json");
  };
  const std::string sound =
      R"({"episode":1,"game":1,"title":"New","width":2,"height":1,"limit":5,"layers":{"2":{"0_0":{"type":"sugar","repeat":2}}}})";
  // The complaint is compared with the beginning of the message. In the case of the large board a
  // good level stands before the bad one and must not be taken either.
  const struct {
    const char* name;
    std::string text, complaint;
  } cases[] = {
      {"broken", "{\"data\": [", "levels.json:1:"},
      {"foreign", R"({"name": "something else"})", "levels.json: there are no levels in it"},
      {"empty", R"({"data": {"level": []}})", "levels.json: there are no levels in it"},
      {"too large",
       R"({"data":{"level":[)" + sound + R"(,{"episode":1,"game":2,"width":11,"height":9,"layers":{}}]}})",
       "levels.json: level 1_2: a board has"},
      {"from another game",
       R"({"data":{"level":[{"episode":1,"game":2,"width":9,"height":9,"layers":{"2":{"0_0":{"type":"dragon"}}}}]}})",
       "levels.json: level 1_2: there is no \"dragon\" on boards"},
  };
  const size_t count = library.levels().size();
  for (const auto& c : cases) {
    try {
      library.load(write(c.text), false);
      ADD_FAILURE() << "taken: " << c.name;
    } catch (const std::runtime_error& error) {
      EXPECT_EQ(std::string(error.what()).substr(0, c.complaint.size()), c.complaint) << c.name;
    }
    // With false, load() puts the file's levels in place of the whole library, so a file taken by
    // half would change the count.
    EXPECT_EQ(library.levels().size(), count) << c.name;
  }
  write(R"({"data":{"level":[)" + sound + "]}}");
  // With true the file is merged in, and its 1_1 replaces the level of that place. The text names
  // 0_0 alone, but repeat 2 spreads the sugar to 1_0.
  library.load(folder / "levels.json", true);
  EXPECT_EQ(library.levels().size(), count);
  EXPECT_EQ(library.find("1_1")->objects()["1_0"]["type"].text(), "sugar");
  library.load(folder / "levels.json", false);
  EXPECT_EQ(library.levels().size(), 1u);
  // levels.json is a file, so nothing can be created below it.
  EXPECT_THROW(library.save(folder / "levels.json/nowhere.json"), std::runtime_error);
}

}  // namespace
}  // namespace match
