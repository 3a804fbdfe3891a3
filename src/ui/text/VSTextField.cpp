/*
 * Puts a requested font name through the language's choice of font and, where no bitmap font
 * results, rebuilds the look of the drawn letters with colour, glows and boldness. `setFontName`
 * leads the way: it takes off the former dress, sets the font, and calls
 * `updateLanguageDependentFields` for vector fonts. The size limit and both offsets ask the
 * current font for its measures, so they hold for the font that is set when they are called.
 */
#include "ui/text/VSTextField.h"

#include <algorithm>
#include <cmath>

#include "app/display/TextStyle.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

constexpr double LARGEST = 200;
// Accents above capitals, in units of the drawn letters.
constexpr double ACCENT_HEIGHT = 2;

}  // namespace

const rt::Class& VSTextField::type() {
  static const rt::Class& type =
      rt::Class::define<VSTextField>("match.VSTextField", rt::TextField::type())
          .constructor<double, double, std::string, std::string, double, uint32_t, bool>();
  return type;
}
RT_CLASS(VSTextField)

VSTextField::VSTextField(double width, double height, std::string text, const std::string& fontName,
                         double fontSize, uint32_t color, bool bold, bool dynamicNumericOnly)
    : TextField(std::floor(width), std::floor(height), std::move(text), {}, fontSize, color, bold),
      _dynamicNumericOnly(dynamicNumericOnly) {
  // The base gets an empty name, since the choice of font needs `_dynamicNumericOnly`, which is
  // set only after the base is built.
  VSTextField::setFontName(fontName);
}

void VSTextField::setFontName(std::string name) {
  // The name of a vector font doesn't tell what the text wears.
  if (name == fontName() && FontsManager::isFontOfLanguage(name)) return;
  std::vector<rt::Glow> others = glows();
  // Glows that others have set must survive a change of font, so just those equal to one in
  // `_dress` go.
  std::erase_if(others, [this](const rt::Glow& glow) {
    return std::find(_dress.begin(), _dress.end(), glow) != _dress.end();
  });
  _dress.clear();
  setGlows(std::move(others));
  TextField::setFontName(
      _dynamicNumericOnly ? name : FontsManager::getFontNameByLanguage(name, false, _forceNonSystemFont));
  // This passes the requested name, not that of the font put in its place, because the requested
  // one carries the colours.
  if (!isBitmapFont()) updateLanguageDependentFields(name);
}

// Parts that the name doesn't mention add nothing, and without a colour in it the present one
// stays. The boldness set here replaces the constructor's `bold`.
void VSTextField::updateLanguageDependentFields(const std::string& fontName) {
  const rt::Lettering drawn = rt::Lettering::of(fontName);
  const bool isLatin = LocalizationUtil::isRomanLanguageAndLocale(GameConfig::language);
  const double blur = isLatin ? TextStyle::LATIN_BLUR : TextStyle::BLUR;
  if (drawn.color) setColor(*drawn.color);
  if (drawn.shadow) _dress.push_back({*drawn.shadow, 1, 4, 1, {}});
  if (drawn.stroke) _dress.push_back({*drawn.stroke, 1, blur, TextStyle::STRENGTH, {}});
  std::vector<rt::Glow> all = glows();
  all.insert(all.end(), _dress.begin(), _dress.end());
  setGlows(std::move(all));
  // The Korean letters are fat as they are.
  setBold(!LocalizationUtil::isKoreanLanguageAndLocale(GameConfig::language));
}

void VSTextField::setFontSize(double size) {
  const rt::BitmapFont* font = rt::Fonts::findBitmap(fontName());
  // Line height is a multiple of the font size: a field 50 high with a line height of 1.25 allows
  // at most 40. Vector fonts are held to `LARGEST` alone.
  TextField::setFontSize(std::min(size, font ? std::min(LARGEST, height() / font->lineHeight()) : LARGEST));
}

bool VSTextField::isBitmapFont() const {
  return rt::Fonts::findBitmap(fontName()) != nullptr;
}

double VSTextField::tailYOffset() const {
  const rt::BitmapFont* font = rt::Fonts::findBitmap(fontName());
  // With a line height of 1.2, a baseline at 0.9 and size 40 this gives 12.
  return font ? rt::rounded((font->lineHeight() - font->baseline()) * fontSize()) : 0;
}

double VSTextField::accentYOffset() const {
  const rt::BitmapFont* font = rt::Fonts::findBitmap(fontName());
  // Scales from the size at which the letters were drawn: drawn at 20 and shown at 40, the 2 units
  // become 4.
  return font ? rt::rounded(ACCENT_HEIGHT * fontSize() / font->size()) : 0;
}

}  // namespace match
