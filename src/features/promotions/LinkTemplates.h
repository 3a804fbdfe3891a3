#pragma once

#include <string>
#include <string_view>

#include "gs/system/SystemServices.h"

namespace match::promotions {

// Addresses that come from outside, and what stands in them.
struct LinkTemplates {
  // Each "{{expression}}" becomes its value, by the names in `data`.
  static std::string filled(std::string link, const rt::Value& data,
                            const rt::Ref<gs::SystemServices>& system);
  // Percent-encoded, but for the signs in `kept`.
  static std::string encoded(std::string_view text, std::string_view kept);
  // "%41" and "%u0041" are both "A".
  static std::string decoded(std::string_view text);
  // The fields of a form, or of an address behind its "?".
  static rt::Value fields(std::string_view query);
};

}  // namespace match::promotions
