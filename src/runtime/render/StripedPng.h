#pragma once

#include <string_view>

#include "runtime/render/Bitmap.h"

namespace rt {

// The workshop's pictures are PNG files like all others, and can be unpacked by several threads at once:
// every so many rows, which is a stripe, packing begins anew with a chunk of its own, and no filter looks
// back over that line. A chunk before the first one tells how many rows a stripe has.
struct StripedPng {
  // As many share the work on a large picture.
  static constexpr size_t mostThreads = 8;

  static constexpr std::string_view signature = "\x89PNG\r\n\x1A\n";
  // Eight bits each for red, green, blue and alpha, from the top to the bottom.
  static constexpr std::string_view kind = {"\x08\x06\0\0\0", 5};
  static constexpr std::string_view rowsChunk = "roWS";
  // In front of the first stripe; behind the last one stands a sum of four bytes.
  static constexpr std::string_view packedHead = "\x78\x9C";

  // Empty unless the file is exactly that. What else it may be is for others to find out.
  static Bitmap read(std::string_view bytes);
};

}  // namespace rt
