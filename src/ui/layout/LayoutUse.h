#pragma once

#include <string_view>
#include <vector>

#include "runtime/core/Class.h"

namespace match {

// Which class is built from which layout, and what its code looks up there by name. The game needs none of
// it; a test builds each layout for its class and tells what is missing before a player meets it. Fields of
// the class that begin with "_" are known from its table.
struct LayoutUse {
  const rt::Class& user;
  std::string_view layout;
  std::vector<std::string_view> names;

  static std::vector<LayoutUse>& all() {
    static std::vector<LayoutUse> uses;
    return uses;
  }
};

}  // namespace match

// Beside RT_CLASS: USES_LAYOUT(DynamicPopUp, "DynamicPopUpLayout", "dynamic_body", "titleribbon_instance")
#define USES_LAYOUT(T, layout, ...) USES_LAYOUT_AS(__COUNTER__, T, layout, __VA_ARGS__)
#define USES_LAYOUT_AS(id, ...) USES_LAYOUT_NAMED(id, __VA_ARGS__)
#define USES_LAYOUT_NAMED(id, T, layout, ...)                                          \
  namespace {                                                                          \
  [[maybe_unused]] const bool isLayoutUsed##id =                                       \
      (LayoutUse::all().push_back(LayoutUse{T::type(), layout, {__VA_ARGS__}}), true); \
  }
