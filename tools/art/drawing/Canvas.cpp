/*
 * Paints pictures onto one cairo surface and gives the result as a PNG. The pen made in the
 * constructor keeps that surface, so whatever a caller draws with the pen and what paint() adds
 * land on the same pixels, in the order of the calls. Each picture is first turned into cairo's
 * pixel format, and png() turns the finished surface back.
 */
#include "Canvas.h"

#include <cairo.h>

#include <cstring>

#include "common/png/Png.h"

namespace art {

Canvas::Canvas(int width, int height) : _width(width), _height(height) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
  _pen = cairo_create(surface);
  // The pen holds its own reference, so the surface lives until the destructor destroys the pen.
  cairo_surface_destroy(surface);
}

Canvas::~Canvas() {
  cairo_destroy(_pen);
}

void Canvas::paint(const Picture& picture) {
  paint(picture, {});
}

void Canvas::paint(const Picture& picture, const Place& place) {
  cairo_surface_t* image =
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.kept.width, picture.kept.height);
  unsigned char* data = cairo_image_surface_get_data(image);
  const int stride = cairo_image_surface_get_stride(image);
  for (int y = 0; y < picture.kept.height; ++y)
    for (int x = 0; x < picture.kept.width; ++x) {
      std::uint8_t bytes[4];
      std::memcpy(bytes, &picture.pixels[std::size_t(y) * picture.kept.width + x], 4);
      const std::uint32_t alpha = bytes[3];
      // Cairo wants colours already multiplied by alpha, in one word of the machine's byte order.
      // Red 200 at alpha 128 becomes 200 * 128 / 255 = 100.
      const std::uint32_t word = alpha << 24 | (bytes[0] * alpha / 255) << 16 |
                                 (bytes[1] * alpha / 255) << 8 | (bytes[2] * alpha / 255);
      std::memcpy(data + y * stride + x * 4, &word, 4);
    }
  cairo_surface_mark_dirty(image);
  cairo_save(_pen);
  // Cairo applies the last of these first: the picture is scaled and turned about its pivot, then
  // moved to x, y.
  cairo_translate(_pen, place.x, place.y);
  cairo_rotate(_pen, place.angle);
  cairo_scale(_pen, place.scaleX, place.scaleY);
  // The pixels cover just the kept box of the frame. With kept.x 12 and pivotX 20 they start 8
  // pixels left of the pivot, before scaling.
  cairo_set_source_surface(_pen, image, picture.kept.x - place.pivotX, picture.kept.y - place.pivotY);
  cairo_paint_with_alpha(_pen, place.alpha);
  cairo_restore(_pen);
  cairo_surface_destroy(image);
}

std::string Canvas::png() const {
  cairo_surface_t* sheet = cairo_get_target(_pen);
  cairo_surface_flush(sheet);
  std::vector<std::uint32_t> pixels(std::size_t(_width) * _height);
  for (int row = 0; row < _height; ++row) {
    const unsigned char* from =
        cairo_image_surface_get_data(sheet) + row * cairo_image_surface_get_stride(sheet);
    for (int column = 0; column < _width; ++column) {
      std::uint32_t word;
      std::memcpy(&word, from + column * 4, 4);
      // The sheet comes out opaque. Its colours are already multiplied by alpha, so places left
      // bare turn black.
      const std::uint8_t bytes[4] = {std::uint8_t(word >> 16), std::uint8_t(word >> 8), std::uint8_t(word),
                                     255};
      std::memcpy(&pixels[std::size_t(row) * _width + column], bytes, 4);
    }
  }
  return workshop::toPng(_width, _height, pixels.data());
}

}  // namespace art
