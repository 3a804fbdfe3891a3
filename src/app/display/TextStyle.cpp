#include "app/display/TextStyle.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

constexpr uint32_t WHITE = 0xFFFFFF;
constexpr double LATIN_BLUR = TextStyle::LATIN_BLUR, BLUR = TextStyle::BLUR, STRENGTH = TextStyle::STRENGTH;

// A glow of ours from an earlier call goes, others stay.
void setGlow(rt::TextField& field, const rt::Glow* glow) {
  std::vector<rt::Glow> glows = field.glows();
  std::erase_if(glows, [](const rt::Glow& old) {
    return old.strength == STRENGTH && (old.blur == LATIN_BLUR || old.blur == BLUR);
  });
  if (glow) glows.push_back(*glow);
  field.setGlows(std::move(glows));
}

void dressAsDrawn(rt::TextField& field) {
  const rt::Lettering drawn = rt::Lettering::of(field.fontName());
  field.setColor(drawn.color.value_or(WHITE));
  // Running text is all one colour.
  const bool isPlain = drawn.color && !drawn.stroke;
  const rt::Glow glow{drawn.stroke.value_or(WHITE), 1, BLUR, STRENGTH, {}};
  setGlow(field, isPlain ? nullptr : &glow);
}

}  // namespace

void TextStyle::localizeText(rt::TextField& field, std::string_view key, std::string_view locale,
                             const TextManager& texts) {
  const std::string font = field.fontName();
  dress(field, locale);
  if (!texts.keyExists(key)) field.setFontName(font);
  field.setText(texts.getText(key));
}

void TextStyle::dress(rt::TextField& field, std::string_view locale) {
  const std::string language(locale.empty() ? GameConfig::language : locale);
  if (LocalizationUtil::isRomanLanguageAndLocale(language)) {
    const rt::Glow glow{WHITE, 1, LATIN_BLUR, STRENGTH, {}};
    field.setColor(WHITE);
    setGlow(field, &glow);
    return;
  }
  // A field that has changed its font already is dressed: the new font's name knows no colours.
  if (!FontsManager::isFontOfLanguage(field.fontName())) dressAsDrawn(field);
  field.setFontName(FontsManager::getTTFFonts(language));
  // The Korean letters are fat as they are.
  field.setBold(!LocalizationUtil::isKoreanLanguageAndLocale(language));
}

void TextStyle::CJKCheck(rt::TextField& field) {
  if (!StringUtil::isCJK(field.text())) return;
  field.setFontName(std::string(FontsManager::PLAIN_FONT));
  if (field.color() == WHITE) field.setColor(0);
}

}  // namespace match
