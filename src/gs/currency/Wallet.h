#pragma once

#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

struct CurrencyType {
  static constexpr std::string_view COINS = "coins";
};

// Where a balance comes from: from before the wallet, earned, or bought.
struct CurrencySource {
  static constexpr std::string_view LEGACY = "legacy", SOFT = "soft", HARD = "hard";
};

// What the player has of one currency, by source. Each change is saved and noted for auditors.
class Currency : public rt::Object {
 public:
  // A balance from before, which can be brought along once. False when there was one, or it's nothing.
  virtual bool migrate(int32_t amount) = 0;
  // An APIError for nothing, or for a source that nothing can be added to.
  virtual void add(int32_t amount, std::string_view source) = 0;
  // What was bought goes before what was earned. False when that isn't enough, and for less than nothing.
  virtual bool consume(int32_t amount) = 0;
  // All sources without one.
  virtual int32_t balance(std::string_view source = {}) const = 0;
  // The game's own, kept with the next `save`.
  virtual rt::Value data() = 0;
  virtual void save() = 0;
  // Nothing changes balances but these calls.
  virtual void refresh() {}
};

// The player's currencies, which this device keeps. "coins" are always there.
class Wallet : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.currency.Wallet";

  virtual void refresh() {}
  // Null for an unknown one.
  virtual rt::Ref<Currency> getCurrency(std::string_view type) const = 0;
};

}  // namespace gs
