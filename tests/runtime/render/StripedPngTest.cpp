// Pictures that several threads unpack, against the decoder that everybody has.

#include "runtime/render/StripedPng.h"

#include <gtest/gtest.h>
#include <png.h>
#include <zlib.h>

#include "common/png/Png.h"

namespace rt {
namespace {

using Pixels = std::vector<uint8_t>;

// None where the file is broken.
Pixels readPlainly(const std::string& bytes) {
  // libpng refuses an image without the right version, and the zeroed rest tells it that nothing
  // is open yet.
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return {};
  image.format = PNG_FORMAT_RGBA;
  Pixels pixels(PNG_IMAGE_SIZE(image));
  // A stride of 0 means rows without gaps, four bytes a pixel, so the result compares byte for
  // byte with a Bitmap's pixels.
  return png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr) ? pixels : Pixels();
}

// Four bytes, highest first, as PNG stores its numbers: 300 becomes 0, 0, 1, 44. What lies above
// 32 bits is dropped.
std::string number(size_t value) {
  return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
          static_cast<char>(value)};
}

// The length in front counts the content alone, while the checksum behind covers the name too.
// Empty content, as in IEND, gives 12 bytes.
std::string chunk(const std::string& name, const std::string& content) {
  const std::string bytes = name + content;
  return number(content.size()) + bytes +
         number(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

TEST(StripedPng, ReadsWhatTheWorkshopWrites) {
  const std::pair<int, int> sizes[] = {{1, 1}, {1, 300}, {120, 90}, {700, 401}, {2048, 33}};
  for (const auto& [width, height] : sizes) {
    // Clear, even, rising and rough parts, so that each filter has its turn.
    std::vector<uint32_t> pixels;
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        const auto i = static_cast<uint32_t>(pixels.size());
        const uint32_t kinds[] = {0, 0xFF336699, static_cast<uint32_t>(x * 0x010203 + y * 0x020100),
                                  static_cast<uint32_t>(x * y) * 0x10101 + i * i % 5, i * i * 2654435761u};
        // The kind changes every seven rows and starts again after 35, so a picture needs 29 rows
        // to show all five; that of 1 by 1 is one clear pixel.
        pixels.push_back(kinds[y / 7 % 5]);
      }
    }
    const auto* bytes = reinterpret_cast<const uint8_t*>(pixels.data());
    const std::string file = workshop::toPng(width, height, pixels.data());
    const Bitmap read = StripedPng::read(file);
    EXPECT_EQ(read.width, width);
    EXPECT_TRUE(std::equal(read.pixels.begin(), read.pixels.end(), bytes, bytes + pixels.size() * 4));
    EXPECT_TRUE(read.pixels == readPlainly(file)) << width << " x " << height;
  }
}

// Of one column. Each stripe is what it unpacks to: its rows, each with the number of its filter in front.
std::string column(size_t height, size_t rowsAStripe, const std::vector<std::string>& stripes) {
  std::string file(StripedPng::signature), all;
  file += chunk("IHDR", number(1) + number(height) + std::string(StripedPng::kind));
  file += chunk(std::string(StripedPng::rowsChunk), number(rowsAStripe));
  for (const std::string& stripe : stripes) {
    all += stripe;
    const bool isLast = &stripe == &stripes.back();
    // The length has to fit into one byte, so a stripe may have 255 bytes at most.
    const char size = static_cast<char>(stripe.size());
    std::string packed(&stripe == &stripes.front() ? StripedPng::packedHead : "");
    // A deflate block that is stored as it is: the first byte marks the last block, then come the
    // length and its complement, lowest byte first. Ten bytes give 0A 00 F5 FF.
    packed += std::string{isLast ? '\1' : '\0', size, 0, static_cast<char>(~size), '\xFF'} + stripe;
    // All IDAT chunks together are one zlib stream, so the checksum covers what every stripe
    // unpacks to and stands only at the very end.
    if (isLast) packed += number(adler32_z(1, reinterpret_cast<const Bytef*>(all.data()), all.size()));
    file += chunk("IDAT", packed);
  }
  return file + chunk("IEND", "");
}

TEST(StripedPng, LeavesToOthersWhatItCannotTrust) {
  // Each is one row: the number of a filter and the four bytes of a pixel. The lengths are needed
  // because the zero in front would end the text at once.
  const std::string plain("\0abcd", 5), left("\1efgh", 5), above("\2ijkl", 5), unknown("\7mnop", 5);
  const std::string whole = column(3, 2, {plain + above, left});
  std::string damaged = whole, resized = whole;
  damaged[damaged.find("ijkl")] ^= 1;
  // The width lies in bytes 16 to 19, so it turns from 1 into 9, while the checksum of IHDR stays
  // that of the old width.
  resized[19] = 9;
  // The two flags differ where the stripes break their own rules but the PNG as such is valid:
  // then StripedPng has to decline and Bitmap::decode still has to deliver.
  const struct {
    const char* what;
    std::string file;
    bool isStriped, isPicture;
  } cases[] = {
      {"whole", whole, true, true},
      {"a stripe that looks at the one above", column(3, 2, {plain + left, above}), false, true},
      {"stripes of other lengths than told", column(3, 2, {plain, left + above}), false, true},
      {"fewer stripes than told", column(3, 1, {plain + left, above}), false, true},
      {"no rows a stripe", column(3, 0, {plain + left + above}), false, true},
      {"more rows a stripe than there are", column(3, 0xFFFFFFFF, {plain + left + above}), false, true},
      {"a row too few", column(3, 2, {plain + left, ""}), false, false},
      {"half a row too few", column(3, 2, {plain + left, left.substr(0, 3)}), false, false},
      {"an unknown filter", column(3, 2, {plain + unknown, left}), false, false},
      {"a changed byte", damaged, false, false},
      {"another size", resized, false, false},
      {"no end", whole.substr(0, whole.size() - 12), false, false},
      {"half of it", whole.substr(0, whole.size() / 2), false, false},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(!StripedPng::read(each.file).isEmpty(), each.isStriped) << each.what;
    std::string fault;
    const Bitmap read = Bitmap::decode(each.file, &fault);
    EXPECT_EQ(!read.isEmpty(), each.isPicture) << each.what;
    EXPECT_EQ(fault.starts_with("the picture can't be read ("), !each.isPicture)
        << each.what << ": " << fault;
    if (each.isPicture) {
      EXPECT_EQ(read.pixels, readPlainly(each.file)) << each.what;
    }
  }
}

TEST(Bitmap, EveryPixelIsMultipliedAndHalved) {
  for (const auto& [width, height] : {std::pair(1, 1), {3, 1}, {1025, 2047}, {600, 1026}}) {
    Bitmap grey(width, height);
    // Alpha is filled too, so multiplying gives 128 * 128 / 255, about 64, for the colours and
    // leaves alpha at 128.
    std::fill(grey.pixels.begin(), grey.pixels.end(), 128);
    grey.multiply();
    const Pixels pixel = {64, 64, 64, 128};
    const auto isEven = [&] {
      for (size_t i = 0; i < grey.pixels.size(); ++i)
        if (grey.pixels[i] != pixel[i % 4]) return false;
      return true;
    };
    EXPECT_TRUE(isEven()) << width << " x " << height;
    // A side that has come down to 1 has to stay there while the other shrinks, as with 3 by 1, or
    // the loop would not end at one pixel.
    while (grey.width > 1 || grey.height > 1) {
      grey = grey.halved();
      EXPECT_TRUE(isEven()) << grey.width << " x " << grey.height;
    }
    EXPECT_EQ(grey.pixels, pixel);
  }
}

}  // namespace
}  // namespace rt
