#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace rt {

// Plain values as bytes that come back exactly: every bit of a number, null, nesting, the order of keys, and
// texts that hold any bytes. Objects and functions are left out, as in JSON.
std::string packValue(const Value& value);

// Nothing when the bytes aren't one whole value.
std::optional<Value> unpackValue(std::string_view bytes);

}  // namespace rt
