#include "gs/core/Format.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <ctime>
#include <optional>

#include "gs/core/APIError.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

constexpr int MOST_PLACEHOLDERS = 10001;
constexpr int MOST_DECIMALS = 20;
constexpr std::string_view LETTERS = "abcdfhijmopsuwxyz";

bool isWord(char letter) {
  return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_';
}
bool isDigit(char letter) {
  return letter >= '0' && letter <= '9';
}

struct Placeholder {
  std::string_view name;
  std::string_view width;
  int decimals = -1;
  char letter = 0;
  size_t length = 0;
};

// Reads the placeholder that the text begins with, if it is one.
std::optional<Placeholder> placeholderAt(std::string_view text) {
  Placeholder found;
  size_t at = 1;
  auto run = [&](auto belongs) {
    const size_t first = at;
    while (at < text.size() && belongs(text[at])) ++at;
    return text.substr(first, at - first);
  };
  if (at < text.size() && text[at] == '(') {
    ++at;
    found.name = run(isWord);
    if (found.name.size() < 2 || at >= text.size() || text[at] != ')') return std::nullopt;
    ++at;
  }
  found.width = run(isDigit);
  if (found.width.size() > 2) return std::nullopt;
  if (at < text.size() && text[at] == '.') {
    ++at;
    const std::string_view digits = run(isDigit);
    if (digits.empty()) return std::nullopt;
    found.decimals = static_cast<int>(std::min(rt::leadingNumber(digits).value_or(0), 1000.0));
  }
  if (at >= text.size()) return std::nullopt;
  found.letter = text[at];
  const char small = static_cast<char>(std::tolower(static_cast<unsigned char>(found.letter)));
  if (LETTERS.find(small) == std::string_view::npos) return std::nullopt;
  found.length = at + 1;
  return found;
}

// One "%(name)" anywhere makes every placeholder take its value by name.
bool isNamed(std::string_view format) {
  for (size_t at = format.find("%("); at != std::string_view::npos; at = format.find("%(", at + 1)) {
    size_t end = at + 2;
    auto skipBlanks = [&] {
      while (end < format.size() && std::isspace(static_cast<unsigned char>(format[end]))) ++end;
    };
    skipBlanks();
    const size_t first = end;
    while (end < format.size() && isWord(format[end])) ++end;
    if (end == first) continue;
    skipBlanks();
    if (end < format.size() && format[end] == ')') return true;
  }
  return false;
}

std::string padded(std::string text, std::string_view width) {
  if (width.empty()) return text;
  const bool zeros = width.size() == 2 && width[0] == '0';
  const auto size = static_cast<size_t>(rt::leadingNumber(width).value_or(0));
  if (text.size() < size) text.insert(0, size - text.size(), zeros ? '0' : ' ');
  return text;
}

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
  if (!value.isNumber()) {
    if (letter == 'c') throw APIError("%s is not a date", value);
    return {};
  }
  const auto seconds = static_cast<std::time_t>(value.number() / 1000);
  std::tm date{};
  localtime_r(&seconds, &date);
  switch (letter) {
    case 'D':
      return std::to_string(date.tm_mday);
    case 'Y':
      return std::to_string(date.tm_year + 1900);
    case 'y':
      return std::to_string(date.tm_year + 1900).substr(2, 2);
    case 'm':
      return std::to_string(date.tm_mon + 1);
    case 'H':
      return std::to_string(date.tm_hour);
    case 'I':
      return std::to_string((date.tm_hour + 11) % 12 + 1);
    case 'p':
      return date.tm_hour >= 12 ? "p.m" : "a.m";
    case 'M':
      return std::to_string(date.tm_min);
    case 'S':
      return std::to_string(date.tm_sec);
    default: {
      char text[64];
      std::strftime(text, sizeof text, "%c", &date);
      return text;
    }
  }
}

std::string converted(const Placeholder& placeholder, const rt::Value& given) {
  const rt::Value value = given.isNone() ? rt::Value("") : given;
  switch (placeholder.letter) {
    case 's':
      return padded(rt::toText(value), placeholder.width);
    case 'f':
      return padded(placeholder.decimals < 0 ? rt::toText(value) : fixed(value, placeholder.decimals),
                    placeholder.width);
    case 'd':
      return padded(std::to_string(rt::toInt(rt::toNumber(value))), placeholder.width);
    case 'o':
      return based("0", "%o", rt::toInt(rt::toNumber(value)));
    case 'x':
      return based("0x", "%x", rt::toInt(rt::toNumber(value)));
    case 'D':
    case 'Y':
    case 'y':
    case 'm':
    case 'H':
    case 'I':
    case 'p':
    case 'M':
    case 'S':
    case 'c':
      return datePart(placeholder.letter, value);
    default:
      return {};
  }
}

}  // namespace

std::string vsprintf(std::string_view format, const rt::Value::List& arguments) {
  static const rt::Value none;
  const rt::Value& first = arguments.empty() ? none : arguments.front();
  const bool named = isNamed(format);
  std::string text;
  size_t next = 0;
  int count = 0;
  for (size_t at = 0; at < format.size();) {
    const size_t sign = std::min(format.find('%', at), format.size());
    text += format.substr(at, sign - at);
    at = sign;
    if (at == format.size()) break;
    const std::optional<Placeholder> placeholder = placeholderAt(format.substr(at));
    if (!placeholder) {
      text += format[at++];
      continue;
    }
    if (++count > MOST_PLACEHOLDERS) return text += format.substr(at);
    const rt::Value& value = named                     ? first[placeholder->name]
                             : next < arguments.size() ? arguments[next]
                                                       : none;
    ++next;
    text += converted(*placeholder, value);
    at += placeholder->length;
  }
  return text;
}

}  // namespace gs
