/*
 * Reads texts from the language dictionary on each call, so a reloaded dictionary takes effect at
 * once, and fills in the currency's name, which is itself a text from there.
 */
#include "config/TextManager.h"

#include "app/Logging.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"

namespace match {
namespace {

constexpr std::string_view CURRENCY_MARK = "%vc";
constexpr std::string_view CURRENCY_NAME = "virtual_currency_name";

}  // namespace

const rt::Value& TextManager::getTexts() const {
  return ModelManager::instance().data(ModelManager::LANGUAGE_DICTIONARY);
}

bool TextManager::keyExists(std::string_view key) const {
  return !getTexts()[key].text().empty();
}

std::string TextManager::getText(std::string_view key) const {
  const std::string webKey = std::string(key) + "_web";
  const bool useWeb = isWeb && keyExists(webKey);
  std::string text = getTexts()[useWeb ? std::string_view(webKey) : key].text();
  if (text.empty()) {
    Logging::trace("Warning missing key ", key, " for language ", GameConfig::language);
    return "*" + std::string(key) + "*";
  }
  // The currency's name is returned as it stands, as a mark inside it would make this method call
  // itself without end.
  if (key == CURRENCY_NAME) return text;
  for (size_t at = text.find(CURRENCY_MARK); at != std::string::npos; at = text.find(CURRENCY_MARK, at)) {
    const std::string name = getText(CURRENCY_NAME);
    text.replace(at, CURRENCY_MARK.size(), name);
    // Goes on behind the inserted name; a mark within that name would otherwise be found again and
    // again.
    at += name.size();
  }
  return text;
}

}  // namespace match
