#pragma once

#include <string>
#include <vector>

#include "levels/text/LevelText.h"

namespace levels {

// A board drawn with signs, top row first.
using Drawing = std::vector<std::vector<std::string>>;

struct DrawnLevel {
  std::vector<Drawing> boards;
  // Lines for the signs that the legend lacked.
  std::vector<std::string> signs;
};

// Draws a plain level. What often lies over pieces that have signs themselves gets a board of its own. With
// the boards of another level, cells that are alike stay as they were drawn there, and each layer keeps its
// board.
DrawnLevel drawLevel(const rt::Value& level, Legend legend, const std::vector<Drawing>& before = {},
                     const rt::Value& levelBefore = {});

// The rows of a board, its columns below each other and as wide at least as in a row that is there already.
std::vector<std::string> rowsOf(const Drawing& board, const std::string& like = "");

}  // namespace levels
