#pragma once

#include <string_view>

#include "config/TextManager.h"
#include "runtime/text/TextField.h"

namespace match {

// How texts are dressed for the script that they are written in.
struct TextStyle {
  // Of the outline: how far it reaches around vector letters, less in Latin script, and how solid it is.
  static constexpr double LATIN_BLUR = 2, BLUR = 6, STRENGTH = 10;

  // Writes a text of the game and dresses the field for a language, that of the game when none is named.
  // Where a vector font stands in for drawn letters, it gets their colours.
  static void localizeText(rt::TextField& field, std::string_view key, std::string_view locale = {},
                           const TextManager& texts = TextManager());
  // The same for a text that is written already.
  static void dress(rt::TextField& field, std::string_view locale = {});
  // For what players have written: letters that the drawn fonts lack are shown plainly, and black where they
  // would be white.
  static void CJKCheck(rt::TextField& field);
};

}  // namespace match
