#pragma once

#include <string_view>

#include "config/GameConfig.h"
#include "runtime/core/Value.h"

namespace match {

// What the server says on top of the configs that we ship, page by page. The services' client keeps it up to
// date; without services there is nothing.
struct RemoteConfig {
  static inline rt::Value current;

  static const rt::Value& page(std::string_view name) {
    static const rt::Value none;
    return GameConfig::ENABLE_GS ? current[name] : none;
  }
};

}  // namespace match
