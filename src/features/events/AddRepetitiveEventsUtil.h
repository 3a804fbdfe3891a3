#pragma once

#include "runtime/core/Value.h"

namespace match {

// Events that recur are planned by their last occurrences alone: how far these lie apart, and how long they
// take, goes on for ever.
struct AddRepetitiveEventsUtil {
  // Adds to a config's list the occurrences around `now`, in seconds since 1970.
  static void addRepetitiveEvents(rt::Value events, double now);
};

}  // namespace match
