#pragma once

#include "runtime/core/Value.h"

namespace gs {

// An overlay has the shape of the tree that it changes and names only what becomes different. A member is
// set, or merged where both sides are objects; "=name" replaces it whole, "-": [names] deletes. For a list
// the members are places, "+": [items] appends and "-": n cuts it to n items. A backslash before "=", "-" or
// another backslash makes it part of the name.
struct OverlayUtils {
  // Changes the tree itself; what the overlay brings is copied.
  static void apply(rt::Value base, const rt::Value& overlay);
};

}  // namespace gs
