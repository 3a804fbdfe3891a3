/*
 * Evaluates a limitation by rewriting its text. ExpressionParser first unrolls the loops, then
 * settles the square brackets, then replaces round brackets from the inside out with the math,
 * comparison and boolean parsers, which find their words through Infix. Intermediate results go
 * back into the text as words, and extractObject() reads them again in the next step. One Budget
 * is shared by reference among the parsers of an evaluation, nested ones included, and its
 * exceptions end the whole evaluation.
 */
#include "features/promotions/limits/Parsers.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "app/StringUtil.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match::limits {
namespace {

constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();
constexpr int STEPS_OF_A_COPY = 50;

bool isDigit(char letter) {
  return letter >= '0' && letter <= '9';
}

// The minus belongs to words, so that "-2.5" is one word; "a-b" is one too, and a subtraction
// needs its blanks.
bool isPathLetter(char letter) {
  return isDigit(letter) || (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z') ||
         letter == '-' || letter == '.' || letter == '_';
}

bool isWordLetter(char letter) {
  return isPathLetter(letter) || letter == '"';
}

// "5", "-2.5" or ".5", but neither "5." nor "1e3".
bool isNumber(std::string_view word) {
  if (!word.empty() && (word[0] == '+' || word[0] == '-')) word.remove_prefix(1);
  if (word.empty() || !isDigit(word.back())) return false;
  const size_t point = word.find('.');
  return std::all_of(word.begin(), word.end(),
                     [](char letter) { return isDigit(letter) || letter == '.'; }) &&
         (point == std::string_view::npos || word.find('.', point + 1) == std::string_view::npos);
}

std::string textOf(const rt::Value& value) {
  // No number, and none of the words that are false.
  if (value.isObject()) return "map";
  if (!value.isList()) return rt::toText(value);
  std::string text;
  for (const rt::Value& item : value.items()) {
    if (&item != value.items().data()) text += ',';
    if (!item.isNone()) text += textOf(item);
  }
  return text;
}

double numberOf(const rt::Value& value) {
  // NaN makes every ordering with an absent value false, whichever way the sign points.
  if (value.isAbsent()) return NOT_A_NUMBER;
  const rt::Value plain = value.isList() || value.isObject() ? rt::Value(textOf(value)) : value;
  constexpr double INFINITE = std::numeric_limits<double>::infinity();
  if (plain == "Infinity") return INFINITE;
  return plain == "-Infinity" ? -INFINITE : rt::toNumber(plain);
}

bool isEqual(const rt::Value& left, const rt::Value& right) {
  if (left.isNone() || right.isNone()) return left.isNone() && right.isNone();
  // One number or boolean is enough to compare both sides as numbers, so 5 equals the text "5".
  const bool isTexts = !left.isNumber() && !left.isBoolean() && !right.isNumber() && !right.isBoolean();
  return isTexts ? textOf(left) == textOf(right) : numberOf(left) == numberOf(right);
}

template <class T>
bool compare(const std::string& sign, const T& left, const T& right) {
  return sign == "<"    ? left < right
         : sign == ">"  ? left > right
         : sign == "<=" ? left <= right
                        : left >= right;
}

rt::Value memberOf(const rt::Value& value, std::string_view name) {
  // A path may end in nothing but not go on from it: with state at null, "state" is found and
  // "state.level" throws.
  if (value.isNone()) throw std::runtime_error(rt::join("Nothing has a ", name));
  if (name == "length" && (value.isObject() || value.isList())) return value.size();
  if (name == "length" && value.isText()) return value.text().size();
  if (value.isObject()) return value[name];
  const bool isIndex = value.isList() && !name.empty() && std::all_of(name.begin(), name.end(), isDigit);
  return isIndex ? value[static_cast<size_t>(rt::toNumber(name))] : rt::Value();
}

// A part of a text, without what marks its ends.
struct Span {
  size_t start, end;
};

// The first that holds no other.
std::optional<Span> innermost(std::string_view text, char opening, char closing) {
  // Each opening sign overwrites the last, so a closing sign meets the nearest one: in "(a (b))"
  // start is 3, i is 5, and the span is {4, 5}. An empty pair is passed over. Callers widen the
  // span by one on both sides to replace the signs as well.
  size_t start = std::string_view::npos;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == opening) start = i;
    if (text[i] != closing) continue;
    if (start != std::string_view::npos && i > start + 1) return Span{start + 1, i};
    start = std::string_view::npos;
  }
  return {};
}

}  // namespace

// ---- What all have in common

void Budget::spend(int steps, size_t length) {
  _steps += steps;
  if (_steps > MOST_STEPS || length > LONGEST) throw std::runtime_error("The limitation is too long");
}

void Budget::enter() {
  if (++_depth > DEEPEST) throw std::runtime_error("The limitation is too deep");
}

bool BaseParser::convertToBoolean(const rt::Value& value) {
  const std::string text = textOf(value);
  if (text == "true" || text == "false") return text == "true";
  // Only NaN differs from itself, so what is no number goes on to the words below: "0" and "-1"
  // are false, "0.5" and "gold" true.
  if (const double number = numberOf(text); number == number) return number > 0;
  return text != "null" && text != "undefined" && text != "NaN";
}

rt::Value BaseParser::extractObject(std::string_view word) const {
  // Numbers come before paths, as the point of "2.5" would otherwise split it into the names 2 and
  // 5.
  if (isNumber(word)) return rt::toNumber(word);
  if (word.starts_with('"') && word.ends_with('"')) {
    std::string text(word);
    std::erase(text, '"');
    return text;
  }
  for (const std::string_view keyword : {"true", "false", "null", "undefined", "NaN"})
    if (word == keyword) return keyword;
  rt::Value found = data;
  for (const std::string_view name : StringUtil::split(word, '.')) {
    const bool isCount = name == "length" && found.isObject();
    found = memberOf(found, name);
    if (isCount) break;
  }
  return found;
}

// The rewriting loops end because each turn passes here and pays a step, even when the new text
// matches again.
void BaseParser::replace(size_t start, size_t end, const std::string& text) {
  expression.replace(start, end - start, text);
  budget.spend(1, expression.size());
}

std::string BaseParser::evaluate(const std::string& text, const rt::Value& over) const {
  // After an exception leave() isn't reached. That doesn't matter as long as the Budget ends with
  // the evaluation, as it does in DefaultEvaluator.
  budget.enter();
  const std::string value = ExpressionParser(text, over, budget).parse();
  budget.leave();
  return value;
}

// Returns the leftmost match, so signs of equal rank are worked from left to right.
std::optional<Infix> Infix::find(std::string_view text, std::initializer_list<std::string_view> signs) {
  for (size_t blank = text.find(' ', 1); blank != std::string_view::npos; blank = text.find(' ', blank + 1)) {
    if (!isWordLetter(text[blank - 1])) continue;
    for (const std::string_view sign : signs) {
      // For "a <= b" the blank is at 1 and next is 1 + 2 + 2 = 5, the "b". As a blank must follow
      // the sign, "<" doesn't match "<=", and the order of the signs in the list is free.
      const size_t next = blank + sign.size() + 2;
      if (next >= text.size() || text.substr(blank + 1, sign.size()) != sign || text[next - 1] != ' ' ||
          !isWordLetter(text[next]))
        continue;
      Infix found{blank, next, {}, std::string(sign), {}};
      while (found.start > 0 && isWordLetter(text[found.start - 1])) --found.start;
      while (found.end < text.size() && isWordLetter(text[found.end])) ++found.end;
      found.left = text.substr(found.start, blank - found.start);
      found.right = text.substr(next, found.end - next);
      return found;
    }
  }
  return {};
}

// ---- Signs

bool MathParser::needsParsing(std::string_view text) {
  return Infix::find(text, {"*", "/", "+", "-"}).has_value();
}

std::string MathParser::parse() {
  // Products and quotients go first: "2 + 3 * 4" becomes "2 + 12", then "14". Within a rank the
  // left goes first, so "8 - 3 - 2" gives 3.
  for (const auto& signs : {std::initializer_list<std::string_view>{"*", "/"}, {"+", "-"}}) {
    while (const auto found = Infix::find(expression, signs)) {
      const double left = numberOf(extractObject(found->left)), right = numberOf(extractObject(found->right));
      const char sign = found->sign[0];
      const double result = sign == '*'   ? left * right
                            : sign == '/' ? left / right
                            : sign == '+' ? left + right
                                          : left - right;
      replace(found->start, found->end, rt::numberText(result));
    }
  }
  return expression;
}

bool ComparisonParser::needsParsing(std::string_view text) {
  return Infix::find(text, {"<", ">", "<=", ">=", "==", "!="}).has_value();
}

std::string ComparisonParser::parse() {
  while (const auto found = Infix::find(expression, {"<", ">", "<=", ">=", "==", "!="})) {
    const rt::Value left = extractObject(found->left), right = extractObject(found->right);
    const auto isText = [](const rt::Value& value) {
      return value.isText() || value.isList() || value.isObject();
    };
    // Two texts are ordered letter by letter, so "10" < "9" holds between quoted words, while 10 <
    // 9 doesn't. If either side is no text, list or object, both count as numbers.
    const bool isTrue = found->sign == "=="   ? isEqual(left, right)
                        : found->sign == "!=" ? !isEqual(left, right)
                        : isText(left) && isText(right)
                            ? compare(found->sign, textOf(left), textOf(right))
                            : compare(found->sign, numberOf(left), numberOf(right));
    replace(found->start, found->end, isTrue ? "true" : "false");
  }
  return expression;
}

bool BooleanParser::needsParsing(std::string_view text) {
  return Infix::find(text, {"&&", "||"}).has_value();
}

std::string BooleanParser::parse() {
  // Each && is settled before the first ||: "true || false && false" becomes "true || false", then
  // "true".
  for (const std::string_view sign : {"&&", "||"}) {
    while (const auto found = Infix::find(expression, {sign})) {
      // Both sides are looked up before the sign is applied. A path that throws on the right does
      // so even if the left already decides.
      const bool left = convertToBoolean(extractObject(found->left)),
                 right = convertToBoolean(extractObject(found->right));
      replace(found->start, found->end, (sign == "&&" ? left && right : left || right) ? "true" : "false");
    }
  }
  return expression;
}

// ---- Parts

bool PathVariableParser::needsParsing(std::string_view text) {
  return innermost(text, '[', ']').has_value();
}

std::string PathVariableParser::parse() {
  // With best at 3, "levels.[best].stars" becomes "levels.3.stars". The inside is a full
  // expression, so "[best + 1]" works too, and the innermost pair goes first, as its value may be
  // part of an outer one.
  while (const auto found = innermost(expression, '[', ']'))
    replace(found->start - 1, found->end + 1,
            evaluate(expression.substr(found->start, found->end - found->start), data));
  return expression;
}

namespace {

struct ForEach {
  size_t start, end;
  std::string path, sign, body;

  static std::optional<ForEach> find(const std::string& text) {
    for (size_t start = text.find('$'); start != std::string::npos; start = text.find('$', start + 1))
      if (auto found = at(text, start)) return found;
    return {};
  }

 private:
  static std::optional<ForEach> at(const std::string& text, size_t start) {
    size_t place = start + 1;
    const auto accept = [&](std::string_view words) {
      if (text.compare(place, words.size(), words) != 0) return false;
      place += words.size();
      return true;
    };
    while (place < text.size() && isDigit(text[place])) ++place;
    const std::string marker = text.substr(start, place - start);
    if (marker.size() < 2 || !accept("for each (")) return {};
    ForEach found{start, 0, {}, {}, {}};
    while (place < text.size() && isPathLetter(text[place])) found.path += text[place++];
    if (found.path.empty() || !accept(", ")) return {};
    for (const std::string_view sign : {"*", "/", "+", "-", "||", "&&"}) {
      if (!accept(sign)) continue;
      found.sign = sign;
      break;
    }
    const std::string closing = "})" + marker;
    // The last closing with this marker counts, so a body may hold loops with other digits. Loops
    // that stand side by side need different digits too, or the first would reach to the end of
    // the last.
    const size_t end = text.rfind(closing);
    if (found.sign.empty() || !accept(", {") || end == std::string::npos || end < place) return {};
    found.body = text.substr(place, end - place);
    found.end = end + closing.size();
    return found;
  }
};

}  // namespace

bool ForEachParser::needsParsing(std::string_view text) {
  return ForEach::find(std::string(text)).has_value();
}

std::string ForEachParser::parse() {
  while (const auto found = ForEach::find(expression)) {
    const rt::Value collection = extractObject(found->path);
    if (collection.isNone()) throw std::runtime_error("Missing iteratable object at path " + found->path);
    if (!collection.isList() && !collection.isObject())
      throw std::runtime_error("Object at path " + found->path + " is not iterable");
    budget.spend(STEPS_OF_A_COPY, 0);
    // The names index, key and value are set on a clone, so they hide members of the same name
    // within the body only.
    rt::Value own = data.clone();
    std::string joined;
    const auto add = [&](const char* name, const rt::Value& place, const rt::Value& value) {
      own.set(name, place);
      own.set("value", value);
      if (!joined.empty()) joined += ' ' + found->sign + ' ';
      // For the list [16, 17], the sign "||" and the body "value == 17", joined grows to "false ||
      // true", which is then evaluated over the plain data and leaves "true".
      joined += evaluate(found->body, own);
      budget.spend(1, joined.size());
    };
    for (size_t i = 0; i < collection.items().size(); ++i) add("index", i, collection[i]);
    for (const auto& [key, value] : collection.members()) add("key", key, value);
    replace(found->start, found->end, evaluate(joined, data));
  }
  return expression;
}

// ---- The whole

std::string ExpressionParser::parse() {
  budget.spend(1, expression.size());
  // Loops go first: their bodies may hold brackets, which have to be reckoned with the element's
  // own values and not with the outer data.
  if (ForEachParser::needsParsing(expression)) expression = ForEachParser(expression, data, budget).parse();
  // Square brackets have to be gone before signs are sought, as they are no word letters and would
  // cut the words that Infix finds.
  if (PathVariableParser::needsParsing(expression))
    expression = PathVariableParser(expression, data, budget).parse();
  // The added pair makes the whole text a group as well. With level 12, seen 5 and isNew true,
  // "(level >= 10 && (seen < 3 || isNew))" becomes "(level >= 10 && true)" and then "true".
  expression = '(' + expression + ')';
  while (const auto group = innermost(expression, '(', ')'))
    replace(group->start - 1, group->end + 1,
            valueOf(expression.substr(group->start, group->end - group->start)));
  return textOf(extractObject(expression));
}

std::string ExpressionParser::valueOf(std::string group) const {
  // From the tightest sign to the loosest: each parser leaves words that the next can compare or
  // join. A group without signs returns unchanged.
  if (MathParser::needsParsing(group)) group = MathParser(group, data, budget).parse();
  if (ComparisonParser::needsParsing(group)) group = ComparisonParser(group, data, budget).parse();
  if (BooleanParser::needsParsing(group)) group = BooleanParser(group, data, budget).parse();
  return group;
}

}  // namespace match::limits
