#pragma once

#include "features/rewards/RewardsManager.h"

namespace match {

// Welcomes players who have played in a browser and come to a phone. The server marks them in their game data
// ("webTransition"), the gifts stand in "webTransitionConfig". What they are given they get once, however
// often they are marked.
struct WebTransitionManager {
  static constexpr std::string_view KEY = "com.vessoria.match.controller.WebTransitionManager";

  static bool enabled();
  // The player is marked and hasn't been welcomed. On the map, once in each run.
  static bool popupFlowShow(const rt::Value& popupData);

  // What there is for this player: costumes only for those who have come to know them.
  static RewardsManager::Rewards getRewardsArray();
  static void claimRewards(const RewardsManager::Rewards& rewards);
};

}  // namespace match
