#pragma once

#include "model/Board.h"
#include "runtime/system/Files.h"

namespace match {

// Keeps the pieces of a board in a file of the game's data folder, and brings them back.
struct BoardLoader {
  static constexpr std::string_view FILE = "objects.json";

  static void save(const Board& board, rt::AppFolder& folder);
  // Whatever is wrong with the file is logged, and the board stays as it is.
  static void load(Board& board, const rt::Folder& folder);
};

}  // namespace match
