#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "runtime/core/Geometry.h"
#include "runtime/core/Object.h"
#include "runtime/render/Bitmap.h"

namespace rt {

// A picture on the graphics card, or a region of one. Sizes are in points: pixels divided by the scale. A
// region knows the frame that it was trimmed from, and `width` and `height` are that frame's. Whoever loaded
// a texture disposes it; a disposed one, and all regions of it, draw nothing.
class Texture : public Object {
 public:
  // The card's own picture, which regions share.
  struct Page;

  static Ref<Texture> fromBitmap(const Bitmap& bitmap, double scale = 1);
  // So many pixels wide and high, which nobody unpacks before they are drawn: for games that hardly anybody
  // watches.
  static Ref<Texture> unseen(int width, int height, double scale, std::function<Bitmap()> content);
  static Ref<Texture> fromColor(double width, double height, uint32_t color, double alpha = 1);
  // Transparent, so many pixels wide and high, to be filled by `patch`.
  static Ref<Texture> blank(int width, int height);
  // `region` and `frame` in points of the parent. The frame's x and y tell where it begins as seen from the
  // region (0 or less); an empty frame is the region's own size. One with a clear rim never shows its
  // outline.
  static Ref<Texture> region(Texture& parent, const Rect& region, const Rect& frame = {},
                             bool hasClearRim = false);
  ~Texture() override;

  double width() const { return _width; }
  double height() const { return _height; }
  double scale() const { return _scale; }
  // Where the pixels lie within the frame.
  const Rect& trimmed() const { return _trimmed; }
  // Corner positions of the pixels on the page, 0 to 1: upper left, upper right, lower left, lower right.
  const Point* corners() const { return _corners; }
  // The place on the page of a place in the frame, both 0 to 1.
  Point onPage(Point place) const;
  // True when the picture reaches the border of its frame, so that its outline shows once it's turned.
  bool isHardEdged() const;
  Texture* parent() const { return _parent.get(); }
  Page* page() const { return _page.get(); }

  // Runs after the graphics card has lost everything, to fill the texture again; it may do so later, by
  // `upload`.
  void onRestore(std::function<void(Texture&)> call);
  // New content of the same size.
  void upload(const Bitmap& bitmap);
  // New content for a part of a blank texture, whose upper left pixel is told.
  void patch(const Bitmap& bitmap, int x, int y);
  // Gives its memory up until somebody looks again; `content` brings the same pixels back then.
  void rest(std::function<Bitmap()> content);
  bool isResting() const;
  // Whether it was to be seen in that frame or later, counted as `lastFrame` does.
  bool isSeenSince(uint64_t frame) const;
  static uint64_t lastFrame();

  // How many textures still wait for their content after a loss.
  static int lostCount();
  // False while a phone shows another app: whoever has new pictures keeps them until the player is back.
  static bool canBeMade();
  // Pictures that are wider or higher don't fit onto the graphics card.
  static int longestSide();

 protected:
  Texture();
  void onDispose() override;
  void take(std::shared_ptr<Page> page, double width, double height, double scale);
  // The picture fills only this part of the page, from its upper left.
  void useOnly(double across, double down);

 private:
  template <class T, class... Args>
  friend auto make(Args&&... args);

  double _width = 0, _height = 0, _scale = 1;
  Rect _trimmed;
  Point _corners[4];
  bool _hardEdged = true;
  Ref<Texture> _parent;
  std::shared_ptr<Page> _page;
};

}  // namespace rt
