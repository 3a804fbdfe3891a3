/*
 * Copies a board into flat arrays and searches them for matches and possible swaps. `readColors`
 * loads what the match tests need; `read` adds kinds, interactability and walls, so it has to come
 * before `isValidMove` and `hasValidMove`. The arrays share one index, the place, which grows by 1
 * to the east and by `_stride` to the north.
 */
#include "logic/BoardGrid.h"

#include <algorithm>

#include "logic/BoardMatcher.h"
#include "model/BoardConfig.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"

namespace match {
void BoardGrid::resize(const AbstractBoard& board) {
  // Taken before the early return, since boards of one size can differ in it.
  _squares = board.config().ENABLE_BUTTERFLY;
  // The reads write inner cells only, so the empty border from the last allocation still stands.
  if (_width == board.width() && _height == board.height()) return;
  _width = board.width();
  _height = board.height();
  // A board of 9 by 9 gets a stride of 13 and 169 entries, and its cell (0, 0) is place 2 * 13 + 2
  // = 28.
  _stride = _width + 2 * BORDER;
  const size_t size = slot(_stride * (_height + 2 * BORDER));
  _colors.assign(size, 0);
  _types.assign(size, GameObjectType::NONE);
  _interactable.assign(size, 0);
  _cells.assign(size, 0);
}

void BoardGrid::readColors(const AbstractBoard& board) {
  resize(board);
  const AbstractBoard::Objects& pieces = board.objects();
  size_t key = 0;
  for (int y = 0; y < _height; ++y) {
    size_t at = slot(place(0, y));
    for (int x = 0; x < _width; ++x, ++key, ++at) {
      const GameObject* piece = key < pieces.size() ? pieces[key].get() : nullptr;
      _colors[at] = piece && piece->matchable() ? static_cast<uint8_t>(piece->color()) : 0;
    }
  }
}

void BoardGrid::read(const AbstractBoard& board) {
  readColors(board);
  const AbstractBoard::Objects& pieces = board.objects();
  const AbstractBoard::Objects& over = board.layer(Layer::OVER);
  const AbstractBoard::Objects& glass = board.layer(Layer::GLASS);
  const bool hasOver =
      std::any_of(over.begin(), over.end(), [](const auto& object) { return object != nullptr; });
  size_t key = 0;
  for (int y = 0; y < _height; ++y) {
    size_t at = slot(place(0, y));
    for (int x = 0; x < _width; ++x, ++key, ++at) {
      const GameObject* piece = key < pieces.size() ? pieces[key].get() : nullptr;
      _types[at] = piece ? piece->type() : GameObjectType::NONE;
      _interactable[at] = piece && piece->interactable();
      uint8_t cell = FREE;
      if (key < glass.size() && glass[key] && board.matchManager() && board.matchManager()->UnderGlass(x, y))
        cell = 0;
      if (hasOver) {
        const GameObject* object = board.getObject(x, y, Layer::OVER);
        if (object && !isAmong(object->type(), WALL)) cell = 0;
        // A wall may be noted on either side of an edge, so both cells are asked; the bit is kept
        // once, at the southern or western cell.
        if (board.isClosed(x, y, Direction::N) || board.isClosed(x, y + 1, Direction::S)) cell |= WALL_NORTH;
        if (board.isClosed(x, y, Direction::E) || board.isClosed(x + 1, y, Direction::W)) cell |= WALL_EAST;
      }
      _cells[at] = cell;
    }
  }
}

bool BoardGrid::hasMatches() const {
  for (int y = 0; y < _height; ++y) {
    for (int x = 0, at = place(0, y); x < _width; ++x, ++at) {
      if (hasMatch(at)) return true;
    }
  }
  return false;
}

void BoardGrid::exchange(int first, int second) {
  std::swap(_colors[slot(first)], _colors[slot(second)]);
  std::swap(_types[slot(first)], _types[slot(second)]);
  std::swap(_interactable[slot(first)], _interactable[slot(second)]);
}

// North and east are enough, as the southern or western piece of a pair asks for both; any other
// direction is taken as east.
bool BoardGrid::isValidMove(int place, Direction direction) {
  const bool north = direction == Direction::N;
  const int other = place + (north ? _stride : 1);
  if (!_interactable[slot(place)] || !_interactable[slot(other)]) return false;
  if (!(_cells[slot(place)] & FREE) || !(_cells[slot(other)] & FREE)) return false;
  if (_cells[slot(place)] & (north ? WALL_NORTH : WALL_EAST)) return false;
  if (BoardMatcher::getCombination(_types[slot(place)], _types[slot(other)], _squares) != MatchType::NONE)
    return true;
  if (_colors[slot(place)] == _colors[slot(other)]) {
    // Nothing new comes from trading like with like, but a match that stands counts.
    return hasMatch(place) || hasMatch(other);
  }
  // `hasMatch` reads colours only, so they alone are traded for the test, and they must be put
  // back before returning.
  std::swap(_colors[slot(place)], _colors[slot(other)]);
  const bool matches = hasMatch(place) || hasMatch(other);
  std::swap(_colors[slot(place)], _colors[slot(other)]);
  return matches;
}

bool BoardGrid::hasValidMove() {
  for (int x = 0; x < _width; ++x) {
    for (int y = 0; y < _height; ++y) {
      // In the top row and the last column the neighbour lies in the border, which isn't
      // interactable and so refuses the move.
      const int at = place(x, y);
      if (isValidMove(at, Direction::N) || isValidMove(at, Direction::E)) return true;
    }
  }
  return false;
}

}  // namespace match
