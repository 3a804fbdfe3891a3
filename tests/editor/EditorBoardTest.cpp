/*
 * Checks the editor's board by itself and then through a controller that a simulated finger
 * drives. loadLevel() fills the board, setObject() and undo() change it, and the level follows
 * with saveToLevel(). Tests of the board compare whole layers as short strings from draw(), such
 * as "ll./ll./...", with a slash between rows. Tests of the controller set editingType and
 * editingData, send a stroke of touches and look at the board afterwards.
 */
#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "editor/MapEditorController.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Stage.h"

namespace match {
namespace {

// Every cell gets an object of its own on layer 2, which is where Layer::PIECES reads; the other
// layers are left out altogether. Keys come from LevelDef::cellKey(), as "1_0" for x 1 and y 0.
rt::Ref<LevelDef> plainLevel(int width, int height) {
  const auto level = rt::make<LevelDef>();
  level->width = width;
  level->height = height;
  rt::Value pieces = rt::Value::object();
  for (int x = 0; x < width; ++x) {
    for (int y = 0; y < height; ++y)
      pieces.set(LevelDef::cellKey(x, y), rt::parseJson(R"({"type":"match_object"})"));
  }
  level->layers = rt::Value::object({{"2", pieces}});
  return level;
}

// The kinds on one layer, top row first, by their first letters; "." is a plain piece, "-" is nothing.
std::string draw(const EditorBoard& board, Layer layer = Layer::PIECES) {
  std::string text;
  for (int y = board.height() - 1; y >= 0; --y) {
    for (int x = 0; x < board.width(); ++x) {
      const std::string& type = board.getObject(x, y, layer)["type"].text();
      text += type.empty() ? '-' : type == "match_object" ? '.' : type[0];
    }
    text += y > 0 ? "/" : "";
  }
  return text;
}

// The data is JSON text, parsed just before the edit. The layer given here matters to the eraser;
// glass and popsicles find their own layer by type, although their rows leave it at PIECES.
struct Edit {
  const char* type;
  int x, y;
  const char* data = "null";
  const char* color = "any";
  Layer layer = Layer::PIECES;
};

TEST(EditorBoard, EditsKeepToWhatABoardCanHold) {
  const char* cake = R"({"master":true,"spawnType":"match_object"})";
  const char* gate = R"({"master":true,"data":{"min":1,"max":3}})";
  // A large piece is placed by its top left cell: the cake at 0, 2 also fills 1, 2 and 0, 1 and 1,
  // 1. Painting over one of these takes the whole cake away, so sugar at 1, 1 leaves three holes.
  // The cake at 2, 1 would need a column 3 and the one at 0, 0 a row -1, so neither changes the
  // board. Of two popsicles that overlap the later one stays, stored in its first cell alone,
  // hence a single p.
  const struct {
    const char* name;
    std::vector<Edit> edits;
    Layer layer;
    const char* board;
  } cases[] = {
      {"a cake covers four cells", {{"lava_cake", 0, 2, cake}}, Layer::PIECES, "ll./ll./..."},
      {"and goes as a whole",
       {{"lava_cake", 0, 2, cake}, {"sugar", 1, 1, "2"}},
       Layer::PIECES,
       "--./-s./..."},
      {"one that doesn't fit isn't placed",
       {{"sugar", 2, 1}, {"lava_cake", 2, 1, cake}, {"lava_cake", 0, 0, cake}},
       Layer::PIECES,
       ".../..s/..."},
      {"a gate is as wide as it says", {{"gate", 0, 1, gate}}, Layer::PIECES, ".../ggg/..."},
      {"no glass on steel", {{"steel", 0, 0}, {"glass", 0, 0, "1"}}, Layer::GLASS, "---/---/---"},
      {"but steel under glass", {{"glass", 0, 0, "1"}, {"steel", 0, 0}}, Layer::GLASS, "---/---/g--"},
      {"one layer is erased",
       {{"glass", 0, 0, "1"}, {"removeObjects", 0, 0, "null", "any", Layer::GLASS}},
       Layer::PIECES,
       ".../.../..."},
      {"popsicles don't overlap",
       {{"popsicle", 0, 2, "\"2x2\""}, {"popsicle", 1, 1, "\"2x1\""}},
       Layer::FLOOR,
       "---/-p-/---"},
      {"nothing lies outside",
       {{"sugar", 3, 0}, {"sugar", 0, -1}, {"", 0, 0}, {"unheard of", 0, 0}},
       Layer::PIECES,
       ".../.../..."},
  };
  for (const auto& c : cases) {
    const auto board = rt::make<EditorBoard>();
    const rt::Ref<LevelDef> level = plainLevel(3, 3);
    board->loadLevel(*level);
    for (const Edit& edit : c.edits)
      board->setObject(edit.type, edit.x, edit.y, edit.color, rt::parseJson(edit.data), edit.layer);
    EXPECT_EQ(draw(*board, c.layer), c.board) << c.name;
  }
}

TEST(EditorBoard, PiecesWearWhatSuitsThem) {
  const auto board = rt::make<EditorBoard>();
  const rt::Ref<LevelDef> level = plainLevel(3, 1);
  board->loadLevel(*level);
  std::string refused;
  board->refused = [&](const std::string& why) { refused += why; };
  board->setObject("match_object", 0, 0, "red");
  board->setObject("cage", 0, 0, "any", 2);
  board->setObject(MapEditType::NO_REPLACE, 0, 0);
  // Setting the same mark twice must neither add up to 4 nor switch it off: specifiers stays at 2.
  board->setObject(MapEditType::NO_REPLACE, 0, 0);
  EXPECT_EQ(rt::writeJson(board->getObject(0, 0)),
            R"({"type":"match_object","color":"red","modifierType":"cage","modifierData":2,"specifiers":2})");
  board->setObject(MapEditType::REMOVE_MODIFIERS, 0, 0);
  board->setObject(MapEditType::REMOVE_SPECIFIERS, 0, 0);
  EXPECT_EQ(rt::writeJson(board->getObject(0, 0)), R"({"type":"match_object","color":"red"})");

  board->setObject("pebble", 1, 0);
  board->setObject("bubble", 1, 0);
  board->setObject("candy_corn", 2, 0, "any-any-any");
  board->setObject("bubble", 2, 0);
  board->setObject(MapEditType::NO_SHUFFLE, 2, 0);
  // The pebble says why it takes no bubble. The candy corn turns away the bubble and NO_SHUFFLE
  // without a word, since any text from it would have been appended here.
  EXPECT_EQ(refused, "Can't put modifier on pebble.");
  EXPECT_EQ(rt::writeJson(board->getObject(2, 0)), R"({"type":"candy_corn"})");
}

TEST(EditorBoard, IsUnsavedWhileItDiffersFromTheLevel) {
  const auto board = rt::make<EditorBoard>();
  const rt::Ref<LevelDef> level = plainLevel(3, 1);
  board->loadLevel(*level);
  // The numbers 1 to 11 make each edit differ from what the cell held before. Ten undos take back
  // numbers 11 to 2, so the first sugar in cell 0 is left.
  for (int i = 0; i < 11; ++i) board->setObject("sugar", i % 3, 0, "any", i + 1);
  EXPECT_TRUE(board->isDirty());
  for (int i = 0; i < 10; ++i) {
    EXPECT_TRUE(board->undoEnabled());
    board->undo();
  }
  EXPECT_FALSE(board->undoEnabled()) << "only the last ten edits are kept";
  EXPECT_EQ(draw(*board), "s..");
  EXPECT_TRUE(board->isDirty()) << "undone, but still not what the level says";
  board->restart();
  EXPECT_FALSE(board->isDirty());
  EXPECT_EQ(draw(*board), "...");
  board->setObject("taffy", 1, 0);
  board->saveToLevel();
  EXPECT_EQ(level->objects()["1_0"]["type"].text(), "taffy");
  board->undo();
  EXPECT_TRUE(board->isDirty());
  EXPECT_EQ(level->objects()["1_0"]["type"].text(), "taffy") << "an edit reached the level unsaved";
}

// A finger on the board, in the middles of cells; each way is one stroke.
struct Finger {
  Finger() {
    stage.resize(640, 960);
    stage.addChild(container);
    container->addChild(rt::make<rt::Quad>(GameConfig::BLOCK_SIZE * 5.0, GameConfig::BLOCK_SIZE * 5.0));
    controller->board().loadLevel(*level);
  }
  // The list must hold at least one cell, as the stroke ends at its last; a single cell makes a
  // tap without any move.
  void draw(const std::vector<std::pair<int, int>>& cells) {
    for (size_t i = 0; i < cells.size(); ++i)
      touch(i == 0 ? rt::TouchPhase::began : rt::TouchPhase::moved, cells[i]);
    touch(rt::TouchPhase::ended, cells.back());
  }
  void touch(rt::TouchPhase phase, std::pair<int, int> cell) {
    constexpr double SIZE = GameConfig::BLOCK_SIZE;
    // Stage y grows downwards, cell y upwards: with a height of 5 the middle of cell row 0 lies
    // 4.5 blocks down.
    stage.touch(phase, {(cell.first + 0.5) * SIZE, (level->height - cell.second - 0.5) * SIZE});
  }
  std::string belt(int x, int y) const {
    return controller->board().getObject(x, y, Layer::FLOOR)["data"].text();
  }

  // The order matters: the stage is built on the clock and the controller on the container, and
  // members are made in the order they are declared.
  rt::Clock clock;
  rt::Stage stage{clock};
  rt::Ref<rt::Container> container = rt::make<rt::Container>();
  rt::Ref<LevelDef> level = plainLevel(5, 5);
  rt::Ref<MapEditorController> controller = rt::make<MapEditorController>(*container);
};

TEST(MapEditorController, BeltsTurnWithTheFinger) {
  // A corner names the way in and the way out, the vertical one first whichever came first: in the
  // ring 2, 1 is entered rightwards and left upwards (up-right), 1, 1 is entered downwards and
  // left rightwards (down-right). Closing the ring ends the stroke, so 1, 0 gets nothing, and a
  // step over a skipped cell lays no belt where it lands.
  const struct {
    const char* name;
    std::vector<std::pair<int, int>> way;
    std::vector<std::tuple<int, int, const char*>> belts;
  } cases[] = {
      {"a corner",
       {{1, 1}, {2, 1}, {3, 1}, {3, 2}},
       {{1, 1, "right"}, {2, 1, "right"}, {3, 1, "up-right"}, {3, 2, "up"}}},
      {"a ring, and nothing after it",
       {{1, 1}, {2, 1}, {2, 2}, {1, 2}, {1, 1}, {1, 0}, {0, 0}},
       {{1, 1, "down-right"}, {2, 1, "up-right"}, {2, 2, "up-left"}, {1, 2, "down-left"}, {1, 0, ""}}},
      {"a jump begins anew", {{1, 1}, {2, 1}, {4, 1}}, {{1, 1, "right"}, {2, 1, "right"}, {4, 1, ""}}},
      {"there and back is no ring",
       {{1, 1}, {2, 1}, {1, 1}, {2, 1}, {3, 1}},
       {{1, 1, "right"}, {3, 1, "right"}}},
  };
  for (const auto& c : cases) {
    Finger finger;
    finger.controller->editingType = "conveyor_belt";
    finger.controller->editingData = "left";
    finger.draw(c.way);
    for (const auto& [x, y, belt] : c.belts)
      EXPECT_EQ(finger.belt(x, y), belt) << c.name << ": " << x << "_" << y;
  }
  Finger finger;
  finger.controller->editingType = "conveyor_belt";
  finger.controller->editingData = "left";
  finger.draw({{3, 3}});
  EXPECT_EQ(finger.belt(3, 3), "left") << "a tap takes the direction that was chosen";
}

TEST(MapEditorController, PaintsWhatWasChosen) {
  Finger finger;
  finger.controller->editingType = "sugar";
  finger.controller->editingData = 2;
  finger.draw({{0, 4}, {1, 4}, {4, 1}});
  // The finger jumps from 1, 4 to 4, 1, and the cells between, 2, 3 and 3, 2, are painted too.
  EXPECT_EQ(draw(finger.controller->board()), "ss.../..s../...s./....s/.....") << "none is left out";
  finger.draw({{0, 0}});
  finger.controller->editingType = "gate";
  finger.controller->editingData = rt::parseJson(R"({"min":1,"max":2})");
  finger.draw({{3, 0}});
  EXPECT_EQ(rt::writeJson(finger.controller->board().getObject(3, 0)["data"]),
            R"({"master":true,"data":{"min":1,"max":2}})");
  finger.controller->editingType = "cuttingboard";
  finger.controller->editingData = rt::Value::list();
  finger.draw({{0, 0}});
  EXPECT_TRUE(finger.controller->board().getObject(0, 0, Layer::OVER).isNone()) << "a wall without sides";
}

}  // namespace
}  // namespace match
