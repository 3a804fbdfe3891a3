/*
 * Chooses a font from the game's language, the platform and the fonts that are known.
 * `checkSystemFontExistence` stores its finding in `hasSystemFonts`, which `getTTFFonts` reads
 * later, so `maker` has to be set and the fonts known before that check. `followLanguage` works on
 * something else, the order of the plain fonts, and `getFontColor` reads nothing but the name it
 * is given.
 */
#include "assets/Fonts.h"

#include <algorithm>

#include "config/BuildConfig.h"
#include "config/GameConfig.h"
#include "config/InitGameConfig.h"
#include "config/LocalizationUtil.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

constexpr std::string_view androidFont = "Droid Sans Fallback";

// The order counts: `checkSystemFontExistence` leaves out the last row, so a language whose font
// has to be checked goes before it.
constexpr struct {
  std::string_view locale, ours, apples;
} fontsByLocale[] = {{"zh_cn", "NotoSansSC", "Heiti SC"},
                     {"ja_jp", "NotoSansSCJ", "Hiragino Mincho ProN"},
                     {"ko_kr", "BM-JUA", "Apple SD Gothic Neo"},
                     {"ru_ru", "Comfortaa", "Helvetica"}};

// Until the check has run, the app's own fonts are used.
bool hasSystemFonts = false;

bool isAndroid() {
  return FontsManager::maker.find("Android") != std::string::npos;
}

bool isApple() {
  return FontsManager::maker.find("iOS") != std::string::npos;
}

// The whole text in hexadecimal digits; what exceeds 32 bits is cut off above.
uint32_t hexadecimal(std::string_view text) {
  uint32_t number = 0;
  for (const char letter : text) {
    // Both halves are 16 long, so the remainder is the digit's value: 'C' is found at 28, which
    // gives 12.
    const size_t digit = std::string_view("0123456789abcdef0123456789ABCDEF").find(letter);
    // One letter that is no digit makes the whole text 0.
    if (digit == std::string_view::npos) return 0;
    number = number << 4 | static_cast<uint32_t>(digit % 16);
  }
  return number;
}

}  // namespace

void FontsManager::addFonts(const rt::Folder& content) {
  const std::string folder = "fonts/vector/";
  // A font reads its file when somebody writes with it, and may outlive the given folder.
  const auto own = std::make_shared<const rt::Folder>(content.path());
  rt::Fonts::addFiles(own->readJson(folder + "fonts.json"), [own, folder](const std::string& file) {
    return own->read(folder + file).value_or("");
  });
  ConfigSetting::whenChanged("systemFontsEnabled", &FontsManager::checkSystemFontExistence);
}

void FontsManager::followLanguage() {
  for (const auto& each : fontsByLocale) {
    rt::Font* own = each.locale == GameConfig::language ? rt::Fonts::find(each.ours) : nullptr;
    std::vector<rt::Ref<rt::Font>> fonts = rt::Fonts::plain();
    // A font that is first already stays there. This also makes sure that one is left after the
    // erasing below, which `begin() + 1` needs.
    if (!own || fonts.empty() || fonts.front() == own) continue;
    std::erase(fonts, own);
    // Second place, behind the first font: from A, B, C with C as the language's own comes A, C,
    // B.
    fonts.emplace(fonts.begin() + 1, own);
    rt::Fonts::setPlain(std::move(fonts));
  }
}

std::string FontsManager::getFontNameByLanguage(std::string_view fontName, bool forceSystemFont,
                                                bool forceNonSystemFont) {
  const std::string& language = GameConfig::language;
  // `forceSystemFont` only rules out the drawn letters of Roman languages. Digits and
  // `forceNonSystemFont` still keep the given name, even when both are forced.
  const bool isDrawn = !forceSystemFont && LocalizationUtil::isRomanLanguageAndLocale(language);
  if (isDrawn || forceNonSystemFont || fontName.find("Digits") != std::string_view::npos)
    return std::string(fontName);
  return getTTFFonts(language);
}

std::string FontsManager::getTTFFonts(std::string_view locale) {
  const bool fromDevice = GameConfig::SYSTEM_FONTS_ENABLED && hasSystemFonts;
  // One font serves every locale here, also those without a row in the table. Past this line,
  // `fromDevice` can only mean Apple's platform.
  if (fromDevice && isAndroid()) return pickSystemFontName(androidFont);
  for (const auto& each : fontsByLocale) {
    if (each.locale == locale) return pickSystemFontName(fromDevice ? each.apples : each.ours);
  }
  return {};
}

std::string FontsManager::pickSystemFontName(std::string_view fontName) {
  return std::string(isValidFont(fontName) ? fontName : PLAIN_FONT);
}

bool FontsManager::isValidFont(std::string_view fontName) {
  const std::vector<std::string> names = rt::Fonts::names();
  return std::find(names.begin(), names.end(), fontName) != names.end();
}

bool FontsManager::isFontOfLanguage(std::string_view fontName) {
  return fontName == PLAIN_FONT || fontName == androidFont ||
         std::any_of(std::begin(fontsByLocale), std::end(fontsByLocale),
                     [&](const auto& each) { return each.ours == fontName || each.apples == fontName; });
}

void FontsManager::checkSystemFontExistence() {
  // Every device of theirs has letters for Russian, the last one.
  const bool hasApples = std::all_of(std::begin(fontsByLocale), std::end(fontsByLocale) - 1,
                                     [](const auto& each) { return isValidFont(each.apples); });
  hasSystemFonts = (isAndroid() && isValidFont(androidFont)) || (isApple() && hasApples);
}

uint32_t FontsManager::getFontColor(std::string_view fontName) {
  // Goes through the parts between underscores. In "Caption_Size46_Color84253F" the first two have
  // no marker; the third loses "Color" and leaves "84253F", so the result is 0x84253F.
  while (!fontName.empty()) {
    const std::string_view part = fontName.substr(0, fontName.find('_'));
    for (const std::string_view marker : {"Color", "Stroke", "DropShadow", "color", "stroke", "dropShadow"}) {
      const size_t at = part.find(marker);
      if (at == std::string_view::npos) continue;
      // What stands before the marker is kept too, so "84253FColor" reads the same.
      const std::string value =
          std::string(part.substr(0, at)) + std::string(part.substr(at + marker.size()));
      return value == "gray" ? 0x808080 : hexadecimal(value);
    }
    // The last part has no underscore behind it, hence the limit.
    fontName.remove_prefix(std::min(fontName.size(), part.size() + 1));
  }
  return 0xFFFFFF;
}

}  // namespace match
