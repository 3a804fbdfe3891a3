#pragma once

#include "runtime/core/Value.h"

namespace gs {

// Which service serves which interface, for the descriptor's "platform" and "version", with its own "di" over
// it. An APIError for what the descriptor lacks. The forms are those of DefaultInjector.
rt::Value serviceMapFor(const rt::Value& descriptor);

}  // namespace gs
