#pragma once

#include <memory>
#include <string>

#include "runtime/text/letters/LetterShape.h"

namespace rt {

// A font file at one size: the shapes of its letters and how far they stand apart, in pixels. Nothing is
// fitted to the pixels, so that a line keeps its proportions at every size.
class FontFile {
 public:
  // Throws a std::runtime_error when the bytes are no font.
  FontFile(std::string bytes, double pixels);
  ~FontFile();
  FontFile(const FontFile&) = delete;
  FontFile& operator=(const FontFile&) = delete;

  // Whether there is something to see; some files hold a blank for each letter that was never drawn.
  bool has(char32_t letter) const;
  LetterShape shape(char32_t letter) const;
  double advance(char32_t letter) const;
  // What is added between two letters, mostly below 0.
  double kerning(char32_t left, char32_t right) const;

 private:
  struct Parts;
  std::unique_ptr<Parts> _parts;
};

}  // namespace rt
