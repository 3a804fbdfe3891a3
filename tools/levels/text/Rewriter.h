#pragma once

#include <string>
#include <vector>

#include "levels/text/LevelText.h"

namespace levels {

// Writes a plain level over the rows of what it was before. Rows that still say the same stay as they are,
// and a comment stays with what takes its line's place.
std::vector<std::string> rewrite(const std::vector<std::string>& rows, const rt::Value& was,
                                 const rt::Value& now, const Legend& legend);

}  // namespace levels
