#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace rt {

class Value;

// Cuts toward zero and wraps at 32 bits; NaN and infinities give 0.
int32_t toInt(double number);
// The nearest whole number, halves upwards: floor(x + 0.5).
double rounded(double number);
// The shortest text that reads back as the same number; whole numbers without a point.
std::string numberText(double number);

// Three ways to read a number from text; 0x… reads as hexadecimal.
// The longest number that the text begins with ("12px" gives 12); blanks before it are skipped.
std::optional<double> leadingNumber(std::string_view text);
// The whole text, blanks around it aside.
std::optional<double> wholeNumber(std::string_view text);
// A number when the text is one (blanks alone are 0), else what it says as JSON, else the text itself.
Value readLoosely(std::string_view text);

// What a value is worth as a number: true is 1, null and "" are 0, "12" is 12; anything else is NaN.
double toNumber(const Value& value);
// What a value looks like as text, as in a message or a joined key.
std::string toText(const Value& value);

}  // namespace rt
