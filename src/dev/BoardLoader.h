#pragma once

#include <filesystem>

#include "model/Board.h"

namespace match {

// Keeps the pieces of a board in a file that somebody chooses, and brings them back.
struct BoardLoader {
  static constexpr const char* FILE = "objects.json";

  // Each opens a list of files and returns at once.
  static void save(const Board& board);
  static void load(Board& board);

  // Whatever is wrong with the file is logged, and the board stays as it is.
  static void read(const std::filesystem::path& file, Board& board);
};

}  // namespace match
