/*
 * Works out the expressions in source pictures, against named values and tables read from text
 * files. fill() finds the braces in a text and hands what they hold to evaluate(), whose Reader
 * computes the result while it reads, without building a tree. Values are strings throughout:
 * numbers and colours are parsed when an operation needs them and written back as text afterwards.
 * Errors are thrown as std::invalid_argument without a place, which the caller has to add; only
 * Tables::read() knows its file and line.
 */
#include "Expression.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "common/Files.h"

namespace art {

namespace {

[[noreturn]] void fail(const std::string& message) {
  throw std::invalid_argument(message);
}

// The one way computed numbers become text, at most four decimals and no trailing zeros: 0.5 gives
// "0.5", 3 gives "3" and -0.00001 gives "0". Results are rounded at each step, so 1 / 3 * 3 is
// 0.3333 * 3 = 0.9999.
std::string text(double number) {
  // Division by zero and the root of a negative number end up here.
  if (!std::isfinite(number)) fail("a number is out of range");
  char digits[64];
  std::snprintf(digits, sizeof digits, "%.4f", number);
  std::string result = digits;
  result.erase(result.find_last_not_of('0') + 1);
  if (result.back() == '.') result.pop_back();
  return result == "-0" ? "0" : result;
}

std::string truth(bool holds) {
  return std::string(1, holds ? '1' : '0');
}

bool asNumber(const std::string& value, double& number) {
  // Without this an empty value would pass as 0, since strtod() stops at once, at the end of the
  // string.
  if (value.empty()) return false;
  char* end = nullptr;
  number = std::strtod(value.c_str(), &end);
  // The whole value must be a number, so "12px" isn't one.
  return *end == '\0';
}

double number(const std::string& value) {
  double result = 0;
  if (!asNumber(value, result)) fail("'" + value + "' is no number");
  return result;
}

struct Colour {
  double part[3];
};

Colour colour(const std::string& value) {
  unsigned red, green, blue;
  if (value.size() != 7 || std::sscanf(value.c_str(), "#%2x%2x%2x", &red, &green, &blue) != 3)
    fail("'" + value + "' is no colour like #ff8800");
  return {{double(red), double(green), double(blue)}};
}

// Goes from one colour to the other by `share`, channel by channel. Black to white at 0.5 gives
// 127.5, rounded to 128, so #808080. A share outside 0 to 1 goes past the end colours until each
// channel stops at 0 or 255.
std::string mix(const std::string& from, const std::string& to, double share) {
  const Colour a = colour(from), b = colour(to);
  char digits[8];
  unsigned part[3];
  for (int i = 0; i < 3; ++i)
    part[i] = unsigned(std::clamp(std::lround(a.part[i] + (b.part[i] - a.part[i]) * share), 0l, 255l));
  std::snprintf(digits, sizeof digits, "#%02x%02x%02x", part[0], part[1], part[2]);
  return digits;
}

// The same number for the same seed on every machine, from 0 up to 1: scatters sugar without a random source.
double scatter(double seed) {
  // Seeds count in thousandths, so 1 and 1.0001 scatter alike. From here on the numbers are
  // unsigned integers, which wrap the same way everywhere.
  std::uint64_t bits = static_cast<std::uint64_t>(std::llround(seed * 1000)) + 0x9e3779b97f4a7c15u;
  bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9u;
  bits = (bits ^ (bits >> 27)) * 0x94d049bb133111ebu;
  bits ^= bits >> 31;
  // Keeps the upper 53 bits, as many as a double holds exactly, so the quotient stays below 1.
  return double(bits >> 11) / double(1ull << 53);
}

std::string call(const std::string& name, const std::vector<std::string>& given) {
  // Has to run before at() or given[] is used, because those don't check the index. The comma in
  // each line below sees to that order.
  const auto takes = [&](std::size_t count) {
    if (given.size() != count) fail(name + "() takes " + std::to_string(count) + " values");
  };
  const auto at = [&](std::size_t index) { return number(given[index]); };
  // Sine and cosine take degrees, as SVG's rotate() does.
  constexpr double degree = 3.14159265358979323846 / 180;
  if (name == "mix") return takes(3), mix(given[0], given[1], at(2));
  if (name == "lighten") return takes(2), mix(given[0], "#ffffff", at(1));
  if (name == "darken") return takes(2), mix(given[0], "#000000", at(1));
  if (name == "sin") return takes(1), text(std::sin(at(0) * degree));
  if (name == "cos") return takes(1), text(std::cos(at(0) * degree));
  if (name == "sqrt") return takes(1), text(std::sqrt(at(0)));
  if (name == "floor") return takes(1), text(std::floor(at(0)));
  if (name == "abs") return takes(1), text(std::fabs(at(0)));
  if (name == "min") return takes(2), text(std::min(at(0), at(1)));
  if (name == "max") return takes(2), text(std::max(at(0), at(1)));
  // The result has the sign of the first value: mod(-1, 3) is -1.
  if (name == "mod") return takes(2), text(std::fmod(at(0), at(1)));
  if (name == "scatter") return takes(1), text(scatter(at(0)));
  fail("there is no function " + name + "()");
}

// Reads an expression from left to right, one method a level of binding.
class Reader {
 public:
  Reader(std::string_view source, const Scope& scope, const Tables& tables)
      : _source(source), _scope(scope), _tables(tables) {}

  std::string whole() {
    std::string value = choice();
    skipSpace();
    // Catches what the levels below left unread, such as the "3" in "2 3".
    if (_at < _source.size()) fail("this makes no sense: " + std::string(_source.substr(_at)));
    return value;
  }

 private:
  void skipSpace() {
    while (_at < _source.size() && std::isspace(static_cast<unsigned char>(_source[_at]))) ++_at;
  }

  // Moves on only when the sign is there, so callers can try one sign after another.
  bool take(std::string_view sign) {
    skipSpace();
    if (_source.substr(_at, sign.size()) != sign) return false;
    _at += sign.size();
    return true;
  }

  void expect(std::string_view sign) {
    if (!take(sign)) fail("'" + std::string(sign) + "' is missing in '" + std::string(_source) + "'");
  }

  // Both branches are worked out, as reading and computing are one. A name in the branch not
  // chosen must exist all the same.
  std::string choice() {
    const std::string value = either();
    if (!take("?")) return value;
    const std::string yes = choice();
    expect(":");
    const std::string no = choice();
    return isTrue(value) ? yes : no;
  }

  std::string either() {
    std::string value = both();
    while (take("||")) {
      // Read into a variable first: inside the || below, it would be skipped when the left side is
      // true, and the reader would stop short.
      const std::string right = both();
      value = truth(isTrue(value) || isTrue(right));
    }
    return value;
  }

  std::string both() {
    std::string value = comparison();
    while (take("&&")) {
      const std::string right = comparison();
      value = truth(isTrue(value) && isTrue(right));
    }
    return value;
  }

  std::string comparison() {
    const std::string left = sum();
    // The longer signs come first, or "<" would match the start of "<=" and leave the "=" behind.
    for (const char* sign : {"==", "!=", "<=", ">=", "<", ">"}) {
      if (!take(sign)) continue;
      const std::string right = sum(), kind = sign;
      // Compares text, not numbers. Numbers written in an expression are brought to one form
      // first, so 1.50 == 1.5 holds, and colours or words can be compared too. The four signs of
      // order need numbers on both sides.
      if (kind == "==") return truth(left == right);
      if (kind == "!=") return truth(left != right);
      const double a = number(left), b = number(right);
      const bool holds = kind == "<=" ? a <= b : kind == ">=" ? a >= b : kind == "<" ? a < b : a > b;
      return truth(holds);
    }
    return left;
  }

  std::string sum() {
    // The loop works from the left: 7 - 2 - 1 is 5 - 1 = 4.
    std::string value = product();
    for (;;) {
      if (take("+")) {
        value = text(number(value) + number(product()));
      } else if (take("-")) {
        value = text(number(value) - number(product()));
      } else {
        return value;
      }
    }
  }

  std::string product() {
    std::string value = single();
    for (;;) {
      if (take("*")) {
        value = text(number(value) * number(single()));
      } else if (take("/")) {
        value = text(number(value) / number(single()));
      } else {
        return value;
      }
    }
  }

  std::string single() {
    skipSpace();
    // Binds tighter than any sign between two values, so -2 * 3 is (-2) * 3.
    if (take("-")) return text(-number(single()));
    if (take("!")) return truth(!isTrue(single()));
    if (take("(")) {
      std::string value = choice();
      expect(")");
      return value;
    }
    if (take("'")) {
      // There is no way to escape a quote; the text ends at the next one.
      const std::size_t end = _source.find('\'', _at);
      if (end == std::string_view::npos) fail("a quote isn't closed in '" + std::string(_source) + "'");
      std::string value(_source.substr(_at, end - _at));
      _at = end + 1;
      return value;
    }
    const std::size_t start = _at;
    // The dot belongs to the word, so "colour.light" arrives at look() in one piece.
    while (_at < _source.size() && (std::isalnum(static_cast<unsigned char>(_source[_at])) ||
                                    _source[_at] == '_' || _source[_at] == '.'))
      ++_at;
    const std::string word(_source.substr(start, _at - start));
    if (word.empty()) fail("a value is missing in '" + std::string(_source) + "'");
    // Goes through text() to give the number its common form. A word such as "2x" fails here.
    if (std::isdigit(static_cast<unsigned char>(word[0])) || word[0] == '.') return text(number(word));
    if (take("(")) return call(word, arguments());
    return look(word);
  }

  // Starts after the opening bracket, which single() has taken.
  std::vector<std::string> arguments() {
    std::vector<std::string> values;
    if (take(")")) return values;
    do values.push_back(choice());
    while (take(","));
    expect(")");
    return values;
  }

  std::string look(const std::string& word) const {
    const std::size_t dot = word.find('.');
    const std::string head = word.substr(0, dot);
    const std::string* value = _scope.find(head);
    if (dot == std::string::npos) {
      if (!value) fail("nothing is called '" + word + "'");
      return *value;
    }
    // The name before the dot may be a value that holds the row's name. With colour = "red",
    // "colour.light" reads row "red", column "light"; if nothing is called colour, the row is
    // "colour" itself.
    const std::string& row = value ? *value : head;
    const std::string* cell = _tables.find(row, word.substr(dot + 1));
    if (!cell) fail("no table has '" + row + "' with '" + word.substr(dot + 1) + "'");
    return *cell;
  }

  std::string_view _source;
  const Scope& _scope;
  const Tables& _tables;
  std::size_t _at = 0;
};

}  // namespace

void Tables::read(const std::filesystem::path& file) {
  std::istringstream lines(workshop::readFile(file));
  std::vector<std::string> columns;
  // Made even for a file without rows, so rows() can tell an empty table from an unknown one.
  std::vector<std::string>& rows = _rows[file.stem().string()];
  int count = 0;
  for (std::string line; std::getline(lines, line);) {
    // Blank lines and remarks count too, so that faults name the right line.
    ++count;
    std::istringstream words(line);
    std::vector<std::string> cells;
    // A "#" standing alone starts a remark up to the end of the line, while "#ff8800" is a value.
    for (std::string word; words >> word && !(word[0] == '#' && word.size() == 1);) cells.push_back(word);
    if (cells.empty()) continue;
    // The first line with any words is the head.
    if (columns.empty()) {
      columns = cells;
      continue;
    }
    if (cells.size() != columns.size())
      throw workshop::Fault(file, count,
                            "the head has " + std::to_string(columns.size()) + " columns, this row " +
                                std::to_string(cells.size()));
    // Rows of all tables share _cells, so a name may occur once across the files. That is why
    // find() needs no table.
    if (!_cells.emplace(cells[0], std::map<std::string, std::string>()).second)
      throw workshop::Fault(file, count, "a row '" + cells[0] + "' exists already");
    // Starts at 1: the first cell is the row's name and can't be looked up as a column.
    for (std::size_t i = 1; i < cells.size(); ++i) _cells[cells[0]][columns[i]] = cells[i];
    rows.push_back(cells[0]);
  }
}

const std::string* Tables::find(const std::string& row, const std::string& column) const {
  const auto at = _cells.find(row);
  if (at == _cells.end()) return nullptr;
  const auto cell = at->second.find(column);
  return cell == at->second.end() ? nullptr : &cell->second;
}

const std::vector<std::string>* Tables::rows(const std::string& table) const {
  const auto at = _rows.find(table);
  return at == _rows.end() ? nullptr : &at->second;
}

const std::string* Scope::find(const std::string& name) const {
  // Goes from the innermost scope outwards, so a nearer value hides one of the same name further
  // out.
  for (const Scope* scope = this; scope; scope = scope->outer.get()) {
    const auto at = scope->values.find(name);
    if (at != scope->values.end()) return &at->second;
  }
  return nullptr;
}

bool isTrue(const std::string& value) {
  // Judges the text: "0.0" from a table is true, whereas a computed zero comes out as "0" and is
  // false.
  return !value.empty() && value != "0";
}

std::string evaluate(std::string_view expression, const Scope& scope, const Tables& tables) {
  return Reader(expression, scope, tables).whole();
}

std::string fill(std::string_view text, const Scope& scope, const Tables& tables) {
  std::string result;
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t open = text.find('{', at);
    result += text.substr(at, open - at);
    if (open == std::string_view::npos) break;
    // The first closing brace ends the expression, even within quotes.
    const std::size_t close = text.find('}', open);
    if (close == std::string_view::npos) fail("a brace isn't closed in '" + std::string(text) + "'");
    // What comes out isn't searched for braces again. With x = 3, "M{x} 0" becomes "M3 0".
    result += evaluate(text.substr(open + 1, close - open - 1), scope, tables);
    at = close + 1;
  }
  return result;
}

}  // namespace art
