#include "runtime/render/Bitmap.h"

#include <SDL_image.h>
#include <png.h>

#include <cstring>
#include <memory>

#include "runtime/core/Log.h"

namespace rt {

Bitmap Bitmap::decode(std::string_view bytes) {
  using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
  SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  Surface read(stream ? IMG_Load_RW(stream, 1) : nullptr, SDL_FreeSurface);
  Surface plain(read ? SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0) : nullptr,
                SDL_FreeSurface);
  if (!plain) {
    logWarning("A picture can't be read: ", SDL_GetError());
    return {};
  }
  Bitmap bitmap(plain->w, plain->h);
  const size_t row = static_cast<size_t>(bitmap.width) * 4;
  for (int y = 0; y < bitmap.height; ++y) {
    std::memcpy(bitmap.at(0, y),
                static_cast<const uint8_t*>(plain->pixels) + static_cast<ptrdiff_t>(y) * plain->pitch, row);
  }
  return bitmap;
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
