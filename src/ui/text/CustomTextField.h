#pragma once

#include "runtime/text/TextField.h"

namespace match {

// A text that finds out which of its letters the font lacks. Developers check translations with it.
class CustomTextField : public rt::TextField {
 public:
  using TextField::TextField;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Off, the last answers stay.
  void setCheckNonEmbeddedFontsEnabled(bool enabled) { _checks = enabled; }
  // As of the last `redraw`.
  bool containNonEmbeddedFonts() const { return !_missing.empty(); }
  const std::string& missingFontChars() const { return _missing; }

  void redraw() override;

 private:
  bool _checks = false;
  std::string _missing;
};

}  // namespace match
