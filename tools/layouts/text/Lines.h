#pragma once

#include <string>
#include <vector>

#include "common/Files.h"

namespace layouts {

// A line with the lines that are written further in below it, as it stands in the file.
struct Line {
  workshop::fs::path file;
  int number = 0;
  std::vector<std::string> words;
  std::vector<Line> children;

  [[noreturn]] void fail(const std::string& message) const { throw workshop::Fault(file, number, message); }
};

// "#" begins a comment. Blanks within quotes or braces don't part words.
std::vector<Line> readLines(const workshop::fs::path& file);

}  // namespace layouts
