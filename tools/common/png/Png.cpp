#include "common/png/Png.h"

#include <png.h>

#include <stdexcept>

namespace workshop {

std::string toPng(int width, int height, const std::uint32_t* pixels) {
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(width);
  image.height = static_cast<png_uint_32>(height);
  image.format = PNG_FORMAT_RGBA;
  std::string bytes(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
  png_alloc_size_t size = bytes.size();
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels, 0, nullptr)) {
    throw std::runtime_error(std::string("no PNG: ") + image.message);
  }
  bytes.resize(size);
  return bytes;
}

}  // namespace workshop
