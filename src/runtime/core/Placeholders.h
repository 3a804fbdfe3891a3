#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace rt {

// A place in a format that a value is written to, as in C: "%5d", "%.2f". What the letters mean is the
// formatter's business.
struct Placeholder {
  // "%(name)s" takes that member of the first value.
  std::string_view name;
  // At most two digits; with a 0 in front the rest is filled with zeros.
  std::string_view width;
  int decimals = -1;
  char letter = 0;

  // Filled in front up to the width.
  std::string padded(const std::string& text) const;
};

// The format with its placeholders replaced. What is no whole placeholder stays as it is; a missing value is
// absent. One name anywhere, and all values are taken by name.
std::string fillPlaceholders(std::string_view format, const Value::List& values,
                             const std::function<std::string(const Placeholder&, const Value&)>& convert);

// A part of a date by its letter: D Y y m H I p M S, or all of it for c. In local time, from milliseconds
// since 1970.
bool isDateLetter(char letter);
std::string datePart(char letter, double epochMilliseconds);

}  // namespace rt
