#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace rt {

// What is wrong in a text, and where.
struct ParseError {
  std::string message;
  int line = 0;
  int column = 0;

  // "levels.json:12:5: message"
  std::string at(std::string_view file) const;
};

// Counts lines and columns up to a place in a text, both from 1.
void locate(std::string_view text, size_t offset, ParseError& error);

// An absent value when the text isn't JSON; `error` then says why. A byte order mark is skipped.
Value parseJson(std::string_view text, ParseError* error = nullptr);

// Compact, or indented by that many spaces a level. Absent members, functions and instances are left out of
// objects and null in lists; so are numbers that JSON can't say.
std::string writeJson(const Value& value, int indent = 0);

}  // namespace rt
