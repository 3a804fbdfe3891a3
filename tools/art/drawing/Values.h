#pragma once

#include <string>
#include <vector>

#include "Expression.h"

namespace art {

// The values that a short list stands for: "1..6" counts, "@pieces" names the rows of a table, "red blue" and
// "red,blue" are taken as they stand.
std::vector<std::string> values(const std::string& list, const Tables& tables);

}  // namespace art
