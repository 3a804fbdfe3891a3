/*
 * Decodes picture files into RGBA memory, multiplies colours by alpha, shrinks pictures and writes
 * them out as PNG. decode() gives PNG bytes to StripedPng first and to libpng when that returns
 * nothing; other formats go through SDL_image. Work on whole pictures is cut by eachBand() into
 * bands of rows for parallel(), which works because no two bands write the same row. makeSmaller()
 * multiplies first, then makes each copy from the one before.
 */
#include "runtime/render/Bitmap.h"

#include <SDL_image.h>
#include <png.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>

#include "runtime/core/Log.h"
#include "runtime/core/Memory.h"
#include "runtime/core/Parallel.h"
#include "runtime/render/PictureHead.h"
#include "runtime/render/StripedPng.h"

namespace rt {
namespace {

// SDL keeps its last error for each thread, and forgets to let go of it in threads that aren't its own.
struct ThreadEnd {
  ~ThreadEnd() { SDL_TLSCleanup(); }
};

int halfOf(int length) {
  return std::max(length / 2, 1);
}

// The first of the two rows or columns whose mean is the one at `i` in half the size. Where the length is
// odd, the one in the middle is left out.
int sourceOf(int i, int length) {
  // A length of 5 gives 2: i = 0 starts at 0 and i = 1 at 3, so 2 is dropped. A length of 1 gives
  // 0, and the caller has to keep the second row or column in range.
  return 2 * i + (length % 2 && i >= (halfOf(length) + 1) / 2 ? 1 : 0);
}

void multiplyRows(Bitmap& bitmap, int from, int end) {
  const size_t row = static_cast<size_t>(bitmap.width) * 4;
  uint8_t* const last = bitmap.pixels.data() + static_cast<size_t>(end) * row;
  for (uint8_t* pixel = bitmap.pixels.data() + static_cast<size_t>(from) * row; pixel != last; pixel += 4) {
    const unsigned alpha = pixel[3];
    if (alpha == 255) continue;
    for (int k = 0; k < 3; ++k) {
      // The nearest whole part of 255, without a division.
      const unsigned product = pixel[k] * alpha + 128;
      // For a colour of 200 and alpha 128, product is 25728, and (25728 + 100) >> 8 gives 100,
      // where 200 * 128 / 255 is 100.4.
      pixel[k] = static_cast<uint8_t>((product + (product >> 8)) >> 8);
    }
  }
}

void halveRows(const Bitmap& full, Bitmap& half, int from, int end) {
  // A picture one pixel wide has no column further right, so the same one counts twice; std::min
  // below does that for rows.
  const int across = full.width > 1 ? 4 : 0;
  for (int y = from; y < end; ++y) {
    const int top = sourceOf(y, full.height);
    const uint8_t* upper = full.at(0, top);
    const uint8_t* lower = full.at(0, std::min(top + 1, full.height - 1));
    uint8_t* out = half.at(0, y);
    for (int x = 0; x < half.width; ++x, out += 4) {
      const int left = sourceOf(x, full.width) * 4;
      for (int k = 0; k < 4; ++k) {
        out[k] = static_cast<uint8_t>(
            (upper[left + k] + upper[left + across + k] + lower[left + k] + lower[left + across + k] + 2) /
            4);
      }
    }
  }
}

// Rows in as many bands as several threads are worth for so many bytes.
void eachBand(int rows, size_t bytes, const std::function<void(int from, int end)>& work) {
  constexpr size_t BAND = 256 << 10;
  // One megabyte makes four bands, less than 512 KB stays in one piece. There are never more bands
  // than rows, except that no rows still make one band, from 0 to 0.
  const int bands = std::clamp(static_cast<int>(bytes / BAND), 1, std::max(rows, 1));
  parallel(
      static_cast<size_t>(bands),
      [&](size_t index) {
        const int band = static_cast<int>(index);
        // Bands meet without gap or overlap: 10 rows in 4 bands are 0 to 2, 2 to 5, 5 to 7 and 7
        // to 10, the end not included.
        work(rows * band / bands, rows * (band + 1) / bands);
      },
      StripedPng::mostThreads);
}

// Straight into its place: a copy on the way would take as much memory again.
Bitmap decodePng(std::string_view bytes, std::string& fault) {
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  Bitmap bitmap;
  if (png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) {
    image.format = PNG_FORMAT_RGBA;
    bitmap = Bitmap(static_cast<int>(image.width), static_cast<int>(image.height));
    if (!png_image_finish_read(&image, nullptr, bitmap.pixels.data(), 0, nullptr)) bitmap = {};
  }
  if (bitmap.isEmpty()) fault = image.message;
  png_image_free(&image);
  return bitmap;
}

}  // namespace

Bitmap::Bitmap(int width, int height) : width(width), height(height) {
  const size_t size = static_cast<size_t>(width) * static_cast<size_t>(height) * 4;
  // Reserved first, so that wishLargePieces() gets the final address before resize() writes zeros
  // there; resize() then has no need to move it.
  pixels.reserve(size);
  wishLargePieces(pixels.data(), size);
  pixels.resize(size);
}

Bitmap Bitmap::decode(std::string_view bytes, std::string* fault) {
  const auto refuse = [&](const char* reason) {
    const std::string text = join("the picture can't be read (", reason, ")");
    if (fault) {
      *fault = text;
    } else {
      logWarning(text);
    }
    return Bitmap();
  };
  if (const PictureHead head = PictureHead::read(bytes); head.fault) return refuse(head.fault);
  if (bytes.starts_with("\x89PNG")) {
    std::string reason;
    Bitmap bitmap = StripedPng::read(bytes);
    if (bitmap.isEmpty()) bitmap = decodePng(bytes, reason);
    if (bitmap.isEmpty()) return refuse(reason.c_str());
    return bitmap;
  }
  // Several threads may be first.
  [[maybe_unused]] static const int formats = IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG | IMG_INIT_WEBP);
  // Made once in each thread that comes by here, so that its destructor runs when that thread
  // ends.
  static thread_local ThreadEnd end;
  using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
  SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  const Surface read(stream ? IMG_Load_RW(stream, 1) : nullptr, SDL_FreeSurface);
  if (!read) return refuse(SDL_GetError());
  Bitmap bitmap(read->w, read->h);
  // This surface only borrows the bitmap's memory, so the blit converts whatever format the file
  // had straight into the result.
  const Surface target(SDL_CreateRGBSurfaceWithFormatFrom(bitmap.pixels.data(), read->w, read->h, 32,
                                                          read->w * 4, SDL_PIXELFORMAT_RGBA32),
                       SDL_FreeSurface);
  // Otherwise a picture with alpha would be mixed with the zeros in the target instead of copied.
  SDL_SetSurfaceBlendMode(read.get(), SDL_BLENDMODE_NONE);
  if (!target || SDL_BlitSurface(read.get(), nullptr, target.get(), nullptr) != 0)
    return refuse(SDL_GetError());
  return bitmap;
}

void Bitmap::multiply() {
  // A second multiplication would darken the colours, so only the first call does anything.
  if (std::exchange(isMultiplied, true)) return;
  eachBand(height, pixels.size(), [this](int from, int end) { multiplyRows(*this, from, end); });
}

Bitmap Bitmap::halved() const {
  if (isEmpty()) return {};
  Bitmap half(halfOf(width), halfOf(height));
  half.isMultiplied = isMultiplied;
  eachBand(half.height, pixels.size(), [&](int from, int end) { halveRows(*this, half, from, end); });
  return half;
}

void Bitmap::makeSmaller() {
  // Multiplied colours can simply be averaged; otherwise the hidden colours of clear pixels would
  // show at the edges.
  multiply();
  smaller.clear();
  // 5 by 3 pixels give copies of 2 by 1 and 1 by 1. halved() is done before push_back() may move
  // the vector, and `last` is set anew afterwards.
  for (const Bitmap* last = this; last->width > 1 || last->height > 1; last = &smaller.back())
    smaller.push_back(last->halved());
}

std::string Bitmap::png() const {
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(width);
  image.height = static_cast<png_uint_32>(height);
  image.format = PNG_FORMAT_RGBA;
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string bytes(size, '\0');
  if (isEmpty() || !png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels.data(), 0, nullptr)) {
    logError("A picture can't be written: ", image.message);
    return {};
  }
  bytes.resize(size);
  return bytes;
}

}  // namespace rt
