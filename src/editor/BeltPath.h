#pragma once

#include <vector>

#include "editor/EditorBoard.h"
#include "model/types/Direction.h"

namespace match {

// A conveyor belt that a finger draws, cell by cell. Where the way turns, the belt turns with it; back at its
// first cell the ring closes, and nothing more is drawn until the path ends.
class BeltPath {
 public:
  explicit BeltPath(EditorBoard& board) : _board(board) {}

  // The finger is on this cell.
  void goTo(int x, int y);
  void end();
  // Something has been drawn, so that the touch was no tap.
  bool isDrawn() const { return _cells.size() > 1; }

  // "left_down", a belt that comes from the right and goes down, as belts have it in their data. Anything
  // else stays.
  static rt::Value toData(const rt::Value& choice);

 private:
  struct Cell {
    int x, y;
    bool operator==(const Cell&) const = default;
  };

  static Direction step(Cell from, Cell to);
  void draw(Cell cell, std::string_view direction);
  void turn(Cell cell, Direction in, Direction out);

  EditorBoard& _board;
  // The newest last.
  std::vector<Cell> _cells;
  bool _isFinished = false;
};

}  // namespace match
