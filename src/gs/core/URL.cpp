#include "gs/core/URL.h"

#include <algorithm>
#include <cctype>

#include "gs/core/APIError.h"
#include "runtime/core/Numbers.h"

namespace gs {

URL URL::parse(std::string_view text) {
  auto isLetter = [](char letter) { return std::isalpha(static_cast<unsigned char>(letter)) && letter > 0; };
  auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };

  size_t mark = text.find("://");
  while (mark != std::string_view::npos && (mark == 0 || !isLetter(text[mark - 1])))
    mark = text.find("://", mark + 1);
  if (mark == std::string_view::npos) throw APIError("Not an address: %s", text);
  size_t first = mark;
  while (first > 0 && isLetter(text[first - 1])) --first;

  URL url;
  url.url = text;
  url.protocol = text.substr(first, mark - first);
  std::string_view rest = text.substr(mark + 3);
  const size_t hostEnd = std::min(rest.find_first_of(":/"), rest.size());
  url.host = rest.substr(0, hostEnd);
  rest.remove_prefix(hostEnd);
  url.port = url.protocol == "https" ? 443 : 80;
  if (rest.size() > 1 && rest[0] == ':' && isDigit(rest[1])) {
    const auto end = std::find_if_not(rest.begin() + 1, rest.end(), isDigit);
    url.port = rt::toInt(rt::leadingNumber(rest.substr(1)).value_or(0));
    rest.remove_prefix(static_cast<size_t>(end - rest.begin()));
  }
  const size_t query = std::min(rest.find('?'), rest.size());
  url.path = rest.substr(0, query);
  rest.remove_prefix(std::min(query + 1, rest.size()));
  while (!rest.empty()) {
    const size_t end = std::min(rest.find('&'), rest.size());
    const std::string_view piece = rest.substr(0, end);
    const size_t equals = piece.find('=');
    std::string_view value = equals == std::string_view::npos ? "" : piece.substr(equals + 1);
    value = value.substr(0, value.find('='));
    url.parameters.set(piece.substr(0, equals),
                       equals == std::string_view::npos ? rt::Value(nullptr) : rt::Value(value));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return url;
}

std::string URL::hostOf(std::string_view text) {
  try {
    return parse(text).host;
  } catch (const APIError&) {
    return {};
  }
}

bool URL::isPrivate(std::string_view text) {
  if (text.starts_with("https://")) return true;
  // "http://localhost:x@elsewhere/" leads elsewhere.
  if (!text.starts_with("http://") || text.find('@') != std::string_view::npos) return false;
  const std::string host = hostOf(text);
  return host == "localhost" || host == "127.0.0.1";
}

}  // namespace gs
