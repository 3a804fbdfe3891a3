#pragma once

#include "runtime/text/TextField.h"

namespace match {

// The game's text. It is given the name of drawn letters; in languages that these can't write, a vector font
// takes their place and wears the colours that the name tells: "Headline_Size46_StrokeB75750F" has an
// outline.
class VSTextField : public rt::TextField {
 public:
  // Of a field's height to the size of its text.
  static constexpr double HEIGHT_FONTSIZE_RATIO = 1.278;

  explicit VSTextField(double width = 100, double height = 40, std::string text = {},
                       const std::string& fontName = "mini", double fontSize = 12, uint32_t color = 0,
                       bool bold = false, bool dynamicNumericOnly = false);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Replaces what the font before had brought.
  void setFontName(std::string name) override;
  // At most what the height can hold.
  void setFontSize(double size) override;
  // Numbers are drawn in every language. Set it before the font.
  void setDynamicNumericOnly(bool only) { _dynamicNumericOnly = only; }
  // So is this text, from the next font on.
  void setForceNonSystemFontFlag(bool force) { _forceNonSystemFont = force; }

  bool isBitmapFont() const;
  // Room below the ground on which the letters stand, and above the capitals.
  double tailYOffset() const;
  double accentYOffset() const;

 private:
  void updateLanguageDependentFields(const std::string& fontName);

  bool _dynamicNumericOnly, _forceNonSystemFont = false;
  // What the font's name has dressed the text in.
  std::vector<rt::Glow> _dress;
};

}  // namespace match
