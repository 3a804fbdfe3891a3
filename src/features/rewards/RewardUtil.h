#pragma once

#include "features/rewards/RewardsManager.h"

namespace match {

// Rewards that belong to no event of a season: wagers, competitions, prizes of videos, bonuses. They are made
// and given by the RewardsManager like all others; the analysts hear of them in another form.
struct RewardUtil {
  static constexpr std::string_view TRACK_ORIGINAL = "track_original",
                                    TRACK_EVENT_BONUS = "track_event_bonus";

  // `trackingId` is what the analysts call it, such as "HardWager_".
  static RewardsManager::Rewards claimRewards(RewardsManager& manager, const Occasion& occasion,
                                              const RewardsManager::Rewards& promised,
                                              std::string_view trackingId,
                                              std::string_view trackType = TRACK_ORIGINAL,
                                              std::string_view eventId = {});
};

}  // namespace match
