#include "gs/core/Format.h"

#include <cstdio>

#include "gs/core/APIError.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Placeholders.h"

namespace gs {
namespace {

constexpr int MOST_DECIMALS = 20;

// "0x" or "0", with the sign behind it, as the servers' logs have it.
std::string based(std::string_view prefix, const char* digits, int32_t number) {
  char text[24];
  const int64_t size = number < 0 ? -int64_t{number} : number;
  std::snprintf(text, sizeof text, digits, static_cast<unsigned>(size));
  return std::string(prefix) + (number < 0 ? "-" : "") + text;
}

std::string fixed(const rt::Value& value, int decimals) {
  const double number = rt::toNumber(value);
  if (number != number) return "NaN";
  if (decimals > MOST_DECIMALS) throw APIError("%s decimals are too many", decimals);
  const int size = std::snprintf(nullptr, 0, "%.*f", decimals, number);
  std::string text(static_cast<size_t>(size), '\0');
  std::snprintf(text.data(), text.size() + 1, "%.*f", decimals, number);
  return text;
}

std::string datePart(char letter, const rt::Value& value) {
  if (value.isNumber()) return rt::datePart(letter, value.number());
  if (letter == 'c') throw APIError("%s is not a date", value);
  return {};
}

std::string converted(const rt::Placeholder& placeholder, const rt::Value& given) {
  const rt::Value value = given.isNone() ? rt::Value("") : given;
  switch (placeholder.letter) {
    case 's':
      return placeholder.padded(rt::toText(value));
    case 'f':
      return placeholder.padded(placeholder.decimals < 0 ? rt::toText(value)
                                                         : fixed(value, placeholder.decimals));
    case 'd':
      return placeholder.padded(std::to_string(rt::toInt(rt::toNumber(value))));
    case 'o':
      return based("0", "%o", rt::toInt(rt::toNumber(value)));
    case 'x':
      return based("0x", "%x", rt::toInt(rt::toNumber(value)));
    default:
      return rt::isDateLetter(placeholder.letter) ? datePart(placeholder.letter, value) : std::string();
  }
}

}  // namespace

std::string vsprintf(std::string_view format, const rt::Value::List& arguments) {
  return rt::fillPlaceholders(format, arguments, converted);
}

}  // namespace gs
