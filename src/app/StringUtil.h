#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

struct StringUtil {
  // Puts the values in the places that a text keeps for them, "%v0", "%v1" and so on; "\n" becomes a line
  // break.
  static std::string replace(std::string_view text, const rt::Value::List& values = {});
  static std::string firstLetterToUpperCase(std::string_view text);
  // All of it, accents and Cyrillic included; "ß" becomes "SS".
  static std::string toUpperCase(std::string_view text);
  // "007"
  static std::string createFixedDigitStringFromInt(int value, int digits);
  // The parts between the marks, also empty ones.
  static std::vector<std::string_view> split(std::string_view text, char mark);
  // Accented Latin letters as plain ones, for names in fonts that lack them.
  static std::string cleanSpecialChars(std::string_view text);
  // Letters that the drawn fonts don't have: Cyrillic, and all from the Korean ones on.
  static bool isCJK(std::string_view text);
};

}  // namespace match
