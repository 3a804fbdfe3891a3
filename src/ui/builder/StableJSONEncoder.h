#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace match {

// JSON whose keys always stand in the same order, so that the same values give the same text. For files that
// people compare.
struct StableJSONEncoder {
  // Indented by so many spaces a level; 0 writes it all in one line.
  static std::string stringify(const rt::Value& value, int space = 2);
};

}  // namespace match
