#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace gs {

// Fills the placeholders of a format: "%s" any value, "%d" a whole number, "%2.3f", "%x", "%o"; with a width
// to pad to, "%05d" with zeros. "%(name)s" takes that member of the first argument. Letters for parts of a
// date take epoch milliseconds. Missing arguments are no error, and there is nothing to attack: the values
// are read as what they are.
std::string vsprintf(std::string_view format, const rt::Value::List& arguments);

template <class... Arguments>
std::string sprintf(std::string_view format, const Arguments&... arguments) {
  return vsprintf(format, {rt::Value(arguments)...});
}

}  // namespace gs
