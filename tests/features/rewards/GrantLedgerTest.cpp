/*
 * Checks that the ledger gives a row of things as a whole and once. A row is paid under an id,
 * which is remembered over a restart, while an exchange has no id and may be repeated as long as
 * the coins last. The keepers come from the fixture, and the tests compare their stocks before and
 * after a new start.
 */
#include "features/rewards/GrantFixture.h"

namespace match {
namespace {

using rt::Value;

using GrantTest = GrantFixture;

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
  // 2 + 998 = 1000 breakers are too many, so the coin of the same row isn't given either and 510
  // stay.
  EXPECT_FALSE(ledger->pay("gift/1", Value::object({{"coins", 1}, {"booster:row_breaker", 998}})))
      << "there is no room for so many";
  EXPECT_FALSE(ledger->pay("gift/1", Value::object({{"coins", 1}, {"castle", 1}})));
  EXPECT_EQ(user->lollipops(), 510);
}

TEST_F(GrantTest, WhatIsPaidWithCoinsChangesAsAWhole) {
  user->setLollipops(20);
  const Value breakers = Value::object({{"coins", -12}, {"booster:row_breaker", 1}});
  EXPECT_TRUE(ledger->exchange(breakers));
  EXPECT_FALSE(ledger->exchange(breakers)) << "8 coins are left";
  // The coin could be paid from the 8, but 1 + 999 breakers don't fit, so nothing changes.
  EXPECT_FALSE(ledger->exchange(Value::object({{"coins", -1}, {"booster:row_breaker", 999}})));
  startAgain();
  EXPECT_EQ(user->lollipops(), 8);
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 1);
}

// The game ends at the worst moment: the row is on the disk, and nothing has changed yet.
TEST_F(GrantTest, WhatOneRunLeavesOpenTheNextOneCarriesOut) {
  user->setLollipops(10);
  // Takes the place of the real keeper of coins. The first function answers with the amount to end
  // at, 10 + 500 = 510; the second should set it, and ends the run instead.
  ledger->join("coins", {[](std::string_view, double amount) { return Value(10 + amount); },
                         [this](std::string_view, const Value&) {
                           stop();
                           throw std::runtime_error("the battery is empty");
                         },
                         {}});
  EXPECT_THROW(ledger->pay("purchase/2", PACK), std::runtime_error);
  startAgain();
  EXPECT_EQ(user->lollipops(), 10);
  // The open row goes first: 510, and then 3 more. The other way round, its stored 510 would wipe
  // out the gift.
  EXPECT_TRUE(ledger->pay("gift/2", Value::object({{"coins", 3}}))) << "after what was open";
  ledger->finishOpen();
  EXPECT_EQ(user->lollipops(), 513);
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 2);
  EXPECT_TRUE(ledger->isPaid("purchase/2"));
}

}  // namespace
}  // namespace match
