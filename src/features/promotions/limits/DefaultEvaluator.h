#pragma once

#include <string>

#include "gs/core/Logger.h"
#include "runtime/core/Value.h"

namespace match::limits {

// Decides whether a promotion's limitation holds: "state.level >= 10 && (seen < 3 || isNew)". Between words
// and signs there is one blank. Whatever is wrong with it makes it false.
//
// It works on the text alone: the innermost bracket becomes the text of its value, until one value is left.
class DefaultEvaluator {
 public:
  DefaultEvaluator(std::string expression, rt::Value data)
      : _expression(std::move(expression)), _data(std::move(data)) {}
  bool evaluateBoolean() const;

 private:
  std::string _expression;
  rt::Value _data;
  gs::Logger _logger{"com.orvo.gs.crm.DefaultEvaluator"};
};

}  // namespace match::limits
