#pragma once

#include <string>
#include <string_view>

namespace match {

// What players are called who haven't told a name.
struct PVPNames {
  // The server's own, such as "orvo1234".
  static bool isDefaultName(std::string_view name);
  // One that stays with them, made from their number.
  static std::string getFakedName(std::string_view clientId);
};

}  // namespace match
