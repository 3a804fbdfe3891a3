#pragma once

#include <string>

#include "runtime/core/Log.h"

namespace rt {

// All warnings and errors since it was made, a line each.
struct Complaints : std::string {
  LogListener log{[this](LogLevel level, std::string_view line) {
    if (level >= LogLevel::warning) append(line).append("\n");
  }};
};

}  // namespace rt
