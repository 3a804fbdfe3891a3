/*
 * Folds runs of equal neighbouring cells in a level's layers into one cell with a length, and
 * writes such runs out again. Both ways go layer by layer through one helper, build new objects
 * and share one numbering of the cells. Packing and expanding must therefore be given the same
 * height, or a run wraps into the next column at the wrong row.
 */
#include "model/level/stored/PackedLayers.h"

#include <algorithm>
#include <string>

#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr int MOST_CELLS = 100;

// Where "3_0" stands when all columns are laid end to end; -1 for a key that names no cell.
int placeOf(const std::string& key, int height) {
  auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
  // Takes exactly one digit on each side of the underscore, so "10_2" gives -1. With height 9,
  // "2_8" is place 26 and "3_0" follows it at 27.
  if (key.size() != 3 || key[1] != '_' || !isDigit(key[0]) || !isDigit(key[2])) return -1;
  return (key[0] - '0') * height + (key[2] - '0');
}

std::string keyOf(int place, int height) {
  return std::to_string(place / height) + '_' + std::to_string(place % height);
}

rt::Value withoutRepeat(const rt::Value& cell) {
  rt::Value copy = cell.clone();
  copy.remove("repeat");
  return copy;
}

// Expects cells that are written out: a "repeat" already in one is dropped and not counted. Values
// that are not objects are left out.
rt::Value packLayer(const rt::Value& layer, int height) {
  struct Cell {
    int place;
    const rt::Value::Member* member;
  };
  std::vector<Cell> cells;
  for (const rt::Value::Member& member : layer.members()) {
    if (member.second.isObject()) cells.push_back({placeOf(member.first, height), &member});
  }
  std::stable_sort(cells.begin(), cells.end(),
                   [](const Cell& a, const Cell& b) { return a.place < b.place; });

  rt::Value packed = rt::Value::object();
  for (size_t i = 0; i < cells.size();) {
    rt::Value head = withoutRepeat(cells[i].member->second);
    int length = 1;
    while (i + static_cast<size_t>(length) < cells.size()) {
      const Cell& next = cells[i + static_cast<size_t>(length)];
      // A gap ends the run even between equal cells, because expanding fills consecutive places.
      if (next.place != cells[i].place + length || !(withoutRepeat(next.member->second) == head)) break;
      ++length;
    }
    if (length > 1) head.set("repeat", length);
    packed.set(cells[i].member->first, head);
    i += static_cast<size_t>(length);
  }
  return packed;
}

rt::Value expandLayer(const rt::Value& layer, int height) {
  rt::Value cells = rt::Value::object();
  for (const auto& [key, cell] : layer.members()) {
    if (!cell.isObject()) {
      rt::logWarning("level cell ", key, " is empty");
      continue;
    }
    // A height of zero or less is treated like a key that names no cell, which also keeps keyOf
    // from dividing by zero.
    const int first = height > 0 ? placeOf(key, height) : -1;
    const int length = std::clamp(cell["repeat"].integer(1), 1, MOST_CELLS);
    if (first < 0) {
      cells.set(key, withoutRepeat(cell));
      continue;
    }
    // With height 9, "0_7" with a repeat of 4 covers places 7 to 10, which become "0_7", "0_8",
    // "1_0" and "1_1".
    for (int place = first; place < std::min(first + length, MOST_CELLS); ++place) {
      cells.set(keyOf(place, height), withoutRepeat(cell));
    }
  }
  return cells;
}

template <class Change>
rt::Value changed(const rt::Value& layers, int height, Change change) {
  rt::Value result = rt::Value::object();
  for (const auto& [name, layer] : layers.members()) result.set(name, change(layer, height));
  return result;
}

}  // namespace

rt::Value compressPieces(const rt::Value& layers, int height) {
  return changed(layers, height, packLayer);
}

rt::Value expandPieces(const rt::Value& layers, int height) {
  return changed(layers, height, expandLayer);
}

}  // namespace match
