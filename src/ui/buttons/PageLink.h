#pragma once

#include <string>

#include "runtime/controls/Button.h"

namespace match {

// A button that opens a page of the publisher. A page without an address has no button.
struct PageLink {
  static void join(rt::Button& button, const std::string& address);
  static void open(const std::string& address);
};

}  // namespace match
