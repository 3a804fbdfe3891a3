#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace gs {

// An address taken apart.
struct URL {
  std::string url;
  std::string protocol;
  std::string host;
  int port = 80;
  std::string path;
  // As they stand in the address, not decoded.
  rt::Value parameters = rt::Value::object();

  // Raises an APIError for a text without a protocol.
  static URL parse(std::string_view url);
  // "" for such a text.
  static std::string hostOf(std::string_view url);
  // Nobody can listen on the way there: it goes by https, or stays on this machine.
  static bool isPrivate(std::string_view url);
};

}  // namespace gs
