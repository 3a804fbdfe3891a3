/*
 * Compiles an expression in one pass by recursive descent, with one token of lookahead and no
 * syntax tree: the rules append opcodes to the output as they recognise them, operands before
 * their operator. parseStream reserves the header, runs expr from the first token, then fills in
 * where the tables begin and appends the names and constants gathered on the way. Jumps are
 * written with an empty offset and patched once their target is reached.
 */
#include "gs/expr/EngineParser.h"

#include "gs/expr/ExpressionError.h"
#include "runtime/core/Numbers.h"

namespace gs::expr {
namespace {

constexpr std::string_view DEFINED = "defined", IN = "in";

}  // namespace

// A local of expr, not_expr and unary_expr, so that nesting in the text can't drive the recursion
// without bound. A pair of parentheses passes through all three and costs 3: 199 nested pairs
// reach 3 * 200 = 600 and still pass, one more throws.
class EngineParser::Depth {
 public:
  explicit Depth(EngineParser& parser) : _parser(parser) {
    if (++_parser._depth > DEEPEST) throw ExpressionError("Too deep");
  }
  ~Depth() { --_parser._depth; }

 private:
  EngineParser& _parser;
};

EngineParser::EngineParser(std::string_view input) : _lexer(input) {
  if (input.size() > LONGEST) throw ExpressionError("Too long");
}

std::string EngineParser::parseStream() {
  Program::put(_output, Program::Version);
  Program::put(_output, 0);
  _token = _lexer.nextToken();
  expr();
  if (_token.Type == Token::ERROR) throw ExpressionError("%s", _token.Value);
  if (_token.Type != Token::END) throw ExpressionError("token=%s", _token.Type);
  emit(END);
  Program::putAt(_output, 4, static_cast<int32_t>(_output.size()));
  Program::putTables(_output, _names, _constants);
  return std::move(_output);
}

// ---- Words

bool EngineParser::accept(std::string_view type) {
  if (_token.Type != type) return false;
  // The next successful accept overwrites _acceptedToken, so a value needed for longer has to be
  // copied first, as for_expr does with its name.
  _acceptedToken = std::exchange(_token, _lexer.nextToken());
  return true;
}

void EngineParser::expect(std::string_view type) {
  if (!accept(type)) refuse(type);
}

void EngineParser::refuse(std::string_view expected) const {
  if (_token.Type == Token::ERROR) throw ExpressionError("%s", _token.Value);
  throw ExpressionError("Unexpected %s (expected %s)", _token.Type, expected);
}

// ---- Rules

void EngineParser::expr() {
  const Depth deeper(*this);
  accept(Token::FOR) ? for_expr() : if_expr();
}

void EngineParser::for_expr() {
  expect(Token::IDENTIFIER);
  const std::string name = _acceptedToken.Value.text();
  // The lexer has no keyword for "in": it comes as an identifier and is told by its text.
  if (_token.Type != Token::IDENTIFIER || _token.Value != IN) refuse("'in'");
  accept(Token::IDENTIFIER);
  if_expr();
  emit(ITER, {addString(name), 0});
  const size_t end = _output.size() - 4;
  expect(":");
  if_expr();
  emit(END);
  emitJumpToHereAt(end);
}

// The code for a ? b : c is a, COND to c, b, JUMP past c, c. The middle is an or_expr, so a
// conditional there needs parentheses; the last part is a whole expr, so a ? b : c ? d : e groups
// to the right.
void EngineParser::if_expr() {
  or_expr();
  if (!accept("?")) return;
  const size_t otherwise = emitJump(COND);
  or_expr();
  const size_t end = emitJump(JUMP);
  expect(":");
  emitJumpToHereAt(otherwise);
  expr();
  emitJumpToHereAt(end);
}

// Emitting an operator right after its second operand groups from the left: 7 - 2 - 1 becomes 7 2
// SUB 1 SUB, which is 4. For || and && both sides are emitted too, with no jump around the second.
void EngineParser::joined(Rule operand, std::initializer_list<Operator> operators) {
  (this->*operand)();
  for (bool isJoined = true; isJoined;) {
    isJoined = false;
    for (const auto& [sign, opcode] : operators) {
      if (!accept(sign)) continue;
      (this->*operand)();
      emit(opcode);
      isJoined = true;
      break;
    }
  }
}

void EngineParser::or_expr() {
  joined(&EngineParser::and_expr, {{"||", LOGOR}});
}
void EngineParser::and_expr() {
  joined(&EngineParser::not_expr, {{"&&", LOGAND}});
}

// Stands above the comparisons, so !a == b negates the whole comparison.
void EngineParser::not_expr() {
  const Depth deeper(*this);
  if (!accept("!")) return eq_expr();
  not_expr();
  emit(LOGNOT);
}

void EngineParser::eq_expr() {
  joined(&EngineParser::comp_expr, {{"==", EQ}, {"!=", NE}});
}
void EngineParser::comp_expr() {
  joined(&EngineParser::add_expr, {{">", GT}, {">=", GTEQ}, {"<", LT}, {"<=", LTEQ}});
}
void EngineParser::add_expr() {
  joined(&EngineParser::mult_expr, {{"+", ADD}, {"-", SUB}});
}
void EngineParser::mult_expr() {
  joined(&EngineParser::unary_expr, {{"*", MUL}, {"/", DIV}, {"%", MOD}});
}

// The operand takes in a power, so -x ** 2 is -(x ** 2). A plus leaves no code.
void EngineParser::unary_expr() {
  const Depth deeper(*this);
  if (accept("+")) return unary_expr();
  const bool isNegated = accept("-");
  if (!isNegated && !accept("~")) return pow_expr();
  unary_expr();
  emit(isNegated ? NEG : NOT);
}

// The exponent is a unary_expr, which allows 2 ** -x and groups to the right: 2 ** 3 ** 2 is 2 **
// 9 = 512.
void EngineParser::pow_expr() {
  atom_expr();
  if (!accept("**")) return;
  unary_expr();
  emit(POW);
}

void EngineParser::atom_expr() {
  primary_expr();
  while (trailer_expr()) {
  }
}

bool EngineParser::trailer_expr() {
  if (accept("[")) {
    expr();
    expect("]");
    emit(EREF);
    return true;
  }
  if (!accept(".")) return false;
  expect(Token::IDENTIFIER);
  emit(PREF, {addString(_acceptedToken.Value.text())});
  return true;
}

// A missing operand is noticed when the program runs.
void EngineParser::primary_expr() {
  if (accept("(")) {
    expr();
    expect(")");
  } else if (accept("::")) {
    expect(Token::IDENTIFIER);
    emit(GREF, {addString(_acceptedToken.Value.text())});
  } else if (accept(Token::IDENTIFIER)) {
    const std::string name = _acceptedToken.Value.text();
    accept("(") ? callOf(name) : emit(VREF, {addString(name)});
  } else {
    for (const std::string_view literal : {Token::KEYWORD, Token::INTEGER, Token::FLOAT, Token::STRING})
      if (accept(literal)) return emit(PUSH, {addConstant(_acceptedToken.Value)});
  }
}

void EngineParser::callOf(const std::string& name) {
  int32_t count = 0;
  if (!accept(")")) {
    // Reached with at least one argument; defined() is compiled as an ordinary call.
    // identifier_path takes the ")" itself.
    if (name == DEFINED) return identifier_path();
    do {
      expr();
      ++count;
    } while (accept(","));
    expect(")");
  }
  emit(FUNC, {addString(name), count});
}

// Whether everything on the way is there: nothing but the outcome of a try.
void EngineParser::identifier_path() {
  emit(STRICT);
  const size_t failed = emitJump(TRY);
  expect(Token::IDENTIFIER);
  emit(VREF, {addString(_acceptedToken.Value.text())});
  while (trailer_expr()) {
  }
  // The value itself is dropped. Either way one boolean is pushed: true here, false after CATCH.
  emit(POP);
  emit(PUSH, {addConstant(true)});
  const size_t end = emitJump(JUMP);
  expect(")");
  emitJumpToHereAt(failed);
  emit(CATCH, {Program::ANY_ERROR, 0});
  emit(PUSH, {addConstant(false)});
  emitJumpToHereAt(end);
  emit(ENDTRY);
  emit(NONSTRICT);
}

// ---- The program

void EngineParser::emit(Opcode opcode, std::initializer_list<int32_t> operands) {
  emit(opcode);
  for (const int32_t operand : operands) Program::put(_output, operand);
}

size_t EngineParser::emitJump(Opcode opcode) {
  emit(opcode, {0});
  return _output.size() - 4;
}

void EngineParser::emitJumpToHereAt(size_t place) {
  // Counted from the byte after the offset: one at place 20, patched when the output has 40 bytes,
  // becomes 40 - 20 - 4 = 16.
  Program::putAt(_output, place, static_cast<int32_t>(_output.size() - place - 4));
}

int32_t EngineParser::addString(const std::string& name) {
  const auto [known, isNew] = _stringTable.emplace(name, static_cast<int32_t>(_names.size()));
  if (isNew) _names.push_back(name);
  return known->second;
}

int32_t EngineParser::addConstant(const rt::Value& constant) {
  // The kind in front keeps the number 1 and the text "1" in separate slots.
  const std::string key = std::to_string(static_cast<int>(constant.kind())) + rt::toText(constant);
  const auto [known, isNew] = _constantTable.emplace(key, static_cast<int32_t>(_constants.size()));
  if (isNew) _constants.push_back(constant);
  return known->second;
}

}  // namespace gs::expr
