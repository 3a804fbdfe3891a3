#include "runtime/render/PictureHead.h"

namespace rt {
namespace {

// As many as the largest page that a phone's graphics card takes.
constexpr int64_t mostPixels = 4096 * 4096;
// No packing makes more out of one byte.
constexpr int64_t mostFromByte = 1032;

constexpr const char* isCut = "its end is missing";

int64_t number(std::string_view bytes, size_t at, int length, bool isHighFirst) {
  int64_t value = 0;
  for (int i = 0; i < length; ++i) {
    const size_t place = at + static_cast<size_t>(isHighFirst ? i : length - 1 - i);
    value = value << 8 | (place < bytes.size() ? static_cast<unsigned char>(bytes[place]) : 0);
  }
  return value;
}

// Chunks of length, name, content and checksum, up to the one named IEND.
PictureHead readPng(std::string_view bytes) {
  PictureHead head{number(bytes, 16, 4, true), number(bytes, 20, 4, true)};
  int64_t packed = 0;
  for (size_t at = 8; at + 12 <= bytes.size();) {
    const auto length = static_cast<size_t>(number(bytes, at, 4, true));
    if (length > bytes.size() - at - 12) break;
    const std::string_view name = bytes.substr(at + 4, 4);
    if (name == "IDAT") packed += static_cast<int64_t>(length);
    if (name == "IEND") {
      // A row takes at least a bit a pixel, and one byte more.
      const int64_t least = head.height * (head.width / 8 + 1);
      if (least > packed * mostFromByte) head.fault = "it is too short for its size";
      return head;
    }
    at += length + 12;
  }
  head.fault = isCut;
  return head;
}

// Each scan is another way through the whole picture.
bool hasTooManyScans(std::string_view bytes) {
  constexpr int most = 100;
  int scans = 0;
  for (size_t at = 0; (at = bytes.find("\xFF\xDA", at)) != std::string_view::npos; at += 2) ++scans;
  return scans > most;
}

// Marked segments, of which one of a certain kind tells the size. Where the end is missing, decoders put grey
// without a word.
PictureHead readJpeg(std::string_view bytes) {
  PictureHead head{0, 0, isCut};
  if (bytes.rfind("\xFF\xD9") == std::string_view::npos) return head;
  if (hasTooManyScans(bytes)) return {0, 0, "it has too many scans"};
  for (size_t at = 2; at + 9 <= bytes.size();) {
    const int64_t mark = number(bytes, at, 2, true);
    if (mark == 0xFFFF) {
      ++at;
      continue;
    }
    const bool isSize =
        mark >= 0xFFC0 && mark <= 0xFFCF && mark != 0xFFC4 && mark != 0xFFC8 && mark != 0xFFCC;
    if (isSize) return {number(bytes, at + 7, 2, true), number(bytes, at + 5, 2, true)};
    at += 2 + static_cast<size_t>(number(bytes, at + 2, 2, true));
  }
  return head;
}

PictureHead readWebp(std::string_view bytes) {
  PictureHead head;
  if (bytes.size() < 16) return {0, 0, isCut};
  const std::string_view kind = bytes.substr(12, 4);
  if (kind == "VP8X") {
    head.width = number(bytes, 24, 3, false) + 1, head.height = number(bytes, 27, 3, false) + 1;
  } else if (kind == "VP8L") {
    const int64_t both = number(bytes, 21, 4, false);
    head.width = (both & 0x3FFF) + 1, head.height = (both >> 14 & 0x3FFF) + 1;
  } else {
    head.width = number(bytes, 26, 2, false) & 0x3FFF, head.height = number(bytes, 28, 2, false) & 0x3FFF;
  }
  if (bytes.size() < 30 || number(bytes, 4, 4, false) > static_cast<int64_t>(bytes.size()) - 8)
    head.fault = isCut;
  return head;
}

}  // namespace

PictureHead PictureHead::read(std::string_view bytes) {
  PictureHead head{0, 0, bytes.empty() ? "it is empty" : "it is no PNG, JPEG or WebP"};
  if (bytes.starts_with("\x89PNG\r\n\x1A\n")) head = readPng(bytes);
  if (bytes.starts_with("\xFF\xD8")) head = readJpeg(bytes);
  if (bytes.starts_with("RIFF") && bytes.size() >= 12 && bytes.substr(8, 4) == "WEBP") head = readWebp(bytes);
  if (head.fault) return head;
  if (head.width <= 0 || head.height <= 0) head.fault = "it has no size";
  if (head.width * head.height > mostPixels) head.fault = "it has too many pixels";
  return head;
}

}  // namespace rt
