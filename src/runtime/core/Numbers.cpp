/*
 * Turns numbers, text and Values into one another. Reading from text goes through numberAt, which
 * also reports how many characters it used: leadingNumber ignores that count, while wholeNumber
 * insists that it covers the whole trimmed text. readLoosely and toNumber build on wholeNumber and
 * differ in what they fall back to, and toText leaves to writeJson the kinds it has no wording
 * for.
 */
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

// Reads the number at the start of the text and tells how much of it was read.
std::optional<double> numberAt(std::string_view text, size_t& used) {
  // from_chars takes no plus sign, so the sign is set aside here and a minus is put back in
  // `read`. A second sign, as in "--5", then fails the digit check below.
  size_t sign = !text.empty() && (text[0] == '+' || text[0] == '-') ? 1 : 0;
  std::string_view digits = text.substr(sign);
  // from_chars takes "inf" and "nan" as well, which no file of ours means as a number.
  if (digits.empty() || !((digits[0] >= '0' && digits[0] <= '9') || digits[0] == '.')) return std::nullopt;
  const char* last = digits.data() + digits.size();
  double number = 0;
  const auto read = [&](const char* end) {
    // Counted from the start of the text, so the sign is included.
    used = static_cast<size_t>(end - text.data());
    return text[0] == '-' ? -number : number;
  };
  // With no hexadecimal digit after the prefix this falls through to the decimal reading, which
  // takes just the "0" and leaves the "x" unread.
  if (digits.starts_with("0x") || digits.starts_with("0X")) {
    uint64_t whole = 0;
    auto [end, error] = std::from_chars(digits.data() + 2, last, whole, 16);
    number = static_cast<double>(whole);
    if (error == std::errc()) return read(end);
  }
  auto [end, error] = std::from_chars(digits.data(), last, number);
  if (error == std::errc::invalid_argument) return std::nullopt;
  // from_chars leaves the number untouched when it is out of range; strtod gives infinity for
  // "1e999". It needs the copy because a view has no closing zero.
  if (error == std::errc::result_out_of_range) number = std::strtod(std::string(digits).c_str(), nullptr);
  return read(end);
}

}  // namespace

int32_t toInt(double number) {
  if (!std::isfinite(number)) return 0;
  double cut = std::trunc(number);
  if (cut >= -2147483648.0 && cut <= 2147483647.0) return static_cast<int32_t>(cut);
  // 4294967295 stays as it is here and becomes -1 in the last cast; -2147483649 is lifted by 2^32
  // to 2147483647.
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
  // Catches negative zero too, which would otherwise print as "-0".
  if (number == 0) return "0";
  char buffer[64];
  double size = std::fabs(number);
  auto format = size >= 1e21 || size < 1e-6 ? std::chars_format::scientific : std::chars_format::fixed;
  auto end = std::to_chars(buffer, buffer + sizeof buffer, number, format).ptr;
  std::string text(buffer, end);
  // "1e-07" has a digit too many.
  if (size_t zero = text.find("e-0"); zero != std::string::npos) text.erase(zero + 2, 1);
  return text;
}

std::optional<double> leadingNumber(std::string_view text) {
  size_t used = 0;
  return numberAt(trimmed(text), used);
}

std::optional<double> wholeNumber(std::string_view text) {
  text = trimmed(text);
  size_t used = 0;
  std::optional<double> number = numberAt(text, used);
  // "12px" uses 2 of 4 characters and gives nothing. For empty text both sides are 0, but the
  // number is already none.
  return used == text.size() ? number : std::nullopt;
}

Value readLoosely(std::string_view text) {
  if (!text.empty() && trimmed(text).empty()) return 0;
  if (std::optional<double> number = wholeNumber(text)) return *number;
  Value parsed = parseJson(text);
  return parsed.isAbsent() ? Value(text) : parsed;
}

double toNumber(const Value& value) {
  switch (value.kind()) {
    case Value::Kind::null:
      return 0;
    case Value::Kind::boolean:
      return value.boolean() ? 1 : 0;
    case Value::Kind::number:
      return value.number();
    case Value::Kind::text:
      // Needed because wholeNumber finds no number in empty text, which would end as NaN.
      if (trimmed(value.text()).empty()) return 0;
      return wholeNumber(value.text()).value_or(std::numeric_limits<double>::quiet_NaN());
    default:
      return std::numeric_limits<double>::quiet_NaN();
  }
}

std::string toText(const Value& value) {
  switch (value.kind()) {
    case Value::Kind::absent:
      return "undefined";
    case Value::Kind::number:
      return numberText(value.number());
    case Value::Kind::text:
      return value.text();
    case Value::Kind::instance:
      return "[object]";
    case Value::Kind::function:
      return "[function]";
    default:
      return writeJson(value);
  }
}

}  // namespace rt
