#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

struct SocialUtil {
  // How large a picture the network is asked for.
  static constexpr std::string_view NORMAL = "normal", SMALL = "small", SQUARE = "square", LARGE = "large";

  // The address in a record of the network, {data: {url}}; "" without one.
  static std::string photoUrl(const rt::Value& pictureData) { return pictureData["data"]["url"].text(); }
};

}  // namespace match
