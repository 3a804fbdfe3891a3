/*
 * Splits the text into tokens on demand: nextToken skips blanks, judges by the first character and
 * hands over to a recognize method, which moves _place past what it takes. Malformed input isn't
 * thrown but returned as an ERROR token with a message, for the parser to raise. Once the input is
 * used up, further calls keep giving END.
 */
#include "gs/expr/Lexer.h"

#include "runtime/core/Numbers.h"
#include "runtime/core/Utf8.h"

namespace gs::expr {
namespace {

bool isDigit(char letter) {
  return letter >= '0' && letter <= '9';
}

bool isLetter(char letter) {
  return (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z') || letter == '_';
}

// -1 for no such digit.
int hexDigit(char letter) {
  if (isDigit(letter)) return letter - '0';
  if (letter >= 'a' && letter <= 'f') return letter - 'a' + 10;
  return letter >= 'A' && letter <= 'F' ? letter - 'A' + 10 : -1;
}

Token error(const std::string& message) {
  return {std::string(Token::ERROR), message};
}

// What may follow a sign and form one word with it.
constexpr std::string_view PAIRS[] = {"||", "&&", "==", "!=", ">>", ">=", "<<", "<=", "**",
                                      "*=", "/=", "%=", "::", "++", "+=", "--", "-="};
constexpr std::string_view SINGLE = "?~()[],.";
constexpr std::pair<std::string_view, std::string_view> KEYWORDS[] = {
    {"true", "true"}, {"True", "true"}, {"false", "false"},         {"False", "false"},
    {"null", "null"}, {"Null", "null"}, {"undefined", "undefined"}, {"Undefined", "undefined"}};

}  // namespace

bool Lexer::accept(char letter) {
  if (_place >= _input.size() || _input[_place] != letter) return false;
  ++_place;
  return true;
}

Token Lexer::nextToken() {
  // With nothing but blanks left the search gives npos, which min turns into the end of the input.
  _place = std::min(_input.find_first_not_of(" \t\n", _place), _input.size());
  if (_place == _input.size()) return {std::string(Token::END), {}};
  if (isLetter(next())) return recognizeIdentifier();
  const char first = _input[_place++];
  // A sign or point joins a digit right behind it: -5 is one word, - 5 is two.
  const bool beginsNumber = first == '+' || first == '-' || first == '.';
  if (isDigit(first) || (beginsNumber && isDigit(next()))) return recognizeNumber(first);
  if (first == '"') return recognizeString();
  if (SINGLE.find(first) != std::string_view::npos) return {std::string(1, first), {}};
  return recognizeDoubleCharToken(first);
}

Token Lexer::recognizeDoubleCharToken(char first) {
  // A character that begins some pair may also stand alone, like the > of "> a"; one that begins
  // none, like ^, is an error.
  bool isKnown = false;
  for (const std::string_view pair : PAIRS) {
    if (pair[0] != first) continue;
    if (accept(pair[1])) return {std::string(pair), {}};
    isKnown = true;
  }
  return isKnown ? Token{std::string(1, first), {}} : error(std::string("Unexpected ") + first);
}

// The part moves forward from Integer to Fraction to Exponent, which rules out a second point or
// exponent. 1.5e-3 passes through all three; in 1.2.3 the second point ends the number at 1.2.
Token Lexer::recognizeNumber(char first) {
  std::string text(1, first);
  Part part = first == '.' ? Fraction : Integer;
  for (char letter = next(); letter; letter = next()) {
    if (part == Integer && (letter == 'x' || letter == 'X') && (text == "0" || text == "-0"))
      return recognizeHexNumber(text);
    const bool isExponent = part != Exponent && (letter == 'e' || letter == 'E');
    const bool isPoint = part == Integer && letter == '.';
    if (!isDigit(letter) && !isExponent && !isPoint) break;
    text += letter;
    ++_place;
    if (isPoint) part = Fraction;
    if (!isExponent) continue;
    part = Exponent;
    if (next() == '+' || next() == '-') text += _input[_place++];
  }
  // accept comes first so that the f of 1.5f is consumed too; behind the || it would stay in the
  // input as an identifier.
  const bool isReal = accept('f') || part != Integer;
  const std::optional<double> number = rt::wholeNumber(text);
  if (!number) return error((isReal ? "Cannot parse float: " : "Cannot parse integer: ") + text);
  return {std::string(isReal ? Token::FLOAT : Token::INTEGER), *number};
}

// _place stands on the x here. 0xFF builds 15, then 15 * 16 + 15 = 255. A double doesn't wrap
// around, but beyond 2^53 it may round the low digits.
Token Lexer::recognizeHexNumber(const std::string& text) {
  const char mark = _input[_place++];
  if (hexDigit(next()) < 0) return error("Cannot parse hex: " + text + mark);
  double number = 0;
  for (int digit = hexDigit(next()); digit >= 0; digit = hexDigit(next())) {
    number = number * 16 + digit;
    ++_place;
  }
  return {std::string(Token::INTEGER), text[0] == '-' ? -number : number};
}

Token Lexer::recognizeIdentifier() {
  const size_t start = _place;
  while (isLetter(next()) || isDigit(next())) ++_place;
  const std::string_view word = _input.substr(start, _place - start);
  if (word == Token::FOR) return {std::string(word), {}};
  for (const auto& [keyword, meaning] : KEYWORDS) {
    if (word != keyword) continue;
    // The keyword undefined holds the text "undefined", not a null.
    const rt::Value value = meaning == "null"        ? rt::Value(nullptr)
                            : meaning == "undefined" ? rt::Value(meaning)
                                                     : rt::Value(meaning == "true");
    return {std::string(Token::KEYWORD), value};
  }
  return {std::string(Token::IDENTIFIER), word};
}

Token Lexer::recognizeString() {
  std::string text;
  while (_place < _input.size()) {
    const char letter = _input[_place++];
    if (letter == '"') return {std::string(Token::STRING), text};
    if (letter != '\\') {
      text += letter;
      continue;
    }
    // A backslash at the very end has nothing to escape and counts as an unclosed string.
    if (_place == _input.size()) break;
    const char escaped = _input[_place++];
    if (escaped == 'u' || escaped == 'x') {
      text += rt::toUtf8(std::u32string(1, recognizeCode()));
      continue;
    }
    constexpr std::string_view NAMES = "nrtbf", MEANT = "\n\r\t\b\f";
    // The two lists match by position: t is at 2, where the tab stands. Other characters, such as
    // a quote or a backslash, stand for themselves.
    const size_t name = NAMES.find(escaped);
    text += name == std::string_view::npos ? escaped : MEANT[name];
  }
  return error("Unexpected end of string");
}

char32_t Lexer::recognizeCode() {
  char32_t code = 0;
  for (int i = 0; i < 4 && hexDigit(next()) >= 0; ++i)
    code = code * 16 + static_cast<char32_t>(hexDigit(_input[_place++]));
  return code;
}

}  // namespace gs::expr
