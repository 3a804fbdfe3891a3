#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/system/Files.h"

namespace match {

// The lettering that code asks for by name; the name says how it looks.
struct Fonts {
  static constexpr std::string_view
      // Counts, lives, times, amounts.
      Digits_Size42_ColorWhite_StrokeBrown_FixedWidth = "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth",
      // Numbers of levels on the map.
      Digits_Size42_ColorWhite_StrokeBrown_FixedWidth_Map =
          "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth_Map",
      // A level's score and moves, and what was bought.
      Digits_Size42_ColorWhite_StrokeBlue_FixedWidth = "Digits_Size42_ColorWhite_StrokeBlue_FixedWidth",
      // Running text.
      Caption_Size46_Color84253F = "Caption_Size46_Color84253F",
      // Titles and messages.
      Headline_Size46_StrokeB75750F = "Headline_Size46_StrokeB75750F",
      // Buttons.
      Headline_Size55_StrokeGray = "Headline_Size55_StrokeGray";
  // Those that have letters.
  static constexpr std::string_view AlphaList[] = {Caption_Size46_Color84253F, Headline_Size46_StrokeB75750F,
                                                   Headline_Size55_StrokeGray};
};

// Which font a text gets. Drawn letters serve the languages that are written in Latin ones; Russian, Chinese,
// Japanese and Korean get a vector font, ours or the device's.
struct FontsManager {
  // The device's own letters without any decoration.
  static constexpr std::string_view PLAIN_FONT = "_sans";

  // The device's platform; the game's start sets it.
  static inline std::string maker;

  // Makes the vector fonts of the app known.
  static void addFonts(const rt::Folder& content);
  // Chinese and Japanese share letters, but each has its own shapes of them. So whatever other fonts lack is
  // written as the game's language does; call it when that has changed.
  static void followLanguage();

  // "" where there is no font for the language. Digits are drawn in all of them.
  static std::string getFontNameByLanguage(std::string_view fontName, bool forceSystemFont = false,
                                           bool forceNonSystemFont = false);
  static std::string getTTFFonts(std::string_view locale);
  // The font itself, or the plain one when there is none of that name.
  static std::string pickSystemFontName(std::string_view fontName);
  static bool isValidFont(std::string_view fontName);
  // One of those that `getTTFFonts` gives.
  static bool isFontOfLanguage(std::string_view fontName);
  // Looks once whether the device has the fonts that `GameConfig::SYSTEM_FONTS_ENABLED` wants.
  static void checkSystemFontExistence();

  // What the first part of a name that speaks of a colour says: 0 for one that can't be read, white without
  // any.
  static uint32_t getFontColor(std::string_view fontName);
};

}  // namespace match
