#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace gs {

struct StringUtils {
  static bool isNullOrWhiteSpace(std::string_view text) {
    return text.find_first_not_of(" \t\r\n\f") == std::string_view::npos;
  }
};

// A social id names a player's account on a network: the network's prefix, then the network's own id
// ("fb123"). Ids of the network "siwa" have dots where the library writes dashes.
struct SocialUtils {
  using Text = std::string_view;
  using MaybeText = std::optional<std::string>;

  static bool isValidSocialId(Text socialId);
  static MaybeText extractNetwork(Text socialId);
  static MaybeText extractNetworkId(Text socialId);
  // "facebook" is written "fb".
  static Text cleanNetwork(Text network) { return network == "facebook" ? "fb" : network; }
  static bool networkEqual(Text a, Text b) { return cleanNetwork(a) == cleanNetwork(b); }
  // None unless both are given.
  static MaybeText getSocialId(Text network, Text networkId);

  static std::string adaptSocialIdToGsFormat(Text socialId);
  static std::string adaptSocialIdFromGsFormat(Text socialId);
  static MaybeText adaptSocialIdUsingNetworkInfoToGsFormat(Text network, Text networkId);
  static MaybeText adaptSocialIdUsingNetworkInfoFromGsFormat(Text network, Text networkId);
  static std::string adaptNetworkIdToGsFormat(Text network, Text networkId);
  static std::string adaptNetworkIdFromGsFormat(Text network, Text networkId);
};

}  // namespace gs
