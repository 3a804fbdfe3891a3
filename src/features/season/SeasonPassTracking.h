#pragma once

#include "features/season/SeasonPassManager.h"

namespace match {

// What the analysts hear of a season. That its screen was opened they hear as of every popup.
struct SeasonPassTracking {
  enum Operation : uint8_t {
    NEW_SEASON_STARTED,
    STARS_UPDATE,
    SEASON_END,
    PURCHASED_BY_POPUP,
    PURCHASED_BY_STORE,
    CLAIMED_FROM_MAIN_SCREEN,
    CLAIMED_FROM_STACKED_REWARDS,
  };
  static void track(const SeasonPassManager& season, Operation operation);
};

}  // namespace match
