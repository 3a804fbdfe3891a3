#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace gs::expr {

// A word of an expression. Signs are their own type: "(" or "**".
struct Token {
  static constexpr std::string_view END = "end", ERROR = "error", FOR = "for", KEYWORD = "keyword",
                                    IDENTIFIER = "identifier", INTEGER = "integer", FLOAT = "float",
                                    STRING = "string";
  std::string Type;
  // Of a literal; an error's message.
  rt::Value Value;
};

// Cuts the text of an expression into its words.
class Lexer {
 public:
  explicit Lexer(std::string_view input) : _input(input) {}
  Token nextToken();

 private:
  enum Part { Integer, Fraction, Exponent };

  // 0 at the end.
  char next() const { return _place < _input.size() ? _input[_place] : '\0'; }
  bool accept(char letter);
  Token recognizeDoubleCharToken(char first);
  Token recognizeNumber(char first);
  Token recognizeHexNumber(const std::string& text);
  Token recognizeIdentifier();
  Token recognizeString();
  char32_t recognizeCode();

  std::string_view _input;
  size_t _place = 0;
};

}  // namespace gs::expr
