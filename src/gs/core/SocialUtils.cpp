#include "gs/core/SocialUtils.h"

#include <algorithm>

namespace gs {
namespace {

constexpr std::string_view DOTTED_NETWORK = "siwa";
constexpr std::string_view NETWORKS[] = {DOTTED_NETWORK, "fb", "qn", "orvo"};

std::string replaced(std::string_view text, char from, char to) {
  std::string result(text);
  std::replace(result.begin(), result.end(), from, to);
  return result;
}

// Only one network's ids change between the two forms.
std::string adapted(std::string_view network, std::string_view text, char from, char to) {
  return network.starts_with(DOTTED_NETWORK) ? replaced(text, from, to) : std::string(text);
}

}  // namespace

bool SocialUtils::isValidSocialId(Text socialId) {
  return extractNetworkId(socialId).value_or("") != "";
}

SocialUtils::MaybeText SocialUtils::extractNetwork(Text socialId) {
  if (socialId.size() <= 2) return std::nullopt;
  for (Text network : NETWORKS) {
    if (socialId.starts_with(network)) return std::string(network);
  }
  return std::nullopt;
}

SocialUtils::MaybeText SocialUtils::extractNetworkId(Text socialId) {
  const MaybeText network = extractNetwork(socialId);
  return network ? MaybeText(socialId.substr(network->size())) : std::nullopt;
}

SocialUtils::MaybeText SocialUtils::getSocialId(Text network, Text networkId) {
  if (StringUtils::isNullOrWhiteSpace(network) || StringUtils::isNullOrWhiteSpace(networkId))
    return std::nullopt;
  return std::string(cleanNetwork(network)).append(networkId);
}

std::string SocialUtils::adaptSocialIdToGsFormat(Text socialId) {
  return adapted(socialId, socialId, '.', '-');
}

std::string SocialUtils::adaptSocialIdFromGsFormat(Text socialId) {
  return adapted(socialId, socialId, '-', '.');
}

SocialUtils::MaybeText SocialUtils::adaptSocialIdUsingNetworkInfoToGsFormat(Text network, Text networkId) {
  const MaybeText socialId = getSocialId(network, networkId);
  return socialId ? MaybeText(adaptSocialIdToGsFormat(*socialId)) : std::nullopt;
}

SocialUtils::MaybeText SocialUtils::adaptSocialIdUsingNetworkInfoFromGsFormat(Text network, Text networkId) {
  const MaybeText socialId = getSocialId(network, networkId);
  return socialId ? MaybeText(adaptSocialIdFromGsFormat(*socialId)) : std::nullopt;
}

std::string SocialUtils::adaptNetworkIdToGsFormat(Text network, Text networkId) {
  return adapted(network, networkId, '.', '-');
}

std::string SocialUtils::adaptNetworkIdFromGsFormat(Text network, Text networkId) {
  return adapted(network, networkId, '-', '.');
}

}  // namespace gs
