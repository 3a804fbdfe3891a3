/*
 * Joins the player, the boosters and the timed boosters to one grant ledger, so that a test can
 * pay through the ledger and read the result from each of them.
 */
#pragma once

#include "features/boosters/UnlimitedBoosterManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/profile/PlayerFixture.h"

namespace match {

// A player with all that they can be granted.
struct GrantFixture : PlayerFixture {
  explicit GrantFixture(const std::string& place = {}) : PlayerFixture(place) { join(); }

  void join() {
    boosters = rt::make<UserBoostersManager>(UserBoostersManager::Services{*bus, questions, *record, *user});
    unlimited = rt::make<UnlimitedBoosterManager>(UnlimitedBoosterManager::Services{*bus, timers, questions});
    ledger = rt::make<GrantLedger>();
    // Whoever keeps a thing has to join before it can be paid: the ledger refuses a row with a
    // thing that nobody joined for.
    user->joinLedger(*ledger);
    boosters->joinLedger(*ledger);
    unlimited->joinLedger(*ledger);
    gs::Persistence& kept = gs::GS::api().persistence();
    boosters->keepIn(kept);
    unlimited->keepIn(kept);
    ledger->keepIn(kept);
    pass();
  }
  // The old managers go only after stop(), and join() builds new ones from what is stored.
  void startAgain() {
    stop();
    ledger = nullptr;
    boosters = nullptr;
    unlimited = nullptr;
    start();
    join();
  }

  rt::Ref<UserBoostersManager> boosters;
  rt::Ref<UnlimitedBoosterManager> unlimited;
  rt::Ref<GrantLedger> ledger;
};

}  // namespace match
