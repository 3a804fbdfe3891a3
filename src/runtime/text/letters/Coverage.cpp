/*
 * Blurs a coverage map by averaging over a sliding window, along rows and then along columns,
 * twice over. The result lies on a larger canvas, so that the fade has room outside the old edges.
 */
#include "runtime/text/letters/Coverage.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

namespace rt {
namespace {

// One row or column of pixels, each becoming the mean of those around it.
void spread(const uint8_t* from, uint8_t* to, int count, int step, double width) {
  // A width of 2.5 gives whole = 0 and rest = 0.75: the pixel itself and three quarters of each
  // neighbour. Below a width of 1, rest would be negative.
  const int whole = static_cast<int>(width / 2 - 0.5);
  const double rest = width / 2 - 0.5 - whole;
  const auto at = [&](int i) { return i < 0 || i >= count ? 0.0 : static_cast<double>(from[i * step]); };
  double sum = 0;
  for (int i = -whole; i <= whole; ++i) sum += at(i);
  for (int i = 0; i < count; ++i) {
    const double all = sum + rest * (at(i - whole - 1) + at(i + whole + 1));
    to[i * step] = static_cast<uint8_t>(std::min(255.0, all / width + 0.5));
    sum += at(i + whole + 1) - at(i - whole);
  }
}

}  // namespace

Coverage softened(const Coverage& sharp, double width) {
  if (width <= 1 || sharp.pixels.empty()) return sharp;
  // Twice half as wide: a gentler slope than once.
  const double half = std::max(1.0, width / 2);
  const int margin = static_cast<int>(std::ceil(width / 2)) + 1;
  // `top` counts upward, so the margin is added to it but taken from `left`.
  Coverage soft{
      sharp.left - margin, sharp.top + margin, sharp.width + 2 * margin, sharp.height + 2 * margin, {}};
  const auto row = static_cast<size_t>(soft.width);
  soft.pixels.resize(row * static_cast<size_t>(soft.height));
  for (int y = 0; y < sharp.height; ++y) {
    std::copy_n(&sharp.pixels[static_cast<size_t>(y) * static_cast<size_t>(sharp.width)], sharp.width,
                &soft.pixels[static_cast<size_t>(y + margin) * row + static_cast<size_t>(margin)]);
  }
  // `spread` still reads pixels it has already passed, so it can't work in place: rows go into
  // `other`, columns come back into `soft`.
  std::vector<uint8_t> other(soft.pixels.size());
  for (int pass = 0; pass < 2; ++pass) {
    for (int y = 0; y < soft.height; ++y) {
      const size_t start = static_cast<size_t>(y) * row;
      spread(&soft.pixels[start], &other[start], soft.width, 1, half);
    }
    for (size_t x = 0; x < row; ++x) spread(&other[x], &soft.pixels[x], soft.height, soft.width, half);
  }
  return soft;
}

}  // namespace rt
