/*
 * Takes the text of a recipe apart into lines and words. The constructor splits a line once;
 * afterwards word, number and travel hand out the words in order and move on, while peek and
 * nextIsNumber look without moving. What doesn't fit ends in fail, which throws a Fault with file
 * and line.
 */
#include "common/Lines.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <sstream>

namespace workshop {

namespace {

bool readNumber(const std::string& word, float& value) {
  char* end = nullptr;
  value = std::strtof(word.c_str(), &end);
  // The whole word has to be a finite number: "3px", "inf" and an empty word are refused.
  return end != word.c_str() && *end == 0 && std::isfinite(value);
}

// Up to the next blank; what is written as JSON may hold blanks between double quotes.
std::size_t endOfWord(const std::string& text, std::size_t start) {
  // Quotes have a meaning just in words that begin as JSON: ["a b",1] is one word, while x"a b"
  // ends at its blank.
  const bool isJson = text[start] == '"' || text[start] == '{' || text[start] == '[';
  bool isQuoted = false;
  std::size_t at = start;
  for (; at < text.size() && (isQuoted || !std::isspace(static_cast<unsigned char>(text[at]))); ++at) {
    if (isQuoted && text[at] == '\\')
      ++at;
    else if (isJson && text[at] == '"')
      isQuoted = !isQuoted;
  }
  // A backslash at the very end moves the position one beyond the text.
  return std::min(at, text.size());
}

}  // namespace

Line::Line(const fs::path& file, int number, const std::string& text)
    : _file(file), _number(number), _indented(!text.empty() && (text[0] == ' ' || text[0] == '\t')) {
  constexpr const char* blanks = " \t\r\n\v\f";
  std::size_t at = text.find_first_not_of(blanks);
  // Tested at the start of a word, so a#b stays a word and a lone #b begins the comment.
  while (at != std::string::npos && text[at] != '#') {
    const std::size_t end = endOfWord(text, at);
    _words.push_back(text.substr(at, end - at));
    at = text.find_first_not_of(blanks, end);
  }
  if (at != std::string::npos) _comment = text.substr(at);
}

std::string Line::word(const char* what) {
  if (done()) fail(std::string("expected ") + what + " at the end of the line");
  return _words[_at++];
}

float Line::number(const char* what) {
  float value = 0;
  const std::string text = word(what);
  if (!readNumber(text, value)) fail("\"" + text + "\" is no number for " + what);
  return value;
}

bool Line::nextIsNumber() const {
  float value = 0;
  return !done() && readNumber(peek(), value);
}

std::pair<float, float> Line::travel(const char* what) {
  const std::string text = word(what);
  const std::size_t arrow = text.find('>');
  float from = 0, to = 0;
  // Without an arrow the first part is the whole word, and "0.4" gives 0.4 twice. "0.4>1" gives
  // 0.4 and 1; "0.4>" fails below because its second part is empty.
  if (!readNumber(text.substr(0, arrow), from)) fail("\"" + text + "\" is no number for " + what);
  if (arrow == std::string::npos) return {from, from};
  if (!readNumber(text.substr(arrow + 1), to)) fail("\"" + text + "\" is no range for " + what);
  return {from, to};
}

void Line::fail(const std::string& message) const {
  throw Fault(_file, _number, message);
}

std::vector<Line> linesOf(const fs::path& file, const std::string& text) {
  std::vector<Line> lines;
  std::istringstream in(text);
  int number = 0;
  for (std::string row; std::getline(in, row);) {
    // Blank lines and those with a comment alone are counted though left out, so the numbers in
    // faults match the file.
    Line line(file, ++number, row);
    if (!line.done()) lines.push_back(std::move(line));
  }
  return lines;
}

}  // namespace workshop
