#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match::limits {

// Limitations and the player's own texts, which go back into them, come from outside: all rewriting ends.
class Budget {
 public:
  static constexpr int MOST_STEPS = 5000, DEEPEST = 20;
  static constexpr size_t LONGEST = 20000;

  void spend(int steps, size_t length);
  // An evaluation within another.
  void enter();
  void leave() { --_depth; }

 private:
  int _steps = 0, _depth = 0;
};

// Rewrites the parts of a text that it knows.
class BaseParser {
 public:
  BaseParser(std::string expression, rt::Value data, Budget& budget)
      : expression(std::move(expression)), data(std::move(data)), budget(budget) {}
  virtual ~BaseParser() = default;
  virtual std::string parse() = 0;

  // Numbers above 0 are true, and all texts but a few.
  static bool convertToBoolean(const rt::Value& value);

 protected:
  // What a word stands for: a number, a "text", or a path into the data.
  rt::Value extractObject(std::string_view word) const;
  void replace(size_t start, size_t end, const std::string& text);
  // A whole evaluation of its own.
  std::string evaluate(const std::string& text, const rt::Value& over) const;

  std::string expression;
  const rt::Value data;
  Budget& budget;
};

// Two words with a sign between them.
struct Infix {
  static std::optional<Infix> find(std::string_view text, std::initializer_list<std::string_view> signs);
  size_t start, end;
  std::string left, sign, right;
};

class MathParser : public BaseParser {
 public:
  using BaseParser::BaseParser;
  static bool needsParsing(std::string_view text);
  std::string parse() override;
};

class ComparisonParser : public BaseParser {
 public:
  using BaseParser::BaseParser;
  static bool needsParsing(std::string_view text);
  std::string parse() override;
};

class BooleanParser : public BaseParser {
 public:
  using BaseParser::BaseParser;
  static bool needsParsing(std::string_view text);
  std::string parse() override;
};

// "levels.[best].stars": a part of a path that is reckoned itself.
class PathVariableParser : public BaseParser {
 public:
  using BaseParser::BaseParser;
  static bool needsParsing(std::string_view text);
  std::string parse() override;
};

// "$1for each (list, ||, {value == 17})$1": the body for each element, joined by the sign.
class ForEachParser : public BaseParser {
 public:
  using BaseParser::BaseParser;
  static bool needsParsing(std::string_view text);
  std::string parse() override;
};

// All of it, in their order.
class ExpressionParser : public BaseParser {
 public:
  using BaseParser::BaseParser;
  std::string parse() override;

 private:
  std::string valueOf(std::string group) const;
};

}  // namespace match::limits
