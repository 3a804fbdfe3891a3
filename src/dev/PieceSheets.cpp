/*
 * Lays out the kinds of pieces on boards and takes two pictures of each board, one from the game's
 * view and one from the editor's. For each kind, write asks stagesOf for the stages and arrange
 * for their cells, and gathers kinds until the board is full. Then show turns them into one level,
 * loads it into the single board that all sheets share, and adds labels and hits. Stages need
 * their cells before put, hit or addLabel can use them. Rows count upwards, so row CELLS - 1 is at
 * the top and layouts grow towards 0.
 */
#include "dev/PieceSheets.h"

#include <algorithm>
#include <cstdio>

#include "assets/Fonts.h"
#include "editor/EditorGameView.h"
#include "model/level/TextureName.h"
#include "model/pieces/CaterpillarObject.h"
#include "runtime/core/Json.h"
#include "runtime/engine/Driver.h"
#include "runtime/text/TextField.h"
#include "view/AnimationManager.h"
#include "view/LevelBackground.h"
#include "view/effect/GameEffectManager.h"
#include "view/sprites/GoalPicture.h"

namespace match {
namespace {

using Kind = GameObjectType;

// A board as large as any level's. Its first columns are holes, for the name and the goal.
constexpr int CELLS = 10, FIRST = 3;

constexpr const char* COMPASS = R"(["N","NE","E","SE","S","SW","W","NW"])";
constexpr const char* COMPASS_OR_CHANCE = R"(["N","NE","E","SE","S","SW","W","NW","Random"])";
// The delimiter "json" is needed because names such as "up-left (CW)" contain a bracket followed
// by a quote, which would end a plain raw string.
constexpr const char* BELTS =
    R"json(["up","right","down","left","up-left","up-right","down-left","down-right",
        "up-left (CW)","up-right (CW)","down-left (CW)","down-right (CW)"])json";
constexpr const char* SIDES = R"([["top"],["right"],["bottom"],["left"],["top","right","bottom","left"]])";

// What tells a kind's stages apart, besides its colours: the data that a level can give it, and how many hits
// it shows. A kind without a row has one stage.
constexpr struct {
  Kind kind;
  // A JSON list with at least one entry, since stagesOf takes its front and its back. A null entry
  // means that the record gets no data.
  const char* data = "[null]";
  // Adds a stage for each number from 1 up to this one, all with the last entry of the data.
  int hits = 0;
  // For kinds outside COLORED that should still be shown in each colour.
  bool isColored = false;
} STAGES[] = {
    {Kind::CANDLE, "[12,5,1]"},
    {Kind::COOKIE_BOX, "[12,5,1]"},
    {Kind::CHEESECAKE, COMPASS_OR_CHANCE},
    {Kind::CALAVERAS, "[null]", 2, true},
    {Kind::CANDY_CORN, "[null]", 2},
    {Kind::PESO, R"([{"status":0},{"status":1},{"status":2}])"},
    {Kind::CHOCOLATE, "[6,5,4,3,2,1]"},
    {Kind::CHOCOLATE_CHIP, "[3,2,1]"},
    {Kind::SUGAR, "[5,4,3,2,1]"},
    {Kind::ROCK_CANDY, "[1,2]"},
    {Kind::FALLING_ROCK_CANDY, "[1,2]"},
    {Kind::COLOR_PIE, "[null]", 5},
    {Kind::COLOR_PIE_5, "[null]", 4},
    {Kind::COLOR_MINI_BOMB, "[null]", 0, true},
    {Kind::DIRECTION_BREAKER_BOMB, COMPASS, 2},
    {Kind::PEBBLE, R"([{"min":2,"max":5}])"},
    {Kind::PINWHEEL, "[3,4,5,6]", 2},
    {Kind::CATERPILLAR, "[null]", 3},
    {Kind::SODA, COMPASS, 2},
    {Kind::KEY, "[1,2,3,4,5,6,7,8,9]"},
    {Kind::BUTTON, R"([{"master":true,"data":"1"}])", 8},
    {Kind::BROWNIE_PLATE, R"(["master"])", 7},
    {Kind::LAVA_CAKE, R"([{"master":true}])", 7},
    {Kind::GATE, R"([{"master":true,"data":{"min":1,"max":2}},{"master":true,"data":{"min":2,"max":3}},
                     {"master":true,"data":{"min":3,"max":4}},{"master":true,"data":{"min":9,"max":7}}])"},
    {Kind::CONVEYOR_BELT, BELTS},
    {Kind::POPSICLE, R"(["1x1","1x2","2x1","2x2"])"},
    {Kind::BUTTER, "[3,2,1]"},
    {Kind::OBJECT_SPINNER, R"([null,"counter_clockwise"])"},
    {Kind::PIECE_SWAPPER, "[0,1,2,3,4,5,6]"},
    {Kind::POPSICLE_COVER, "[3,2,1]"},
    {Kind::CUTTINGBOARD, SIDES},
    {Kind::COLORWALL, SIDES, 0, true},
    {Kind::PORTAL_INLET, "[1,2]"},
    {Kind::PORTAL_OUTLET, "[1,2]"},
    {Kind::SPAWNER, R"([null,"no_drop_down",{"name":"A"}])"},
    {Kind::GLASS, "[2,1]"},
    {Kind::TILE_SPECIFIER, R"([["no_replace"],["no_replace","no_snake_egg","no_caterpillar","no_shuffle"]])"},
    {Kind::CAGE, "[2,1]"},
    {Kind::SNAKE_EGG, "[null]", 0, true},
};

// In cells, as the level's data say.
std::pair<int, int> sizeOf(Kind kind, const rt::Value& data) {
  // A gate is as wide as its "max". The widest in the table has 7 cells, which is just what CELLS
  // - FIRST leaves for stages.
  if (kind == Kind::GATE) return {data["data"]["max"].integer(), 1};
  // Reads the digits at both ends of a text like "2x1": 2 wide, 1 high. Each side has to be a
  // single digit.
  if (kind == Kind::POPSICLE) return {data.text()[0] - '0', data.text()[2] - '0'};
  if (kind == Kind::OBJECT_SPINNER) return {2, 2};
  return {getFieldObjectWidth(kind), getFieldObjectHeight(kind)};
}

void putCell(LevelDef& level, Layer layer, int x, int y, const rt::Value& record) {
  const std::string name = std::to_string(static_cast<int>(layer));
  // Layers are keyed by their enum number as text, and one is created when its first cell is put.
  if (!level.layers[name]) level.layers.set(name, rt::Value::object());
  rt::Value cells = level.layers[name];
  cells.set(LevelDef::cellKey(x, y), record);
  // Stored back under its name, so that the change doesn't depend on operator[] having given the
  // stored map itself.
  level.layers.set(name, cells);
}

// One for each fruit, so that there is one of each.
rt::Value fruitGoals() {
  rt::Value goals = rt::Value::list();
  for (const char* fruit : {"apple", "banana", "cherry", "lemon", "pear", "strawberry"}) {
    goals.push(rt::Value::object(
        {{"type", "collect"}, {"object_type", "drop_down_collectible"}, {"id", fruit}, {"value", 1}}));
  }
  return goals;
}

}  // namespace

const std::vector<std::string> PieceSheets::SCENES = {"common", "game", "particle", "background_0"};

// The board is built from _random, _config, _game and _view, and the view from _services. Members
// are initialised in the order of their declaration in the header, so those must stay declared
// before _board.
PieceSheets::PieceSheets(Singleton& singleton)
    : _singleton(singleton),
      _services(rt::make<ViewServices>(singleton.engine(), singleton.bus(), singleton.assets())),
      _view(rt::make<GameView>(*_services, rt::make<rt::Container>())),
      _board(rt::make<Board>(
          BoardSurroundings{singleton.bus(), *_view, _random, _config, singleton.sessionFlags(), _game})) {
  _services->animationManager->init();
  _services->gameEffectManager->init();
  rt::Stage& stage = *singleton.engine().stage;
  // Added first, so it lies behind the board and the labels. Without a picture the sheets simply
  // have no background.
  if (const rt::Ref<rt::Texture> picture = LevelBackground::getBG(*_services, nullptr)) {
    const auto background = rt::make<rt::Image>(picture);
    LevelBackground::fit(*background, stage.stageWidth(), stage.stageHeight());
    stage.addChild(background);
  }
  // The ten cells span the width of the stage. Labels get the same scale as the view, which keeps
  // each one level with its row.
  const double scale = stage.stageWidth() / (CELLS * GameSprite::CELL);
  for (const rt::Ref<rt::Container>& part : {rt::Ref(&_view->container()), _labels}) {
    part->setScale(scale);
    stage.addChild(part);
  }
}

// Users go before what they use: the board draws on the view, and the view on the services.
void PieceSheets::onDispose() {
  _board->dispose();
  _view->container().removeFromParent(true);
  _view->dispose();
  _labels->removeFromParent(true);
  _services->dispose();
  rt::Object::onDispose();
}

// The order is: colours, then the remaining data, then hits, and at last everything again with a
// piece. Without colours, data [3,4,5,6] with 2 hits gives six stages: one for each entry, then 6
// with one hit and 6 with two.
std::vector<PieceSheets::Stage> PieceSheets::stagesOf(Kind kind) {
  const auto* row = std::find_if(std::begin(STAGES), std::end(STAGES),
                                 [kind](const auto& each) { return each.kind == kind; });
  const bool hasRow = row != std::end(STAGES);
  const rt::Value data = rt::parseJson(hasRow ? row->data : "[null]");
  const bool isColored = isAmong(kind, COLORED) || (hasRow && row->isColored);

  std::vector<Stage> stages;
  auto add = [&](const rt::Value& given, MatchColor color, int hits) {
    const auto [width, height] = sizeOf(kind, given);
    // A modifier is written as part of a piece, so its stages have one from the start.
    stages.push_back({kind, color, given, hits, isAmong(kind, MODIFIER), width, height});
  };
  const MatchColor usual = isColored ? MatchColor::RED : MatchColor::ANY;
  const rt::Value& first = data.items().front();
  // It gets its colour later.
  if (kind == Kind::COLOR_MINI_BOMB) add(first, MatchColor::ANY, 0);
  if (isColored) {
    for (MatchColor color : MATCH_COLORS) add(first, color, 0);
  }
  // The first entry of a coloured kind has been shown in each colour already. It is told apart by
  // its address, not its value, so an equal entry further on would still be shown.
  for (const rt::Value& given : data.items()) {
    if (!isColored || &given != &first) add(given, usual, 0);
  }
  for (int hits = 1; hasRow && hits <= row->hits; ++hits) add(data.items().back(), usual, hits);
  // Five copies beside the usual single stage make six, as many as fruitGoals has fruits.
  if (kind == Kind::DROP_DOWN_COLLECTIBLE) stages.insert(stages.end(), 5, stages.front());
  if (traits(kind).layer == Layer::PIECES) return stages;
  // A copy to loop over, because push_back on the list being walked would invalidate the loop.
  const std::vector<Stage> bare = stages;
  for (Stage stage : bare) {
    stage.hasPiece = true;
    stages.push_back(stage);
  }
  return stages;
}

// Fills rows from the left, starting at column FIRST. Ten stages of one cell from row 9 put seven
// into row 9 and three into row 8, and the result is 7. A result of -1 means that row 0 is just
// used up. Cells are simply overwritten, so the same stages can be arranged again from another
// row. No stage may be wider than CELLS - FIRST.
int PieceSheets::arrange(std::vector<Stage>& stages, int top) {
  int x = FIRST, height = 1;
  for (Stage& stage : stages) {
    if (x + stage.width > CELLS) {
      x = FIRST;
      // Goes down by the tallest stage of the finished row and starts the next one with a height
      // of 1.
      top -= std::exchange(height, 1);
    }
    stage.x = x;
    stage.y = top;
    x += stage.width;
    height = std::max(height, stage.height);
  }
  return top - height;
}

void PieceSheets::put(LevelDef& level, const Stage& stage) {
  const bool isWorn = isAmong(stage.kind, MODIFIER);
  for (int x = stage.x; x < stage.x + stage.width; ++x) {
    // The stage's y is its top row, so a tall stage reaches down to lower numbers.
    for (int y = stage.y; y > stage.y - stage.height; --y) {
      const bool isFirst = x == stage.x && y == stage.y;
      if (stage.hasPiece) {
        // Under or over other kinds, the colour follows x + y, so neighbours in a row or column
        // differ and make no match. A modifier's piece takes the colour of the stage instead.
        rt::Value piece = rt::Value::object(
            {{"type", toText(Kind::MATCH_OBJECT)},
             {"color", toText(isWorn ? stage.color
                                     : MATCH_COLORS[static_cast<size_t>(x + y) % std::size(MATCH_COLORS)])}});
        if (isWorn) {
          piece.set("modifierType", toText(stage.kind));
          piece.set("modifierData", stage.data);
        }
        putCell(level, Layer::PIECES, x, y, piece);
      }
      // A modifier is already in the piece's record. Of other large things, only field objects get
      // a record in each cell; the rest have one at the top left.
      if (isWorn || (!isFirst && !isFieldObject(stage.kind))) continue;
      rt::Value record = rt::Value::object({{"type", toText(stage.kind)}});
      record.set("color", stage.kind == Kind::CANDY_CORN ? "red-green-blue" : toText(stage.color));
      // Only the top left cell carries the data, even when a field object has records in all its
      // cells.
      if (isFirst && !stage.data.isNone()) record.set("data", stage.data);
      putCell(level, traits(stage.kind).layer, x, y, record);
    }
  }
}

// Brings a loaded object into its later stage by setting its state directly, without a move being
// played. It therefore has to run after loadLevel, and finds the object by its top left cell.
void PieceSheets::hit(const Stage& stage) {
  const rt::Ref<GameObject> object = _board->getObject(stage.x, stage.y, stage.kind);
  if (!object) return;
  // Indexed by the number of hits, so it needs one entry more than the caterpillar's hits in
  // STAGES: 0 to 3.
  constexpr Direction WAYS[] = {Direction::NONE, Direction::E, Direction::N, Direction::W};
  for (int i = 0; i < stage.hits; ++i) {
    // Asked again for each hit, because the last one may have used up a colour. Once none is
    // lacking, further rounds do nothing.
    const std::vector<MatchColor> lacking = object->colorsLeftList();
    if (!lacking.empty()) object->colorExplode(lacking.front());
  }
  // Kinds that don't wait for colours land here at once, and so do those whose last colour has
  // just been taken.
  if (object->colorsLeftList().empty()) object->explodeCount += stage.hits;
  if (stage.kind == Kind::COLOR_MINI_BOMB) object->setColor(stage.color);
  if (stage.kind == Kind::CATERPILLAR) {
    // For a caterpillar the hits only choose the direction it looks in, so the count added above
    // is taken back.
    object->explodeCount = 0;
    static_cast<CaterpillarObject&>(*object).lastDirection = WAYS[stage.hits];
  }
  _view->changed(*object);
}

void PieceSheets::addLabel(Kind kind, int row) {
  // The name ends before 2.1 cells, where the picture starts. The picture is at most 0.8 wide and
  // so ends at 2.9, just before the stages in column 3.
  constexpr double WIDTH = 1.95 * GameSprite::CELL, MARGIN = 6;
  // Rows count from the bottom but y from the top: row 9 is at y = 0, and row 0 nine cells further
  // down.
  const double y = (CELLS - 1 - row) * GameSprite::CELL;
  std::string name(toText(kind));
  std::replace(name.begin(), name.end(), '_', ' ');
  const auto label = rt::make<rt::TextField>(WIDTH, GameSprite::CELL, name,
                                             std::string(FontsManager::PLAIN_FONT), 17, 0xFFFFFF, true);
  label->setGlows({rt::Glow::outline(0x402010, 2)});
  label->setHAlign("left");
  label->setPosition(MARGIN, y);
  _labels->addChild(label);

  // What nobody sees is no goal.
  if (TextureName{kind}.get().empty()) return;
  LevelRequirementDef goal;
  goal.type =
      isAmong(kind, MODIFIER) ? LevelRequirementDef::Type::BREAK_MODIFIER : LevelRequirementDef::Type::BREAK;
  goal.object_type = kind;
  if (isAmong(kind, COLORED)) goal.color = MatchColor::RED;
  rt::Ref<rt::DisplayObject> picture = GoalPicture::getTargetSprite(_singleton.assets(), goal);
  // Not every goal has a sprite of its own. The plain texture comes next, and without that the
  // name stands alone.
  if (!picture) {
    const rt::Ref<rt::Texture> texture = _singleton.assets().getTexture(goal.getTargetTextureName());
    if (!texture) return;
    picture = rt::make<rt::Image>(texture);
  }
  picture->setPosition(2.1 * GameSprite::CELL, y + 0.1 * GameSprite::CELL);
  const rt::Rect size = picture->bounds(picture.get());
  // The longer side counts as at least one cell, so small pictures shrink to 0.8 and are never
  // blown up. One that is two cells long gets 0.4.
  picture->setScale(0.8 * GameSprite::CELL / std::max({size.width, size.height, 1.0 * GameSprite::CELL}));
  _labels->addChild(picture);
}

rt::Ref<LevelDef> PieceSheets::show(const std::vector<std::vector<Stage>>& kinds) {
  const auto level = rt::make<LevelDef>();
  level->width = level->height = CELLS;
  level->limit = 1;
  level->goals = fruitGoals();
  level->layers = rt::Value::object();
  for (int y = 0; y < CELLS; ++y) {
    for (int x = 0; x < FIRST; ++x)
      putCell(*level, Layer::PIECES, x, y, rt::Value::object({{"type", toText(Kind::EMPTY)}}));
  }
  // All cells must be in the level before it is loaded, while hits need the objects that loading
  // makes.
  for (const std::vector<Stage>& stages : kinds) {
    for (const Stage& stage : stages) put(*level, stage);
  }
  _board->reset();
  _board->loadLevel(*level);
  _view->initClipRect();
  // The board was hidden for the editor's picture of the sheet before.
  _view->container().setVisible(true);
  // Nothing falls or grows into the gaps.
  _board->paused = true;
  _labels->removeChildren(0, -1, true);
  for (const std::vector<Stage>& stages : kinds) {
    addLabel(stages.front().kind, stages.front().y);
    for (const Stage& stage : stages) hit(stage);
  }
  return level;
}

void PieceSheets::write(const std::string& folder) {
  constexpr const char* TO_SETTLE = "wait 2";
  constexpr int SNAKE_MOVES = 12;
  rt::Driver driver(_singleton.engine(), _singleton.bus());
  rt::Container& board = _view->container();
  std::vector<std::vector<Stage>> kinds;
  int row = CELLS - 1, number = 0;
  // Shows what has been gathered, takes both pictures and starts an empty board. With nothing
  // gathered it does nothing and uses up no number, so it can be called freely.
  auto finish = [&] {
    if (kinds.empty()) return;
    char name[32];
    std::snprintf(name, sizeof name, "/pieces_%02d", ++number);
    const rt::Ref<LevelDef> level = show(kinds);
    // A snake shows how it bends only as it goes on.
    const bool isSnake = kinds.front().front().kind == Kind::SNAKE;
    for (int i = 0; i < (isSnake ? SNAKE_MOVES : 0); ++i) {
      _board->send(BoardEventType::VALID_MOVE_COMPLETE_SNAKE);
      driver.step("wait 0.5");
    }
    driver.step(TO_SETTLE);
    driver.step("shot " + folder + name + ".png");

    const auto design = rt::make<EditorGameView>(*_services, rt::make<rt::Container>());
    design->show(*level, level->layers);
    // Goes in at the board's own place among its siblings and with its scale, so the labels fit
    // this picture too.
    board.parent()->addChildAt(&design->container(), board.parent()->childIndex(board));
    design->container().setScale(board.scale());
    board.setVisible(false);
    driver.step("wait 0.1");
    driver.step("shot " + folder + name + "_maker.png");
    design->container().removeFromParent(true);
    design->dispose();
    kinds.clear();
    row = CELLS - 1;
  };
  // Runs up to UNKNOWN, so a new kind must stand before it in the enum to get onto a sheet.
  for (int i = 1; i < static_cast<int>(Kind::UNKNOWN); ++i) {
    const auto kind = static_cast<Kind>(i);
    // It needs room, and moves of its own.
    const bool isSnake = kind == Kind::SNAKE;
    if (isSnake) finish();
    std::vector<Stage> stages = stagesOf(kind);
    int next = arrange(stages, row);
    // At -1 the stages still fit exactly. Below that they reach under row 0, so the board is
    // finished and they are arranged again from the top of an empty one. One kind's stages must
    // fit on a single board.
    if (next < -1) {
      finish();
      next = arrange(stages, row);
    }
    kinds.push_back(stages);
    row = next;
    // No row is left, or a snake is there, which keeps its board to itself.
    if (row < 0 || isSnake) finish();
  }
  // The last board is seldom full, so nothing in the loop may have finished it.
  finish();
}

}  // namespace match
