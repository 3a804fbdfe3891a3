#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <vector>

namespace fonts {

// How dense a glyph covers each pixel, 0 to 255. `left` and `top` place it: pixels right of the pen, and
// above the ground on which letters stand.
struct Coverage {
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;
  std::vector<std::uint8_t> pixels;
};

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
  ~Face();
  Face(const Face&) = delete;
  Face& operator=(const Face&) = delete;

  // Whether there is something to see; some files hold a blank for each letter that was never drawn.
  bool has(char32_t letter) const;
  float capitals() const { return _capitals; }
  float kerning(char32_t left, char32_t right) const;

  // `heavier` thickens the strokes and `edge` is the outline's width, both in pixels. An accent is drawn with
  // the letter as one shape, centred above it or, as a cedilla, below.
  Drawn draw(char32_t letter, float heavier, float edge) const;
  Drawn draw(char32_t letter, const Face& other, char32_t accent, float heavier, float edge) const;

 private:
  struct Parts;
  std::unique_ptr<Parts> _parts;
  float _capitals = 0;
  float _ground = 0;
};

}  // namespace fonts
