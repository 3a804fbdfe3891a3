#include "features/boosters/UnlimitedBoosterManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/profile/PlayerFixture.h"

namespace match {
namespace {

using rt::Value;

struct GrantTest : PlayerFixture {
  GrantTest() { join(); }

  void join() {
    boosters = rt::make<UserBoostersManager>(UserBoostersManager::Services{*bus, questions, *record, *user});
    unlimited = rt::make<UnlimitedBoosterManager>(UnlimitedBoosterManager::Services{*bus, timers, questions});
    ledger = rt::make<GrantLedger>();
    user->joinLedger(*ledger);
    boosters->joinLedger(*ledger);
    unlimited->joinLedger(*ledger);
    gs::Persistence& kept = gs::GS::api().persistence();
    boosters->keepIn(kept);
    unlimited->keepIn(kept);
    ledger->keepIn(kept);
    pass();
  }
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

const Value PACK =
    Value::object({{"coins", 500}, {"booster:row_breaker", 2}, {"unlimited_booster:unlimited_bomb", 60}});

TEST_F(GrantTest, ThingsAreGivenOnce) {
  user->setLollipops(10);
  EXPECT_TRUE(ledger->pay("purchase/1", PACK, "purchase"));
  EXPECT_FALSE(ledger->pay("purchase/1", PACK, "purchase"));
  startAgain();
  EXPECT_FALSE(ledger->pay("purchase/1", PACK, "purchase"));
  EXPECT_EQ(user->lollipops(), 510);
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 2);
  EXPECT_EQ(unlimited->getTimeLeft("unlimited_bomb"), 60);
  EXPECT_FALSE(ledger->pay("gift/1", Value::object({{"coins", 1}, {"booster:row_breaker", 998}})))
      << "there is no room for so many";
  EXPECT_FALSE(ledger->pay("gift/1", Value::object({{"coins", 1}, {"castle", 1}})));
  EXPECT_EQ(user->lollipops(), 510);
}

// The game ends at the worst moment: the row is on the disk, and nothing has changed yet.
TEST_F(GrantTest, WhatOneRunLeavesOpenTheNextOneCarriesOut) {
  user->setLollipops(10);
  ledger->join("coins", {[](std::string_view, double amount) { return Value(10 + amount); },
                         [this](std::string_view, const Value&) {
                           stop();
                           throw std::runtime_error("the battery is empty");
                         },
                         {}});
  EXPECT_THROW(ledger->pay("purchase/2", PACK), std::runtime_error);
  startAgain();
  EXPECT_EQ(user->lollipops(), 10);
  ledger->finishOpen();
  ledger->finishOpen();
  EXPECT_EQ(user->lollipops(), 510);
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 2);
  EXPECT_TRUE(ledger->isPaid("purchase/2"));
}

}  // namespace
}  // namespace match
