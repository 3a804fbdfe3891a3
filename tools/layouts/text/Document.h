#pragma once

#include <set>
#include <string>
#include <vector>

#include "common/Files.h"

namespace layouts {

// A layout as the game reads it.
struct Document {
  std::string fileName;
  std::string text;
};

// What lines may name. A set that is empty isn't there yet, and then any name will do.
struct Names {
  std::set<std::string> texts, pictures;  // pictures in small letters
  std::set<std::string> fields;           // of all classes, such as "_okButton"
};

// Expands a layout of content/layouts with the shared parts. The game's list of layouts says which of the two
// formats it has. Throws a workshop::Fault that names file and line.
Document build(const workshop::fs::path& file, const std::vector<workshop::fs::path>& parts,
               const Names& names = {});

}  // namespace layouts
