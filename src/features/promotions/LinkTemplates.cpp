#include "features/promotions/LinkTemplates.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "app/StringUtil.h"
#include "gs/expr/ExpressionEvaluator.h"
#include "runtime/core/Utf8.h"
#include "runtime/system/Http.h"

namespace match::promotions {
namespace {

constexpr int MOST_TEMPLATES = 50;
constexpr std::string_view OPENING = "{{", CLOSING = "}}";
// Some signs have a meaning in an address and none in a part of it.
constexpr std::string_view PLAIN = "!*'()";

bool isOfExpression(char letter) {
  return std::isalnum(static_cast<unsigned char>(letter)) ||
         std::string_view("_ \t\r\n\f\v.()").find(letter) != std::string_view::npos;
}

std::optional<char32_t> codeAt(std::string_view text, size_t digits) {
  unsigned code = 0;
  const char* last = text.data() + std::min(digits, text.size());
  const auto [end, error] = std::from_chars(text.data(), last, code, 16);
  return text.size() >= digits && end == last && error == std::errc() ? std::optional<char32_t>(code)
                                                                      : std::nullopt;
}

}  // namespace

std::string LinkTemplates::filled(std::string link, const rt::Value& data,
                                  const rt::Ref<gs::SystemServices>& system) {
  size_t place = 0;
  for (int i = 0; i < MOST_TEMPLATES && (place = link.find(OPENING, place)) != std::string::npos;) {
    const size_t start = place + OPENING.size();
    size_t end = start;
    while (end < link.size() && isOfExpression(link[end])) ++end;
    if (end == start || link.compare(end, CLOSING.size(), CLOSING) != 0) {
      ++place;
      continue;
    }
    const rt::Value value = gs::expr::ExpressionEvaluator(system, link.substr(start, end - start))
                                .evaluate(rt::Value::object(), data);
    const std::string text = value.isNone() ? "null" : encoded(gs::expr::Engine::toText(value), PLAIN);
    link.replace(place, end + CLOSING.size() - place, text);
    // It may have stood within another one.
    place = 0;
    ++i;
  }
  return link;
}

std::string LinkTemplates::encoded(std::string_view text, std::string_view kept) {
  std::string plain;
  for (const char letter : text)
    plain += kept.find(letter) != std::string_view::npos ? std::string(1, letter)
                                                         : rt::percentEncode({&letter, 1});
  return plain;
}

std::string LinkTemplates::decoded(std::string_view text) {
  std::u32string letters;
  for (size_t i = 0; i < text.size(); ++i) {
    const bool isLong = text.substr(i, 2) == "%u";
    const size_t digits = isLong ? 4 : 2, start = i + (isLong ? 2 : 1);
    const auto code =
        text[i] == '%' && start < text.size() ? codeAt(text.substr(start), digits) : std::nullopt;
    letters += code ? *code : static_cast<unsigned char>(text[i]);
    if (code) i = start + digits - 1;
  }
  return rt::toUtf8(letters);
}

rt::Value LinkTemplates::fields(std::string_view query) {
  rt::Value fields = rt::Value::object();
  for (const std::string_view field : StringUtil::split(query, '&')) {
    const size_t equals = std::min(field.find('='), field.size());
    std::string value(field.substr(std::min(equals + 1, field.size())));
    std::replace(value.begin(), value.end(), '+', ' ');
    if (equals > 0) fields.set(decoded(field.substr(0, equals)), decoded(value));
  }
  return fields;
}

}  // namespace match::promotions
