#include "editor/MapEditorScreen.h"

#include <algorithm>
#include <cmath>

#include "assets/Sounds.h"
#include "config/ModelManager.h"
#include "editor/EditTemplate.h"
#include "editor/EditorStatus.h"
#include "features/Singleton.h"
#include "runtime/controls/Button.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

constexpr double MARGIN = 16, LIST_WIDTH = 350, PART_GAP = 12;
// What a ruler needs beside the board, in the board's own measure, and how large the board gets at most.
constexpr double RULER = 60, LARGEST_BOARD = 2;
// How much of a wide screen the tools take beside the board.
constexpr double TOOLS = 0.42;
constexpr const char* RULER_FONT = "Digits_Size42_ColorWhite_StrokeBlue_FixedWidth";

std::string stamp(const std::string& version) {
  constexpr size_t LENGTH = 12;
  if (version.size() != LENGTH) return version;
  const auto part = [&](size_t at, size_t count) { return version.substr(at, count); };
  return part(0, 4) + "/" + part(4, 2) + "/" + part(6, 2) + "  " + part(8, 2) + ":" + part(10, 2);
}

}  // namespace

const rt::Class& MapEditorScreen::type() {
  static const rt::Class& type =
      rt::Class::define<MapEditorScreen>("match.MapEditorScreen", BaseUiScreen::type())
          .operation("resetEditorStatus", [](const rt::Value::List&) {
            EditorStatus::reset();
            return rt::Value();
          });
  return type;
}
RT_CLASS(MapEditorScreen)

MapEditorScreen::MapEditorScreen()
    : _singleton(Singleton::instance()),
      _library(_singleton.questions().inEpicFiestaMap() ? ModelManager::EVENT_DICTIONARY
                                                        : ModelManager::LEVEL_DICTIONARY),
      _runs(_singleton),
      _pickers(editTemplate()) {
  setName("mapEditorScreen");
  std::string& fileName = _singleton.sessionFlags().currentFileName;
  if (fileName.empty()) fileName = "LevelsConfig.json";
  _fileName = fileName;
}

void MapEditorScreen::onCreated() {
  BaseUiScreen::onCreated();
  // A tool needs more room than a game.
  _singleton.engine().stage->setPointSize(0.5);
  _singleton.engine().window->on<&MapEditorScreen::onCloseApp>("closing", *this);
  loadAssets([this] {
    build();
    invalidate();
  });
}

void MapEditorScreen::onDispose() {
  // Whoever looks at another tab, or lets the computer play the level as it was saved, finds their work
  // again.
  if (_controller && board().isDirty()) {
    EditorStatus::currentLevel = level()->id();
    EditorStatus::unsavedLayers = board().layers();
    EditorStatus::isUnsavedInEvent = !_library.isMain();
  }
  if (_view) _view->dispose();
  if (_controller) _controller->dispose();
  _singleton.engine().stage->setPointSize(1);
  BaseUiScreen::onDispose();
}

// ---- Building

void MapEditorScreen::build() {
  Sounds::init();
  _boardContainer->setName("editorBoard");
  _boardArea->addChild(_boardContainer);
  _boardArea->addChild(_rulers);
  _view = rt::make<EditorGameView>(*_singleton.viewServices(), _boardContainer);
  _controller = rt::make<MapEditorController>(*_boardContainer);
  _controller->updateOnChange = [this] { onPainted(); };
  _controller->updateGridInfo = [this](int column, int row) { updateGridInfo(column, row); };
  board().refused = [](const std::string& why) { notice(why); };

  _levels = rt::make<LevelListPanel>();
  _levels->chosen = [this](const std::string& id) { choose(id); };
  _libraryButtons = rt::make<FieldTable>(
      FieldTable::Rows{buttons({"Import", "Exp Full"}), buttons({"Add", "Flip", "Exp Slim"}),
                       buttons({"Save All", "Reset"}), buttons({"Exp This"})});
  _buttons = rt::make<FieldTable>(
      FieldTable::Rows{buttons({"Save", "Discard", "Edit", "Rename", "Delete", "Clone", "Undo"}),
                       buttons({"Test", "Spawners", "Check", "Check All", "Remove+", "Layer Peek:Off"}),
                       buttons({"Count Objects", "SOAK", "AI One", "SC One", "Screenshot Ep.", "Notes"}),
                       buttons({"Load All Levels", "Load and Show", "Load and Play", "Show Objects Score"})});
  _pickerRow = rt::make<PickerRow>(_pickers, _pickers.tools());
  _pickerRow->on<&MapEditorScreen::onToolChosen>("change", *this);

  updateGridInfo(-1, -1);
  for (rt::DisplayObject* part : std::initializer_list<rt::DisplayObject*>{
           _libraryButtons.get(), _levels.get(), _info.get(), _pickerRow.get(), _buttons.get(),
           _readout.get(), _boardArea.get()})
    addChild(part);
  _singleton.engine().stage->on<&MapEditorScreen::onKey>("keyDown", *this);
  comeBack();
  dispatchEventWith("ready");
}

// As it was when a level was tried; at first the first level.
void MapEditorScreen::comeBack() {
  _levels->setLevels(_library.levels());
  if (EditorStatus::flipFlag) listLevels();
  const std::vector<rt::Ref<LevelDef>> levels = _library.levels();
  if (levels.empty()) return showInfo();
  const bool isKnown = static_cast<bool>(_library.find(EditorStatus::currentLevel));
  startLevel(isKnown ? EditorStatus::currentLevel : levels.front()->id());
  _levels->select(level()->id());
  if (std::exchange(EditorStatus::testing, false))
    _levels->setScrollPosition(EditorStatus::levelListScrollPosition);
  const rt::Value layers = std::exchange(EditorStatus::unsavedLayers, {});
  if (isKnown && layers.isObject() && EditorStatus::isUnsavedInEvent == !_library.isMain()) {
    board().setLayers(layers);
    onPainted();
  }
}

void MapEditorScreen::draw() {
  if (isLoading() || !_controller) return addLoadingScreen();
  layOut();
}

void MapEditorScreen::layOut() {
  const double left = LIST_WIDTH + 2 * MARGIN, room = width() - left - MARGIN;
  // Where it's wide, the board has the whole height, and everything else stands beside it.
  const bool isWide = room > height();
  const double tools = isWide ? room * TOOLS : room, toolsLeft = left + room - tools;
  _libraryButtons->setPosition(MARGIN, MARGIN);
  _libraryButtons->setWidth(LIST_WIDTH);
  _libraryButtons->validate();
  _levels->setPosition(MARGIN, MARGIN + _libraryButtons->height() + PART_GAP);
  _levels->setWidth(LIST_WIDTH);
  _levels->setHeight(height() - _levels->y() - MARGIN);
  double y = MARGIN;
  for (rt::Control* part :
       std::initializer_list<rt::Control*>{_info.get(), _pickerRow.get(), _buttons.get(), _readout.get()}) {
    part->setPosition(toolsLeft, y);
    part->setWidth(tools);
    part->validate();
    y += part->height() + PART_GAP;
  }
  const double side = std::max({board().width(), board().height(), 1}) * GameConfig::BLOCK_SIZE;
  // As large as there is room, for fingers.
  const double top = isWide ? MARGIN : y, across = isWide ? toolsLeft - left - PART_GAP : room;
  const double wanted = side + RULER + 2 * TilesBuilder::RIM;
  const double scale = std::clamp(std::min(across, height() - top - MARGIN) / wanted, 0.1, LARGEST_BOARD);
  _boardArea->setPosition(left + RULER * scale, top + TilesBuilder::RIM * scale);
  _boardArea->setScale(scale);
}

void MapEditorScreen::buildRulers() {
  _rulers->removeChildren(0, -1, true);
  static constexpr double CELL = GameConfig::BLOCK_SIZE;
  const auto add = [this](int number, double x, double y) {
    const auto label = rt::make<rt::TextField>(CELL, CELL, std::to_string(number), RULER_FONT, 36, 0xFFFFFFu);
    label->setTouchable(false);
    label->setPosition(x, y);
    _rulers->addChild(label);
  };
  for (int x = 0; x < board().width(); ++x) add(x, x * CELL, board().height() * CELL);
  for (int y = 0; y < board().height(); ++y) add(y, -CELL, (board().height() - 1 - y) * CELL);
}

std::string MapEditorScreen::describeLevel() const {
  const LevelDef* open = level();
  const std::string id = open ? open->id() : "";
  const std::string file =
      "Current File Name: " + _fileName + ", Current Level: " + id + (board().isDirty() ? "*" : "");
  if (!open) return file;
  // Others have a number of the workshop's in its place.
  const bool isDated = !open->version.starts_with("0000");
  return rt::join(file, "\nLast saved: ", isDated ? stamp(open->version) : "never",
                  " |  Version: ", open->version, "\nWidth: ", open->width, "  Height: ", open->height,
                  "  Episode: ", open->episode, "  Game: ", open->game, "  Title: ", open->title,
                  "  Limit: ", open->limit, "  Goals: ", rt::writeJson(open->goals));
}

void MapEditorScreen::showInfo() {
  _info->setText(describeLevel());
  _buttons->refresh();
  if (auto* undo = _buttons->find<rt::Button>("Undo")) undo->setEnabled(board().undoEnabled());
  // The text may have another height.
  invalidate();
}

void MapEditorScreen::onPainted() {
  if (level()) _view->show(*level(), board().layers());
  _view->hidePieces(_isPeeking);
  showInfo();
}

void MapEditorScreen::onToolChosen() {
  const ToolPickers::Brush& brush = _pickers.brush();
  _controller->editingType = brush.type;
  _controller->editingColor = brush.color;
  _controller->editingData = brush.data;
  _controller->removingLayer = brush.layer;
  invalidate();
}

void MapEditorScreen::updateGridInfo(int column, int row) {
  std::string spawner = "NaN";
  const rt::Value cell = board().getObject(column, row, Layer::ENDS);
  if (cell["type"].text() == "spawner") {
    const rt::Value& data = cell["data"];
    const std::string name = data.isText() ? data.text() : data["name"].text();
    spawner = name.empty() ? "Default" : "Custom: " + name;
  }
  const auto number = [](int value) { return value < 0 ? std::string("NaN") : std::to_string(value); };
  _readout->setText("Column: " + number(column) + "   Row: " + number(row) + "   Spawner: " + spawner);
}

void MapEditorScreen::onKey(rt::Event& event) {
  if (rt::TextInput::focused() || !UiKit::instance().popups->isEmpty()) return;
  constexpr int ALL = 1 << 20;
  const std::string& key = static_cast<rt::KeyEvent&>(event).key();
  const int steps = key == "Down" ? 1 : key == "Up" ? -1 : key == "End" ? ALL : key == "Home" ? -ALL : 0;
  if (steps != 0) _levels->move(steps);
}

}  // namespace match
