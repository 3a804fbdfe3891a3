#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "app/Record.h"

namespace match {

// A condition on the player's progress as configs write it: {"type": "current_level", "condition": "ge",
// "value": 20}.
struct SimpleRequirement {
  std::string type;
  // "e" and "ne" compare texts, "l", "g", "ge" and "le" numbers.
  std::string condition;
  std::string value;

  static std::span<const Field<SimpleRequirement>> fields();
  void reset() { *this = {}; }
};

// Tells whether a requirement is met. What can be asked for is a table that whoever knows an answer adds to;
// a type that nobody answers is never met.
class RequirementChecker {
 public:
  using Answer = std::function<rt::Value()>;

  static void answer(std::string_view type, Answer answer);
  static bool canStart(const SimpleRequirement& requirement);
};

}  // namespace match
