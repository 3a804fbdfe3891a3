#include "features/competitions/PVPNames.h"

#include <algorithm>

#include "config/TextManager.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr int MAX_FAKE_NAME = 5;
constexpr std::string_view DIGITS = "0123456789";

}  // namespace

bool PVPNames::isDefaultName(std::string_view name) {
  constexpr std::string_view PREFIX = "orvo";
  return name.starts_with(PREFIX) && name.size() > PREFIX.size() &&
         DIGITS.find(name[PREFIX.size()]) != std::string_view::npos;
}

// The key ends in 1 to 5.
std::string PVPNames::getFakedName(std::string_view clientId) {
  // Leading zeros are skipped: "a007b" yields "7". Without a digit from 1 to 9 the number is
  // empty.
  const size_t start = std::min(clientId.find_first_of(DIGITS.substr(1)), clientId.size());
  const std::string_view rest = clientId.substr(start);
  const std::string number(rest.substr(0, rest.find_first_not_of(DIGITS)));
  // For 1238 the last digit 8 gives key 8 % 5 + 1 = 4, and the number follows the name.
  const int last = number.empty() ? 0 : number.back() - '0';
  const std::string name = TextManager().getText(rt::join("PVP_DEFAULT_NAME_", last % MAX_FAKE_NAME + 1));
  return number.empty() ? name : rt::join(name, ' ', number);
}

}  // namespace match
