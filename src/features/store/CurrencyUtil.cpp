/*
 * Makes the text of a real-money price. getFormatCurrency() joins the symbol and price that
 * PurchaseService has for a sku, turns foreign digits and separators into ours, and checks that
 * the fonts can draw the result; if not, the currency's code takes the place of the symbol. For a
 * sku without a product it formats the catalogue's dollars itself. Apart from that, a fixed table
 * of currencies answers whether a code is known and which code belongs to a country.
 */
#include "features/store/CurrencyUtil.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "features/Singleton.h"
#include "features/store/StoreManager.h"
#include "runtime/core/Utf8.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

// Plain comparisons also work for the bytes of UTF-8 letters, which can be negative as char and
// which std::isdigit must not be given uncast.
bool isDigit(char letter) {
  return letter >= '0' && letter <= '9';
}

// "1,234.50"
std::string groupedText(double amount) {
  // Rounding to whole cents comes first, so a carry reaches the units: 1.999 is 200 cents and
  // becomes "2.00", not "1.100".
  const auto cents = static_cast<long long>(std::llround(amount * 100));
  std::string text = std::to_string(cents / 100);
  // Goes from right to left, so the places still to come don't shift: "1234567" becomes "1234,567"
  // at place 7, then "1,234,567" at place 4, and place 1 ends the loop.
  for (size_t place = text.size(); place > 3; place -= 3) text.insert(place - 3, ",");
  // The added 100 keeps a leading zero: 5 cents give "105", of which "05" is left.
  const std::string rest = std::to_string(100 + cents % 100);
  return text + '.' + rest.substr(1);
}

// Stores write prices as the device's region does: Arabic, Persian, Hindi and Bengali digits become ours, and
// a narrow blank between thousands one that our fonts have.
char32_t inOurDigits(char32_t letter) {
  // Each is the zero of ten digits in a row, so the distance from it is the digit's value: 0x663
  // lies 3 behind 0x660 and becomes '3'.
  constexpr char32_t ZEROS[] = {0x660, 0x6F0, 0x966, 0x9E6};
  // The Arabic decimal and thousands separators become point and comma, which
  // stripCurrencySymbol() knows; the two narrow blanks become a no-break space.
  constexpr std::pair<char32_t, char32_t> MARKS[] = {
      {0x66B, U'.'}, {0x66C, U','}, {0x2009, 0xA0}, {0x202F, 0xA0}};
  for (const char32_t zero : ZEROS)
    if (letter >= zero && letter < zero + 10) return U'0' + (letter - zero);
  for (const auto& [mark, ours] : MARKS)
    if (letter == mark) return ours;
  return letter;
}

// Blanks and marks of writing direction show no sign of their own, so a font needn't have them.
// For other letters one font of the list is enough, and with no fonts loaded every letter passes.
bool canBeWritten(char32_t letter) {
  constexpr std::u32string_view UNSEEN = U" \u00A0\u200E\u200F\u061C";
  const std::vector<rt::Ref<rt::Font>>& fonts = rt::Fonts::plain();
  return fonts.empty() || UNSEEN.find(letter) != UNSEEN.npos ||
         std::any_of(fonts.begin(), fonts.end(), [letter](const auto& font) { return font->has(letter); });
}

}  // namespace

const std::map<std::string_view, CurrencyUtil::Currency>& CurrencyUtil::supportedCurrencies() {
  // Gives a name to the false of Currency::pre; entries that leave it out keep the default, with
  // the sign in front.
  constexpr bool BEHIND = false;
  // Built at the first call and shared by all later ones. Keys and symbols are views of literals,
  // which live as long as the program. The order by code matters: getCountryCurrencyCode()
  // searches by it.
  static const std::map<std::string_view, Currency> all = {{"AED", {"AED", BEHIND}},
                                                           {"ARS", {"$"}},
                                                           {"AUD", {"A$"}},
                                                           {"BGN", {"лв", BEHIND}},
                                                           {"BHD", {"BD"}},
                                                           {"BOB", {"Bs."}},
                                                           {"BRL", {"R$"}},
                                                           {"CAD", {"C$"}},
                                                           {"CHF", {"Fr.", BEHIND}},
                                                           {"CLP", {"$"}},
                                                           {"CNY", {"¥"}},
                                                           {"COP", {"$"}},
                                                           {"CRC", {"₡"}},
                                                           {"CZK", {"Kč"}},
                                                           {"DKK", {"kr", BEHIND}},
                                                           {"DOP", {"RD$"}},
                                                           {"EGP", {"E£"}},
                                                           {"EUR", {"€"}},
                                                           {"GBP", {"£"}},
                                                           {"GTQ", {"Q"}},
                                                           {"HKD", {"HK$"}},
                                                           {"HNL", {"L"}},
                                                           {"HRK", {"kn", BEHIND}},
                                                           {"HUF", {"Ft", BEHIND}},
                                                           {"IDR", {"Rp"}},
                                                           {"ILS", {"₪"}},
                                                           {"INR", {"₹"}},
                                                           {"ISK", {"kr", BEHIND}},
                                                           {"JOD", {"JD", BEHIND}},
                                                           {"JPY", {"¥"}},
                                                           {"KRW", {"₩"}},
                                                           {"LTL", {"Lt", BEHIND}},
                                                           {"LVL", {"Ls"}},
                                                           {"MOP", {"MOP$"}},
                                                           {"MXN", {"Mex$"}},
                                                           {"MYR", {"RM"}},
                                                           {"NIO", {"C$"}},
                                                           {"NOK", {"kr", BEHIND}},
                                                           {"NZD", {"NZ$"}},
                                                           {"PEN", {"S/.", BEHIND}},
                                                           {"PHP", {"PhP", BEHIND}},
                                                           {"PLN", {"zł", BEHIND}},
                                                           {"PYG", {"₲"}},
                                                           {"QAR", {"QR", BEHIND}},
                                                           {"RON", {"lei", BEHIND}},
                                                           {"RSD", {"RSD", BEHIND}},
                                                           {"RUB", {"₽", BEHIND}},
                                                           {"SAR", {"SR", BEHIND}},
                                                           {"SEK", {"kr", BEHIND}},
                                                           {"SGD", {"S$"}},
                                                           {"THB", {"฿"}},
                                                           {"TRY", {"₺"}},
                                                           {"TWD", {"NT$"}},
                                                           {"UAH", {"₴"}},
                                                           {"USD", {"$"}},
                                                           {"UYU", {"$U"}},
                                                           {"VEF", {"Bs.F."}},
                                                           {"VND", {"₫", BEHIND}},
                                                           {"ZAR", {"R"}}};
  return all;
}

std::string CurrencyUtil::getFormatCurrency(const StoreObjectDef& storeObj, const PurchaseService& store) {
  const PurchaseService::Product* product = store.product(storeObj.sku);
  // Uses price() and not cost(), which would round the cents away: one unit at 4.99 reads "$4.99".
  if (!product) return '$' + groupedText(storeObj.price());
  // Whole code points are needed here, since the digits and marks to be replaced take several
  // bytes each in UTF-8.
  std::u32string letters = rt::fromUtf8(product->symbol + product->price);
  std::transform(letters.begin(), letters.end(), letters.begin(), inOurDigits);
  const std::string price = rt::toUtf8(letters);
  // A single letter that can't be drawn is enough to give up the symbol: "₺1.234,50" then becomes
  // "TRY 1.234,50". The digits must have been converted before, as stripCurrencySymbol() keeps
  // only ASCII ones.
  if (std::all_of(letters.begin(), letters.end(), canBeWritten)) return price;
  // No number without its currency.
  return product->currency + ' ' + stripCurrencySymbol(price);
}

std::string CurrencyUtil::getFormatCurrency(const StoreObjectDef& storeObj) {
  // Needs the Singleton's store manager to exist already.
  return getFormatCurrency(storeObj, Singleton::instance().storeManager()->purchases());
}

bool CurrencyUtil::hasLocalizedPrice(std::string_view currencyCode) {
  // Looks at the table alone, not at what the store offers; codes must be in capitals.
  return supportedCurrencies().count(currencyCode) > 0;
}

// A point belongs to the number only right behind a digit: "Fr. 5.90".
std::string CurrencyUtil::stripCurrencySymbol(std::string_view str) {
  std::string number;
  for (size_t i = 0; i < str.size(); ++i) {
    // Looks at the byte just before in the input, not at what was kept: in "S/.12.50" the first
    // point follows a slash and is dropped, the second follows a 2 and stays, which leaves
    // "12.50".
    const bool isPointInNumber = str[i] == '.' && i > 0 && isDigit(str[i - 1]);
    // Blanks are dropped even between thousands, so "1 234,50" becomes "1234,50". Bytes of
    // multi-byte letters never match, as they all lie outside ASCII.
    if (isDigit(str[i]) || isPointInNumber || str[i] == ',' || str[i] == ':') number += str[i];
  }
  return number;
}

std::string_view CurrencyUtil::getCountryCurrencyCode(std::string_view countryCode) {
  // A code sorts behind its own first two letters, so the first entry not below them is the only
  // candidate: "US" finds "USD". "DE" lands on "DKK", which doesn't start with it, and yields an
  // empty view; countries that share the euro aren't resolved here.
  const auto found = supportedCurrencies().lower_bound(countryCode);
  return found != supportedCurrencies().end() && found->first.starts_with(countryCode) ? found->first : "";
}

}  // namespace match
