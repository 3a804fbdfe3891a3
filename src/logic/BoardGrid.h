#pragma once

#include <cstdint>
#include <vector>

#include "model/AbstractBoard.h"
#include "model/types/Direction.h"

namespace match {

// The pieces layer as searches see it: a few bytes a cell, with a border two cells wide, so that looking
// around needs no bounds and a trial swap costs next to nothing.
// It is a picture of the moment when it was read.
class BoardGrid {
 public:
  // Colours only, for finding matches; the second adds what a swap asks.
  void readColors(const AbstractBoard& board);
  void read(const AbstractBoard& board);

  int width() const { return _width; }
  int height() const { return _height; }
  int size() const { return static_cast<int>(_colors.size()); }
  int place(int x, int y) const { return (y + BORDER) * _stride + x + BORDER; }
  // Where a list with an entry for each place has this one.
  static size_t slot(int place) { return static_cast<size_t>(place); }
  int xOf(int place) const { return place % _stride - BORDER; }
  int yOf(int place) const { return place / _stride - BORDER; }
  int up() const { return _stride; }

  // 0 where nothing matches: no piece, or one that joins no match.
  uint8_t color(int place) const { return _colors[slot(place)]; }
  // A line of three or a square of four goes through the piece.
  bool hasMatch(int place) const {
    const uint8_t* at = _colors.data() + place;
    const uint8_t color = *at;
    if (!color) return false;
    const int up = _stride;
    const bool left = at[-1] == color, right = at[1] == color, above = at[up] == color,
               below = at[-up] == color;
    if (left && (right || at[-2] == color)) return true;
    if (right && at[2] == color) return true;
    if (above && (below || at[2 * up] == color)) return true;
    if (below && at[-2 * up] == color) return true;
    if (!_squares) return false;
    if (above && ((left && at[up - 1] == color) || (right && at[up + 1] == color))) return true;
    return below && ((left && at[-up - 1] == color) || (right && at[-up + 1] == color));
  }
  bool hasMatches() const;

  // Whether a piece may trade places with its neighbour to the north or east, and makes something by it.
  bool isValidMove(int place, Direction direction);
  bool hasValidMove();
  // Two pieces trade places; walls, glass and cases stay.
  void exchange(int first, int second);

 private:
  static constexpr int BORDER = 2;
  enum Cell : uint8_t { FREE = 1, WALL_NORTH = 2, WALL_EAST = 4 };

  void resize(const AbstractBoard& board);

  int _width = 0;
  int _height = 0;
  int _stride = 0;
  bool _squares = true;
  std::vector<uint8_t> _colors;
  std::vector<GameObjectType> _types;
  std::vector<uint8_t> _interactable;
  std::vector<uint8_t> _cells;
};

}  // namespace match
