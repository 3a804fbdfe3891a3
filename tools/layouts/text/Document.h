#pragma once

#include <string>
#include <vector>

#include "common/Files.h"

namespace layouts {

// A layout as the game reads it.
struct Document {
  std::string fileName;
  std::string text;
};

// Expands a layout of content/layouts with the shared parts. The game's list of layouts says which of the two
// formats it has. Throws a workshop::Fault that names file and line.
Document build(const workshop::fs::path& file, const std::vector<workshop::fs::path>& parts);

}  // namespace layouts
