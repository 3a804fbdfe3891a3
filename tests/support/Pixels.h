/*
 * Packs a pixel's first three bytes into one number, leaving any fourth out.
 */
#pragma once

#include "runtime/render/Bitmap.h"

namespace rt {

// As 0xRRGGBB.
inline uint32_t colorAt(const Bitmap& picture, int x, int y) {
  const uint8_t* pixel = picture.at(x, y);
  return static_cast<uint32_t>(pixel[0] << 16 | pixel[1] << 8 | pixel[2]);
}

}  // namespace rt
