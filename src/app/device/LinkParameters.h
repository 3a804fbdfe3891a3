#pragma once

#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// What a link that the friends' network opens the game with says after its "?" and its "#", which comes last.
// "a[0]=x" goes into a list.
rt::Value linkParameters(std::string_view link);

}  // namespace match
