#pragma once

#include <map>

#include "gs/expr/Lexer.h"
#include "gs/expr/Program.h"

namespace gs::expr {

// Turns the text of an expression into a program for the Engine, or throws an ExpressionError. It knows
// neither functions nor data: what is missing there comes to light when the program runs.
//
// Each method is a rule of the language, from what binds loosest to what binds closest.
class EngineParser {
 public:
  // Texts come from servers.
  static constexpr size_t LONGEST = 64 << 10;
  static constexpr int DEEPEST = 600;

  static std::string parse(std::string_view expression) { return EngineParser(expression).parseStream(); }

 private:
  using Rule = void (EngineParser::*)();
  struct Operator {
    std::string_view sign;
    Opcode opcode;
  };
  // Whatever may hold itself counts how deep it is.
  class Depth;

  explicit EngineParser(std::string_view input);
  std::string parseStream();

  bool accept(std::string_view type);
  void expect(std::string_view type);
  [[noreturn]] void refuse(std::string_view expected) const;

  void expr();
  void for_expr();
  void if_expr();
  void or_expr();
  void and_expr();
  void not_expr();
  void eq_expr();
  void comp_expr();
  void add_expr();
  void mult_expr();
  void unary_expr();
  void pow_expr();
  void atom_expr();
  bool trailer_expr();
  void primary_expr();
  void callOf(const std::string& name);
  void identifier_path();
  // Operands of one rule with these operators between them, from the left.
  void joined(Rule operand, std::initializer_list<Operator> operators);

  void emit(Opcode opcode) { _output += static_cast<char>(opcode); }
  void emit(Opcode opcode, std::initializer_list<int32_t> operands);
  // An offset to be told later; gives its place.
  size_t emitJump(Opcode opcode);
  void emitJumpToHereAt(size_t place);
  int32_t addString(const std::string& name);
  int32_t addConstant(const rt::Value& constant);

  Lexer _lexer;
  Token _token, _acceptedToken;
  int _depth = 0;
  std::string _output;
  std::vector<std::string> _names;
  std::vector<rt::Value> _constants;
  std::map<std::string, int32_t> _stringTable, _constantTable;
};

}  // namespace gs::expr
