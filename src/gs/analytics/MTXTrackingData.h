#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace gs {

// What was paid for with real money, as the store tells it.
struct MTXTrackingData {
  explicit MTXTrackingData(std::string productId) : productId(std::move(productId)) {}
  // `purchase` is what the store has answered, `product` how it shows what was bought: "currencyCode"
  // or "currencySymbol", "localizedPrice" and "countryCode". Raises an APIError for a platform that has no
  // such store.
  static MTXTrackingData createWithTransaction(const rt::Value& purchase, const rt::Value& product,
                                               bool isAmazon = false);

  // The code, or else that of the sign; "" for a sign that several currencies share.
  static std::string currencyOf(const std::string& code, std::string_view symbol);

  int quantity() const { return _quantity; }
  // An APIError for less than 1.
  void setQuantity(int quantity);

  std::string productId;
  rt::Value productDetails;
  // The store's proof, and its own number for the purchase.
  std::string responseCode, storeTransactionId;
  std::string loccountryCd, loccurrCd, loccurrVal;
  bool isAmazon = false;

 private:
  int _quantity = 1;
};

}  // namespace gs
