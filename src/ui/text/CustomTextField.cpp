/*
 * Redraws like any text field and then, if checks are on, looks up each letter of the text in the
 * current font.
 */
#include "ui/text/CustomTextField.h"

#include "runtime/core/Log.h"
#include "runtime/core/Utf8.h"
#include "runtime/text/Fonts.h"

namespace match {

const rt::Class& CustomTextField::type() {
  static const rt::Class& type =
      rt::Class::define<CustomTextField>("match.CustomTextField", rt::TextField::type());
  return type;
}
RT_CLASS(CustomTextField)

void CustomTextField::redraw() {
  TextField::redraw();
  if (!_checks) return;
  // Cleared on each checked redraw, so the answers tell of the present text alone.
  _missing.clear();
  const rt::Font* font = rt::Fonts::get(fontName());
  for (const char32_t letter : rt::fromUtf8(text())) {
    if (std::u32string_view(U"\r\n\b ").find(letter) != std::u32string_view::npos) continue;
    // Without a font every letter counts as missing. A letter that occurs twice is listed twice.
    if (font && font->has(letter)) continue;
    const std::string missing = rt::toUtf8({&letter, 1});
    rt::logWarning("Missing character ", missing, " in current font.");
    _missing += missing;
  }
}

}  // namespace match
