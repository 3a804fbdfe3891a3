/*
 * Adds lives to the ledger and puts a rewards manager on top, which turns configs into rewards and
 * pays them through that ledger.
 */
#pragma once

#include "features/lives/LifeManager.h"
#include "features/rewards/GrantFixture.h"
#include "features/rewards/RewardsManager.h"

namespace match {

// The same with lives, and with whoever pays what configs promise.
struct RewardFixture : GrantFixture {
  explicit RewardFixture(const std::string& place = {}) : GrantFixture(place) { joinRewards(); }

  void joinRewards() {
    lives = rt::make<LifeManager>(LifeManager::Services{*bus, timers, questions, flags, *user});
    lives->joinLedger(*ledger);
    lives->keepIn(gs::GS::api().persistence());
    lives->init(5, 300);
    // Only now, when lives have joined too, can a row that an earlier run left open be carried out
    // whatever it holds.
    ledger->finishOpen();
    rewards = rt::make<RewardsManager>(RewardsManager::Services{*ledger, *user, *lives});
  }

  rt::Ref<LifeManager> lives;
  rt::Ref<RewardsManager> rewards;
};

}  // namespace match
