#pragma once

#include <cstdint>
#include <vector>

#include "runtime/render/Bitmap.h"
#include "runtime/text/TextField.h"
#include "runtime/text/letters/Coverage.h"

namespace rt {

// A text drawn as one picture, for glows that change its letters: each of them has to know all of those.
// Places are pixels from the corner of the text's box, and `top` counts upwards.
class ShadedLetters {
 public:
  void add(Coverage letter, uint32_t color);
  // How far the picture goes beyond the letters, in the text's units.
  static double reachOf(const std::vector<Glow>& glows);
  // Each glow is one of the letters with all that lies above it. `density` is how many pixels a unit has.
  Bitmap draw(const std::vector<Glow>& glows, double density);
  // Where the picture lies.
  int left() const { return _left; }
  int top() const { return _top; }

 private:
  struct Letter {
    Coverage shape;
    uint32_t color;
  };

  std::vector<Letter> _letters;
  int _left = 0, _top = 0;
};

}  // namespace rt
