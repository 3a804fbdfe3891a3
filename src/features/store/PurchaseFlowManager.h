#pragma once

#include <functional>
#include <optional>

#include "features/store/StoreManager.h"

namespace match {

// Buys things for coins. A player who is short of them gets to the coin store, and has the thing as soon as
// the coins are paid, without another tap. One purchase waits at a time, the last one; it ends when the store
// is left, the payment comes to nothing or the coins still aren't enough, and no later coins buy it unasked.
//
// Whoever sells something sends
//   "purchase_item"          with the store object, or its "type" and "name": the player is asked first
//   "purchase_item_confirm"  with the same, perhaps in another "amount": they have said yes
// and hears "purchase_complete" with true or false, or nothing where no network leads to the store. Events
// order with "pmV2RequestPurchase" ("storeItemType", "storeItemID", "amount"); "pmV2PurchaseCompleted" tells
// the "type".
class PurchaseFlowManager : public rt::Object {
 public:
  using Item = StoreManager::Item;
  using Done = std::function<void(bool isBought)>;

  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    const User& user;
    StoreManager& store;
    std::function<bool()> isOnline;
  };
  explicit PurchaseFlowManager(const Services& services) : _services(services) {}

  // With an override at that price.
  void simplePurchase(const Item& item, int costOverride = 0, Done done = {}) {
    order(item, costOverride, std::move(done), false);
  }
  // Coins may have come from elsewhere than the store: what waits for them is bought, or ends.
  void finish() { _waiting ? end(true) : onExit(); }
  // The player is in the store for coins that a purchase lacks.
  bool isWaiting() const { return _waiting.has_value(); }
  // For something that can't be given before `done` says that the player has so many coins.
  void collectCoins(int cost, Done done) { start({{}, 0, cost, std::move(done), true}); }

 protected:
  void onCreated() override;

 private:
  struct Purchase {
    Item item;
    int amount, cost;
    Done done;
    // Whoever has hardly any coins is offered a promotion first.
    bool hasPromotion = false;
  };

  void onPurchaseItem(rt::Event& event);
  void onConfirm(rt::Event& event);
  void onExit();
  void onPaymentEnded(rt::Event& event);
  void onRequest(rt::Event& event);

  Item itemOf(const rt::Value& order) const;
  void buyInAmount(const Item& item, int amount, Done done, bool hasPromotion);
  void order(const Item& item, int costOverride, Done done, bool hasPromotion);
  void start(Purchase purchase);
  bool buy(const Purchase& purchase) const;
  void end(bool isWanted);
  void leaveOutWhatCame(Purchase& purchase) const;

  Services _services;
  std::optional<Purchase> _waiting;
};

}  // namespace match
