/*
 * Changes the language while the game runs, and checks whether the texts and fonts cover it. A
 * language button goes through speak, which brings language, fonts and UI in line before the rest
 * of the game hears of it. The check works on the language that is current: checkTexts and
 * checkFont each open a popup for the gaps they find, and the all clear comes only when neither
 * found one.
 */
#include <algorithm>
#include <set>

#include "app/NotificationType.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "config/TextManager.h"
#include "dev/settings/Sections.h"
#include "runtime/core/Log.h"
#include "runtime/core/Utf8.h"
#include "runtime/text/Fonts.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

// The buttons keep the locale as a bare pointer, which lasts because these are string literals.
constexpr struct {
  const char* name;
  const char* locale;
} LANGUAGES[] = {{"English(US)", "en_us"},    {"Spanish(Mexico)", "es_mx"}, {"French(France)", "fr_fr"},
                 {"Spanish(Spain)", "es_es"}, {"Japanese", "ja_jp"},        {"German(Germany)", "de_de"}};

void speak(Singleton& game, const char* locale) {
  // The override has to be set first, as the mapping in the next line is given no locale. Fonts
  // and UI builder follow the new language, and the event goes last so that listeners find all of
  // it in place.
  GameConfig::languageOverride = locale;
  GameConfig::language = LocalizationUtil::mapLanguageAndLocale();
  FontsManager::followLanguage();
  UiKit::instance().rebuildUiBuilder();
  game.bus().dispatchEventWith(NotificationType::LANGUAGE_CHANGED);
}

void show(const std::string& title, const std::string& body) {
  rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = GameConfig::language + title, .body = body})
      ->displayPopUp();
}

// The fonts that write the language, those that ship with the game.
std::vector<std::string> fontsInUse() {
  // Roman languages share a whole list of fonts, so each of them is checked; another language has
  // the one font that stands in for the headline.
  if (LocalizationUtil::isRomanLanguageAndLocale(GameConfig::language))
    return {std::begin(Fonts::AlphaList), std::end(Fonts::AlphaList)};
  return {FontsManager::getFontNameByLanguage(Fonts::Headline_Size55_StrokeGray)};
}

// The plain fonts lend what a font lacks.
std::set<char32_t> missingIn(const rt::Font& font, const std::string& text) {
  const auto isLent = [](char32_t letter) {
    return std::ranges::any_of(rt::Fonts::plain(),
                               [letter](const auto& plain) { return plain->has(letter); });
  };
  std::set<char32_t> missing;
  for (const char32_t letter : rt::fromUtf8(text)) {
    // Space and the control characters below it, such as line breaks, are not looked up. The set
    // keeps a letter once, however often the text has it.
    if (letter > U' ' && !font.has(letter) && !isLent(letter)) missing.insert(letter);
  }
  return missing;
}

// False when the font can't write everything; the log says which texts it can't.
bool checkFont(const std::string& name) {
  const rt::Font* font = rt::Fonts::get(name);
  // A name without a font counts as passed and doesn't hold back the all clear.
  if (!font) return true;
  std::string letters;
  // Gathers the gaps of all texts, so that a font opens one popup, while the log gets a line for
  // each text.
  std::set<char32_t> all;
  for (const auto& [key, text] : TextManager().getTexts().members()) {
    const std::set<char32_t> missing = missingIn(*font, text.text());
    if (!missing.empty()) rt::logWarning(name, " can't write all of ", key, ": ", text);
    all.insert(missing.begin(), missing.end());
  }
  // Each letter is followed by its code point, so é is listed with 233. That identifies it even
  // where the popup can't draw it.
  for (const char32_t letter : all)
    letters += rt::join(rt::toUtf8({&letter, 1}), " ", uint32_t{letter}, "  ");
  if (!all.empty()) show(" Missing Font", name + " is \nMissing characters:\n keys: " + letters);
  return all.empty();
}

bool checkTexts() {
  std::string keys;
  for (const auto& [key, text] : TextManager().getTexts().members()) {
    // A lone "*" counts as missing, just like an empty text.
    if (text.text().empty() || text.text() == "*") keys += key + " ";
  }
  if (!keys.empty()) show(" Missing Text", "Missing text key: " + keys);
  return keys.empty();
}

void checkLanguage() {
  // System fonts are off during the check, and the last line puts the former value back. A return
  // in between would leave them off.
  const bool before = std::exchange(GameConfig::SYSTEM_FONTS_ENABLED, false);
  bool isClear = checkTexts();
  // With &= every font is checked even after one has failed; && would stop at the first failure
  // and hide the others.
  for (const std::string& font : fontsInUse()) isClear &= checkFont(font);
  if (isClear) {
    rt::make<DynamicPopUp>(
        DynamicPopUp::Message{.title = "Font Check", .body = GameConfig::language + " all clear!"})
        ->displayPopUp();
  }
  GameConfig::SYSTEM_FONTS_ENABLED = before;
}

// The game speaks the last one of them then.
void checkFarEast(Singleton& game) {
  for (const char* locale : {"zh_cn", "ja_jp", "ko_kr"}) {
    rt::logInfo("Checking ", locale);
    // Must come before the check, which takes no locale and looks at the current language.
    speak(game, locale);
    checkLanguage();
    rt::logInfo("Finish checking ", locale);
  }
}

}  // namespace

FieldTable::Rows languageRows(Singleton& game) {
  // The empty second row is there for the loop below, which adds the languages to whichever row is
  // last.
  FieldTable::Rows rows = {{TableField::button("FontCycle", &checkLanguage),
                            TableField::button("Check Font ZH JA KO", [&game] { checkFarEast(game); })},
                           {}};
  for (const auto& language : LANGUAGES) {
    rows.back().push_back(
        TableField::button(language.name, [&game, locale = language.locale] { speak(game, locale); }));
  }
  return rows;
}

}  // namespace match
