/*
 * Compiles an expression when constructed and evaluates it on demand, turning exceptions from
 * either step into a logged warning. The constructor therefore succeeds even for an unreadable
 * expression, and evaluateBoolean judges whatever evaluate gives, the null of a failure included.
 */
#include "gs/expr/ExpressionEvaluator.h"

#include <algorithm>

#include "gs/expr/EngineParser.h"

namespace gs::expr {

ExpressionEvaluator::ExpressionEvaluator(rt::Ref<SystemServices> sys, std::string_view expression)
    : _engine(std::move(sys)) {
  try {
    _engine.load(EngineParser::parse(expression));
  } catch (const std::exception& error) {
    _logger.warn("Error during eval", error);
  }
}

rt::Value ExpressionEvaluator::evaluate(const rt::Value& globalData, const rt::Value& localData,
                                        bool strict) {
  try {
    return _engine.evaluate(globalData, localData, strict);
  } catch (const std::exception& error) {
    _logger.warn("Error during eval", error);
    return nullptr;
  }
}

bool ExpressionEvaluator::evaluateBoolean(const rt::Value& globalData, const rt::Value& localData,
                                          bool strict) {
  // Matched exactly, so "FALSE" is true. "undefined" is here since the lexer turns that keyword
  // into a text.
  constexpr std::string_view NO[] = {"false", "False", "0", "no", "No", "undefined"};
  const rt::Value value = evaluate(globalData, localData, strict);
  if (value.isNumber()) return value.number() != 0;
  if (value.isText()) return std::find(std::begin(NO), std::end(NO), value.text()) == std::end(NO);
  return static_cast<bool>(value);
}

}  // namespace gs::expr
