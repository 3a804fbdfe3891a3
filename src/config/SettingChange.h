#pragma once

#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// Sets what a config can set, by the name that it has there, until that config is loaded again. Whoever waits
// for a change of it hears.
void changeSetting(std::string_view key, const rt::Value& value);

}  // namespace match
