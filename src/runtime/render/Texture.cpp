/*
 * Makes pictures on the graphics card's pages and cuts regions out of them. A texture holds its
 * size in points, where its pixels lie in its frame, and four corners that place them on a page. A
 * region shares the page of its parent and holds on to the parent, with corners worked out through
 * `onPage`. The page also carries two functions for later: `unseen` brings pixels that were put
 * off or given up, and `restore` refills it after a loss. Both are kept on the page, so a texture
 * and its regions have one of each between them.
 */
#include "runtime/render/Texture.h"

#include <algorithm>
#include <cmath>

#include "runtime/render/Graphics.h"
#include "runtime/render/Page.h"

namespace rt {
namespace {

// Whether anything but a faint rest of a shadow stands on the border.
bool reachesBorder(const Bitmap& bitmap) {
  // Counted from 0 to 255, so about a fifth of full cover still passes as shadow. The bitmap must
  // have at least one row and one column, which the callers check first.
  constexpr uint8_t faint = 48;
  for (int x = 0; x < bitmap.width; ++x) {
    if (bitmap.at(x, 0)[3] > faint || bitmap.at(x, bitmap.height - 1)[3] > faint) return true;
  }
  for (int y = 0; y < bitmap.height; ++y) {
    if (bitmap.at(0, y)[3] > faint || bitmap.at(bitmap.width - 1, y)[3] > faint) return true;
  }
  return false;
}

}  // namespace

Texture::Texture() = default;
Texture::~Texture() = default;

// Starts with the whole page and an untrimmed frame. It can be called again on a page that is
// already filled, to give the same pixels another size.
void Texture::take(std::shared_ptr<Page> page, double width, double height, double scale) {
  _page = std::move(page);
  _width = width, _height = height, _scale = scale;
  _trimmed = {0, 0, width, height};
  useOnly(1, 1);
}

void Texture::useOnly(double across, double down) {
  _corners[0] = {0, 0}, _corners[1] = {across, 0}, _corners[2] = {0, down}, _corners[3] = {across, down};
}

// 200 pixels at a scale of 2 make 100 points. An empty bitmap leaves the page unfilled, but its
// width and height still count, which is what `unseen` builds on.
Ref<Texture> Texture::fromBitmap(const Bitmap& bitmap, double scale) {
  Ref<Texture> texture = make<Texture>();
  auto page = std::make_shared<Page>();
  if (!bitmap.isEmpty()) Graphics::get().fill(*page, bitmap);
  texture->take(std::move(page), bitmap.width / scale, bitmap.height / scale, scale);
  texture->_hardEdged = !bitmap.isEmpty() && reachesBorder(bitmap);
  return texture;
}

Ref<Texture> Texture::unseen(int width, int height, double scale, std::function<Bitmap()> content) {
  Bitmap outline;
  outline.width = width, outline.height = height;
  Ref<Texture> texture = fromBitmap(outline, scale);
  // The texture owns the page and the page owns this function, so a strong reference here would
  // keep the three alive forever.
  texture->_page->unseen = [self = Weak<Texture>(texture), content = std::move(content)] {
    Bitmap bitmap = content();
    // The outline had no pixels to judge by, so the border is looked at when the content comes.
    if (self) self->_hardEdged = !bitmap.isEmpty() && reachesBorder(bitmap);
    return bitmap;
  };
  return texture;
}

bool Texture::isHardEdged() const {
  // The answer for an unseen picture depends on its pixels, so they are fetched first. A region
  // has its answer from its rectangles and needs none.
  if (_page && _page->unseen && !_parent) _page->look();
  return _hardEdged;
}

Ref<Texture> Texture::fromColor(double width, double height, uint32_t color, double alpha) {
  Bitmap pixel(1, 1);
  // 0xFF8000 becomes 255, 128, 0, and an alpha of 0.5 becomes 128.
  pixel.pixels = {static_cast<uint8_t>(color >> 16), static_cast<uint8_t>(color >> 8),
                  static_cast<uint8_t>(color), static_cast<uint8_t>(std::clamp(alpha, 0.0, 1.0) * 255 + 0.5)};
  Ref<Texture> texture = fromBitmap(pixel);
  // The single pixel is stretched over the size that was asked for.
  texture->take(texture->_page, width, height, 1);
  texture->_hardEdged = true;
  texture->onRestore([pixel](Texture& lost) { lost.upload(pixel); });
  return texture;
}

Ref<Texture> Texture::blank(int width, int height) {
  Ref<Texture> texture = make<Texture>();
  auto page = std::make_shared<Page>();
  // Without this mark `patch` does nothing; with it `rest` refuses the page.
  page->isPatched = true;
  Bitmap nothing(width, height);
  nothing.isMultiplied = true;
  Graphics::get().fill(*page, nothing);
  texture->take(std::move(page), width, height, 1);
  return texture;
}

// A region of 60 by 40 with a frame of -10, -5, 100, 80 gets a size of 100 by 80, and its pixels
// lie at 10, 5 within it.
Ref<Texture> Texture::region(Texture& parent, const Rect& region, const Rect& frame, bool hasClearRim) {
  Ref<Texture> texture = make<Texture>();
  const bool isTrimmed = !frame.isEmpty();
  texture->_page = parent._page;
  texture->_parent = &parent;
  texture->_scale = parent._scale;
  texture->_width = isTrimmed ? frame.width : region.width;
  texture->_height = isTrimmed ? frame.height : region.height;
  texture->_trimmed = {-frame.x, -frame.y, region.width, region.height};
  if (!isTrimmed) texture->_trimmed.x = texture->_trimmed.y = 0;
  const double x[] = {region.x, region.right()}, y[] = {region.y, region.bottom()};
  for (int i = 0; i < 4; ++i) {
    // The remainder picks left or right and the quotient top or bottom, in the order of `corners`.
    // Going through the parent's `onPage` lets regions be cut from regions.
    texture->_corners[i] = parent.onPage({parent._width > 0 ? x[i % 2] / parent._width : 0,
                                          parent._height > 0 ? y[i / 2] / parent._height : 0});
  }
  // A region that goes on beyond its frame is clear there, and so is one that ends within.
  const Rect& kept = texture->_trimmed;
  const auto meet = [](double side, double frame) { return std::abs(side - frame) < 1e-6; };
  texture->_hardEdged =
      !hasClearRim && (meet(kept.x, 0) || meet(kept.y, 0) || meet(kept.right(), texture->_width) ||
                       meet(kept.bottom(), texture->_height));
  return texture;
}

// With pixels from 10 to 70 in a frame 100 wide, a place of 0.4 is (40 - 10) / 60, halfway along
// them. Places in the trimmed rim come out below 0 or above 1.
Point Texture::onPage(Point place) const {
  if (_trimmed.isEmpty()) return _corners[0];
  const double x = (place.x * _width - _trimmed.x) / _trimmed.width;
  const double y = (place.y * _height - _trimmed.y) / _trimmed.height;
  return _corners[0] + (_corners[1] - _corners[0]) * x + (_corners[2] - _corners[0]) * y;
}

void Texture::onRestore(std::function<void(Texture&)> call) {
  if (!_page) return;
  if (!call) {
    _page->restore = nullptr;
    return;
  }
  // Weak for the same reason as in `unseen`; the strong reference within holds the texture while
  // the call runs. A later call for the same page, even from a region, replaces this one.
  _page->restore = [self = Weak<Texture>(this), call = std::move(call)] {
    if (Ref<Texture> texture{self.get()}) call(*texture);
  };
}

void Texture::upload(const Bitmap& bitmap) {
  if (!_page || bitmap.isEmpty()) return;
  // Content that was still to come is outdated now, and the texture no longer counts as resting.
  _page->unseen = nullptr;
  Graphics::get().fill(*_page, bitmap);
}

void Texture::patch(const Bitmap& bitmap, int x, int y) {
  if (_page && _page->isPatched && !bitmap.isEmpty()) Graphics::get().patch(*_page, bitmap, x, y);
}

void Texture::rest(std::function<Bitmap()> content) {
  // What was drawn or patched onto a page is not in `content` and would be lost.
  if (!_page || _page->id == 0 || _page->isDrawnOn || _page->isPatched) return;
  Graphics::get().rest(*_page);
  _page->unseen = std::move(content);
}

bool Texture::isResting() const {
  return _page && _page->unseen;
}

bool Texture::isSeenSince(uint64_t frame) const {
  return _page && _page->lastFrame >= frame;
}

uint64_t Texture::lastFrame() {
  return Graphics::get().lastFrame();
}

int Texture::lostCount() {
  return Graphics::get().lostTextures();
}

bool Texture::canBeMade() {
  return !Graphics::get().isAway();
}

int Texture::longestSide() {
  return Graphics::get().largestTexture();
}

// Regions share the page, so it is emptied for them too when the whole picture goes.
void Texture::onDispose() {
  if (_page && !_parent) Graphics::get().empty(*_page);
  // From here on `upload`, `patch`, `rest` and `onRestore` return at their first check.
  _page = nullptr;
  _parent = nullptr;
  Object::onDispose();
}

}  // namespace rt
