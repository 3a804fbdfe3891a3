/*
 * Fills printf-like formats and supplies the parts of a date. fillPlaceholders walks the format
 * once, copies plain text and lets placeholderAt parse at each percent sign; what that recognises
 * goes to the caller's `convert`, which decides how the value is written. Whether values are taken
 * by name or by position is settled by isNamed before the walk, for the format as a whole.
 */
#include "runtime/core/Placeholders.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <ctime>
#include <optional>

#include "runtime/core/Numbers.h"

namespace rt {
namespace {

// From the 10002nd placeholder on, the remaining format is copied unfilled.
constexpr int mostPlaceholders = 10001;
constexpr std::string_view letters = "abcdfhijmopsuwxyz";

bool isWord(char letter) {
  return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_';
}
bool isDigit(char letter) {
  return letter >= '0' && letter <= '9';
}

// Reads the placeholder that the text begins with, if it is one, and how long it is.
std::optional<Placeholder> placeholderAt(std::string_view text, size_t& length) {
  Placeholder found;
  // The caller has made sure that the text begins with a percent sign, so reading starts behind
  // it.
  size_t at = 1;
  auto run = [&](auto belongs) {
    const size_t first = at;
    while (at < text.size() && belongs(text[at])) ++at;
    return text.substr(first, at - first);
  };
  if (at < text.size() && text[at] == '(') {
    ++at;
    found.name = run(isWord);
    // A name needs at least two word characters and the closing bracket right after them.
    if (found.name.size() < 2 || at >= text.size() || text[at] != ')') return std::nullopt;
    ++at;
  }
  found.width = run(isDigit);
  if (found.width.size() > 2) return std::nullopt;
  if (at < text.size() && text[at] == '.') {
    ++at;
    const std::string_view digits = run(isDigit);
    if (digits.empty()) return std::nullopt;
    // The cap is applied while the value is still a double, so a long run of digits can't overflow
    // the int.
    found.decimals = static_cast<int>(std::min(leadingNumber(digits).value_or(0), 1000.0));
  }
  if (at >= text.size()) return std::nullopt;
  found.letter = text[at];
  // Only the check ignores capitals; the placeholder keeps its letter as written, for `convert` to
  // tell apart.
  const char small = static_cast<char>(std::tolower(static_cast<unsigned char>(found.letter)));
  if (letters.find(small) == std::string_view::npos) return std::nullopt;
  length = at + 1;
  return found;
}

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

}  // namespace

std::string Placeholder::padded(const std::string& text) const {
  // Only a two-digit width can ask for zeros: "03" turns "7" into "007", while "3" fills with
  // blanks.
  const bool hasZeros = width.size() == 2 && width[0] == '0';
  const auto size = static_cast<size_t>(leadingNumber(width).value_or(0));
  return text.size() < size ? std::string(size - text.size(), hasZeros ? '0' : ' ') + text : text;
}

std::string fillPlaceholders(std::string_view format, const Value::List& values,
                             const std::function<std::string(const Placeholder&, const Value&)>& convert) {
  static const Value none;
  const Value& first = values.empty() ? none : values.front();
  const bool named = isNamed(format);
  std::string text;
  size_t next = 0;
  int count = 0;
  for (size_t at = 0; at < format.size();) {
    // With no percent sign left this is the end of the format, so the tail is copied and the loop
    // stops.
    const size_t sign = std::min(format.find('%', at), format.size());
    text += format.substr(at, sign - at);
    at = sign;
    if (at == format.size()) break;
    size_t length = 0;
    const std::optional<Placeholder> placeholder = placeholderAt(format.substr(at), length);
    if (!placeholder) {
      // Copies just the percent sign and goes on right behind it. So "%%d" with 5 gives "%5": the
      // first sign stays, the second begins a placeholder.
      text += format[at++];
      continue;
    }
    if (++count > mostPlaceholders) return text += format.substr(at);
    text += convert(*placeholder, named                  ? first[placeholder->name]
                                  : next < values.size() ? values[next]
                                                         : none);
    ++next;
    at += length;
  }
  return text;
}

bool isDateLetter(char letter) {
  // Capitals matter here: m is the month, M the minutes.
  return std::string_view("DYymHIpMSc").find(letter) != std::string_view::npos;
}

std::string datePart(char letter, double epochMilliseconds) {
  // Fractions of a second are cut off.
  const auto seconds = static_cast<std::time_t>(epochMilliseconds / 1000);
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
      // Hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
      return std::to_string((date.tm_hour + 11) % 12 + 1);
    case 'p':
      return date.tm_hour >= 12 ? "p.m" : "a.m";
    case 'M':
      return std::to_string(date.tm_min);
    case 'S':
      return std::to_string(date.tm_sec);
    // Takes every letter without a case of its own, c among them.
    default: {
      char text[64];
      std::strftime(text, sizeof text, "%c", &date);
      return text;
    }
  }
}

}  // namespace rt
