#pragma once

#include <string>
#include <string_view>

namespace match {

// The languages that the game speaks, and which of them a device gets.
struct LocalizationUtil {
  static constexpr std::string_view ALL_LANGUAGE_LOCALE[] = {
      "en_us", "de_de", "fr_fr", "it_it", "ja_jp", "ko_kr", "es_mx", "es_es", "pt_br", "ru_ru", "zh_cn"};

  // The player's preferred one, as in "en-US"; the game's start sets it.
  static inline std::string deviceLanguage;

  // The locale of the device, or the one that a developer forces. Its texts come with `loadLocals`, and from
  // then on with each change.
  static std::string mapLanguageAndLocale();
  static std::string map(std::string_view language, std::string_view region);
  static void loadLocals();

  static bool isRomanLanguageAndLocale(std::string_view locale);
  static bool isKoreanLanguageAndLocale(std::string_view locale) {
    return std::string_view("ko_kr").find(locale) != std::string_view::npos;
  }
  // Where players must be told about their privacy.
  static bool isEULocale();
  // The forms for one, for two to four, and for five and more.
  static std::string RussianPlurals(int amount, const std::string& singular, const std::string& plural1,
                                    const std::string& plural2);
};

}  // namespace match
