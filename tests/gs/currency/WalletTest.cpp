/*
 * Checks how a currency keeps legacy, hard and soft coins apart, in which order it spends them,
 * and what survives a restart. The tests read the three balances as one line of text and start the
 * library again to see what was stored.
 */
#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/currency/Wallet.h"
#include "gs/persist/Store.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

constexpr const char* FIRST = R"({"state0": {"wallet": {"gems": {"soft": 5}}}})";

struct WalletLibrary : Library {
  explicit WalletLibrary(const char* olderCoins = "null") : Library(FIRST) {
    // Must be stored before the coins are first asked for. Without older coins nothing is written.
    if (const Value older = parseJson(olderCoins); !older.isNone())
      get<Store>().setValue("com.orvo.gs.currency.CoinsCurrency", Value::object({{"v", 0}, {"d", older}}));
  }
  // An unknown type gives null, so ask here for known ones.
  Currency& currency(const char* type = "coins") { return *get<Wallet>().getCurrency(type); }
  // "legacy hard soft"
  std::string balances() {
    std::string all;
    for (const auto source : {CurrencySource::LEGACY, CurrencySource::HARD, CurrencySource::SOFT})
      all += (all.empty() ? "" : " ") + std::to_string(currency().balance(source));
    return all;
  }
};

TEST(Wallet, SpendsWhatWasBoughtBeforeWhatWasEarned) {
  WalletLibrary purse;
  EXPECT_EQ(purse.currency("gems").balance(), 5);
  EXPECT_FALSE(purse.get<Wallet>().getCurrency("shells"));
  Currency& coins = purse.currency();
  EXPECT_TRUE(coins.migrate(10));
  EXPECT_FALSE(coins.migrate(10));
  coins.add(100, CurrencySource::SOFT);
  coins.add(5, CurrencySource::HARD);
  EXPECT_FALSE(coins.consume(116));
  EXPECT_FALSE(coins.consume(-1));
  EXPECT_EQ(purse.balances(), "10 5 100");
  EXPECT_TRUE(coins.consume(30));
  // The 30 take 10 legacy, 5 hard and 15 soft coins.
  EXPECT_EQ(purse.balances(), "0 0 85");
  for (const auto source : {CurrencySource::LEGACY, std::string_view("found")})
    EXPECT_THROW(coins.add(5, source), APIError) << source;
  EXPECT_THROW(coins.add(0, CurrencySource::SOFT), APIError);
  // Nothing is lost, and nothing wraps.
  coins.add(std::numeric_limits<int32_t>::max(), CurrencySource::HARD);
  coins.add(1, CurrencySource::HARD);
  // The sum is capped too, though 85 soft coins lie beside the full hard ones. Spending it all
  // below empties hard and leaves the 85.
  EXPECT_EQ(coins.balance(), std::numeric_limits<int32_t>::max());

  coins.consume(std::numeric_limits<int32_t>::max());
  Value own = coins.data();
  // The value shares its object with the currency, so save() stores the unknown field too.
  own.set("lucky", 7);
  coins.save();
  GS::reset();
  GS::init(Library::descriptor(FIRST), [](bool) {});
  purse.pass();
  EXPECT_EQ(purse.balances(), "0 0 85");
  EXPECT_EQ(purse.currency().data()["lucky"], 7);
}

TEST(Wallet, BringsAlongTheCoinsOfAnOlderReleaseOnce) {
  WalletLibrary purse(R"({"cl": 50, "cf": 10, "cp": 5})");
  // cl becomes legacy, cp hard and cf soft.
  EXPECT_EQ(purse.balances(), "50 5 10");
  // Bringing them along counts as the one migration.
  EXPECT_FALSE(purse.currency().migrate(20));
  EXPECT_TRUE(purse.currency().consume(50));
  GS::reset();
  GS::init(Library::descriptor(FIRST), [](bool) {});
  purse.pass();
  EXPECT_EQ(purse.balances(), "0 5 10");
}

}  // namespace
}  // namespace gs
