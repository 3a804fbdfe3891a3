#pragma once

#include <map>
#include <string>
#include <string_view>

namespace match {

class PurchaseService;
struct StoreObjectDef;

// Prices in real money, as the player reads them.
class CurrencyUtil {
 public:
  struct Currency {
    std::string_view symbol;
    bool pre = true;  // the sign stands before the amount
  };
  // By ISO 4217 code.
  static const std::map<std::string_view, Currency>& supportedCurrencies();

  // The store's own price, or the catalogue's in dollars where the store has told none. Signs that our fonts
  // lack give way to the currency's code: "ILS 19.90".
  static std::string getFormatCurrency(const StoreObjectDef& storeObj);
  static std::string getFormatCurrency(const StoreObjectDef& storeObj, const PurchaseService& store);
  static bool hasLocalizedPrice(std::string_view currencyCode);
  // "R$ 1.234,56" is "1.234,56".
  static std::string stripCurrencySymbol(std::string_view str);
  // "US" is "USD"; empty for a country that isn't known.
  static std::string_view getCountryCurrencyCode(std::string_view countryCode);
};

}  // namespace match
