#include "runtime/system/Compression.h"

#include <openssl/evp.h>
#include <zlib.h>

#include <algorithm>

namespace rt {
namespace {

constexpr int zlibFormat = MAX_WBITS;
constexpr int gzipFormat = MAX_WBITS + 16;
// zlib counts in 32 bits.
constexpr size_t largestStep = 1 << 30;

Bytef* bytesOf(std::string_view text) {
  return reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
}

std::string pack(std::string_view bytes, int format) {
  z_stream stream{};
  std::string packed;
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, format, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    return packed;
  int state = Z_OK;
  while (state != Z_STREAM_END) {
    if (stream.avail_in == 0 && !bytes.empty()) {
      size_t step = std::min(bytes.size(), largestStep);
      stream.next_in = bytesOf(bytes);
      stream.avail_in = static_cast<uInt>(step);
      bytes.remove_prefix(step);
    }
    size_t filled = packed.size();
    packed.resize(filled + std::max<size_t>(256, stream.avail_in / 2));
    stream.next_out = bytesOf(packed) + filled;
    stream.avail_out = static_cast<uInt>(packed.size() - filled);
    state = deflate(&stream, bytes.empty() ? Z_FINISH : Z_NO_FLUSH);
    packed.resize(packed.size() - stream.avail_out);
  }
  deflateEnd(&stream);
  return packed;
}

std::optional<std::string> unpack(std::string_view bytes, int format, size_t largest) {
  z_stream stream{};
  if (inflateInit2(&stream, format) != Z_OK) return std::nullopt;
  std::string unpacked;
  int state = Z_OK;
  while (state == Z_OK) {
    if (stream.avail_in == 0) {
      size_t step = std::min(bytes.size(), largestStep);
      stream.next_in = bytesOf(bytes);
      stream.avail_in = static_cast<uInt>(step);
      bytes.remove_prefix(step);
    }
    size_t filled = unpacked.size();
    size_t room = std::min(std::max<size_t>(4096, filled), largest + 1 - filled);
    unpacked.resize(filled + room);
    stream.next_out = bytesOf(unpacked) + filled;
    stream.avail_out = static_cast<uInt>(room);
    state = inflate(&stream, Z_NO_FLUSH);
    unpacked.resize(unpacked.size() - stream.avail_out);
    if (unpacked.size() > largest) break;
    // A GZIP file may be several, one after the other.
    if (state == Z_STREAM_END && format == gzipFormat && stream.avail_in > 0) state = inflateReset(&stream);
  }
  bool whole = state == Z_STREAM_END && stream.avail_in == 0 && bytes.empty() && unpacked.size() <= largest;
  inflateEnd(&stream);
  if (!whole) return std::nullopt;
  return unpacked;
}

}  // namespace

std::string zlibPack(std::string_view bytes) {
  return pack(bytes, zlibFormat);
}

std::string gzipPack(std::string_view bytes) {
  return pack(bytes, gzipFormat);
}

std::optional<std::string> zlibUnpack(std::string_view bytes, size_t largest) {
  return unpack(bytes, zlibFormat, largest);
}

std::optional<std::string> gzipUnpack(std::string_view bytes, size_t largest) {
  return unpack(bytes, gzipFormat, largest);
}

std::string md5(std::string_view bytes) {
  constexpr char digits[] = "0123456789abcdef";
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  std::string text;
  if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr)) return text;
  for (unsigned i = 0; i < length; ++i) {
    text += digits[digest[i] >> 4];
    text += digits[digest[i] & 15];
  }
  return text;
}

}  // namespace rt
