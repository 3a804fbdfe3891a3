#pragma once

#include <string>
#include <vector>

#include "Expression.h"
#include "Picture.h"

namespace art {

// All pictures of a folder on the board's own colours with their names below, for people to judge. Gives a
// PNG.
std::string contactSheet(const std::vector<const Picture*>& pictures, const Tables& tables);

}  // namespace art
