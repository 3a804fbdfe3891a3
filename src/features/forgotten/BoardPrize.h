#pragma once

#include <string>

#include "runtime/core/Value.h"
#include "runtime/render/Texture.h"

namespace match {

// How a board's reward looks: {"type", "amount", "subtype", "asset", "description",
// "descriptionKey"}.
struct BoardPrize {
  static rt::Ref<rt::Texture> picture(const rt::Value& reward);
  // "50", "2h" for what is free for a while, or what the server says in its place.
  static std::string amount(const rt::Value& reward);
  static std::string description(const rt::Value& reward);
};

}  // namespace match
