#pragma once

#include "runtime/core/Value.h"

namespace levels {

// Puts numbers in place of what people leave open: "all", and how much of the level each goal is.
void settleGoals(rt::Value& level);

// Of a plain level: leaves open again what goes without saying, and what the level was left open before.
void unsettleGoals(rt::Value& level, const rt::Value& before);

}  // namespace levels
