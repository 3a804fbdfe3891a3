#pragma once

#include "gs/core/Logger.h"
#include "gs/expr/Engine.h"

namespace gs::expr {

// An expression of a server, compiled once, to be evaluated over any data. Whatever is wrong with it is told
// to the log, and its value is null.
class ExpressionEvaluator {
 public:
  ExpressionEvaluator(rt::Ref<SystemServices> sys, std::string_view expression);

  rt::Value evaluate(const rt::Value& globalData, const rt::Value& localData = nullptr, bool strict = false);
  // Truth as servers mean it: "0" and "no" are false, "" is true.
  bool evaluateBoolean(const rt::Value& globalData, const rt::Value& localData = nullptr,
                       bool strict = false);

 private:
  Engine _engine;
  Logger _logger{"com.orvo.gs.expr.ExpressionEvaluator"};
};

}  // namespace gs::expr
