#pragma once

#include "editor/EditorGameView.h"
#include "editor/EditorRuns.h"
#include "editor/LevelLibrary.h"
#include "editor/LevelListPanel.h"
#include "editor/MapEditorController.h"
#include "editor/PickerRow.h"
#include "editor/popups/InfoPopup.h"
#include "features/screens/BaseUiScreen.h"
#include "ui/workbench/FieldTable.h"

namespace match {

class Singleton;

// Where levels are made: on the left all that there are, on the right the one that is open, with its tools
// and its board. What is done here holds for the running game. Files are written by the exports only, and the
// level workshop takes those back into its source.
class MapEditorScreen : public BaseUiScreen {
 public:
  MapEditorScreen();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  EditorBoard& board() const { return _controller->board(); }
  LevelDef* level() const { return board().level(); }

 protected:
  Scenes getLoadingScenes() const override {
    return {"common", "game", "game_banner", "particle", "background_0"};
  }
  void onCreated() override;
  void onDispose() override;
  void draw() override;

 private:
  struct Command;
  static const Command COMMANDS[];
  FieldTable::Row buttons(std::initializer_list<const char*> labels);
  void press(const Command& command);
  static void notice(const std::string& text);

  // ## Building
  void build();
  void comeBack();
  void listLevels();
  void layOut();
  void buildRulers();
  void showInfo();
  std::string describeLevel() const;
  void onPainted();
  void onToolChosen();
  void updateGridInfo(int column, int row);
  void onKey(rt::Event& event);
  void onCloseApp(rt::Event& event);

  // ## The library
  void choose(const std::string& id);
  void startLevel(const std::string& id);
  void onAdd();
  void add(const rt::Value& numbers);
  void onRename();
  void onDelete();
  void onClone();
  void onFlip();
  void onReset();

  // ## The level
  void onSave();
  void save();
  void onSaveAll();
  void onDiscard();
  void onUndo();
  void onEdit();
  void onSpawners();
  void onNotes();
  void onPropertyEdit(rt::Event& event);
  bool checkLevelWithPopup();
  void onCheck();
  void onCheckAll();
  void onCountObjects();
  void onObjectScores();
  void onRemovePlus();
  void onLayerPeek();

  // ## Trying it
  void onTest();
  void onAIOne();
  void onSCOne();
  void onSoak();
  void onScreenshots();
  void onLoadAll();
  void onLoadAndShow();
  void onLoadAndPlay();
  rt::Ref<LevelDef> firstLevel() const;
  void remember();
  // It isn't what was exported any more, nor what the tuning service has answered for.
  void onChanged(const std::string& id);
  void forgetTuning();

  // ## Files
  void onImport();
  void import(bool merge);
  void onExportFull();
  void onExportSlim();
  void onExportThis();
  void exportAll(bool split);
  // Says that it takes a while, before it does.
  void afterNotice(const std::string& text, std::function<void()> work);

  Singleton& _singleton;
  LevelLibrary _library;
  EditorRuns _runs;
  bool _isPeeking = false;
  std::string _fileName;

  rt::Ref<LevelListPanel> _levels;
  rt::Ref<FieldTable> _libraryButtons, _buttons;
  ToolPickers _pickers;
  rt::Ref<PickerRow> _pickerRow;
  rt::Ref<rt::Label> _info = rt::make<rt::Label>(), _readout = rt::make<rt::Label>();
  // The board with its rulers, and the board alone.
  rt::Ref<rt::Container> _boardArea = rt::make<rt::Container>(), _boardContainer = rt::make<rt::Container>();
  rt::Ref<rt::Container> _rulers = rt::make<rt::Container>();
  rt::Ref<MapEditorController> _controller;
  rt::Ref<EditorGameView> _view;
};

}  // namespace match
