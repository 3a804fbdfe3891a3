/*
 * Reads a PNG whose rows are packed in independent stripes, one IDAT chunk each, so that several
 * threads can unpack them at once. `read` takes the chunks off the front in a fixed order, works
 * out from the head which rows belong to which stripe, and lets each stripe write straight into
 * its own part of the bitmap. A stripe that fails sets a shared flag, and the result is then an
 * empty bitmap, not a partial one.
 */
#include "runtime/render/StripedPng.h"

#include <zlib.h>

#include <algorithm>
#include <atomic>
#include <vector>

#include "runtime/core/Parallel.h"

namespace rt {
namespace {

constexpr size_t bytesAPixel = 4;

size_t number(std::string_view bytes) {
  size_t value = 0;
  for (const char byte : bytes.substr(0, 4)) value = value << 8 | static_cast<unsigned char>(byte);
  return value;
}

const Bytef* bytesOf(std::string_view text) {
  return reinterpret_cast<const Bytef*>(text.data());
}

// Name, content and sum of a part of the file.
struct Chunk {
  std::string_view bytes;

  // Takes it off the front of `rest`; none unless it's whole and has this name.
  static Chunk take(std::string_view& rest, std::string_view name) {
    // The size is tested first, as `rest.size() - 12` would wrap round for anything shorter. The
    // 12 are length, name and sum, four bytes each.
    if (rest.size() < 12 || rest.substr(4, 4) != name || number(rest) > rest.size() - 12) return {};
    const Chunk chunk{rest.substr(4, number(rest) + 8)};
    rest.remove_prefix(chunk.bytes.size() + 4);
    return chunk;
  }

  explicit operator bool() const { return !bytes.empty(); }
  std::string_view content() const { return bytes.substr(4, bytes.size() - 8); }
  // Has to come before `content`, which throws on an empty chunk. The sum covers name and content
  // but not the length.
  bool isSound() const {
    return *this && crc32_z(0, bytesOf(bytes), bytes.size() - 4) == number(bytes.substr(bytes.size() - 4));
  }
};

// Adds to each byte what `expected` makes of its neighbours: to the left, above, and above to the left.
template <class Expected>
void add(const uint8_t* differences, const uint8_t* above, uint8_t* row, size_t length,
         const Expected& expected) {
  // Pixels beyond the left edge count as 0.
  uint8_t left[bytesAPixel] = {}, corner[bytesAPixel] = {};
  for (size_t i = 0; i < length; i += bytesAPixel) {
    for (size_t k = 0; k < bytesAPixel; ++k) {
      const int sum = differences[i + k] + expected(left[k], above[i + k], corner[k]);
      left[k] = row[i + k] = static_cast<uint8_t>(sum);
      corner[k] = above[i + k];
    }
  }
}

// Of the three, the one next to left + above - corner; left before above before corner.
constexpr auto nearest = [](int left, int above, int corner) {
  // Compares without absolute differences. Left 10, above 20, corner 12: turn is 6, not over low,
  // so above wins with 20. Corner 15 gives 15, between the two, and wins itself; corner 18 gives
  // 24, and left wins with 10.
  const int low = std::min(left, above), high = std::max(left, above), turn = 3 * corner - left - above;
  const int other = turn >= high ? low : corner;
  return turn <= low ? high : other;
};

// `filtered` begins with the kind of its filter. False where there is no such kind.
bool unfilter(const uint8_t* filtered, const uint8_t* above, uint8_t* row, size_t length) {
  const uint8_t* from = filtered + 1;
  switch (*filtered) {
    case 0:
      std::copy_n(from, length, row);
      return true;
    case 1:
      // This kind ignores the row above, but `add` still reads it, so `from` stands in as memory
      // that is there.
      add(from, from, row, length, [](int left, int, int) { return left; });
      return true;
  }
  // The row above the first one belongs to another stripe, which may not be there yet.
  if (!above) return false;
  switch (*filtered) {
    case 2:
      add(from, above, row, length, [](int, int up, int) { return up; });
      return true;
    case 3:
      add(from, above, row, length, [](int left, int up, int) { return (left + up) / 2; });
      return true;
    case 4:
      add(from, above, row, length, nearest);
      return true;
  }
  return false;
}

// False unless it is exactly so many rows.
bool unpack(std::string_view packed, bool isLast, uint8_t* rows, size_t count, size_t length) {
  z_stream stream{};
  // Negative bits mean bare deflate data: only the first stripe has a zlib head, and `read` has
  // cut it off.
  if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return false;
  stream.next_in = const_cast<Bytef*>(bytesOf(packed));
  stream.avail_in = static_cast<uInt>(packed.size());
  std::vector<uint8_t> filtered(length + 1);
  int state = Z_OK;
  const auto unpackRow = [&] {
    stream.next_out = filtered.data(), stream.avail_out = static_cast<uInt>(filtered.size());
    state = inflate(&stream, Z_SYNC_FLUSH);
    return stream.avail_out == 0;
  };
  bool isWell = true;
  for (uint8_t* row = rows; isWell && row != rows + count * length; row += length)
    isWell = unpackRow() && unfilter(filtered.data(), row == rows ? nullptr : row - length, row, length);
  // What is left may only close the blocks: it has to be used up without yielding another byte.
  if (isWell && stream.avail_in > 0) {
    unpackRow();
    isWell = stream.avail_in == 0 && stream.avail_out == filtered.size();
  }
  constexpr int BETWEEN_BLOCKS = 128;
  // Exactly 128 means that inflate stopped right after a block that isn't the last, with no bits
  // left over in the byte, so the next stripe can start afresh.
  isWell = isWell && (isLast ? state == Z_STREAM_END : stream.data_type == BETWEEN_BLOCKS);
  inflateEnd(&stream);
  return isWell;
}

}  // namespace

Bitmap StripedPng::read(std::string_view bytes) {
  if (!bytes.starts_with(signature)) return {};
  bytes.remove_prefix(signature.size());
  const Chunk head = Chunk::take(bytes, "IHDR"), rows = Chunk::take(bytes, rowsChunk);
  if (!head.isSound() || !rows.isSound() || head.content().size() != 8 + kind.size() ||
      !head.content().ends_with(kind) || rows.content().size() != 4)
    return {};
  const size_t width = number(head.content()), height = number(head.content().substr(4));
  const size_t rowsAStripe = number(rows.content());
  // Keeps the division below from meeting 0, and also turns away a height of 0.
  if (rowsAStripe == 0 || rowsAStripe > height) return {};
  std::vector<Chunk> stripes;
  while (const Chunk stripe = Chunk::take(bytes, "IDAT")) stripes.push_back(stripe);
  // Rounded up: 100 rows at 32 a stripe need 4 stripes, the last with 4 rows.
  if (!Chunk::take(bytes, "IEND") || stripes.size() != (height + rowsAStripe - 1) / rowsAStripe) return {};

  Bitmap bitmap(static_cast<int>(width), static_cast<int>(height));
  const size_t length = width * bytesAPixel;
  std::atomic<bool> isWell = true;
  const auto unpackStripe = [&](size_t index) {
    const size_t top = index * rowsAStripe, count = std::min(rowsAStripe, height - top);
    const bool isFirst = index == 0, isLast = index + 1 == stripes.size();
    std::string_view packed = stripes[index].content();
    // A lone stripe is both first and last and loses both ends.
    const size_t around = (isFirst ? packedHead.size() : 0) + (isLast ? 4 : 0);
    if (!isWell || !stripes[index].isSound() || packed.size() < around ||
        (isFirst && !packed.starts_with(packedHead))) {
      isWell = false;
      return;
    }
    packed = packed.substr(isFirst ? packedHead.size() : 0, packed.size() - around);
    if (!unpack(packed, isLast, &bitmap.pixels[top * length], count, length)) isWell = false;
  };
  parallel(stripes.size(), unpackStripe, mostThreads);
  return isWell ? std::move(bitmap) : Bitmap();
}

}  // namespace rt
