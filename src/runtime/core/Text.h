#pragma once

#include <cctype>
#include <string>
#include <string_view>

namespace rt {

// Names that are looked up without regard to capitals are kept like this. Other than plain letters stay as
// they are.
inline std::string lowerCase(std::string_view text) {
  std::string small(text);
  for (char& letter : small) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
  return small;
}

// Without the blanks and line breaks at both ends.
inline std::string_view trimmed(std::string_view text) {
  constexpr std::string_view BLANKS = " \t\r\n";
  const size_t first = text.find_first_not_of(BLANKS);
  return first == text.npos ? "" : text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

}  // namespace rt
