/*
 * Writes values into printf-like formats. vsprintf hands convert to the placeholder reader as a
 * callback, and convert picks the conversion by the placeholder's letter, with textOf, fixed and
 * inBase as its helpers.
 */
#include "dev/kvo/Format.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "runtime/core/Numbers.h"
#include "runtime/core/Placeholders.h"

namespace match::kvo {
namespace {

// Lists are joined by commas at every depth: 1 and a list of 2 and 3 give "1,2,3". The first item
// is told by its address, so an empty one in front still gets its comma after it.
std::string textOf(const rt::Value& value) {
  if (value.isNone()) return "";
  if (!value.isList()) return rt::toText(value);
  std::string text;
  for (const rt::Value& item : value.items()) {
    if (&item != &value.items().front()) text += ',';
    text += textOf(item);
  }
  return text;
}

std::string fixed(double number, int decimals) {
  if (std::isnan(number)) return "NaN";
  // Large enough for the longest double: 309 digits, a sign, a point and the 20 decimals allowed
  // below.
  char text[400];
  std::snprintf(text, sizeof text, "%.*f", std::min(decimals, 20), number);
  return text;
}

std::string inBase(const char* digits, int32_t number) {
  char text[24];
  // Widened to 64 bits first, since the lowest 32-bit number has no positive counterpart in 32
  // bits.
  std::snprintf(text, sizeof text, digits, static_cast<unsigned>(std::abs(int64_t{number})));
  return (number < 0 ? "-" : "") + std::string(text);
}

std::string convert(const rt::Placeholder& how, const rt::Value& value) {
  const double number = value.isNone() ? 0 : rt::toNumber(value);
  switch (how.letter) {
    case 's':
      return how.padded(textOf(value));
    case 'f':
      return how.padded(how.decimals < 0 ? textOf(value) : fixed(number, how.decimals));
    case 'd':
      return how.padded(std::to_string(rt::toInt(number)));
    case 'o':
      return "0" + inBase("%o", rt::toInt(number));
    case 'x':
      // The base goes in front after the padding and doesn't count towards the width.
      return "0x" + how.padded(inBase("%x", rt::toInt(number)));
    case 'X':
      return "0x" + how.padded(inBase("%X", rt::toInt(number)));
    default:
      break;
  }
  if (rt::isDateLetter(how.letter)) return rt::datePart(how.letter, number);
  const bool saysNothing = std::string_view("aAbBjUwWZ").find(how.letter) != std::string_view::npos;
  return saysNothing ? "" : std::string(1, how.letter);
}

}  // namespace

std::string vsprintf(std::string_view format, const rt::Value::List& values) {
  return rt::fillPlaceholders(format, values, convert);
}

}  // namespace match::kvo
