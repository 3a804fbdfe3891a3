#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace rt {

// More than any file of ours unpacks to. Bytes from outside may claim to hold far more than memory.
constexpr size_t largestUnpacked = 64 << 20;

std::string zlibPack(std::string_view bytes);
std::string gzipPack(std::string_view bytes);

// Nothing when the bytes are broken, cut short or would unpack to more than `largest`.
std::optional<std::string> zlibUnpack(std::string_view bytes, size_t largest = largestUnpacked);
std::optional<std::string> gzipUnpack(std::string_view bytes, size_t largest = largestUnpacked);

// 32 lower-case hex digits.
std::string md5(std::string_view bytes);

}  // namespace rt
