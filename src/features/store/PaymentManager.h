#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "app/AbstractPersistableObject.h"
#include "features/store/AbstractStoreObject.h"
#include "features/store/PurchaseService.h"

namespace match {

class GrantLedger;
class StoreManager;
class User;

// Leads a purchase for real money from the request to the last thing in the pack. What is promised is saved
// before anybody pays, or nobody is asked to; each answer names the promise that it's for, however late it
// comes; what was paid is given once for each transaction; and only when that is on the disk does the service
// hear that it is done. What can't be given yet, since nobody keeps such things or the player has no room,
// stays owed.
//
// How it ends, "currencyPurchaseCompleted" tells: "success", the "sku", whether its contents were "custom"
// ones, and whether it's "late", which is an answer to something else than the player waits for.
class PaymentManager final : public AbstractPersistableObject<PaymentManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PaymentManager";

  struct Services {
    rt::EventDispatcher& bus;
    GrantLedger& ledger;
    PurchaseService& purchases;
    const User& user;
    // While the platform's own window is open; may be none.
    std::function<void(bool isLocked)> lockRotation;
  };
  PaymentManager(StoreManager& store, const Services& services) : _store(store), _services(services) {}

  void request(const AbstractStoreObject& pack);
  void giveWhatIsOwed();
  // How much of that the player may still get for what was asked for in this run.
  double onItsWay(std::string_view content) const;

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 protected:
  void onCreated() override;

 private:
  void onFulfilled(rt::Event& event);
  void onFailed(rt::Event& event);
  void onSecond();
  // What the player has got for it, or will; absent when nobody knows what that is.
  rt::Value deliver(const rt::Value& answer);
  // No longer waits then; absent without any.
  rt::Value takePromise(const std::string& sku, const std::string& order);
  void askForPayment(const std::string& sku, const std::string& order);
  std::pair<int, double> worth(const rt::Value& contents) const;
  void give(const std::string& transaction, const std::string& sku, const rt::Value& contents, int part);
  void complete(bool isPaid, const rt::Value& outcome);

  StoreManager& _store;
  Services _services;
  // What the player waits for, if anything: its "sku", "order" and whether it's "custom"; and how many
  // seconds already.
  rt::Value _awaited;
  int _patience = 0;
  // The orders of this run.
  std::set<std::string, std::less<>> _orders;
  // By sku, what each request has promised that nobody has answered yet, the oldest first: its "order", the
  // "contents", whether they are "custom" ones, and what it "settles".
  rt::Value _promises = rt::Value::object();
  // By transaction, whether its contents were "custom", from their payment on until the store remembers it.
  rt::Value _paid = rt::Value::object();
  // By transaction: the "contents", and as which "part" of it they will be given.
  rt::Value _owed = rt::Value::object();
};

}  // namespace match
