#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match::kvo {

// Texts for the debug console, written as in C: "%05d", "%.2f", but no "%-5s". What can't be read stays as it
// is, and a missing value is an empty one; nothing ever fails. With names, as in "%(count)3d", the values
// come from one object. Whole numbers with x and o show their base: "0xff", "010".
std::string vsprintf(std::string_view format, const rt::Value::List& values);

template <class... Values>
std::string sprintf(std::string_view format, const Values&... values) {
  return vsprintf(format, {rt::Value(values)...});
}

}  // namespace match::kvo
