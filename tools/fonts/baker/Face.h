#pragma once

#include <filesystem>

#include "runtime/text/letters/FontFile.h"

namespace fonts {

using rt::Coverage;

struct Drawn {
  Coverage fill;
  Coverage edge;  // the fill with its outline around it; empty without one
  float advance = 0;
};

// A font file at one size. Letters of display fonts may stand above or below the line that the file calls its
// baseline, so everything here is measured from the foot of the "H".
class Face {
 public:
  Face(const std::filesystem::path& file, int pixels);

  bool has(char32_t letter) const { return _file.has(letter); }
  float capitals() const { return _capitals; }
  float kerning(char32_t left, char32_t right) const {
    return static_cast<float>(_file.kerning(left, right));
  }

  // `heavier` thickens the strokes and `edge` is the outline's width, both in pixels. An accent is drawn with
  // the letter as one shape, centred above it or, as a cedilla, below.
  Drawn draw(char32_t letter, float heavier, float edge) const;
  Drawn draw(char32_t letter, const Face& other, char32_t accent, float heavier, float edge) const;

 private:
  rt::LetterShape shapeOf(char32_t letter, float heavier) const;

  rt::FontFile _file;
  float _capitals = 0;
  float _ground = 0;
};

}  // namespace fonts
