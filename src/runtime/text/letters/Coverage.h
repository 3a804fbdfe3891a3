#pragma once

#include <cstdint>
#include <vector>

namespace rt {

// How dense a letter covers each pixel, 0 to 255. `left` and `top` place it: pixels right of the pen, and
// above the ground on which letters stand.
struct Coverage {
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;
  std::vector<uint8_t> pixels;
};

// With rims that fade over so many pixels, half of them outside.
Coverage softened(const Coverage& sharp, double width);

}  // namespace rt
