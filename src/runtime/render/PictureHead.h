#pragma once

#include <cstdint>
#include <string_view>

namespace rt {

// What a picture file says of itself, read without unpacking it. Decoders trust a file: one that was cut off
// in its first bytes keeps them waiting for ever, and one that claims to be huge gets all the memory that it
// asks for. So whoever decodes looks here first.
struct PictureHead {
  int64_t width = 0, height = 0;
  // Why nobody should unpack it; none when all is well.
  const char* fault = nullptr;

  // Knows PNG, JPEG and WebP.
  static PictureHead read(std::string_view bytes);
};

}  // namespace rt
