#pragma once

#include <string_view>

#include "gs/system/SystemServices.h"

namespace gs::expr {

// What the player has achieved, as a server's expression reads it from the player's state; null where nothing
// stands there. An ExpressionError for what can't be read.
rt::Value playerScore(rt::Ref<SystemServices> system, std::string_view expression, const rt::Value& state);

}  // namespace gs::expr
