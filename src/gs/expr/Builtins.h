#pragma once

#include <string_view>

#include "runtime/core/Value.h"

namespace gs::expr {

class Engine;

// A function that expressions can call.
struct Builtin {
  std::string_view name;
  // One argument, or none.
  int needs;
  // Its value when the argument is missing.
  rt::Value (*missing)();
  rt::Value (*run)(Engine& engine, const rt::Value& argument);

  static const Builtin* find(std::string_view name);
};

}  // namespace gs::expr
