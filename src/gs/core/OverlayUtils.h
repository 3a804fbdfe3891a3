#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace gs {

// An overlay has the shape of the tree that it changes and names only what becomes different. A member is
// set, or merged where both sides are objects; "=name" replaces it whole, "-": [names] deletes. For a list
// the members are places, "+": [items] appends and "-": n cuts it to n items. A backslash before "=", "-" or
// another backslash makes it part of the name.
struct OverlayUtils {
  // Changes the tree itself; what the overlay brings is copied.
  static void apply(rt::Value base, const rt::Value& overlay);

  // What turns one object into the other. Where naming the changes would take more room than the whole new
  // value, that stands there. An APIError for what is no object.
  static rt::Value constructOverlay(const rt::Value& from, const rt::Value& to);
  // Below 0 where the overlay is shorter than the new object, about as JSON counts it.
  static double getOverlayCost(const rt::Value& from, const rt::Value& to);

  static std::string escapeKey(std::string_view key);
  static std::string unescapeKey(std::string_view key);
};

}  // namespace gs
