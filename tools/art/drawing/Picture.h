#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace art {

struct Box {
  int x = 0, y = 0, width = 0, height = 0;
};

std::uint8_t alphaOf(std::uint32_t pixel);

// A drawn picture: the part of its frame that isn't empty, as red, green, blue, alpha bytes.
struct Picture {
  std::string name;
  int frameWidth = 0, frameHeight = 0;
  Box kept;  // where `pixels` lie in the frame
  std::vector<std::uint32_t> pixels;

  bool isOpaque() const;
};

// Draws plain SVG. Throws std::runtime_error when it can't be drawn or shows nothing.
Picture render(const std::string& svg, double pixelsPerUnit);

std::string pack(const Picture& picture);
Picture unpack(const std::string& bytes);

std::string toJpeg(int width, int height, const std::uint32_t* pixels);

}  // namespace art
