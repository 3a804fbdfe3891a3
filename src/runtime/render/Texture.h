#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "runtime/core/Geometry.h"
#include "runtime/core/Object.h"

namespace rt {

// Pixels in memory: four bytes each (red, green, blue, alpha), rows from the top, colours not multiplied by alpha.
struct Bitmap {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;

  Bitmap() = default;
  Bitmap(int width, int height) : width(width), height(height), pixels(static_cast<size_t>(width * height * 4)) {}
  bool isEmpty() const { return pixels.empty(); }
};

// A picture on the graphics card, or a region of one. Sizes are in points: pixels divided by the scale. A region
// knows the frame that it was trimmed from, and `width` and `height` are that frame's. Whoever loaded a texture
// disposes it; a disposed one draws nothing.
class Texture : public Object {
 public:
  // The card's own picture, which regions share.
  struct Page;

  static Ref<Texture> fromBitmap(const Bitmap& bitmap, double scale = 1);
  static Ref<Texture> fromColor(double width, double height, uint32_t color, double alpha = 1);
  // `region` and `frame` in points of the parent. The frame's x and y tell where it begins as seen from the region
  // (0 or less); an empty frame is the region's own size. `rotated` regions lie turned clockwise by 90 degrees.
  static Ref<Texture> region(Texture& parent, const Rect& region, const Rect& frame = {}, bool rotated = false);

  double width() const;
  double height() const;
  double scale() const;
  // Where the pixels lie within the frame.
  Rect trimmed() const;
  // Corner positions of the pixels on the page, 0 to 1: upper left, upper right, lower left, lower right.
  const Point* corners() const;
  Texture* parent() const;
  Page* page() const;
  bool isSmooth() const;

  // Runs after the graphics card has lost everything, to fill the texture again.
  void onRestore(std::function<void(Texture&)> call);
  void upload(const Bitmap& bitmap);

 protected:
  Texture() = default;
  void onDispose() override;

 private:
  friend class RenderTexture;
  template <class T, class... Args>
  friend auto make(Args&&... args);
  struct Inside;
  std::shared_ptr<Inside> _inside;
};

}  // namespace rt
