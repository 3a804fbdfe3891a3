#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "Drawing.h"

namespace art {

// A picture to be made: its texture name, the source that it is drawn from, and the values that tell it from
// its siblings.
struct Order {
  std::string name;
  std::filesystem::path source;
  std::map<std::string, std::string> values;
  std::filesystem::path file;  // where it was ordered
  int line = 1;
};

// Reads "*.recipe" files, which make many pictures from few sources. A line holds a name, a source and
// values:
//   {colour}_row_breaker   piece   colour=@pieces sign=stripes
// A value that lists several things (see values()) makes one picture for each.
std::vector<Order> readRecipe(const std::filesystem::path& file, Library& library);

}  // namespace art
