#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "features/GameQuestions.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class StoreManager;
class User;

// Which packs the coin store shows to whom: players move up a tier when they buy something dearer. All by
// sku; "storeTierConfig" says the rest.
class StoreTierDef : public rt::Object {
 public:
  struct Tier {
    std::vector<std::string> bundles, currencies;
  };
  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    GameQuestions& questions;
    const User& user;
  };
  StoreTierDef(const StoreManager& store, const Services& services) : _store(store), _services(services) {}

  // "storeTierConfig", or what payers have in its place.
  void refresh();
  // A bundle of some weeks may have come or gone.
  void refreshBundles();
  const std::vector<std::string>& currencies() const { return _currencies; }
  const std::vector<Tier>& tiers() const { return _tiers; }
  // What comes when the player asks for more.
  const Tier& extend() const { return _extend; }

  // What the store shows to one who last bought that, and is short of `minAmount` coins.
  Tier getConditionalTier(std::string_view lastPurchasedSku = {}, int minAmount = 0) const;
  // The bundle of some weeks that runs now: its "sku", "startTime" and "endTime"; absent when there is none.
  rt::Value getSpecialBundle() const;
  std::string replaceSku(std::string_view sku, bool checkIos = true) const;
  static bool skuEqual(std::string_view sku1, std::string_view sku2);
  // The one whose price is higher; in doubt the first.
  std::string getLargerSku(std::string_view sku1, std::string_view sku2) const;
  // As which product it counts for the next shelf: a bundle of some weeks as another one, and what no shelf
  // lists as none.
  std::string usualSku(std::string_view sku) const;
  // The product of the tier that a product leads to.
  std::string translateToSkuWithSameValue(std::string_view sku) const;

 protected:
  void onCreated() override;

 private:
  std::vector<std::string> replaced(const rt::Value& skus, bool checkIos = true) const;
  std::optional<size_t> tierOf(std::string_view lastPurchasedSku) const;

  const StoreManager& _store;
  Services _services;
  rt::Value _config;
  std::vector<std::string> _currencies;
  std::vector<Tier> _tiers;
  Tier _extend;
};

}  // namespace match
