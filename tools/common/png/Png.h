#pragma once

#include <cstdint>
#include <string>

namespace workshop {

// A PNG file of pixels that hold red, green, blue and alpha as bytes, alpha not multiplied in.
std::string toPng(int width, int height, const std::uint32_t* pixels);

}  // namespace workshop
