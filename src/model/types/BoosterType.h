#pragma once

#include <span>
#include <string_view>

namespace match {

// The ids of everything that helps in a level, and the two lists of what a player can own. Others name
// boosters by these texts: inventory, store, rewards, tracking.
struct BoosterType {
#define BOOSTER(constant, text, ...) static constexpr std::string_view constant = text;
#include "model/types/BoosterTypes.def"

  static constexpr std::string_view NOT_DEFINED = "not_defined";
  static constexpr std::string_view BOOSTERS = "boosters";
  static constexpr std::string_view PREGAME_BOOSTERS = "pregame_boosters";

  // All that can be stored. The first nine are used in a level, the others chosen before it.
  static const std::span<const std::string_view> STORABLE_BOOSTERS;
  // Those of today: what tracking reports and random rewards draw from.
  static const std::span<const std::string_view> NEW_STORABLE_BOOSTERS;

  // "booster", "pregame_booster", an unlimited one's own id, or "not_defined".
  static std::string_view boosterKind(std::string_view id);
  // Empty for those that the store doesn't show.
  static std::string_view getStoreItemTextureName(std::string_view id);
};

}  // namespace match
