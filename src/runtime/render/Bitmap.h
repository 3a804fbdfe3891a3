#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace rt {

// Pixels in memory: four bytes each (red, green, blue, alpha), rows from the top.
struct Bitmap {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;
  // The graphics card wants colours multiplied by alpha, everybody else doesn't.
  bool isMultiplied = false;
  // Copies of half the size, a quarter and so on, down to a single pixel: for pictures that are shown small
  // as well. None unless somebody has made them, and always multiplied.
  std::vector<Bitmap> smaller;

  Bitmap() = default;
  Bitmap(int width, int height);

  // From the bytes of a PNG, JPEG or WebP file. What is no picture, or only a part of one, gives an empty
  // bitmap; `fault` says why, or the log when nobody takes it.
  static Bitmap decode(std::string_view bytes, std::string* fault = nullptr);
  // The bytes of a PNG file.
  std::string png() const;

  void multiply();
  // In half the size, at least one pixel wide and high.
  Bitmap halved() const;
  void makeSmaller();

  bool isEmpty() const { return pixels.empty(); }
  uint8_t* at(int x, int y) { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }
  const uint8_t* at(int x, int y) const { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }
};

}  // namespace rt
