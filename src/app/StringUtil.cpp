/*
 * Changes, fills in and takes apart UTF-8 text. `letters` cuts a text into whole letters, which
 * toUpperCase and cleanSpecialChars look up in fixed tables and isCJK turns into code points.
 * replace and split go by bytes instead, which works because no byte of a longer letter equals an
 * ASCII character.
 */
#include "app/StringUtil.h"

#include <algorithm>
#include <cctype>
#include <unordered_map>

#include "runtime/core/Numbers.h"

namespace match {
namespace {

// Each letter in `letters` becomes the whole of `plain`: both "Š" and "Ś" give "S", and "Æ" gives
// "Ae".
constexpr struct {
  std::string_view letters;
  std::string_view plain;
} FOLDED[] = {
    {"ŠŚ", "S"},      {"Œ", "Oe"},     {"ŽŻŹ", "Z"},  {"šś", "s"},    {"œ", "oe"},   {"žżź", "z"},
    {"ÀÁÂÃÄÅĄ", "A"}, {"Æ", "Ae"},     {"ÇĆ", "C"},   {"ÈÉÊË", "E"},  {"ÌÍÎÏ", "I"}, {"Ð", "D"},
    {"ÑŃ", "N"},      {"ÒÓÔÕÖØ", "O"}, {"ÙÚÛÜ", "U"}, {"ŸÝ", "Y"},    {"Þ", "Th"},   {"ß", "ss"},
    {"àáâãäåą", "a"}, {"æ", "ae"},     {"çć", "c"},   {"èéêëę", "e"}, {"ìíîï", "i"}, {"ð", "d"},
    {"ñń", "n"},      {"òóôõöø", "o"}, {"ùúûü", "u"}, {"ýÿ", "y"},    {"þ", "th"},   {"ł", "l"},
    {"Ł", "L"},
};

// Expects the first byte of a letter, which tells the length: "é" begins with 0xC3, below 0xE0, so
// it has 2 bytes.
size_t letterSize(char first) {
  const auto byte = static_cast<unsigned char>(first);
  return byte < 0x80 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

// Calls `each` with every letter of a text, as it is written in bytes.
template <class Each>
void letters(std::string_view text, Each each) {
  for (size_t at = 0; at < text.size();) {
    // A letter cut short by the end of the text is passed on with the bytes that are there.
    const size_t size = std::min(letterSize(text[at]), text.size() - at);
    each(text.substr(at, size));
    at += size;
  }
}

const std::unordered_map<std::string_view, std::string_view>& foldedLetters() {
  // Keys and values are views of the literals in FOLDED, which last as long as the program.
  static const auto table = [] {
    std::unordered_map<std::string_view, std::string_view> made;
    for (const auto& row : FOLDED)
      letters(row.letters, [&](std::string_view letter) { made[letter] = row.plain; });
    return made;
  }();
  return table;
}

// Of the letters that our languages have: Latin with its accents, Cyrillic.
std::string capital(std::string_view letter) {
  // Both rows need the same order and the same number of bytes per letter, since a byte position
  // found in one is used in the other: "é" is at byte 18, and so is "É".
  constexpr std::string_view small = "àáâãäåæçèéêëìíîïðñòóôõöøùúûüýþœšžабвгдежзийклмнопрстуфхцчшщъыьэюяё";
  constexpr std::string_view large = "ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖØÙÚÛÜÝÞŒŠŽАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯЁ";
  if (letter.size() == 1)
    return std::string(1, static_cast<char>(std::toupper(static_cast<unsigned char>(letter[0]))));
  const size_t place = small.find(letter);
  return std::string(place == std::string_view::npos ? letter : large.substr(place, letter.size()));
}

uint32_t codeOf(std::string_view letter) {
  if (letter.size() == 1) return static_cast<unsigned char>(letter[0]);
  // Removes the length bits of the first byte; each further byte adds six bits. For "é", 0xC3
  // 0xA9, that is 3, then 3 * 64 + 0x29 = 0xE9.
  uint32_t code = static_cast<unsigned char>(letter[0]) & (0xFFu >> (letter.size() + 1));
  for (char next : letter.substr(1)) code = (code << 6) | (static_cast<unsigned char>(next) & 0x3F);
  return code;
}

}  // namespace

std::string StringUtil::replace(std::string_view text, const rt::Value::List& values) {
  std::string result;
  for (size_t at = 0; at < text.size();) {
    // In the text this is a backslash and an n, two characters.
    if (text.substr(at, 2) == "\\n") {
      result += '\n';
      at += 2;
      continue;
    }
    // The longest number that there is a value for: "%v10" is the tenth's, or with fewer values the first's
    // and a 0.
    size_t used = 0;
    size_t place = 0;
    if (text[at] == '%' && at + 2 < text.size() && (text[at + 1] == 'v' || text[at + 1] == 'V')) {
      size_t number = 0;
      for (size_t end = at + 2; end < text.size() && text[end] >= '0' && text[end] <= '9'; ++end) {
        number = number * 10 + static_cast<size_t>(text[end] - '0');
        // Keeps the last number that fitted, and stops long digit rows before `number` can
        // overflow.
        if (number >= values.size()) break;
        used = end + 1 - at;
        place = number;
        // A 0 in front ends the number: "%v01" is value 0 followed by a 1.
        if (number == 0) break;
      }
    }
    // Without a fitting value the "%" is copied and the rest follows, so the placeholder stays as
    // written. Inserted values aren't searched for placeholders.
    if (used > 0)
      result += rt::toText(values[place]);
    else
      result += text[at];
    at += std::max<size_t>(used, 1);
  }
  return result;
}

std::string StringUtil::toUpperCase(std::string_view text) {
  std::string upper;
  // "ß" is handled here because it grows to two letters, which the rows in `capital` can't
  // express.
  letters(text, [&](std::string_view letter) { upper += letter == "ß" ? "SS" : capital(letter); });
  return upper;
}

std::string StringUtil::firstLetterToUpperCase(std::string_view text) {
  if (text.empty()) return {};
  const std::string_view first = text.substr(0, letterSize(text[0]));
  return std::string(capital(first)).append(text.substr(first.size()));
}

std::string StringUtil::createFixedDigitStringFromInt(int value, int digits) {
  std::string text = std::to_string(value);
  const auto wanted = static_cast<size_t>(std::max(digits, 0));
  // A longer number is kept whole: 1234 with 3 digits stays "1234".
  if (text.size() < wanted) text.insert(0, wanted - text.size(), '0');
  return text;
}

// The parts are views of `text`, so its characters must outlive them. "a,,b" gives "a", "" and
// "b"; an empty text gives one empty part.
std::vector<std::string_view> StringUtil::split(std::string_view text, char mark) {
  std::vector<std::string_view> parts;
  for (size_t end; (end = text.find(mark)) != std::string_view::npos; text.remove_prefix(end + 1))
    parts.push_back(text.substr(0, end));
  parts.push_back(text);
  return parts;
}

std::string StringUtil::cleanSpecialChars(std::string_view text) {
  std::string result;
  letters(text, [&](std::string_view letter) {
    const auto plain = foldedLetters().find(letter);
    result += plain == foldedLetters().end() ? letter : plain->second;
  });
  return result;
}

bool StringUtil::isCJK(std::string_view text) {
  bool found = false;
  letters(text, [&](std::string_view letter) {
    const uint32_t code = codeOf(letter);
    // One such letter decides for the whole text: "ж" is 0x436 and counts, "é" is 0xE9 and
    // doesn't.
    found |= code > 0x1100 || (code >= 0x400 && code <= 0x4FF);
  });
  return found;
}

}  // namespace match
