#pragma once

#include "gs/core/APIError.h"

namespace gs::expr {

// An expression that can't be read, or that fails when it runs.
class ExpressionError : public APIError {
 public:
  template <class... Arguments>
  explicit ExpressionError(std::string_view message, const Arguments&... arguments)
      : APIError("%s", message.empty() ? std::string("Expression error")
                                       : "Expression error: " + sprintf(message, arguments...)) {}
};

}  // namespace gs::expr
