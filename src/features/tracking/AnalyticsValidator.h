#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// Says everything that is wrong with a record, a fault a line.
class DataForTrackingErrorException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Tests what the analysts are told of gifts, purchases and boosters against the rules that their tables have.
// "trackingValidatorConfig" switches it on; it's asked once.
class AnalyticsValidator {
 public:
  // Throws a DataForTrackingErrorException. Nobody has rules for other events.
  void validate(std::string_view id, const rt::Value& values);

  // By the name that a thing has in the records.
  static bool itemIsCoins(std::string_view id);
  // What is used up at once, so that nobody has any of it left.
  static bool itemIsNonStorable(std::string_view id);

 private:
  std::optional<bool> _enabled;
};

}  // namespace match
