#pragma once

#include <functional>
#include <limits>
#include <span>
#include <string>
#include <string_view>

#include "app/Record.h"
#include "runtime/core/Object.h"

namespace match {

class StoreManager;

// An entry of the catalogue; "storeConfig" says what the fields mean.
struct StoreObjectDef {
  std::string type, name, display_name;
  double price_per_unit = 0;
  std::string currency_type;
  int amount = 0;
  std::string description, asset;
  bool visible = false;
  int includes_bonus = 0, bonus_tier = 0;
  rt::Value data;
  std::string sku;
  rt::Value variations = rt::Value::object();

  static std::span<const Field<StoreObjectDef>> fields();
  double price() const { return price_per_unit * amount; }
  bool isForMoney() const { return currency_type == "dollars"; }
  // What it brings, as the GrantLedger names things.
  rt::Value contents() const;
};

// Something that is for sale, for coins or for money. There is one of each, which whoever sells it may change
// before: its amount, its price.
class AbstractStoreObject : public rt::Object, public StoreObjectDef {
 public:
  AbstractStoreObject(StoreManager& store, StoreObjectDef def);
  using StoreObjectDef::type;

  // In whole coins or dollars.
  int cost() const;
  // Pays with coins, `costOverride` of them unless that is 0; what is for money needs one. False, and nothing
  // has changed, when the player hasn't got so many, or no room for it.
  bool buy(const std::function<void()>& callback = {}, int costOverride = 0, std::string_view source = {});
  // For money. How it ends, the PurchaseService tells, and the bus as "currencyPurchaseCompleted".
  void requestPayment();

  // The price after so many failed tries.
  void setCurrentVariation(int failCount);
  bool isPriceIncreased() const { return currentVariation > price_per_unit; }

  // Under which name it is tracked.
  std::string trackingName;
  // What is settled together with its payment: an account of the GrantLedger, or none.
  std::string settles;
  double currentVariation = std::numeric_limits<double>::quiet_NaN();

 private:
  StoreManager& _store;
};

}  // namespace match
