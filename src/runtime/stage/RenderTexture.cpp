/*
 * Records drawings and sends them to a page of its own. Both draw() calls go through add(), which
 * sends each drawing at once, or, while paint() runs, collects it in that call's painter so that
 * all goes out together. Once the page is gone, these calls do nothing.
 */
#include "runtime/stage/RenderTexture.h"

#include <algorithm>
#include <cmath>

#include "runtime/render/Graphics.h"
#include "runtime/render/Page.h"
#include "runtime/stage/DisplayObject.h"

namespace rt {

RenderTexture::RenderTexture(double width, double height, double scale) {
  const double largest = Graphics::get().largestTexture();
  // For 2000 points at scale 4 and a limit of 4000 pixels, the scale drops to 2. The 1.0 keeps an
  // empty size from dividing by zero.
  scale = std::min(scale, largest / std::max({width, height, 1.0}));
  _pixelWidth = std::max(1, static_cast<int>(std::ceil(width * scale - 1e-6)));
  _pixelHeight = std::max(1, static_cast<int>(std::ceil(height * scale - 1e-6)));
  auto page = std::make_shared<Page>();
  page->width = _pixelWidth, page->height = _pixelHeight;
  page->isDrawnOn = true;
  take(std::move(page), width, height, scale);
  // The page has whole pixels: 10.5 points at scale 1 take 11 of them, and 10.5 / 11 is the share
  // in use.
  useOnly(width * scale / _pixelWidth, height * scale / _pixelHeight);
  clear();
}

void RenderTexture::draw(DisplayObject& object) {
  add([&](Painter& painter) { object.drawInto(painter); });
}

// Goes past drawInto(), so the object's own matrix, its visibility and beforeDraw() don't count
// here.
void RenderTexture::draw(DisplayObject& object, const Matrix& place, double alpha, BlendMode blend) {
  add([&](Painter& painter) {
    painter.push(place, alpha, blend);
    object.drawContent(painter);
    painter.pop();
  });
}

void RenderTexture::clear() {
  if (!page()) return;
  if (_painter) _painter->begin(_pixelWidth, _pixelHeight);
  Graphics::get().fill(*page(), {});
}

// The call is kept for later restoring, so whatever it refers to must still exist then, long after
// paint() has returned.
void RenderTexture::paint(std::function<void(RenderTexture&)> call) {
  if (!page()) return;
  const auto run = [call = std::move(call)](Texture& texture) {
    auto& self = static_cast<RenderTexture&>(texture);
    Painter painter;
    self.clear();
    painter.begin(self._pixelWidth, self._pixelHeight);
    struct Painting {
      Painter*& place;
      ~Painting() { place = nullptr; }
    };
    {
      // Takes the pointer back when the block ends, even by an exception, since the painter it
      // points to is a local one.
      const Painting painting{self._painter = &painter};
      call(self);
    }
    if (self.page()) Graphics::get().draw(painter.recording(), self.page(), false);
  };
  run(*this);
  onRestore(run);
}

void RenderTexture::add(const std::function<void(Painter&)>& drawing) {
  if (!page()) return;
  Painter own;
  Painter& painter = _painter ? *_painter : own;
  if (!_painter) own.begin(_pixelWidth, _pixelHeight);
  // Drawings come in points, the page is in pixels.
  painter.push({scale(), 0, 0, scale()});
  drawing(painter);
  painter.pop();
  if (_painter) return;
  // The graphics card may have lost it since.
  if (!page()->frame) Graphics::get().fill(*page(), {});
  Graphics::get().draw(own.recording(), page(), false);
}

Bitmap RenderTexture::read() const {
  return page() ? Graphics::get().read(_pixelWidth, _pixelHeight, page()) : Bitmap();
}

}  // namespace rt
