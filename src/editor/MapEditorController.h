#pragma once

#include "controller/gestures/GestureManager.h"
#include "editor/BeltPath.h"
#include "editor/EditorBoard.h"

namespace match {

// Turns a finger on the editor's board into edits, with the tool that the pickers have laid out. The touch
// itself, every move and the tap that a short touch ends with each paint the cell below it.
class MapEditorController : public rt::Object {
 public:
  // The container shows the board in units of its cells.
  explicit MapEditorController(rt::Container& container);

  EditorBoard& board() const { return *_board; }
  // Forgets the belt that is being drawn.
  void resetConveyorPainting() { _belt.end(); }

  // ## The tool: what is placed, in which colour and with which data, and the layer where things are erased.
  std::string editingType, editingColor = "any";
  rt::Value editingData;
  Layer removingLayer = Layer::FLOOR;

  // ## Told after an edit, and which cell the pointer is over; also off the board.
  std::function<void()> updateOnChange;
  std::function<void(int column, int row)> updateGridInfo;

 private:
  struct Cell {
    int x = -1, y = -1;
  };
  Cell cellAt(rt::Point onStage) const;
  void onTap(rt::Event& event);
  void onSwipe(rt::Event& event);
  void onTouch(rt::Event& event);
  void paint(Cell cell);
  void paintTo(Cell cell);

  rt::Container& _container;
  rt::Ref<EditorBoard> _board = rt::make<EditorBoard>();
  BeltPath _belt{*_board};
  // Where the finger was; off the board between two strokes.
  Cell _last;
  rt::Ref<GestureManager> _gestures;
};

}  // namespace match
