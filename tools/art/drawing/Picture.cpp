/*
 * Turns SVG text into pixels with librsvg and Cairo, and turns pixels into JPEG bytes or into a
 * plain string that can be kept on disk. A pixel is four bytes in memory, red, green, blue and
 * alpha, packed in one 32-bit number; the code goes by the bytes, not by the number's value.
 * Drawing covers the whole frame first, then converts every pixel, and last cuts the result down
 * to the box that shows. Errors leave as std::runtime_error.
 */
#include "Picture.h"

#include <cairo.h>
#include <gdk-pixbuf/gdk-pixbuf.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace art {

namespace {

// Makes a C release function into a deleter for std::unique_ptr. The call is a template because
// the function's parameter may be wider than the held type: g_object_unref takes an untyped
// pointer.
template <auto Release>
struct With {
  template <class T>
  void operator()(T* held) const {
    Release(held);
  }
};

[[noreturn]] void fail(GError* error) {
  // The text belongs to the error, so it is copied before the error is freed.
  const std::string message = error ? error->message : "can't be drawn";
  if (error) g_error_free(error);
  throw std::runtime_error(message);
}

// Cairo keeps colours multiplied with their alpha, in the order of the machine's words; files want neither.
std::uint32_t straight(std::uint32_t argb) {
  const std::uint32_t alpha = argb >> 24;
  // A clear pixel has no colour to win back, and the division below would be by zero.
  if (alpha == 0) return 0;
  std::uint8_t bytes[4];
  // The shifts are 16, 8 and 0: red, green, blue. Adding half of alpha rounds to the nearest: red
  // 64 at alpha 128 gives (64 * 255 + 64) / 128 = 128.
  for (int i = 0; i < 3; ++i)
    bytes[i] = std::uint8_t(
        std::min<std::uint32_t>(255, (((argb >> (16 - 8 * i)) & 255) * 255 + alpha / 2) / alpha));
  bytes[3] = std::uint8_t(alpha);
  std::uint32_t result;
  // Copying bytes instead of shifting them into a number gives the same order in memory on every
  // machine.
  std::memcpy(&result, bytes, 4);
  return result;
}

// The box of all pixels that show, with a clear pixel around it where the frame has room: a smoothly scaled
// edge then fades as it does in the whole picture.
Box inked(const std::vector<std::uint32_t>& pixels, int width, int height) {
  // The box starts inside out, so the first pixel that shows sets all four sides, and right stays
  // -1 if there is none.
  int left = width, top = height, right = -1, bottom = -1;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      if (alphaOf(pixels[std::size_t(y) * width + x]) > 0) {
        left = std::min(left, x), right = std::max(right, x);
        top = std::min(top, y), bottom = std::max(bottom, y);
      }
  // A width of 0 tells render() that nothing shows.
  if (right < 0) return {};
  // Both ends are inclusive and held inside the frame: ink in columns 0 to 4 of a frame 10 wide
  // gives left 0, right 5 and so a width of 6.
  left = std::max(left - 1, 0), top = std::max(top - 1, 0);
  right = std::min(right + 1, width - 1), bottom = std::min(bottom + 1, height - 1);
  return {left, top, right - left + 1, bottom - top + 1};
}

}  // namespace

// The counterpart of straight(), which puts alpha in the fourth byte.
std::uint8_t alphaOf(std::uint32_t pixel) {
  std::uint8_t bytes[4];
  std::memcpy(bytes, &pixel, 4);
  return bytes[3];
}

// A picture that was cropped has clear pixels outside its box, so the box must fill the frame
// before the pixels are worth a look.
bool Picture::isOpaque() const {
  return kept.width == frameWidth && kept.height == frameHeight &&
         std::all_of(pixels.begin(), pixels.end(), [](std::uint32_t pixel) { return alphaOf(pixel) == 255; });
}

Picture render(const std::string& svg, double pixelsPerUnit) {
  GError* error = nullptr;
  const std::unique_ptr<RsvgHandle, With<g_object_unref>> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
  if (!handle) fail(error);
  gboolean hasWidth, hasHeight, hasBox;
  RsvgLength width, height;
  RsvgRectangle box;
  rsvg_handle_get_intrinsic_dimensions(handle.get(), &hasWidth, &width, &hasHeight, &height, &hasBox, &box);
  if (!hasBox) throw std::runtime_error("the picture has no viewBox");
  Picture picture;
  // The viewBox alone decides the size, rounded to whole pixels: 32.3 units at 2 pixels a unit
  // make 65.
  picture.frameWidth = int(std::lround(box.width * pixelsPerUnit));
  picture.frameHeight = int(std::lround(box.height * pixelsPerUnit));
  if (picture.frameWidth < 1 || picture.frameHeight < 1) throw std::runtime_error("the viewBox is empty");

  const std::unique_ptr<cairo_surface_t, With<cairo_surface_destroy>> surface(
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.frameWidth, picture.frameHeight));
  const std::unique_ptr<cairo_t, With<cairo_destroy>> pen(cairo_create(surface.get()));
  const RsvgRectangle whole{0, 0, double(picture.frameWidth), double(picture.frameHeight)};
  if (!rsvg_handle_render_document(handle.get(), pen.get(), &whole, &error)) fail(error);
  // Cairo may still hold back drawing; it has to be finished before the memory is read directly.
  cairo_surface_flush(surface.get());

  std::vector<std::uint32_t> all(std::size_t(picture.frameWidth) * picture.frameHeight);
  for (int y = 0; y < picture.frameHeight; ++y) {
    // Rows lie a stride apart, which may be more than four bytes a pixel, while `all` has no gaps.
    const auto* row = reinterpret_cast<const std::uint32_t*>(
        cairo_image_surface_get_data(surface.get()) +
        std::size_t(y) * cairo_image_surface_get_stride(surface.get()));
    std::transform(row, row + picture.frameWidth, &all[std::size_t(y) * picture.frameWidth], straight);
  }
  picture.kept = inked(all, picture.frameWidth, picture.frameHeight);
  if (picture.kept.width == 0) throw std::runtime_error("the picture shows nothing");
  for (int y = picture.kept.y; y < picture.kept.y + picture.kept.height; ++y) {
    const auto row = all.begin() + std::ptrdiff_t(y) * picture.frameWidth + picture.kept.x;
    picture.pixels.insert(picture.pixels.end(), row, row + picture.kept.width);
  }
  return picture;
}

// Six ints for the frame and the box, then the pixels, all in the machine's own byte order. The
// name is left out, so whoever unpacks the picture must set it again.
std::string pack(const Picture& picture) {
  const int head[6] = {picture.frameWidth, picture.frameHeight, picture.kept.x,
                       picture.kept.y,     picture.kept.width,  picture.kept.height};
  std::string bytes(reinterpret_cast<const char*>(head), sizeof head);
  return bytes.append(reinterpret_cast<const char*>(picture.pixels.data()), picture.pixels.size() * 4);
}

Picture unpack(const std::string& bytes) {
  int head[6];
  if (bytes.size() < sizeof head) throw std::runtime_error("a kept picture is broken");
  std::memcpy(head, bytes.data(), sizeof head);
  Picture picture;
  picture.frameWidth = head[0], picture.frameHeight = head[1];
  picture.kept = {head[2], head[3], head[4], head[5]};
  picture.pixels.resize(std::size_t(head[4]) * head[5]);
  // The length must match to the byte, so a file that was cut short is refused: with four-byte
  // ints a box of 3 by 2 takes 24 + 24 = 48.
  if (bytes.size() != sizeof head + picture.pixels.size() * 4)
    throw std::runtime_error("a kept picture is broken");
  std::memcpy(picture.pixels.data(), bytes.data() + sizeof head, picture.pixels.size() * 4);
  return picture;
}

// Alpha is dropped without blending, so the pixels should be opaque.
std::string toJpeg(int width, int height, const std::uint32_t* pixels) {
  std::string colours;
  colours.reserve(std::size_t(width) * height * 3);
  for (std::size_t i = 0; i < std::size_t(width) * height; ++i)
    colours.append(reinterpret_cast<const char*>(pixels + i), 3);
  // The image only borrows the bytes of `colours`, which is declared before it and so outlives it.
  // Rows follow each other without padding, hence the stride of width * 3.
  const std::unique_ptr<GdkPixbuf, With<g_object_unref>> image(
      gdk_pixbuf_new_from_data(reinterpret_cast<const guchar*>(colours.data()), GDK_COLORSPACE_RGB, FALSE, 8,
                               width, height, width * 3, nullptr, nullptr));
  gchar* data = nullptr;
  gsize size = 0;
  GError* error = nullptr;
  if (!gdk_pixbuf_save_to_buffer(image.get(), &data, &size, "jpeg", &error, "quality", "92", nullptr))
    fail(error);
  std::string bytes(data, size);
  g_free(data);
  return bytes;
}

}  // namespace art
