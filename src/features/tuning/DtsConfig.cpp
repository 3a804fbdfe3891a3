#include "features/tuning/DtsConfig.h"

#include <algorithm>
#include <cmath>

namespace match {

std::span<const Field<DtsConfig>> DtsConfig::fields() {
  static const Field<DtsConfig> all[] = {
      field<&DtsConfig::dtsEnabled>("dtsEnabled"),
      field<&DtsConfig::dtsDomain>("dtsDomain"),
      field<&DtsConfig::dtsPath>("dtsPath"),
      field<&DtsConfig::dtsTimeoutMS>("dtsTimeoutMS"),
      field<&DtsConfig::enabledFunctions>("enabledFunctions"),
      field<&DtsConfig::functionSpecificConfigs>("functionSpecificConfigs"),
      field<&DtsConfig::triggerToFunctionName>("triggerToFunctionName"),
      field<&DtsConfig::levelBlacklist>("levelBlacklist"),
  };
  return all;
}

bool DtsConfig::isLevelEnabled(std::string_view function, int level) const {
  const auto isWhole = [](const rt::Value& bound) {
    return bound.isNumber() && bound.number() == std::trunc(bound.number());
  };
  const rt::Value& ranges = functionSpecificConfigs[function]["enabledLevelFunctions"];
  return std::any_of(ranges.items().begin(), ranges.items().end(), [&](const rt::Value& range) {
    return range.size() == 2 && isWhole(range[0]) && isWhole(range[1]) && range[0].number() <= level &&
           level <= range[1].number();
  });
}

}  // namespace match
