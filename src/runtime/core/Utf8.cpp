/*
 * Turns UTF-8 into code points and back. Reading goes through `next`, which decodes one letter and
 * moves the position on by at least one byte, so broken input gives one mark for each bad byte and
 * the loop still ends.
 */
#include "runtime/core/Utf8.h"

namespace rt {
namespace {

constexpr char32_t unreadable = 0xFFFD;

// Moves `at` behind the letter that begins there; a byte that begins none is skipped alone.
char32_t next(std::string_view text, size_t& at) {
  const auto first = static_cast<unsigned char>(text[at++]);
  if (first < 0x80) return first;
  // 0xC0 and 0xC1 could only begin overlong forms, and from 0xF5 on the letter would pass
  // 0x10FFFF.
  const int more = first >= 0xC2 && first < 0xE0   ? 1
                   : first >= 0xE0 && first < 0xF0 ? 2
                   : first >= 0xF0 && first < 0xF5 ? 3
                                                   : 0;
  if (more == 0) return unreadable;
  char32_t letter = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    if (at + static_cast<size_t>(i) >= text.size()) return unreadable;
    const auto byte = static_cast<unsigned char>(text[at + static_cast<size_t>(i)]);
    if (byte >> 6 != 2) return unreadable;
    // E2 82 AC gives 2, then 0x82, then 0x20AC.
    letter = letter << 6 | (byte & 0x3F);
  }
  constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
  // Refuses letters written longer than needed, such as E0 80 80 for 0, and surrogate halves.
  if (letter < smallest[more] || letter > 0x10FFFF || (letter >= 0xD800 && letter < 0xE000))
    return unreadable;
  at += static_cast<size_t>(more);
  return letter;
}

}  // namespace

std::u32string fromUtf8(std::string_view text) {
  std::u32string letters;
  // A letter takes at least one byte, so this is enough.
  letters.reserve(text.size());
  for (size_t at = 0; at < text.size();) letters += next(text, at);
  return letters;
}

std::string toUtf8(std::u32string_view letters) {
  std::string text;
  text.reserve(letters.size());
  for (const char32_t letter : letters) {
    const auto part = [&](int shift) { return static_cast<char>(0x80 | (letter >> shift & 0x3F)); };
    if (letter < 0x80) {
      text += static_cast<char>(letter);
    } else if (letter < 0x800) {
      text += {static_cast<char>(0xC0 | letter >> 6), part(0)};
    } else if (letter < 0x10000) {
      text += {static_cast<char>(0xE0 | letter >> 12), part(6), part(0)};
    } else {
      text += {static_cast<char>(0xF0 | letter >> 18), part(12), part(6), part(0)};
    }
  }
  return text;
}

}  // namespace rt
