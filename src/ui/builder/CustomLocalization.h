#pragma once

#include "config/TextManager.h"
#include "ui/builder/Interfaces.h"

namespace match {

// The game's texts, in the language that is set now.
class CustomLocalization : public ILocalization {
 public:
  explicit CustomLocalization(std::string locale) : _locale(std::move(locale)) {}

  std::string getLocalizedText(std::string_view key) override { return TextManager().getText(key); }
  std::string locale() const override { return _locale; }

 private:
  std::string _locale;
};

}  // namespace match
