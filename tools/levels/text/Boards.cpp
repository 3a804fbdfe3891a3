/*
 * Turns a level's layers into boards of signs, and such boards into lines of text. drawLevel first
 * lets Homes settle which board a layer goes on, then walks the cells and joins signs that land on
 * the same board with "+". A cell for which the legend has no sign gets a new one, and the line
 * that explains it is returned beside the boards. Given an earlier level of the same size, it
 * starts from that level's boards and redraws just the cells that differ. rowsOf then lines up the
 * columns.
 */
#include "levels/text/Boards.h"

#include <algorithm>
#include <map>

#include "levels/text/Words.h"

namespace levels {

namespace {

// The key of the layer that holds the pieces. buildBoard looks in the same layer for cells that
// still need a plain one.
const std::string pieces = "2";

// A plain piece needs no sign.
bool hasSign(const rt::Value& cell) {
  return !cell.isNone() && !(cell == rt::Value::object({{"type", "match_object"}}));
}

// The board on which each layer is drawn.
class Homes {
 public:
  // Counts, per layer and board, the signs already drawn. A layer without any gets one entry all
  // the same, so that `of` finds it: on board 0 or, if it is crowded, on the first board past
  // those there are. With no boards yet that is board 1, as board 0 is the main one.
  Homes(const rt::Value& layers, const Legend& legend, const std::vector<Drawing>& boards) {
    for (size_t board = 0; board < boards.size(); ++board) {
      for (const auto& row : boards[board]) {
        for (const std::string& signs : row) count(signs, legend, board);
      }
    }
    const size_t further = std::max<size_t>(boards.size(), 1);
    for (const auto& [layer, cells] : layers.members()) {
      if (!_signs.count(layer)) _signs[layer][isCrowded(layer, layers) ? further : 0] = 1;
    }
  }

  size_t of(const std::string& layer) const {
    const std::map<size_t, int>& boards = _signs.at(layer);
    // max_element returns the first of equal counts, so a tie goes to the lower board.
    return std::max_element(boards.begin(), boards.end(),
                            [](const auto& a, const auto& b) { return a.second < b.second; })
        ->first;
  }
  size_t last() const {
    size_t last = 0;
    for (const auto& [layer, boards] : _signs) last = std::max(last, of(layer));
    return last;
  }

 private:
  void count(const std::string& signs, const Legend& legend, size_t board) {
    for (const std::string& sign : partsOf(signs)) {
      if (const rt::Value* cell = legend.find(sign))
        ++_signs[std::to_string(layerOf((*cell)["type"].text()))][board];
    }
  }
  static bool isCrowded(const std::string& layer, const rt::Value& layers) {
    constexpr auto MOST_JOINED = 5;
    const auto& cells = layers[layer].members();
    // Five cells over pieces with signs still share the board, six make the layer crowded.
    return layer != pieces && std::count_if(cells.begin(), cells.end(), [&](const rt::Value::Member& cell) {
                                return hasSign(layers[pieces][cell.first]);
                              }) > MOST_JOINED;
  }

  std::map<std::string, std::map<size_t, int>> _signs;
};

bool isAlike(const rt::Value& layers, const rt::Value& others, const std::string& key) {
  // Going through the layers of both levels also catches a layer that just one of them has.
  for (const rt::Value* each : {&layers, &others}) {
    for (const auto& [layer, cells] : each->members()) {
      if (!(layers[layer][key] == others[layer][key])) return false;
    }
  }
  return true;
}

}  // namespace

// The legend is a copy, so signs made up here reach the caller through `signs` and not through its
// own legend.
DrawnLevel drawLevel(const rt::Value& level, Legend legend, const std::vector<Drawing>& before,
                     const rt::Value& levelBefore) {
  const rt::Value& layers = level["layers"];
  const int width = level["width"].integer(), height = level["height"].integer();
  const bool goesOn =
      !before.empty() && level["width"] == levelBefore["width"] && level["height"] == levelBefore["height"];
  DrawnLevel drawn;
  if (goesOn) drawn.boards = before;
  const Homes homes(layers, legend, drawn.boards);
  const std::vector<std::string> empty(static_cast<size_t>(width), ".");
  drawn.boards.resize(std::max(drawn.boards.size(), homes.last() + 1),
                      Drawing(static_cast<size_t>(height), empty));
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const std::string key = cellKey(x, y);
      if (goesOn && isAlike(layers, levelBefore["layers"], key)) continue;
      std::vector<std::string> signs(drawn.boards.size());
      // buildBoard takes a cell as empty if "-" is the first part on the first board, so this goes
      // in before other signs.
      if (!layers[pieces].has(key)) signs.front() = "-";
      for (const auto& [layer, cells] : layers.members()) {
        const rt::Value& cell = cells[key];
        if (!hasSign(cell)) continue;
        std::string sign = legend.signOf(cell);
        if (sign.empty()) {
          // This also enters the cell in the legend, so the next equal cell finds its sign and the
          // line is written once.
          sign = legend.name(cell);
          std::string line = "cell " + sign + " " + cell["type"].text();
          for (const auto& [name, value] : cell.members()) {
            if (name != "type") line += " " + name + " " + wordOf(value);
          }
          drawn.signs.push_back(line);
        }
        std::string& all = signs[homes.of(layer)];
        all += (all.empty() ? "" : "+") + sign;
      }
      for (size_t board = 0; board < signs.size(); ++board) {
        // y counts from the bottom and rows from the top: with height 9, y 0 is row 8. A board
        // without a sign here gets ".", which also wipes what stood there before.
        drawn.boards[board][static_cast<size_t>(height - 1 - y)][static_cast<size_t>(x)] =
            signs[board].empty() ? "." : signs[board];
      }
    }
  }
  return drawn;
}

// The board needs at least one row. In "  s1   ." the signs begin at 2 and 7, so the first column
// is 4 wide, and one more space parts it from the next. If `like` ends early, the other columns
// keep width 1 until the board's signs widen them. The last column isn't padded.
std::vector<std::string> rowsOf(const Drawing& board, const std::string& like) {
  std::vector<size_t> widths(board.front().size(), 1);
  size_t at = like.find_first_not_of(' ');
  for (size_t x = 0; x + 1 < widths.size() && at != std::string::npos; ++x) {
    const size_t next = like.find_first_not_of(' ', like.find(' ', at));
    if (next != std::string::npos) widths[x] = next - at - 1;
    at = next;
  }
  for (const auto& row : board) {
    for (size_t x = 0; x < row.size(); ++x) widths[x] = std::max(widths[x], row[x].size());
  }
  std::vector<std::string> rows;
  for (const auto& row : board) {
    std::string text = " ";
    for (size_t x = 0; x < row.size(); ++x) {
      text += " " + row[x];
      if (x + 1 < row.size()) text.append(widths[x] - row[x].size(), ' ');
    }
    rows.push_back(text);
  }
  return rows;
}

}  // namespace levels
