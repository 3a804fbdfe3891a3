#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"
#include "features/store/AbstractStoreObject.h"
#include "features/store/PaymentManager.h"
#include "features/store/StoreTierDef.h"

namespace match {

class User;

// Everything that is for sale, and the place where it is bought with coins. What nobody in this game keeps,
// such as keys of a tower that isn't there, isn't for sale.
class StoreManager final : public AbstractPersistableObject<StoreManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.StoreManager";
  // Types of things. There are many of the first six, and one of each of the others, whatever the name.
  static constexpr std::string_view BUNDLE = "bundle", CURRENCY = "currency", BOOSTER = "booster",
                                    PREGAME_BOOSTER = "pregame_booster",
                                    POSTGAME_BOOSTER = "postgame_booster", COSTUME_CHARGE = "costume_charge",
                                    LIFE = "life", UNLOCK_EPISODE = "unlock_episode", GLAZEPASS = "glazepass",
                                    GLOBAL_ENERGY = "global_energy",
                                    INFINITE_GLOBAL_ENERGY = "infinite_global_energy",
                                    MYSTERY_TOWER_KEY = "mystery_tower_key",
                                    MYSTERY_TOWER_KEEP_PLAYING = "mystery_tower_keep_playing",
                                    GRULOK_KEEP_PLAYING = "grulok_keep_playing";

  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    GameQuestions& questions;
    User& user;
    GrantLedger& ledger;
    PurchaseService& purchases;
    std::function<void(bool isLocked)> lockRotation;
  };
  explicit StoreManager(const Services& services);

  void keepAllIn(gs::Persistence& persistence);
  // Reads the catalogue; whatever was paid and not given yet follows.
  void init();

  using Item = rt::Ref<AbstractStoreObject>;
  // None for what isn't for sale.
  Item getStoreItem(std::string_view type, std::string_view name = {}) const;
  // All of a type, as the catalogue has them.
  std::vector<Item> getStoreItems(std::string_view type) const;
  // "bundle" or "currency".
  Item getStoreObjectByTypeSku(std::string_view type, std::string_view sku) const;
  // Also what can't be sold now but may have been.
  Item getStoreObjectBySku(std::string_view sku) const;
  bool checkSKUExists(std::string_view sku) const { return static_cast<bool>(getStoreObjectBySku(sku)); }
  bool canPurchase(int currentCoins, std::string_view storeItemType, std::string_view storeItemID) const;
  // Whether the game can give all that a promotion promises in place of the pack's own contents, and the
  // player doesn't have it.
  bool canSell(const StoreObjectDef& pack, const rt::Value& sale) const;
  bool hasRoomFor(const StoreObjectDef& object) const;
  // It brings the season's pass or a costume once more, or there is no season. A promotion may sell something
  // else in its place.
  bool isOwned(StoreObjectDef object, const rt::Value& sale = {}) const;
  // False for what is owned, and for a costume before the level where they begin.
  bool isOfUse(const StoreObjectDef& pack) const;
  // With all that comes besides now.
  rt::Value contentsOf(const StoreObjectDef& object) const;
  // The seconds of unlimited lives among that.
  int bonusLives(const StoreObjectDef& object) const;

  PurchaseService& purchases() const { return _services.purchases; }
  PaymentManager& payments() const { return *_payments; }

  // Up to date with the bundles of some weeks.
  StoreTierDef& storeTier();
  const std::string& lastPurchasedSku() const { return _lastPurchasedSku; }
  void resetStoreTier() { _lastPurchasedSku.clear(); }
  // The inventory has been opened once.
  bool firstTimeShowInventory() const { return _firstTimeShowInventory; }
  void setFirstTimeShowInventory(bool is);

  // A promotion sells a pack with contents of its own, until that is paid or comes to nothing.
  void setupCustomStoreObjectFromCRMData(AbstractStoreObject& storeObject, const rt::Value& customData);
  void restoreOriginalStoreData(std::string_view sku);
  bool isCustom(std::string_view sku) const { return _originals.has(sku); }

  // Takes the coins and gives the thing, for AbstractStoreObject.
  bool execute(const AbstractStoreObject& object, int cost, std::string_view source);
  // For PaymentManager, when everything has been given.
  void rememberPaid(const std::string& sku, bool isCustom);
  void tellPaid(const std::string& sku, const rt::Value& contents, const std::string& transaction);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 protected:
  void onCreated() override;

 private:
  bool canGive(const StoreObjectDef& object) const;
  void activatePostGameBooster(std::string_view name) const;
  void addCharges(const StoreObjectDef& object, rt::Value facts) const;
  void tellBought(const AbstractStoreObject& object, int cost, const rt::Value& facts,
                  const rt::Value& paidCoins = {}) const;
  void trackContents(std::string_view sku, const rt::Value& contents) const;

  Services _services;
  rt::Ref<PaymentManager> _payments;
  std::vector<Item> _items;
  rt::Ref<StoreTierDef> _storeTier;
  std::string _lastPurchasedSku;
  bool _firstTimeShowInventory = false;
  // Of packs that a promotion has changed, by sku.
  rt::Value _originals = rt::Value::object();
};

}  // namespace match
