/*
 * Makes a uniform payment record from what the different stores answer. createWithTransaction
 * takes the proof and the transaction from the fields that the platform's store uses, then the
 * price and currency from the product. A platform without such a store, a wrong Amazon mark or a
 * missing product raises an error, so no half-filled record gets out.
 */
#include "gs/analytics/MTXTrackingData.h"

#include <openssl/evp.h>

#include "gs/core/APIError.h"
#include "gs/system/PlatformUtils.h"

namespace gs {
namespace {

std::string base64(const std::string& bytes) {
  // Four characters for every three bytes begun, and one for the zero that EVP_EncodeBlock adds: 4
  // bytes need 4 * 2 + 1 = 9. The resize below cuts it to the 8 that count.
  std::string text(4 * ((bytes.size() + 2) / 3) + 1, '\0');
  const int length =
      EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                      reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
  text.resize(static_cast<size_t>(length));
  return text;
}

// A sign such as "$" isn't listed, because it doesn't tell which currency is meant.
constexpr std::pair<std::string_view, std::string_view> CURRENCIES[] = {
    {"US$", "USD"}, {"€", "EUR"},  {"£", "GBP"},  {"R$", "BRL"}, {"₩", "KRW"}, {"₹", "INR"}, {"₽", "RUB"},
    {"₺", "TRY"},   {"zł", "PLN"}, {"Kč", "CZK"}, {"₴", "UAH"},  {"฿", "THB"}, {"₫", "VND"}, {"₪", "ILS"}};

}  // namespace

// A code always wins: "CHF" with "€" stays "CHF". Without one, "€" gives "EUR", and an unlisted
// sign gives the empty code back.
std::string MTXTrackingData::currencyOf(const std::string& code, std::string_view symbol) {
  for (const auto& [sign, known] : CURRENCIES)
    if (code.empty() && sign == symbol) return std::string(known);
  return code;
}

void MTXTrackingData::setQuantity(int quantity) {
  if (quantity < 1) throw APIError("invalid MTX tracking quantity: %s", quantity);
  _quantity = quantity;
}

MTXTrackingData MTXTrackingData::createWithTransaction(const rt::Value& purchase, const rt::Value& product,
                                                       bool isAmazon) {
  MTXTrackingData record(purchase["sku"].text());
  record.isAmazon = isAmazon;
  const std::string_view platform = PlatformUtils::getPlatform();
  if (isAmazon && platform != PlatformUtils::PLATFORM_ANDROID)
    throw APIError("marked as an Amazon transaction but platform detected is %s", platform);
  if (platform == PlatformUtils::PLATFORM_ANDROID) {
    record.responseCode = purchase[isAmazon ? "storeUserId" : "signature"].text();
    record.storeTransactionId = purchase[isAmazon ? "purchaseToken" : "signedData"].text();
  } else if (platform == PlatformUtils::PLATFORM_IOS) {
    record.storeTransactionId = purchase["transaction"].text();
    const std::string receipt = purchase["storeData"].text();
    // A receipt that starts with a brace is raw text and gets encoded; any other goes on as it
    // stands.
    record.responseCode = receipt.starts_with('{') ? base64(receipt) : receipt;
  } else {
    throw APIError("invalid platform %s", platform);
  }
  if (product.isNone()) throw APIError("Unable to find product id %s", record.productId);
  record.loccurrCd = currencyOf(product["currencyCode"].text(), product["currencySymbol"].text());
  record.loccurrVal = product["localizedPrice"].text();
  record.loccountryCd = product["countryCode"].text();
  return record;
}

}  // namespace gs
