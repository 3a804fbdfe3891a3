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

}  // namespace rt
