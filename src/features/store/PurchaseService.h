#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/EventDispatcher.h"

namespace match {

// Who takes real money: the platform's store, or a stand-in for it. A request ends in one event or, when the
// network or the game has gone, in none. What is paid stays with the service until the game has finished it,
// and is told again at every start.
class PurchaseService : public rt::EventDispatcher {
 public:
  // The data hold the "sku" and, if this device has asked, the "order" that it gave, also in a later run; of
  // what was paid also the "transaction", by its id, and what proves it in that store: "signature" and
  // "signedData", "storeUserId" and "purchaseToken", or "storeData"; of what wasn't, whether the player has
  // "cancelled" it. REQUESTED comes from the game, as soon as the player wants to pay.
  static constexpr std::string_view REQUESTED = "purchaseRequested", FULFILLED = "purchaseFulfilled",
                                    FAILED = "purchaseFailed";
  // In seconds. A player doesn't wait longer for an answer; it may still come.
  static constexpr int PATIENCE = 16;

  // As the store shows it to this player: the sign, and right behind it the price.
  struct Product {
    std::string sku;
    std::string currency;  // "EUR"
    std::string symbol, price;
    std::string country = {};  // "DE"
  };

  // Who takes the money; "fake" where nobody does.
  virtual std::string_view vendor() const = 0;
  // What is for sale from now on. Tells of all that was paid and isn't finished.
  virtual void sell(const std::vector<std::string>& skus) = 0;
  // None before the store has answered, and for what it doesn't know.
  virtual const Product* product(std::string_view sku) const = 0;
  virtual void request(std::string_view sku, std::string_view order = {}) = 0;
  // The player has got it, and it is on the disk.
  virtual void finish(std::string_view transaction) = 0;
};

}  // namespace match
