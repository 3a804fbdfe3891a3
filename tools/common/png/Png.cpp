#include "common/png/Png.h"

#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <vector>

#include "runtime/core/Parallel.h"
#include "runtime/render/StripedPng.h"

namespace workshop {
namespace {

using rt::StripedPng;

// What a stripe unpacks to, at most. With more of them all threads of the game end together, but each costs
// the file some hundred bytes.
constexpr std::size_t stripeSize = 256 << 10;
// Files are as small as others make them; better packing takes six times as long for three percent.
constexpr int packing = 7;
constexpr int bytesAPixel = 4;

std::string number(std::uint32_t value) {
  return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
}

std::string chunk(std::string_view name, std::string_view content) {
  std::string bytes = number(std::uint32_t(content.size()));
  bytes.append(name).append(content);
  return bytes +
         number(std::uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(&bytes[4]), bytes.size() - 4)));
}

// What the neighbours of a byte let expect: that to the left, the one above, and the one above that to the
// left.
int expected(int filter, int left, int above, int corner) {
  switch (filter) {
    case 0:
      return 0;
    case 1:
      return left;
    case 2:
      return above;
    case 3:
      return (left + above) / 2;
  }
  const int toLeft = std::abs(above - corner), toAbove = std::abs(left - corner);
  const int toCorner = std::abs(left + above - 2 * corner);
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}

// Appends a row with the filter that leaves the smallest differences.
void addRow(std::string& rows, const std::uint8_t* row, const std::uint8_t* above, std::size_t length) {
  std::string best, tried(length + 1, '\0');
  long least = 0;
  for (int filter = 0; filter <= (above ? 4 : 1); ++filter) {
    long sum = 0;
    tried[0] = char(filter);
    for (std::size_t i = 0; i < length; ++i) {
      const bool isFirst = i < bytesAPixel;
      const int difference =
          row[i] - expected(filter, isFirst ? 0 : row[i - bytesAPixel], above ? above[i] : 0,
                            isFirst || !above ? 0 : above[i - bytesAPixel]);
      tried[i + 1] = char(difference);
      sum += std::abs(static_cast<signed char>(difference));
    }
    if (best.empty() || sum < least) best = tried, least = sum;
  }
  rows += best;
}

std::string pack(std::string& rows, bool isLast) {
  z_stream stream{};
  // Without head and sum, which belong to the whole.
  if (deflateInit2(&stream, packing, Z_DEFLATED, -MAX_WBITS, MAX_MEM_LEVEL, Z_FILTERED) != Z_OK)
    throw std::bad_alloc();
  std::string packed(deflateBound(&stream, uLong(rows.size())) + 16, '\0');
  stream.next_in = reinterpret_cast<Bytef*>(rows.data()), stream.avail_in = uInt(rows.size());
  stream.next_out = reinterpret_cast<Bytef*>(packed.data()), stream.avail_out = uInt(packed.size());
  deflate(&stream, isLast ? Z_FINISH : Z_FULL_FLUSH);
  packed.resize(packed.size() - stream.avail_out);
  deflateEnd(&stream);
  return packed;
}

}  // namespace

std::string toPng(int width, int height, const std::uint32_t* pixels) {
  if (width <= 0 || height <= 0) throw std::runtime_error("no PNG: the picture has no size");
  const std::size_t length = std::size_t(width) * bytesAPixel;
  const int rowsAStripe = int(std::clamp<std::size_t>(stripeSize / (length + 1), 1, std::size_t(height)));
  struct Stripe {
    std::string packed;
    uLong sum;
    std::size_t size;
  };
  std::vector<Stripe> stripes(std::size_t((height + rowsAStripe - 1) / rowsAStripe));
  rt::parallel(stripes.size(), [&](std::size_t index) {
    const int top = int(index) * rowsAStripe, end = std::min(height, top + rowsAStripe);
    std::string rows;
    for (int y = top; y < end; ++y) {
      const auto* row = reinterpret_cast<const std::uint8_t*>(pixels + std::size_t(y) * std::size_t(width));
      addRow(rows, row, y == top ? nullptr : row - length, length);
    }
    const uLong sum = adler32_z(1, reinterpret_cast<const Bytef*>(rows.data()), rows.size());
    stripes[index] = {pack(rows, end == height), sum, rows.size()};
  });

  uLong sum = 1;
  for (const Stripe& stripe : stripes) sum = adler32_combine(sum, stripe.sum, z_off_t(stripe.size));
  stripes.front().packed.insert(0, StripedPng::packedHead);
  stripes.back().packed += number(std::uint32_t(sum));

  std::string bytes(StripedPng::signature);
  bytes += chunk("IHDR", number(std::uint32_t(width)) + number(std::uint32_t(height)) += StripedPng::kind);
  bytes += chunk(StripedPng::rowsChunk, number(std::uint32_t(rowsAStripe)));
  for (const Stripe& stripe : stripes) bytes += chunk("IDAT", stripe.packed);
  return bytes + chunk("IEND", {});
}

}  // namespace workshop
