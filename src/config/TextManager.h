#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// The game's texts in the player's language, by key.
class TextManager {
 public:
  // There, a text "key_web" stands in for "key".
  static inline bool isWeb = false;

  // A key without a text reads "*key*", so that it is seen. "%vc" becomes the currency's name.
  std::string getText(std::string_view key) const;
  bool keyExists(std::string_view key) const;
  const rt::Value& getTexts() const;
  size_t getTextCount() const { return getTexts().size(); }
};

}  // namespace match
