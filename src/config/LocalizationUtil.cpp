/*
 * Chooses the game's locale from the device language or the developer's override and has its texts
 * loaded. mapLanguageAndLocale remembers the choice in `localeToLoad`; the first loadLocals brings
 * its texts and sets `loaded`, after which a changed choice loads at once. The remaining functions
 * answer questions about locales, regions and plural forms without touching that state.
 */
#include "config/LocalizationUtil.h"

#include <algorithm>
#include <cctype>

#include "config/GameConfig.h"
#include "config/LoadConfigCommand.h"

namespace match {
namespace {

constexpr std::string_view CJK_LANGUAGE_LOCALE[] = {"ru_ru", "ja_jp", "ko_kr", "zh_cn"};
constexpr std::string_view ALL_EU_LOCALE[] = {
    "BE", "BG", "CZ", "DK", "DE", "EE", "IE", "EL", "ES", "FR", "HR", "IT", "CY", "LV", "LT", "LU", "HU",
    "MT", "NL", "AT", "PL", "PT", "RO", "SI", "SK", "FI", "SE", "UK", "IS", "LI", "NO", "CH", "GB", "RU"};

std::string localeToLoad;
bool loaded = false;

template <class List>
bool contains(const List& list, std::string_view text) {
  return std::find(std::begin(list), std::end(list), text) != std::end(list);
}

std::string changed(std::string_view text, int (*change)(int)) {
  std::string result(text);
  // The character functions are undefined for negative values, which a plain char can have, hence
  // the cast.
  for (char& letter : result) letter = static_cast<char>(change(static_cast<unsigned char>(letter)));
  return result;
}

// "US" of "en-US-posix"; "" without a region.
std::string_view regionOf(std::string_view language) {
  const size_t dash = language.find('-');
  if (dash == std::string_view::npos) return {};
  // For "en-US-posix" the dashes are at 2 and 5, which leaves 5 - 2 - 1 = 2 letters. Without a
  // second dash the count is huge and substr cuts it at the end.
  return language.substr(dash + 1, language.find('-', dash + 1) - dash - 1);
}

}  // namespace

std::string LocalizationUtil::mapLanguageAndLocale() {
  const std::string_view device = deviceLanguage;
  std::string locale = GameConfig::languageOverride;
  if (locale.empty())
    locale = map(device.substr(0, device.find('-')), changed(regionOf(device), std::tolower));
  if (locale != localeToLoad) {
    // Set before the load, since loadLocals reads it.
    localeToLoad = locale;
    if (loaded) loadLocals();
  }
  return locale;
}

// "es" with "ar" gives "es_mx", which is listed before "es_es"; "nl" with "nl" isn't spoken at all
// and gives "en_us".
std::string LocalizationUtil::map(std::string_view language, std::string_view region) {
  const std::string wanted = std::string(language).append("_").append(region);
  if (contains(ALL_LANGUAGE_LOCALE, wanted)) return wanted;
  // The first of a language is the one for all other regions.
  for (std::string_view locale : ALL_LANGUAGE_LOCALE) {
    if (!language.empty() && locale.substr(0, locale.find('_')) == language) return std::string(locale);
  }
  return "en_us";
}

void LocalizationUtil::loadLocals() {
  loaded = true;
  if (LoadConfigCommand* command = LoadConfigCommand::instance()) command->loadLang(localeToLoad);
}

bool LocalizationUtil::isRomanLanguageAndLocale(std::string_view locale) {
  return !contains(CJK_LANGUAGE_LOCALE, locale);
}

// Goes by the device's region, not by the chosen locale: "en-DE" counts though its texts are
// "en_us". A device without a region doesn't count.
bool LocalizationUtil::isEULocale() {
  return contains(ALL_EU_LOCALE, changed(regionOf(deviceLanguage), std::toupper));
}

std::string LocalizationUtil::RussianPlurals(int amount, const std::string& singular,
                                             const std::string& plural1, const std::string& plural2) {
  // 21 has ones 1 and tens 2 and takes the singular, 23 takes plural1. 11 to 14 would look the
  // same by their ones, so tens of 1 are settled first; 112 also gives plural2.
  const int ones = amount % 10, tens = amount / 10 % 10;
  if (tens == 1) return plural2;
  if (ones == 1) return singular;
  return ones >= 2 && ones <= 4 ? plural1 : plural2;
}

}  // namespace match
