#include "runtime/core/Numbers.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "runtime/core/Json.h"
#include "runtime/core/Value.h"

namespace rt {
namespace {

std::string_view trimmed(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\f\v";
  size_t first = text.find_first_not_of(blanks);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Reads a decimal number at the start of the text and tells how much of it was read.
std::optional<double> decimal(std::string_view text, size_t& used) {
  size_t sign = !text.empty() && (text[0] == '+' || text[0] == '-') ? 1 : 0;
  std::string_view digits = text.substr(sign);
  // from_chars takes "inf" and "nan" as well, which no file of ours means as a number.
  if (digits.empty() || !((digits[0] >= '0' && digits[0] <= '9') || digits[0] == '.')) return std::nullopt;
  double number = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  if (error == std::errc::invalid_argument) return std::nullopt;
  used = sign + static_cast<size_t>(end - digits.data());
  if (error == std::errc::result_out_of_range) number = std::strtod(std::string(digits).c_str(), nullptr);
  return text[0] == '-' ? -number : number;
}

}  // namespace

int32_t toInt(double number) {
  if (!std::isfinite(number)) return 0;
  double cut = std::trunc(number);
  if (cut >= -2147483648.0 && cut <= 2147483647.0) return static_cast<int32_t>(cut);
  double wrapped = std::fmod(cut, 4294967296.0);
  if (wrapped < 0) wrapped += 4294967296.0;
  return static_cast<int32_t>(static_cast<uint32_t>(wrapped));
}

double rounded(double number) {
  return std::floor(number + 0.5);
}

std::string numberText(double number) {
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
  if (number == 0) return "0";
  char buffer[64];
  double size = std::fabs(number);
  auto format = size >= 1e21 || size < 1e-6 ? std::chars_format::scientific : std::chars_format::fixed;
  auto end = std::to_chars(buffer, buffer + sizeof buffer, number, format).ptr;
  return std::string(buffer, end);
}

std::optional<double> leadingNumber(std::string_view text) {
  size_t used = 0;
  return decimal(trimmed(text), used);
}

std::optional<double> wholeNumber(std::string_view text) {
  text = trimmed(text);
  if (text.size() > 2 && text[0] == '0' && (text[1] == 'x' || text[1] == 'X')) {
    uint64_t number = 0;
    auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), number, 16);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return static_cast<double>(number);
  }
  size_t used = 0;
  std::optional<double> number = decimal(text, used);
  return used == text.size() ? number : std::nullopt;
}

Value readLoosely(std::string_view text) {
  if (std::optional<double> number = wholeNumber(text)) return *number;
  Value parsed = parseJson(text);
  return parsed.isAbsent() ? Value(text) : parsed;
}

double toNumber(const Value& value) {
  switch (value.kind()) {
    case Value::Kind::null: return 0;
    case Value::Kind::boolean: return value.boolean() ? 1 : 0;
    case Value::Kind::number: return value.number();
    case Value::Kind::text:
      if (trimmed(value.text()).empty()) return 0;
      return wholeNumber(value.text()).value_or(std::numeric_limits<double>::quiet_NaN());
    default: return std::numeric_limits<double>::quiet_NaN();
  }
}

std::string toText(const Value& value) {
  switch (value.kind()) {
    case Value::Kind::absent: return "undefined";
    case Value::Kind::number: return numberText(value.number());
    case Value::Kind::text: return value.text();
    case Value::Kind::instance: return "[object]";
    case Value::Kind::function: return "[function]";
    default: return writeJson(value);
  }
}

}  // namespace rt
